#pragma once

#include <QStringList>

class QFileDialog;
class QObject;

// The dialogs behind the kit's questions. A filter is "description (patterns)|patterns|...||"; an empty one shows all
// files. The folder is remembered for each kind of file. The file dialogs raise OdEdCancel when the user gives up.

struct ChosenFiles {
    QStringList paths;
    QString filter; ///< "description|patterns", as they stood in the filter
};

/// It starts with the filter that was chosen last or, where that isn't offered, with the one of `defaultExtension`.
ChosenFiles askFilesToOpen(const QString& caption, const QString& defaultName, const QString& filter, bool several,
                           const QString& defaultExtension = {});
/// What comes before and after the run of such a dialog, for one that is part of another dialog.
void prepareToOpen(QFileDialog& dialog, const QString& defaultName, const QString& filter,
                   const QString& defaultExtension = {});
ChosenFiles takeFilesToOpen(const QFileDialog& dialog, const QString& filter);

/// `defaultExtension` chooses the filter to start with: an extension, or a description followed by '|'. When `subject`
/// dies, there is nothing left to save, and the dialog gives up. If that is a widget, its window gets the keys back.
ChosenFiles askFileToSave(const QString& caption, const QString& defaultName, const QString& filter,
                          const QString& defaultExtension, const QObject* subject = nullptr);

/// Empty when the user gave none, and has been told that the drawing stays closed.
QString askPassword(const QString& drawing);

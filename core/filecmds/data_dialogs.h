#pragma once

// The dialogs about where a drawing's quantity data come from.

#include "core/widgets/dialog.h"

#include <QCoreApplication>
#include <QDateTime>

class QTreeWidget;

/// The data are of a newer program. Accepted: open the drawing without them; rejected: give up.
class WfTableVersionCompareDialog : public WfDialog {
    Q_DECLARE_TR_FUNCTIONS(WfTableVersionCompareDialog)

public:
    explicit WfTableVersionCompareDialog(QWidget* parent = callingWindow());

private:
    void onOverwrite();
};

/// Lets the user pick the drawing whose data are copied.
class WfSelectTableFileDialog : public WfDialog {
    Q_DECLARE_TR_FUNCTIONS(WfSelectTableFileDialog)

public:
    enum Mode { AtOpening, OnRequest };

    WfSelectTableFileDialog(Mode mode, const QStringList& drawings, const QList<QDateTime>& times,
                            QWidget* parent = callingWindow());
    /// Once it is accepted.
    QString selectedPath() const;

private:
    void onConfirm();

    QTreeWidget* m_list;
};

/// exec() answers the Choice.
class WfImportTableDialog : public WfDialog {
    Q_DECLARE_TR_FUNCTIONS(WfImportTableDialog)

public:
    enum Choice { Nothing, FromDataFile, FromRecentDrawing };

    explicit WfImportTableDialog(QWidget* parent = callingWindow());
};

#pragma once

#include "core/widgets/dialog.h"

class OdDbDatabase;
class QCheckBox;

/// Asks whether the rows of an exported table are to link back to their marks.
class WfExportExcelOptionDialog : public WfDialog {
    Q_OBJECT

public:
    explicit WfExportExcelOptionDialog(QWidget* parent = callingWindow());

    bool withBackLinks() const;

private:
    QCheckBox* m_backLinks;
};

/// Beside the drawing, if that has a file. The shown layout is part of the name: each has an export of its own, and the
/// drawing's own name is what its extracted tables get.
QString workbookProposal(const QString& name, const OdDbDatabase& drawing);
/// Raises OdEdCancel when the user gives up, or the page that is to be exported dies.
QString askForWorkbookPath(const QString& proposal, const QWidget& page);
/// A box with a link to the file, or the error.
void reportWorkbookExport(const QString& path, bool isWritten, const QString& error);

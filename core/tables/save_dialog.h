#pragma once

#include "core/widgets/dialog.h"

class QCheckBox;
class QLineEdit;

/// Asks for the workbook that extracted tables go to.
class WfExtractTableDialog : public WfDialog {
    Q_OBJECT

public:
    /// Proposes a workbook beside the drawing, whose path may be empty.
    WfExtractTableDialog(const QString& drawing, QWidget* parent = callingWindow());

    QString savePath() const;
    bool openAfterSave() const;
    /// Otherwise the tables are added to the workbook that is there.
    bool createNewWorkbook() const;

private:
    void onBrowse();
    void onSave();

    QLineEdit* m_path;
    QCheckBox* m_addSheet;
    QCheckBox* m_openExcel;
};

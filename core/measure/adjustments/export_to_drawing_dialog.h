#pragma once

#include "core/widgets/dialog.h"

class QCheckBox;

/// Asks which marks "export_to_drawing" is to save, and says what will happen.
class WfExportToDrawingDialog : public WfDialog {
    Q_OBJECT

public:
    explicit WfExportToDrawingDialog(QWidget* parent = callingWindow());

    bool isTextChecked() const;

private:
    void confirm();

    QCheckBox* m_texts;
};

#pragma once

#include "core/widgets/dialog.h"

class QCheckBox;

/// Tells that a chosen difference can't be seen in the view as it stands.
class WfHiddenEntityPromptDialog : public WfDialog {
    Q_OBJECT

public:
    explicit WfHiddenEntityPromptDialog(QWidget* parent);

    bool promptAgain() const;

private:
    QCheckBox* m_known;
};

/// Asks into which of the compared drawings the differences are to be marked.
class WfSaveDiffLabelDialog : public WfDialog {
    Q_OBJECT

public:
    explicit WfSaveDiffLabelDialog(QWidget* parent);

    bool isMarkDrawing1Checked() const;
    bool isMarkDrawing2Checked() const;

private:
    QCheckBox* m_markFirst;
    QCheckBox* m_markSecond;
};

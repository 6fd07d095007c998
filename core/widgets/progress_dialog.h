#pragma once

#include "core/widgets/dialog.h"

class QProgressBar;

/// Shows how far some work has come. Only a click or Esc cancels it: whoever presses Enter twice has just started it.
class WfProgressDialog : public WfDialog {
public:
    WfProgressDialog(const QString& text, QWidget* parent = callingWindow());

    void setPercent(int percent);

private:
    QProgressBar* m_bar;
};

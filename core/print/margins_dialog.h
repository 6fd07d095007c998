#pragma once

#include "core/widgets/dialog.h"

#include <array>

class QLineEdit;
class QPrinter;

/// Sets the page margins of a printer, in millimetres.
class WfPrintMarginsDialog : public WfDialog {
    Q_OBJECT

public:
    /// The printer outlives the dialog.
    explicit WfPrintMarginsDialog(QPrinter& printer, QWidget* parent = callingWindow());

private:
    bool setMargins();
    void onOkClicked();

    QPrinter& m_printer;
    std::array<QLineEdit*, 4> m_edits{}; ///< Left, top, right, bottom.
};

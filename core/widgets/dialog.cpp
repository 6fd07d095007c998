#include "core/widgets/dialog.h"

#include "core/services/iq_console.h"
#include "core/widgets/dpi_adaptation.h"

WfDialog::WfDialog(QWidget* parent) : QDialog(parent) {
    setWindowFlag(Qt::WindowContextHelpButtonHint, false);
}

void WfDialog::setVisible(bool visible) {
    if (visible && testAttribute(Qt::WA_Resized))
        resize(fittedToScreen(this, size()));
    QDialog::setVisible(visible);
}

int execDialog(QDialog& dialog) {
    IqConsole* console = getIqConsole();
    return console ? console->execDialog(dialog) : dialog.exec();
}

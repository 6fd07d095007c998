/*
 * Dialogs without a help button; one with an explicit size is fitted to the screen whenever it is
 * shown.
 */
#include "core/mainwindow/dialog.h"

#include "core/mainwindow/dpi_adaptation.h"

WfDialog::WfDialog(QWidget* parent) : QDialog(parent) {
    setWindowFlag(Qt::WindowContextHelpButtonHint, false);
}

void WfDialog::setVisible(bool visible) {
    if (visible && testAttribute(Qt::WA_Resized))
        resize(fittedToScreen(this, size()));
    QDialog::setVisible(visible);
}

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
    const QWidget* parent = dialog.parentWidget();
    if (const auto* outer = qobject_cast<QDialog*>(parent ? parent->window() : nullptr))
        QObject::connect(outer, &QDialog::finished, &dialog, &QDialog::reject);
    IqConsole* console = getIqConsole();
    return console ? console->execDialog(dialog) : dialog.exec();
}

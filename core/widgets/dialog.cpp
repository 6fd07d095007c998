#include "core/widgets/dialog.h"

#include "core/services/iq_console.h"
#include "core/widgets/dpi_adaptation.h"

#include <QApplication>
#include <QKeyEvent>

WfDialog::WfDialog(QWidget* parent) : QDialog(parent) {
    setWindowFlag(Qt::WindowContextHelpButtonHint, false);
}

/// QDialog hides the window only now, and then the fields tell that they have lost the focus. Who would hear it are the
/// derived classes, which are gone.
WfDialog::~WfDialog() {
    QObject::disconnect(qApp, nullptr, this, nullptr);
    for (QObject* child : findChildren<QObject*>())
        child->blockSignals(true);
}

void WfDialog::setVisible(bool visible) {
    if (visible && testAttribute(Qt::WA_Resized))
        resize(fittedToScreen(this, size()));
    QDialog::setVisible(visible);
}

/// Esc is the console's shortcut in every window that isn't modal, and closes a dialog only when that claims it. What
/// is a window of its own leaves it to the console.
bool WfDialog::event(QEvent* event) {
    const bool isEscape = windowType() == Qt::Dialog && event->type() == QEvent::ShortcutOverride &&
                          static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape;
    if (isEscape)
        event->accept();
    return isEscape || QDialog::event(event);
}

QWidget* callingWindow() {
    auto* dialog = qobject_cast<QDialog*>(QApplication::activeWindow());
    return dialog && dialog->isVisible() && !dialog->isModal() ? dialog : dialogParent();
}

int execDialog(QDialog& dialog) {
    const QWidget* parent = dialog.parentWidget();
    if (const auto* outer = qobject_cast<QDialog*>(parent ? parent->window() : nullptr))
        QObject::connect(outer, &QDialog::finished, &dialog, &QDialog::reject);
    IqConsole* console = getIqConsole();
    return console ? console->execDialog(dialog) : dialog.exec();
}

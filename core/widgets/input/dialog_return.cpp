#include "core/widgets/input/dialog_return.h"

#include "core/services/iq_application.h"
#include "core/widgets/input/drawing_keys.h"
#include "core/widgets/input/places.h"

#include <QApplication>

void DialogReturn::closeDialog(const QWidget& dialog) {
    // By now, Qt has no active window; and of nested dialogs that close together, the outer one has yet to get the keys
    // that it passes on.
    const bool hadKeys = QGuiApplication::focusWindow() == dialog.windowHandle() || m_window == &dialog;
    m_window = hadKeys && dialog.parentWidget() ? dialog.parentWidget()->window() : nullptr;
    if (!m_window || !m_window->isVisible())
        return;
    QApplication::setActiveWindow(m_window);
    m_window->activateWindow();
}

void DialogReturn::endKey() {
    const QWidget* main = dialogParent();
    if (!m_window || m_window == main || !m_window->isVisible() || QApplication::activeWindow() != main)
        return;
    QWidget* focus = m_window->focusWidget();
    if (focus && (keepsKeys(*focus) || !isBesideDrawing(*focus)))
        m_window->activateWindow();
}

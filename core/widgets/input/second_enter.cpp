#include "core/widgets/input/second_enter.h"

#include <QApplication>
#include <QKeyEvent>

bool isEnter(const QKeyEvent& key) {
    return key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
}

bool SecondEnter::isIt(QWindow& window, const QKeyEvent& key) {
    if (!isEnter(key)) {
        forgetFirst();
        return false;
    }
    // A list or menu is a window, too, but read together with the one that it belongs to.
    QWindow* owner = window.type() == Qt::Popup && window.transientParent() ? window.transientParent() : &window;
    const std::optional<ulong> last = std::exchange(m_time, key.timestamp());
    if (last && key.timestamp() - *last < ulong(QApplication::doubleClickInterval()) && m_window != owner)
        return true;
    m_window = owner;
    return false;
}

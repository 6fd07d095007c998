#include "core/widgets/input/double_clicks.h"

#include <QApplication>
#include <QLineEdit>
#include <QMouseEvent>
#include <QRegularExpression>
#include <QWindow>

namespace {

constexpr char kIgnoresSecondPress[] = "ignoresSecondPress";

/// Qt takes a point for the end of a word.
void selectNumber(QLineEdit& field) {
    static const QRegularExpression kNumber(R"(((?<![\w)])-)?\d+([.,]\d+)*)");
    const int selected = field.selectionStart();
    for (auto numbers = kNumber.globalMatch(field.text()); numbers.hasNext();) {
        const QRegularExpressionMatch number = numbers.next();
        if (number.capturedStart() <= selected && selected < number.capturedEnd())
            return field.setSelection(number.capturedStart(), number.capturedLength());
    }
}

} // namespace

void ignoreSecondPress(QWidget& button) {
    button.setProperty(kIgnoresSecondPress, true);
}

void DoubleClicks::press(QWidget& target, const QMouseEvent& event) {
    // Qt announces a double click by a press, which no widget gets to see.
    if (event.flags() & Qt::MouseEventCreatedDoubleClick)
        return;
    m_pressed = &target;
    m_hasTyped = false;
}

bool DoubleClicks::filterSecondPress(QWidget& target, QWindow& window, const QMouseEvent& event) {
    if (m_hasTyped) {
        QMouseEvent first(QEvent::MouseButtonPress, event.localPos(), event.windowPos(), event.screenPos(),
                          event.button(), event.buttons(), event.modifiers(), event.source());
        first.setTimestamp(event.timestamp());
        QCoreApplication::sendEvent(&window, &first);
        return true;
    }
    m_dropsRelease = &target != m_pressed || target.property(kIgnoresSecondPress).toBool();
    return m_dropsRelease;
}

bool DoubleClicks::filterRelease() {
    m_word = nullptr;
    return std::exchange(m_dropsRelease, false);
}

bool DoubleClicks::filterWord(QWidget& widget, QMouseEvent& event) {
    if (event.type() == QEvent::MouseMove)
        return &widget == m_word &&
               (event.globalPos() - m_wordAt).manhattanLength() < QApplication::startDragDistance();
    auto* field = qobject_cast<QLineEdit*>(&widget);
    if (!field)
        return false;
    static_cast<QObject*>(field)->event(&event);
    selectNumber(*field);
    m_word = field;
    m_wordAt = event.globalPos();
    return true;
}

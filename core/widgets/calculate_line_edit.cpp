/*
 * Turns what is typed into a value when the field loses the focus or Return is pressed, and steps
 * it by arrow keys and wheel. m_value is the value itself, and the text is only its form: rounded,
 * and with the unit while the field has no focus. commit() leads from text to value and
 * showValue() back, and the virtual methods let a derived class change form, limits and steps.
 */
#include "core/widgets/calculate_line_edit.h"

#include "core/services/text_helpers.h"

#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QRegularExpressionValidator>

#include <cmath>

namespace {

bool isFormula(const QString& text) {
    return text.startsWith('=');
}

bool isNumber(const QVariant& value) {
    return value.isValid() && value.type() != QVariant::String;
}

/// How far the number lies above the bound, in the bound's own type; 0 without a bound.
double excess(double number, const QVariant& bound) {
    switch (bound.type()) {
    // Rounded first, so 10.4 still passes a maximum of 10, while 10.6 lies 1 above it.
    case QVariant::Int: return std::round(number) - bound.toInt();
    case QVariant::Double: return number - bound.toDouble();
    default: return 0;
    }
}

} // namespace

WfCalculateLineEdit::WfCalculateLineEdit(QWidget* parent, const QVariant& minimum, const QVariant& maximum, double step,
                                         bool disabled, bool noValidator)
    : QFrame(parent), m_edit(new QLineEdit(this)), m_minimum(minimum), m_maximum(maximum), m_step(step) {
    setObjectName("qt_calLineEdit");
    m_edit->setObjectName("pCalculateEdit");
    m_edit->setAcceptDrops(false);
    m_edit->setContextMenuPolicy(Qt::NoContextMenu);
    m_edit->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Minimum);
    m_edit->installEventFilter(this);
    if (!noValidator)
        m_edit->setValidator(new QRegularExpressionValidator(QRegularExpression(R"([0-9.,+\-*/()]*)"), this));

    auto* layout = new QHBoxLayout(this);
    layout->setMargin(0);
    layout->addWidget(m_edit);
    setSizePolicy(QSizePolicy::Expanding, sizePolicy().verticalPolicy());
    setFocusProxy(m_edit);
    setDisabled(disabled);
}

void WfCalculateLineEdit::setCalculatedValue(const QVariant& value) {
    m_value = value;
    showValue();
}

void WfCalculateLineEdit::setPlaceholderText(const QString& text) {
    m_edit->setPlaceholderText(text);
}

QSize WfCalculateLineEdit::minimumSizeHint() const {
    return {64, QFrame::minimumSizeHint().height()};
}

QString WfCalculateLineEdit::enteredText() const {
    QString text = m_edit->text().trimmed();
    // The full-width sign begins a formula too, and is stored as the plain one.
    if (text.startsWith(u'＝'))
        text[0] = '=';
    // Only once, since "200mm" isn't 200 m; and a formula may well end with the letters of a unit.
    if (!isFormula(text) && text.endsWith(m_suffix))
        text.chop(m_suffix.size());
    return text;
}

QString WfCalculateLineEdit::numberForm(double number) const {
    return QString::number(number, 'f', m_decimals);
}

QString WfCalculateLineEdit::editedForm() const {
    return isNumber(m_value) ? numberForm(m_value.toDouble()) : m_value.toString();
}

// A number outside is moved to the bound, not dropped: 150 with a maximum of 100 becomes 100.
QVariant WfCalculateLineEdit::accepted(double number) const {
    if (excess(number, m_minimum) < 0)
        return m_minimum;
    return excess(number, m_maximum) > 0 ? m_maximum : number;
}

void WfCalculateLineEdit::showValue() {
    const bool withSuffix = isNumber(m_value) && !m_edit->hasFocus();
    m_edit->setText(editedForm() + (withSuffix ? m_suffix : QString()));
}

void WfCalculateLineEdit::commit() {
    const QString text = enteredText();
    // Merely passing through must not round a value that has more digits than are shown.
    if (text == editedForm())
        return;
    // Must come before the number is read: a formula is stored as text, unevaluated, and an empty
    // field becomes an invalid value.
    if (text.isEmpty() || isFormula(text)) {
        setCalculatedValue(text.isEmpty() ? QVariant() : text);
        emit editingFinished(calculatedValue());
        return;
    }
    const std::optional<double> number = typedNumber(text);
    const QVariant value = number ? accepted(*number) : QVariant();
    // Also reached by a number that changes nothing: at a maximum of 100, typing 150 gives 100
    // again. The text has to be put back, and editingFinished stays silent.
    if (!value.isValid() || value == m_value) {
        showValue();
        explainComma(text);
        if (!number && commaFault(text).isEmpty())
            emit sigTextRefused();
        return;
    }
    setCalculatedValue(value);
    emit editingFinished(numberForm(value.toDouble()).toDouble());
}

// Starts from the text, so a number just typed counts although it isn't committed yet. The result
// is stored rounded, unlike a typed one: from 12.346, a step of 1 at two decimals stores 13.35.
void WfCalculateLineEdit::step(int count) {
    const std::optional<double> number = typedNumber(enteredText());
    const QVariant value = number && count != 0 ? accepted(stepped(*number, count)) : QVariant();
    if (!value.isValid())
        return;
    setCalculatedValue(numberForm(value.toDouble()).toDouble());
    m_edit->selectAll();
    emit editingFinished(calculatedValue());
}

void WfCalculateLineEdit::leave() {
    // Once committed, the text equals editedForm(), so the commit on losing the focus finds
    // nothing new and sends no second signal.
    commit();
    QWidget* next = parentWidget() ? parentWidget()->nextInFocusChain() : nullptr;
    if (next)
        next->setFocus(Qt::TabFocusReason);
}

// Watches the inner line edit, which has the focus in place of this frame. It returns false so
// that the line edit still handles the event itself.
bool WfCalculateLineEdit::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::FocusIn) {
        m_edit->setText(editedForm());
        emit sigFocusChanged(true);
    } else if (event->type() == QEvent::FocusOut) {
        commit();
        // commit() returns early for unchanged text, and the unit would then stay away.
        showValue();
        emit sigFocusChanged(false);
    }
    return false;
}

// Up and Down end here. Return is passed on after leave(), and QFrame lets it through to the
// parent.
void WfCalculateLineEdit::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
    case Qt::Key_Up: return step(1);
    case Qt::Key_Down: return step(-1);
    case Qt::Key_Return:
    case Qt::Key_Enter: leave(); break;
    }
    QFrame::keyPressEvent(event);
}

void WfCalculateLineEdit::wheelEvent(QWheelEvent* event) {
    // Accepted even when no step results, so that a scroll area around the field doesn't move.
    event->accept();
    step(m_wheel.take(event->angleDelta().y(), event->modifiers()));
}

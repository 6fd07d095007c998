#include "core/widgets/value_inputs.h"

#include <QBoxLayout>
#include <QLabel>
#include <QSlider>
#include <QWheelEvent>

namespace {

void stepByWheel(QAbstractSpinBox& box, QAbstractSpinBox::StepEnabled allowed, QWheelEvent& event, int angle,
                 int& remainder) {
    event.setAccepted(box.hasFocus());
    if (!box.hasFocus())
        return;
    const int total = angle + remainder;
    const int steps = total / QWheelEvent::DefaultDeltasPerStep;
    remainder = total % QWheelEvent::DefaultDeltasPerStep;
    if (allowed & (steps > 0 ? QAbstractSpinBox::StepUpEnabled : QAbstractSpinBox::StepDownEnabled))
        box.stepBy(steps * wheelStepFactor(event.modifiers()));
}

} // namespace

int wheelStepFactor(Qt::KeyboardModifiers modifiers) {
    return (modifiers & Qt::ControlModifier ? 10 : 1) * (modifiers & Qt::ShiftModifier ? 100 : 1);
}

WfComboBox::WfComboBox(QWidget* parent) : QComboBox(parent) {
    setFocusPolicy(Qt::StrongFocus);
}

WfIntSpinBox::WfIntSpinBox(QWidget* parent) : QSpinBox(parent) {
    setFocusPolicy(Qt::StrongFocus);
}

void WfIntSpinBox::wheelEvent(QWheelEvent* event) {
    stepByWheel(*this, stepEnabled(), *event, event->angleDelta().y(), m_wheelRemainder);
}

WfDoubleSpinBox::WfDoubleSpinBox(QWidget* parent) : QDoubleSpinBox(parent) {
    setFocusPolicy(Qt::StrongFocus);
    setLocale(QLocale::c());
}

QValidator::State WfDoubleSpinBox::validate(QString& input, int& position) const {
    input.replace(u',', u'.');
    return QDoubleSpinBox::validate(input, position);
}

void WfDoubleSpinBox::wheelEvent(QWheelEvent* event) {
    const QPoint angle = event->angleDelta();
    stepByWheel(*this, stepEnabled(), *event, angle.y() != 0 ? angle.y() : angle.x(), m_wheelRemainder);
}

WfTSlider::WfTSlider(int maximum, int minimum, int value, Qt::Orientation orientation, const QString& suffix,
                     QWidget* parent)
    : QWidget(parent), m_suffix(suffix), m_slider(new QSlider(orientation)), m_label(new QLabel) {
    m_slider->setRange(minimum, maximum);
    m_slider->setValue(value);
    m_slider->setSizePolicy(QSizePolicy::MinimumExpanding, QSizePolicy::Preferred);
    m_slider->setFocusPolicy(Qt::StrongFocus);
    m_slider->installEventFilter(this);
    m_label->setFixedWidth(40);
    m_label->setText(QString::number(sliderValue()) + suffix);

    auto* layout =
        new QBoxLayout(orientation == Qt::Horizontal ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom, this);
    layout->setMargin(2);
    layout->setSpacing(2);
    layout->addWidget(m_slider, 1);
    layout->addWidget(m_label);

    connect(m_slider, &QSlider::valueChanged, this, &WfTSlider::onValueChanged);
    connect(m_slider, &QSlider::sliderPressed, this, &WfTSlider::sliderPressed);
    connect(m_slider, &QSlider::sliderReleased, this, &WfTSlider::sliderReleased);
}

int WfTSlider::sliderValue() const {
    return m_slider->value();
}

void WfTSlider::setSliderValue(int value) {
    m_slider->setValue(value);
}

void WfTSlider::onValueChanged(int val) {
    m_label->setText(QString::number(val) + m_suffix);
    emit valueChanged(val);
}

bool WfTSlider::eventFilter(QObject*, QEvent* event) {
    return event->type() == QEvent::Wheel;
}

#include "core/widgets/value_inputs.h"

#include <QAbstractItemView>
#include <QBoxLayout>
#include <QLabel>
#include <QScreen>
#include <QScrollBar>
#include <QSlider>
#include <QWheelEvent>

namespace {

void stepByWheel(QAbstractSpinBox& box, QAbstractSpinBox::StepEnabled allowed, QWheelEvent& event, int steps) {
    event.accept();
    if (steps != 0 && allowed & (steps > 0 ? QAbstractSpinBox::StepUpEnabled : QAbstractSpinBox::StepDownEnabled))
        box.stepBy(steps);
}

} // namespace

int WfWheelSteps::take(int angle, Qt::KeyboardModifiers modifiers) {
    m_rest += angle;
    const int notches = m_rest / QWheelEvent::DefaultDeltasPerStep;
    m_rest %= QWheelEvent::DefaultDeltasPerStep;
    return notches * (modifiers & Qt::ControlModifier ? 10 : 1) * (modifiers & Qt::ShiftModifier ? 100 : 1);
}

WfComboBox::WfComboBox(QWidget* parent) : QComboBox(parent) {
    setFocusPolicy(Qt::StrongFocus);
}

WfNameComboBox::WfNameComboBox(QWidget* parent) : WfComboBox(parent) {
    setEditable(true);
    // It would turn "wall" into "wallpaper", and ignore the case.
    setCompleter(nullptr);
    setInsertPolicy(NoInsert);
}

void WfNameComboBox::showPopup() {
    const int names = view()->sizeHintForColumn(0) + view()->verticalScrollBar()->sizeHint().width();
    const int room = screen()->availableGeometry().right() - mapToGlobal({}).x();
    view()->setMinimumWidth(std::min(names, room));
    WfComboBox::showPopup();
}

WfIntSpinBox::WfIntSpinBox(QWidget* parent) : QSpinBox(parent) {
    setFocusPolicy(Qt::StrongFocus);
}

void WfIntSpinBox::wheelEvent(QWheelEvent* event) {
    stepByWheel(*this, stepEnabled(), *event, m_wheel.take(event->angleDelta().y(), event->modifiers()));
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
    stepByWheel(*this, stepEnabled(), *event, m_wheel.take(angle.y() != 0 ? angle.y() : angle.x(), event->modifiers()));
}

WfTSlider::WfTSlider(int maximum, int minimum, int value, Qt::Orientation orientation, const QString& suffix,
                     QWidget* parent)
    : QWidget(parent), m_suffix(suffix), m_slider(new QSlider(orientation)), m_label(new QLabel) {
    m_slider->setRange(minimum, maximum);
    m_slider->setValue(value);
    m_slider->setSizePolicy(QSizePolicy::MinimumExpanding, QSizePolicy::Preferred);
    m_slider->setFocusPolicy(Qt::StrongFocus);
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

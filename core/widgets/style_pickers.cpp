#include "core/widgets/style_pickers.h"

#include "core/widgets/label_button.h"

#include <QColorDialog>
#include <QPainter>
#include <QPointer>

namespace {

constexpr int kLineStyleCount = 5;
constexpr int kSampleMargin = 6;

void drawMiddleLine(QPainter& painter, const QRect& area, double width, Qt::PenStyle style) {
    painter.setPen(QPen(painter.pen().color(), width, style, Qt::FlatCap));
    painter.drawLine(area.left(), area.center().y(), area.right(), area.center().y());
}

} // namespace

void drawColorSwatch(QPainter& painter, const QRect& square, const QColor& color) {
    painter.fillRect(square, Qt::black);
    painter.fillRect(square.adjusted(1, 1, -1, -1), color);
}

WfColorLabel::WfColorLabel(QWidget* parent) : QLabel(parent) {
    setCursor(Qt::PointingHandCursor);
}

void WfColorLabel::setSwatchColor(const QColor& color) {
    m_color = color;
    update();
}

void WfColorLabel::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setOpacity(isEnabled() ? 1 : 0.35);
    painter.setPen(palette().color(QPalette::Mid));
    painter.setBrush(QColor(m_color.rgb()));
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 3, 3);
}

void WfColorLabel::mouseReleaseEvent(QMouseEvent* event) {
    if (!isClickOn(*this, *event))
        return;
    // A panel may rebuild its form while the dialog is open.
    const QPointer<WfColorLabel> self(this);
    const QColor chosen = QColorDialog::getColor(m_color, window());
    if (!self || !chosen.isValid())
        return;
    setSwatchColor(chosen);
    emit color_changed(chosen);
}

void WfPenSampleDelegate::paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const {
    const bool selected = option.state & QStyle::State_Selected;
    painter->save();
    if (selected)
        painter->fillRect(option.rect, option.palette.highlight());
    painter->setPen(option.palette.color(selected ? QPalette::HighlightedText : QPalette::Text));
    drawSample(*painter, option.rect.adjusted(kSampleMargin, 0, -kSampleMargin, 0), index.data(Qt::UserRole).toInt());
    painter->restore();
}

void QPenStyleDelegate::drawSample(QPainter& painter, const QRect& area, int code) const {
    drawMiddleLine(painter, area, 2, Qt::PenStyle(Qt::SolidLine + code));
}

void QPenWeightDelegate::drawSample(QPainter& painter, const QRect& area, int code) const {
    painter.drawText(area, Qt::AlignLeft | Qt::AlignVCenter, QString::number(code + 1));
    painter.setRenderHint(QPainter::Antialiasing);
    const int labelWidth = painter.fontMetrics().horizontalAdvance("000");
    drawMiddleLine(painter, area.adjusted(labelWidth, 0, 0, 0), (code + 1) * 0.5, Qt::SolidLine);
}

WfPenSampleComboBox::WfPenSampleComboBox(WfPenSampleDelegate* delegate, QWidget* parent)
    : WfComboBox(parent), m_delegate(delegate) {
    delegate->setParent(this);
    setItemDelegate(delegate);
}

void WfPenSampleComboBox::paintEvent(QPaintEvent* event) {
    WfComboBox::paintEvent(event);
    if (currentIndex() < 0 || !currentText().isEmpty())
        return;
    QStyleOptionComboBox option;
    initStyleOption(&option);
    const QRect field = style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
    QPainter painter(this);
    painter.setPen(palette().color(QPalette::Text));
    m_delegate->drawSample(painter, field.adjusted(2, 0, -2, 0), currentData().toInt());
}

WfLineStyleComboBox::WfLineStyleComboBox(QWidget* parent) : WfPenSampleComboBox(new QPenStyleDelegate, parent) {
    for (int code = 0; code < kLineStyleCount; ++code)
        addItem({}, code);
    connect(this, qOverload<int>(&QComboBox::currentIndexChanged), this, &WfLineStyleComboBox::style_changed);
}

WfLineWeightComboBox::WfLineWeightComboBox(QWidget* parent) : WfPenSampleComboBox(new QPenWeightDelegate, parent) {}

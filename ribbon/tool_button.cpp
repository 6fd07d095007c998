#include "ribbon/tool_button.h"

#include "ribbon/bar.h"
#include "ribbon/metrics.h"
#include "ribbon/tool_tip.h"

#include <QAction>
#include <QActionEvent>
#include <QPointer>
#include <QStyleOptionToolButton>
#include <QStylePainter>

namespace {

constexpr double kDisabledIconOpacity = 0.35;

int widthOf(const QStringList& lines, const QFontMetrics& metrics) {
    int width = 0;
    for (const QString& line : lines)
        width = std::max(width, metrics.horizontalAdvance(line));
    return width;
}

/// Broken at the blank that makes it narrowest. Chinese has none, and most of its words have two characters.
QStringList brokenLines(const QString& text, const QFontMetrics& metrics) {
    if (text.back().script() == QChar::Script_Han)
        return {text.chopped(2), text.right(2)};
    QStringList best{text};
    for (int blank = text.indexOf(u' '); blank >= 0; blank = text.indexOf(u' ', blank + 1)) {
        const QStringList lines{text.left(blank), text.mid(blank + 1)};
        if (widthOf(lines, metrics) < widthOf(best, metrics))
            best = lines;
    }
    return best;
}

void paintArrow(QPainter& painter, const QRectF& box) {
    const double unit = box.width() / 4;
    const QPointF tip(box.center().x(), box.center().y() + unit * 0.75);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.drawPolyline(QPolygonF({tip + QPointF(-unit, -unit), tip, tip + QPointF(unit, -unit)}));
}

} // namespace

SARibbonToolButton::SARibbonToolButton(QAction* action, Size size, QWidget* parent)
    : QToolButton(parent), m_fullSize(size), m_size(size) {
    setDefaultAction(action);
    setPopupMode(InstantPopup);
    setAutoRaise(true);
    // The keys shall stay with the document.
    setFocusPolicy(Qt::TabFocus);
    setCompact(false);
    if (!action->isVisible())
        hide();
}

void SARibbonToolButton::setCompact(bool compact) {
    m_size = compact ? Small : m_fullSize;
    setSizePolicy(QSizePolicy::Fixed, m_size == Large ? QSizePolicy::Minimum : QSizePolicy::Fixed);
    update();
}

QStringList SARibbonToolButton::captionLines() const {
    const bool isLong =
        fontMetrics().horizontalAdvance(text()) > scaledRibbonPixels(this, RibbonMetrics::oneLineCaption);
    QStringList lines = m_size == Large && isLong ? brokenLines(text(), fontMetrics()) : QStringList{text()};
    // Room for the arrow of a menu, and the same height for all.
    if (m_size == Large && lines.size() == 1)
        lines.append(QString());
    return lines;
}

int SARibbonToolButton::iconSide() const {
    return scaledRibbonPixels(this, m_size == Large ? RibbonMetrics::largeIcon : RibbonMetrics::smallIcon);
}

int SARibbonToolButton::arrowWidth() const {
    return defaultAction()->menu() ? scaledRibbonPixels(this, 3 * RibbonMetrics::padding) : 0;
}

QSize SARibbonToolButton::sizeHint() const {
    ensurePolished();
    const int padding = scaledRibbonPixels(this, RibbonMetrics::padding);
    const QStringList lines = captionLines();
    const int lastWidth = fontMetrics().horizontalAdvance(lines.last()) + arrowWidth();
    const QSize caption(std::max(widthOf(lines, fontMetrics()), lastWidth), lines.size() * fontMetrics().height());
    if (m_size == Small)
        return {iconSide() + caption.width() + 4 * padding, std::max(iconSide(), caption.height()) + padding};
    return {std::max(scaledRibbonPixels(this, RibbonMetrics::largeButtonWidth), caption.width() + 3 * padding),
            iconSide() + caption.height() + 2 * padding};
}

bool SARibbonToolButton::event(QEvent* event) {
    return (event->type() == QEvent::ToolTip && showRichToolTip()) || QToolButton::event(event);
}

/// Qt tells nobody that the mouse left while a menu was open, and the button would stay lit.
void SARibbonToolButton::mousePressEvent(QMouseEvent* event) {
    const QPointer<SARibbonToolButton> button(this);
    QToolButton::mousePressEvent(event);
    if (!button || !defaultAction() || !defaultAction()->menu())
        return;
    setAttribute(Qt::WA_UnderMouse, rect().contains(mapFromGlobal(QCursor::pos())));
    update();
}

void SARibbonToolButton::actionEvent(QActionEvent* event) {
    QToolButton::actionEvent(event);
    if (event->type() == QEvent::ActionChanged && defaultAction())
        setVisible(defaultAction()->isVisible());
}

bool SARibbonToolButton::showRichToolTip() {
    const QWidget* bar = parentWidget();
    while (bar && !qobject_cast<const SARibbonBar*>(bar))
        bar = bar->parentWidget();
    if (!bar)
        return false;
    // An action without a tooltip answers its caption.
    const QString help = toolTip() == text() ? QString() : toolTip();
    showRibbonToolTip({mapToGlobal({}).x(), bar->mapToGlobal({0, bar->height()}).y()}, text(), help, icon(), this);
    return true;
}

void SARibbonToolButton::paintEvent(QPaintEvent*) {
    QStylePainter painter(this);
    QStyleOptionToolButton background;
    initStyleOption(&background);
    background.text.clear();
    background.icon = {};
    background.features &= ~QStyleOptionToolButton::HasMenu;
    painter.drawComplexControl(QStyle::CC_ToolButton, background);

    const int padding = scaledRibbonPixels(this, RibbonMetrics::padding);
    const int side = iconSide();
    const QRect iconBox = m_size == Large ? QRect((width() - side) / 2, padding, side, side)
                                          : QRect(padding, (height() - side) / 2, side, side);
    painter.setOpacity(isEnabled() ? 1 : kDisabledIconOpacity);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    icon().paint(&painter, iconBox);
    painter.setOpacity(1);

    paintCaption(painter, m_size == Large ? rect().adjusted(0, side + 3 * padding / 2, 0, 0)
                                          : rect().adjusted(side + 2 * padding, padding / 2, 0, 0));
}

void SARibbonToolButton::paintCaption(QPainter& painter, const QRect& box) const {
    painter.setPen(palette().color(QPalette::ButtonText));
    const QStringList lines = captionLines();
    QRect row(box.topLeft(), QSize(0, fontMetrics().height()));
    for (int i = 0; i < lines.size(); ++i) {
        const int arrow = i == lines.size() - 1 ? arrowWidth() : 0;
        row.setWidth(fontMetrics().horizontalAdvance(lines[i]) + arrow);
        if (m_size == Large)
            row.moveLeft((box.width() - row.width()) / 2);
        painter.drawText(row, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextDontClip, lines[i]);
        if (arrow)
            paintArrow(painter, row.adjusted(row.width() - arrow, 0, 0, 0));
        row.translate(0, row.height());
    }
}

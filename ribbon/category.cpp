/*
 * Shows a row of panels on a strip inside a scroll area whose scroll bars are hidden. A resize
 * first lets fitPannels() choose the compact panels; what still doesn't fit becomes the range of
 * the horizontal scroll bar. Arrows and wheel move that bar through scrollBy(), and its signals
 * make updateArrows() show where there is more to see.
 */
#include "ribbon/category.h"

#include "ribbon/metrics.h"
#include "ribbon/pannel.h"

#include <QBoxLayout>
#include <QScrollArea>
#include <QScrollBar>
#include <QToolButton>
#include <QWheelEvent>

SARibbonCategory::SARibbonCategory(const QString& title, QWidget* parent)
    : QFrame(parent), m_scrollArea(new QScrollArea(this)), m_strip(new QWidget), m_row(new QHBoxLayout(m_strip)),
      m_leftArrow(createArrow(Qt::LeftArrow)), m_rightArrow(createArrow(Qt::RightArrow)) {
    setWindowTitle(title);
    m_row->setContentsMargins(scaledRibbonPixels(this, RibbonMetrics::padding), 0, 0, 0);
    m_row->setSpacing(0);
    m_row->addStretch();
    m_strip->setObjectName("Strip");
    m_strip->installEventFilter(this);

    m_scrollArea->setWidget(m_strip);
    m_scrollArea->setWidgetResizable(true);
    m_scrollArea->setFrameShape(NoFrame);
    m_scrollArea->setFocusPolicy(Qt::NoFocus);
    m_scrollArea->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_scrollArea->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_scrollArea->viewport()->setAutoFillBackground(false);
    const QScrollBar* position = m_scrollArea->horizontalScrollBar();
    connect(position, &QScrollBar::rangeChanged, this, &SARibbonCategory::updateArrows);
    connect(position, &QScrollBar::valueChanged, this, &SARibbonCategory::updateArrows);
}

QToolButton* SARibbonCategory::createArrow(Qt::ArrowType direction) {
    auto* arrow = new QToolButton(this);
    arrow->setText(direction == Qt::LeftArrow ? "‹" : "›");
    arrow->setFocusPolicy(Qt::NoFocus);
    arrow->hide();
    connect(arrow, &QToolButton::clicked, this,
            [this, direction] { scrollBy(direction == Qt::LeftArrow ? -width() / 2 : width() / 2); });
    return arrow;
}

SARibbonPannel* SARibbonCategory::addPannel(const QString& title) {
    auto* pannel = new SARibbonPannel(title, m_strip);
    // Before the stretch, which stays last and keeps the panels to the left: with two panels the
    // count is 3, and a third goes in at 2.
    m_row->insertWidget(m_row->count() - 1, pannel);
    return pannel;
}

SARibbonPannel* SARibbonCategory::pannelByName(const QString& title) const {
    return m_strip->findChild<SARibbonPannel*>(title, Qt::FindDirectChildrenOnly);
}

QList<SARibbonPannel*> SARibbonCategory::pannels() const {
    // In order of creation, which is also the order in the row; fitPannels() relies on it.
    return m_strip->findChildren<SARibbonPannel*>(QString(), Qt::FindDirectChildrenOnly);
}

QSize SARibbonCategory::sizeHint() const {
    return m_strip->sizeHint().expandedTo({0, scaledRibbonPixels(this, RibbonMetrics::pageHeight)});
}

QSize SARibbonCategory::minimumSizeHint() const {
    return {0, sizeHint().height()};
}

bool SARibbonCategory::eventFilter(QObject*, QEvent* event) {
    // The page has no layout of its own, so its parent must be told here that the size hint, taken
    // from the strip, may have changed.
    if (event->type() == QEvent::LayoutRequest)
        updateGeometry();
    if (event->type() != QEvent::Wheel)
        return false;
    const QPoint turn = static_cast<QWheelEvent*>(event)->angleDelta();
    // A wheel notch towards the user arrives as -120 and scrolls 120 pixels to the right.
    scrollBy(-turn.x() - turn.y());
    return true;
}

void SARibbonCategory::resizeEvent(QResizeEvent*) {
    fitPannels();
    m_scrollArea->setGeometry(rect());
    const int arrowWidth = scaledRibbonPixels(this, RibbonMetrics::smallIcon);
    m_leftArrow->setGeometry(0, 0, arrowWidth, height());
    m_rightArrow->setGeometry(width() - arrowWidth, 0, arrowWidth, height());
}

void SARibbonCategory::fitPannels() {
    const QList<SARibbonPannel*> all = pannels();
    // Starts with the margin less the page's width; adding the full widths gives what sticks out.
    // With a margin of 4, a width of 300 and panels of 150, 120 and 100, that is 74.
    int excess = m_row->contentsMargins().left() - width();
    for (SARibbonPannel* pannel : all) {
        pannel->setCompact(false);
        excess += pannel->sizeHint().width();
    }
    // If the last panel shrinks from 100 to 60, 34 remain; if the next shrinks from 120 to 70, the
    // excess is -16 and the first stays full.
    for (auto pannel = all.rbegin(); pannel != all.rend() && excess > 0; ++pannel) {
        const int fullWidth = (*pannel)->sizeHint().width();
        (*pannel)->setCompact(true);
        // A panel that gets no narrower this way goes back to full size.
        const int gain = fullWidth - (*pannel)->sizeHint().width();
        (*pannel)->setCompact(gain > 0);
        excess -= std::max(gain, 0);
    }
}

void SARibbonCategory::scrollBy(int pixels) {
    QScrollBar* position = m_scrollArea->horizontalScrollBar();
    // setValue() keeps to the bar's range, so scrolling past an end stops there.
    position->setValue(position->value() + pixels);
}

void SARibbonCategory::updateArrows() {
    const QScrollBar* position = m_scrollArea->horizontalScrollBar();
    m_leftArrow->setVisible(position->value() > position->minimum());
    m_rightArrow->setVisible(position->value() < position->maximum());
}

/*
 * Arranges buttons in a row above the title, with small ones stacked in columns. New buttons and,
 * when setCompact() rebuilds the row, the existing ones go through place(), in the order of their
 * creation. Between its calls m_openColumn remembers the column that still has room; null makes
 * the next small button begin another.
 */
#include "ribbon/pannel.h"

#include "ribbon/metrics.h"
#include "ribbon/tool_button.h"

#include <QBoxLayout>
#include <QLabel>
#include <QMenu>

SARibbonPannel::SARibbonPannel(const QString& title, QWidget* parent) : QFrame(parent), m_row(new QHBoxLayout) {
    setObjectName(title);
    setWindowTitle(title);
    auto* label = new QLabel(title, this);
    label->setAlignment(Qt::AlignCenter);

    const int padding = scaledRibbonPixels(this, RibbonMetrics::padding);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(padding, 0, padding, 0);
    column->setSpacing(0);
    column->addLayout(m_row, 1);
    column->addWidget(label);
}

SARibbonToolButton* SARibbonPannel::addLargeAction(QAction* action) {
    return place(new SARibbonToolButton(action, SARibbonToolButton::Large, this));
}

SARibbonToolButton* SARibbonPannel::addSmallAction(QAction* action) {
    return place(new SARibbonToolButton(action, SARibbonToolButton::Small, this));
}

SARibbonToolButton* SARibbonPannel::addLargeMenu(QMenu* menu) {
    return addLargeAction(menu->menuAction());
}

void SARibbonPannel::setCompact(bool compact) {
    if (std::exchange(m_isCompact, compact) == compact)
        return;
    // Takes the row apart but not the buttons: they are the panel's children, and deleting a
    // layout item leaves its widget alive.
    while (const QLayoutItem* item = m_row->takeAt(0))
        delete item;
    m_openColumn = nullptr;
    for (SARibbonToolButton* button : findChildren<SARibbonToolButton*>())
        place(button);
    // Drops the cached size hint, so that fitPannels() can measure the new width at once.
    layout()->invalidate();
    updateGeometry();
}

SARibbonToolButton* SARibbonPannel::place(SARibbonToolButton* button) {
    button->setCompact(m_isCompact);
    if (button->buttonSize() == SARibbonToolButton::Large) {
        m_row->addWidget(button);
        m_openColumn = nullptr;
        return button;
    }
    if (!m_openColumn) {
        m_openColumn = new QVBoxLayout;
        m_openColumn->setAlignment(m_isCompact ? Qt::AlignTop : Qt::Alignment());
        m_row->addLayout(m_openColumn);
    }
    m_openColumn->addWidget(button);
    // Five small buttons in succession make columns of 2, 2 and 1, or of 3 and 2 when compact.
    if (m_openColumn->count() == (m_isCompact ? 3 : 2))
        m_openColumn = nullptr;
    return button;
}

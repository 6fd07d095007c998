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
    auto* button = new SARibbonToolButton(action, SARibbonToolButton::Large, this);
    m_row->addWidget(button);
    m_openColumn = nullptr;
    return button;
}

SARibbonToolButton* SARibbonPannel::addSmallAction(QAction* action) {
    auto* button = new SARibbonToolButton(action, SARibbonToolButton::Small, this);
    if (m_openColumn) {
        std::exchange(m_openColumn, nullptr)->addWidget(button);
        return button;
    }
    m_openColumn = new QVBoxLayout;
    m_openColumn->addWidget(button);
    m_row->addLayout(m_openColumn);
    return button;
}

SARibbonToolButton* SARibbonPannel::addLargeMenu(QMenu* menu) {
    return addLargeAction(menu->menuAction());
}

#include "core/widgets/page_panel_widget.h"

#include "core/widgets/fitting_scroll_area.h"

#include <QBoxLayout>
#include <QButtonGroup>
#include <QPushButton>
#include <QStackedWidget>
#include <QVariant>

WfPagePanelWidget::WfPagePanelWidget(QWidget* parent)
    : QWidget(parent), m_pages(new QStackedWidget), m_buttons(new QButtonGroup(this)), m_buttonColumn(new QVBoxLayout),
      m_pageColumn(new QVBoxLayout) {
    auto* buttons = new QWidget;
    buttons->setLayout(m_buttonColumn);
    m_buttonColumn->setMargin(0);
    m_buttonColumn->addStretch(1);
    m_pageColumn->addWidget(m_pages, 1);

    auto* layout = new QHBoxLayout(this);
    layout->setMargin(0);
    layout->addWidget(new WfFittingScrollArea(buttons, WfFittingScrollArea::OnlyVertically));
    layout->addLayout(m_pageColumn, 1);
    connect(m_buttons, &QButtonGroup::idClicked, this, &WfPagePanelWidget::setCurrentPage);
}

void WfPagePanelWidget::addPage(const QString& title, QWidget* page) {
    const int index = m_pages->addWidget(page);
    auto* button = new QPushButton(title);
    button->setObjectName("Tab_Button");
    button->setProperty("tab_index", index);
    button->setAutoDefault(false);
    button->setCheckable(true);
    button->setChecked(index == 0);
    m_buttons->addButton(button, index);
    m_buttonColumn->insertWidget(index, button);
}

void WfPagePanelWidget::addPanelWidget(QWidget* widget) {
    m_pageColumn->addWidget(widget);
}

void WfPagePanelWidget::setButtonSpacing(int pixels) {
    m_buttonColumn->setSpacing(pixels);
}

void WfPagePanelWidget::setCurrentPage(int index) {
    if (index < 0 || index >= pageCount())
        return;
    m_buttons->button(index)->setChecked(true);
    m_pages->setCurrentIndex(index);
}

int WfPagePanelWidget::currentPageIndex() const {
    return m_pages->currentIndex();
}

int WfPagePanelWidget::pageCount() const {
    return m_pages->count();
}

QWidget* WfPagePanelWidget::pageAt(int index) const {
    return m_pages->widget(index);
}

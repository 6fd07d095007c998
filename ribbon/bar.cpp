#include "ribbon/bar.h"

#include "ribbon/category.h"
#include "ribbon/metrics.h"

#include <QBoxLayout>
#include <QStackedWidget>
#include <QTabBar>
#include <QToolBar>
#include <QToolButton>

SARibbonBar::SARibbonBar(QWidget* parent)
    : QFrame(parent), m_applicationButton(new QToolButton(this)), m_tabs(new QTabBar(this)),
      m_quickAccessBar(new QToolBar(this)), m_pages(new QStackedWidget(this)) {
    m_applicationButton->setObjectName("ApplicationButton");
    m_applicationButton->hide();
    m_tabs->setObjectName("RibbonTabs");
    m_tabs->setDrawBase(false);
    m_tabs->setExpanding(false);
    m_tabs->setFocusPolicy(Qt::NoFocus);
    m_quickAccessBar->setObjectName("QuickAccessBar");
    m_quickAccessBar->setIconSize(QSize(1, 1) * scaledRibbonPixels(this, RibbonMetrics::smallIcon));
    m_pages->setObjectName("RibbonPages");
    connect(m_tabs, &QTabBar::currentChanged, m_pages, &QStackedWidget::setCurrentIndex);

    const int margin = scaledRibbonPixels(this, RibbonMetrics::padding);
    auto* top = new QHBoxLayout;
    top->setContentsMargins(margin, 0, margin, 0);
    top->addWidget(m_applicationButton);
    top->addWidget(m_tabs, 1, Qt::AlignBottom);
    top->addWidget(m_quickAccessBar);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addLayout(top);
    column->addWidget(m_pages);
}

SARibbonCategory* SARibbonBar::addCategoryPage(const QString& title) {
    auto* page = new SARibbonCategory(title, m_pages);
    m_pages->addWidget(page);
    m_tabs->addTab(title);
    return page;
}

SARibbonCategory* SARibbonBar::categoryByName(const QString& title) const {
    for (SARibbonCategory* page : categoryPages()) {
        if (page->windowTitle() == title)
            return page;
    }
    return nullptr;
}

QList<SARibbonCategory*> SARibbonBar::categoryPages() const {
    QList<SARibbonCategory*> pages;
    for (int i = 0; i < m_pages->count(); ++i)
        pages.append(static_cast<SARibbonCategory*>(m_pages->widget(i)));
    return pages;
}

void SARibbonBar::clear() {
    for (int i = m_tabs->count() - 1; i >= 0; --i) {
        m_tabs->removeTab(i);
        QWidget* page = m_pages->widget(i);
        m_pages->removeWidget(page);
        // One of its buttons may be what has asked for this.
        page->hide();
        page->deleteLater();
    }
}

int SARibbonBar::currentIndex() const {
    return m_tabs->currentIndex();
}

void SARibbonBar::setCurrentIndex(int index) {
    m_tabs->setCurrentIndex(index);
}

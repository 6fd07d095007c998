/*
 * Builds the ribbon from a title row and, below it, a stack of pages. The tab at an index belongs
 * to the page at the same index, so addCategoryPage() and clear() change both containers together.
 * The tab bar leads: whether the user or setCurrentIndex() picks a tab, its currentChanged signal
 * moves the stack.
 */
#include "ribbon/bar.h"

#include "ribbon/category.h"
#include "ribbon/metrics.h"
#include "ribbon/window_button_group.h"

#include <QBoxLayout>
#include <QPainter>
#include <QStackedWidget>
#include <QTabBar>
#include <QToolBar>
#include <QToolButton>

namespace {

/// Shows the title of its window: in the middle of the window, or as near to it as its neighbours leave room.
class WindowTitle : public QWidget {
public:
    explicit WindowTitle(QWidget* parent) : QWidget(parent) {
        setObjectName("WindowTitle");
        setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    }

protected:
    void paintEvent(QPaintEvent*) override {
        constexpr int kClearance = 8;
        const QRect room = rect().adjusted(kClearance, 0, -kClearance, 0);
        const QString text = fontMetrics().elidedText(window()->windowTitle(), Qt::ElideRight, room.width());
        QRect place(0, 0, fontMetrics().horizontalAdvance(text), height());
        // The window's centre in this widget's coordinates. In a window 640 wide the centre is
        // 319; if this widget begins at 300, that is 19 here, and a text 100 wide would start at
        // -31. The limits below then move it to 8, the left end of the room.
        place.moveLeft(mapFrom(window(), window()->rect().center()).x() - place.width() / 2);
        place.moveLeft(qBound(room.left(), place.left(), room.right() + 1 - place.width()));
        QPainter(this).drawText(place, Qt::AlignVCenter | Qt::TextDontClip, text);
    }
};

} // namespace

// m_titleArea must stay the first member declared in the class, since the widgets of the title row
// take it as their parent while the members are initialised.
SARibbonBar::SARibbonBar(QWidget* parent)
    : QFrame(parent), m_titleArea(new QWidget(this)), m_applicationButton(new QToolButton(m_titleArea)),
      m_tabs(new QTabBar(m_titleArea)), m_quickAccessBar(new QToolBar(m_titleArea)),
      m_windowButtons(new SAWindowButtonGroup(m_titleArea)), m_pages(new QStackedWidget(this)) {
    m_titleArea->setObjectName("TitleArea");
    m_titleArea->setMinimumHeight(scaledRibbonPixels(this, RibbonMetrics::titleHeight));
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
    auto* top = new QHBoxLayout(m_titleArea);
    top->setContentsMargins(margin, 0, 0, 0);
    top->addWidget(m_applicationButton);
    top->addWidget(m_tabs, 0, Qt::AlignBottom);
    top->addWidget(new WindowTitle(m_titleArea), 1);
    top->addWidget(m_quickAccessBar);
    top->addWidget(m_windowButtons, 0, Qt::AlignTop);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(m_titleArea);
    column->addWidget(m_pages);
}

SARibbonCategory* SARibbonBar::addCategoryPage(const QString& title) {
    auto* page = new SARibbonCategory(title, m_pages);
    // The page goes in before its tab, since the first tab becomes current at once and the stack
    // is then told its index.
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
    // The cast holds because addCategoryPage() alone fills the stack.
    for (int i = 0; i < m_pages->count(); ++i)
        pages.append(static_cast<SARibbonCategory*>(m_pages->widget(i)));
    return pages;
}

void SARibbonBar::clear() {
    // From the end, so that the lower indices still match between tabs and pages: of three, 2 goes
    // first, then 1 and 0.
    for (int i = m_tabs->count() - 1; i >= 0; --i) {
        m_tabs->removeTab(i);
        QWidget* page = m_pages->widget(i);
        m_pages->removeWidget(page);
        // One of its buttons may be what has asked for this.
        page->hide();
        page->deleteLater();
    }
}

// -1 while there are no tabs.
int SARibbonBar::currentIndex() const {
    return m_tabs->currentIndex();
}

void SARibbonBar::setCurrentIndex(int index) {
    m_tabs->setCurrentIndex(index);
}

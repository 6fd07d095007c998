#include "core/view/view_tab_widget.h"

#include "core/services/iq_view.h"
#include "kit/db/database.h"
#include "platform/file_manager.h"

#include <QHelpEvent>
#include <QMenu>
#include <QTabBar>
#include <QToolTip>

namespace {

/// Shortens the longest names first, and none to less than about twelve letters: then the tabs scroll.
class DrawingTabBar : public QTabBar {
protected:
    QSize tabSizeHint(int index) const override {
        const QSize wanted = QTabBar::tabSizeHint(index);
        return {std::min(wanted.width(), widestTab()), wanted.height()};
    }
    QSize minimumTabSizeHint(int index) const override { return tabSizeHint(index); }

private:
    int widestTab() const {
        std::vector<int> widths;
        for (int tab = 0; tab < count(); ++tab)
            widths.push_back(QTabBar::tabSizeHint(tab).width());
        std::sort(widths.begin(), widths.end());
        int room = parentWidget()->width();
        for (size_t tab = 0; tab < widths.size(); ++tab) {
            const int share = room / int(widths.size() - tab);
            if (widths[tab] > share)
                return std::max(share, leastWidth());
            room -= widths[tab];
        }
        return QWIDGETSIZE_MAX;
    }

    int leastWidth() const {
        const int aroundText =
            QTabBar::tabSizeHint(0).width() - fontMetrics().size(Qt::TextShowMnemonic, tabText(0)).width();
        return aroundText + 12 * fontMetrics().averageCharWidth();
    }
};

} // namespace

WfViewTabWidget::WfViewTabWidget(QWidget* parent) : QTabWidget(parent) {
    setTabBar(new DrawingTabBar);
    setObjectName("MdiArea");
    setTabsClosable(true);
    tabBar()->setObjectName("DrawingTabbar");
    tabBar()->setElideMode(Qt::ElideMiddle);
    tabBar()->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(tabBar(), &QWidget::customContextMenuRequested, this, &WfViewTabWidget::showTabMenu);
}

OdDbDatabase* WfViewTabWidget::databaseOfTab(int index) const {
    const IqView* view = qobject_cast<IqView*>(widget(index));
    return view ? view->getDatabase() : nullptr;
}

void WfViewTabWidget::resizeEvent(QResizeEvent* event) {
    // The widths of the tabs depend on ours, and this is how a tab bar is told to lay them out again.
    tabBar()->setElideMode(Qt::ElideMiddle);
    QTabWidget::resizeEvent(event);
}

bool WfViewTabWidget::event(QEvent* event) {
    if (event->type() != QEvent::ToolTip)
        return QTabWidget::event(event);
    const QPoint position = static_cast<QHelpEvent*>(event)->globalPos();
    const OdDbDatabase* database = databaseOfTab(tabBar()->tabAt(tabBar()->mapFromGlobal(position)));
    if (!database || database->getFilename().isEmpty())
        return QTabWidget::event(event);
    QToolTip::showText(position, database->getFilename(), this);
    return true;
}

void WfViewTabWidget::showTabMenu(const QPoint& position) {
    const int index = tabBar()->tabAt(position);
    const OdDbDatabase* database = databaseOfTab(index);
    if (!database)
        return;
    QMenu menu;
    QWidget* page = widget(index);
    menu.addAction(tr("关闭"), page, [this, page] { emit tabCloseRequested(indexOf(page)); });
    menu.addAction(tr("浏览文件"), [path = QString(database->getFilename())] { showInFileManager(path); });
    menu.exec(tabBar()->mapToGlobal(position));
}

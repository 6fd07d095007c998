#include "core/view/view_tab_widget.h"

#include "core/services/iq_view.h"
#include "kit/db/database.h"
#include "platform/file_manager.h"

#include <QHelpEvent>
#include <QMenu>
#include <QTabBar>
#include <QToolTip>

WfViewTabWidget::WfViewTabWidget(QWidget* parent) : QTabWidget(parent) {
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

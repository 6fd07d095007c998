#include "core/view/view_system.h"

#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"
#include "core/services/iq_rev_system.h"
#include "core/services/refresh_events.h"
#include "core/view/view.h"
#include "kit/db/database.h"

#include <QTabWidget>

bool OdqViewSystem::acceptViewClose(OdqView& view) {
    const QPointer<OdqView> closing = &view;
    const OdDbDatabasePtr db = view.getDatabase();
    const int otherTabs = liveViews(db, IqView::kTabView).size() - (view.viewMode() == IqView::kTabView);
    IqConsole* console = getIqConsole();
    const bool isLast = otherTabs == 0 && view.viewMode() != IqView::kPrintPreview;
    if (isLast && console && !console->closeDatabase(db))
        return false;
    if (closing && closing->getDatabase())
        removeView(*closing);
    updateViewTitles(db, false);
    return true;
}

void OdqViewSystem::refresh(const QString&, const QString&) {
    const OdDbDatabase* closing = getIqConsole()->currentDatabase();
    guarded([&] {
        for (const QPointer<OdqView>& view : QList(m_views)) {
            if (view && view->getDatabase() == closing)
                removeView(*view);
        }
    });
}

void OdqViewSystem::removeView(OdqView& view) {
    if (IqRevDiff* comparison = comparisonOf(&view); comparison && view.viewMode() == IqView::kTabView)
        comparison->clear();
    m_views.removeAll(&view);
    const auto isOfView = [&view](const PostOperation& operation) { return operation.view == &view; };
    view.discard();
    m_operations.erase(std::remove_if(m_operations.begin(), m_operations.end(), isOfView), m_operations.end());
    if (m_tabs)
        m_tabs->removeTab(m_tabs->indexOf(&view));
    if (view.viewMode() != IqView::kPrintPreview)
        getIqApplication()->refresh(RefreshEvent::windowRemoved, view.identity());
}

void OdqViewSystem::closePrintPreviewView(OdDbDatabase* db) {
    if (OdqView* view = db ? liveViews(db, IqView::kPrintPreview).value(0) : nullptr)
        view->closeView();
}

void OdqViewSystem::closeComparisonView(OdDbDatabase* db) {
    if (OdqView* view = db ? liveViews(db, IqView::kComparison).value(0) : nullptr)
        view->closeView();
}

bool OdqViewSystem::closeViews(OdDbDatabase* db) {
    if (!db)
        return currentTabView() && currentTabView()->closeView();
    const QList<IqView*> closing = views(db);
    return std::all_of(closing.begin(), closing.end(), std::mem_fn(&IqView::closeView));
}

bool OdqViewSystem::closeAllViews(const QList<OdDbDatabase*>& except) {
    for (const QPointer<OdqView>& view : QList(m_views)) {
        if (view && view->viewMode() == IqView::kTabView && !except.contains(view->getDatabase()) && !view->closeView())
            return false;
    }
    return true;
}

void OdqViewSystem::requestCloseTab(OdDbDatabase* db) {
    if (db && m_tabs)
        onTabCloseRequested(m_tabs->indexOf(liveViews(db, IqView::kTabView).value(0)));
}

/// The index is good for this moment only; the view is closed later.
void OdqViewSystem::onTabCloseRequested(int tabIndex) {
    if (const QPointer view = qobject_cast<OdqView*>(m_tabs->widget(tabIndex)))
        QTimer::singleShot(0, this, [this, view] { closeTab(view); });
}

void OdqViewSystem::closeTab(const QPointer<OdqView>& view) {
    IqConsole* console = getIqConsole();
    if (!view || !console)
        return;
    console->tryUntilDone(this, [=] {
        const OdDbDatabasePtr db = view ? view->getDatabase() : nullptr;
        if (!db)
            return true;
        if (console->abortCommand(db))
            return false;
        closeViews(db);
        if (OdqView* next = currentTabView())
            next->setFocus();
        return true;
    });
}

#include "core/view/view_system.h"

#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"
#include "core/services/iq_main_window.h"
#include "core/services/iq_rev_system.h"
#include "core/services/module_names.h"
#include "core/services/refresh_events.h"
#include "core/view/render_area.h"
#include "core/view/view.h"
#include "kit/gs/module.h"

#include <QApplication>
#include <QTabWidget>

OdqViewSystem::OdqViewSystem() : m_tabs(viewTabWidget()) {
    getIqApplication()->registerSharedObject(RefreshEvent::databaseClosed, this);
    if (!m_tabs)
        return;
    connect(m_tabs, &QTabWidget::currentChanged, this, &OdqViewSystem::activateCurrentTab, Qt::QueuedConnection);
    connect(m_tabs, &QTabWidget::tabCloseRequested, this, &OdqViewSystem::onTabCloseRequested);
}

OdqViewSystem::~OdqViewSystem() {
    getIqApplication()->unregisterSharedObject(RefreshEvent::databaseClosed, this);
    for (const QPointer<OdqView>& view : QList(m_views)) {
        if (view)
            removeView(*view);
    }
}

OdGsModulePtr OdqViewSystem::getGsModule() {
    return odCast<OdGsBaseModule>(odrxDynamicLinker()->loadModule(ModuleName::openGl));
}

// Finding views

QList<OdqView*> OdqViewSystem::liveViews(const OdDbDatabase* db, IqView::ViewMode mode) const {
    QList<OdqView*> found;
    for (OdqView* view : m_views) {
        if (view && view->viewMode() == mode && (!db || view->getDatabase() == db))
            found.append(view);
    }
    return found;
}

QList<OdqView*> OdqViewSystem::workingViews(const OdDbDatabase* db) const {
    if (!db)
        return {};
    for (const IqView::ViewMode mode : {IqView::kPrintPreview, IqView::kComparison}) {
        if (const QList<OdqView*> detached = liveViews(db, mode); !detached.isEmpty())
            return detached;
    }
    QList<OdqView*> tabViews = liveViews(db, IqView::kTabView);
    if (const int current = tabViews.indexOf(currentTabView()); current > 0)
        tabViews.move(current, 0);
    return tabViews;
}

OdqView* OdqViewSystem::currentTabView() const {
    return m_tabs ? qobject_cast<OdqView*>(m_tabs->currentWidget()) : nullptr;
}

IqView* OdqViewSystem::getView(OdDbDatabase* db, bool makeCurrent, bool* single) {
    const QList<OdqView*> found = workingViews(db);
    if (single)
        *single = found.size() < 2;
    if (makeCurrent && !found.isEmpty())
        found.first()->makeCurrentTab();
    return found.value(0);
}

QList<IqView*> OdqViewSystem::views(OdDbDatabase* db) const {
    const QList<OdqView*> found = db ? liveViews(db, IqView::kTabView) : QList<OdqView*>();
    return {found.begin(), found.end()};
}

IqView* OdqViewSystem::viewAt(QPoint& point, bool makeCurrent, bool) {
    const auto* area = qobject_cast<WfRenderArea*>(QApplication::widgetAt(point));
    auto* view = area ? qobject_cast<OdqView*>(area->parentWidget()) : nullptr;
    if (!view)
        return nullptr;
    if (makeCurrent)
        view->makeCurrentTab();
    point = area->mapFromGlobal(point);
    return view;
}

// Making views

OdqView* OdqViewSystem::addView(OdDbDatabase* db, IqView::ViewMode mode) {
    auto* view = new OdqView(*this, db, mode);
    m_views.removeAll(nullptr);
    m_views.prepend(view);
    if (mode == IqView::kTabView && m_tabs) {
        m_tabs->setCurrentIndex(m_tabs->addTab(view, "Drawing"));
        updateViewTitles(db, false);
        if (const IqConsole* console = getIqConsole(); !console || !console->isTyping())
            view->setFocus();
    }
    guarded([view] { view->updateLayoutTabs(); });
    return view;
}

IqView* OdqViewSystem::createViews(OdDbDatabase* db) {
    return db ? addView(db, IqView::kTabView) : nullptr;
}

IqView* OdqViewSystem::detachedView(OdDbDatabase* db, IqView::ViewMode mode, QWidget** widget) {
    OdqView* view = db ? liveViews(db, mode).value(0) : nullptr;
    if (db && !view)
        view = addView(db, mode);
    if (widget)
        *widget = view;
    return view;
}

IqView* OdqViewSystem::createPrintPreviewView(OdDbDatabase* db, QWidget** widget) {
    return detachedView(db, IqView::kPrintPreview, widget);
}

IqView* OdqViewSystem::createComparisonView(OdDbDatabase* db, QWidget** widget) {
    return detachedView(db, IqView::kComparison, widget);
}

// The current tab

void OdqViewSystem::activateCurrentTab() {
    if (IqConsole* console = getIqConsole())
        console->tryUntilDone(this, [=] {
            OdqView* view = currentTabView();
            if (!view || view == m_lastActivated)
                return true;
            // What runs in the drawing that is left must end first. "open" makes tabs current itself, and ends by
            // itself.
            OdDbDatabase* left = m_lastActivated ? m_lastActivated->getDatabase() : nullptr;
            if (console->isOpenRunning() || (left && console->cancelRunningCommand(left)))
                return false;
            m_lastActivated = view;
            console->activateDatabase(view->getDatabase());
            updateViewTitles(nullptr, true);
            return true;
        });
}

bool OdqViewSystem::activateViewByTitle(const QString& title) {
    if (currentTabView() && currentTabView()->windowTitle() == title)
        return true;
    for (OdqView* view : liveViews(nullptr, IqView::kTabView)) {
        if (view->windowTitle() == title) {
            view->makeCurrentTab();
            return true;
        }
    }
    return false;
}

void OdqViewSystem::updateViewTitles(OdDbDatabase* db, bool force) {
    IqApplication* application = getIqApplication();
    if (!db) {
        if (const OdqView* current = currentTabView(); current && force)
            application->refresh(RefreshEvent::windowActivated, current->windowTitle());
        return;
    }
    const QString plain = getIqConsole() ? getIqConsole()->tabTitle(db) : QString();
    const QList<OdqView*> tabViews = liveViews(db, IqView::kTabView);
    int number = 0;
    for (OdqView* view : tabViews) {
        QString title = plain;
        if (tabViews.size() > 1)
            title += u':' + (comparisonOf(view) ? "diff" : QString::number(++number));
        if (!force && view->windowTitle() == title)
            continue;
        if (!force && !view->windowTitle().isEmpty())
            application->refresh(RefreshEvent::windowRemoved, view->identity());
        view->setWindowTitle(title);
        if (m_tabs)
            m_tabs->setTabText(m_tabs->indexOf(view), QString(title).replace(u'&', "&&"));
        application->refresh(RefreshEvent::windowAdded, title);
    }
}

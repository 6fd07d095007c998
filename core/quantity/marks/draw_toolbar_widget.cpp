/*
 * Fits the floating frame to the panels of the current drawing. A new or destroyed panel, a
 * resized tab bar and a change of database all lead to adjustToContents(), which forgets dead
 * panels, shows the matching ones and then places the frame.
 */
#include "core/quantity/marks/draw_toolbar_widget.h"

#include "core/app/refresh_events.h"
#include "core/console/iq_console.h"

#include <QTabBar>
#include <QTabWidget>
#include <QVBoxLayout>

namespace {

const OdDbDatabase* currentDrawing() {
    return getIqConsole() ? getIqConsole()->currentDatabase() : nullptr;
}

} // namespace

WfDrawToolbarWidget::WfDrawToolbarWidget(QTabWidget& drawingTabs) : QFrame(&drawingTabs), m_drawingTabs(drawingTabs) {
    setCursor(Qt::ArrowCursor);
    (new QVBoxLayout(this))->setContentsMargins(6, 6, 6, 6);
    // The frame stands right below the tab bar, so it has to follow the bar's height.
    drawingTabs.tabBar()->installEventFilter(this);
    getIqApplication()->registerSharedObject(RefreshEvent::databaseChanged, this);
    adjustToContents();
}

WfDrawToolbarWidget::~WfDrawToolbarWidget() {
    // The callers own the panels, so they must leave before the base class deletes its children.
    for (const Attached& attached : m_attached) {
        if (attached.panel)
            attached.panel->setParent(nullptr);
    }
}

void WfDrawToolbarWidget::attach(QWidget& panel) {
    if (panel.layout())
        panel.layout()->setContentsMargins(0, 0, 0, 0);
    layout()->addWidget(&panel);
    // The drawing is only compared later and never dereferenced, so its pointer may outlive it.
    m_attached.push_back({&panel, currentDrawing()});
    // Queued, so that the panel has left the layout by then.
    connect(&panel, &QObject::destroyed, this, &WfDrawToolbarWidget::adjustToContents, Qt::QueuedConnection);
    adjustToContents();
}

void WfDrawToolbarWidget::refresh(const QString&, const QString&) {
    adjustToContents();
}

bool WfDrawToolbarWidget::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::Resize)
        adjustToContents();
    // The tab bar still has to handle the event itself.
    return false;
}

void WfDrawToolbarWidget::adjustToContents() {
    const auto isGone = [](const Attached& attached) { return !attached.panel; };
    // The loop below dereferences each panel, so the dead ones must go first.
    m_attached.erase(std::remove_if(m_attached.begin(), m_attached.end(), isGone), m_attached.end());
    for (const Attached& attached : m_attached)
        attached.panel->setVisible(attached.drawing == currentDrawing());
    // Hidden panels take no room in a layout, so the size is right only after the visibility has
    // been set.
    layout()->activate();
    setGeometry({QPoint(2, m_drawingTabs.tabBar()->height() + 1), layout()->totalSizeHint()});
    setVisible(!layout()->isEmpty());
    // Otherwise a drawing's page could cover the frame.
    raise();
}

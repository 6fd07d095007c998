#include "core/widgets/dock_tab_panel.h"

#include "core/services/iq_application.h"
#include "core/services/iq_main_window.h"
#include "core/services/refresh_events.h"
#include "core/services/settings.h"
#include "core/widgets/dpi_adaptation.h"

#include <QAction>
#include <QCoreApplication>
#include <QDockWidget>
#include <QHideEvent>
#include <QSplitter>
#include <QTabBar>
#include <QTabWidget>
#include <qtadvanceddocking/DockAreaWidget.h>
#include <qtadvanceddocking/DockManager.h>
#include <qtadvanceddocking/DockWidgetTab.h>

namespace {

/// Below this, the rows of a panel at a side can't be read.
constexpr int kLeastUsefulWidth = 280;
/// On a low screen a panel at the bottom must leave the drawing its room.
constexpr double kLargestShareOfHeight = 0.4;

/// Variables such as "opmstate" tell the ribbon's buttons which panels are open.
void reportPanels() {
    getIqApplication()->refresh(RefreshEvent::appvarChanged);
}

/// Gives one section its size at the cost of the largest other one.
void resizeSection(QSplitter& splitter, int index, int size) {
    QList<int> sizes = splitter.sizes();
    const int growth = size - std::exchange(sizes[index], 0);
    int& largest = *std::max_element(sizes.begin(), sizes.end());
    largest -= growth;
    sizes[index] = size;
    splitter.setSizes(sizes);
}

/// When it closes, Qt would give the keyboard to whichever widget comes next.
class PanelPages : public QTabWidget {
    /// Tab would end at the hidden bar of one of the panels. Otherwise these stay in the way: of a floating panel that
    /// is merely clicked on, Qt would give the keyboard to the first field.
    bool focusNextPrevChild(bool isForward) override {
        const auto panels = window()->findChildren<QTabWidget*>(objectName());
        const auto setPolicy = [&](Qt::FocusPolicy policy) {
            for (QTabWidget* panel : panels)
                panel->setFocusPolicy(policy);
        };
        setPolicy(Qt::NoFocus);
        const bool isFound = QTabWidget::focusNextPrevChild(isForward);
        setPolicy(Qt::TabFocus);
        return isFound;
    }

    void hideEvent(QHideEvent* event) override {
        if (!event->spontaneous() && isAncestorOf(window()->focusWidget()))
            focusDrawing();
        QTabWidget::hideEvent(event);
    }
};

} // namespace

WfDockTabPanel::WfDockTabPanel(QWidget* parent, const QString& title, const QString& objectName)
    : m_tabWidget(new PanelPages) {
    const bool isForeignWindow = getIqApplication()->mainWindow() && !getIqMainWindow();
    if (isForeignWindow)
        fillPlainDock(title, parent);
    else
        fillDock(title, parent);
    dockWidget()->setObjectName(objectName);
    m_tabWidget->setObjectName("PanelPages");
    m_tabWidget->tabBar()->hide();
}

WfDockTabPanel::~WfDockTabPanel() {
    if (m_dock && m_dock->dockManager())
        m_dock->dockManager()->removeDockWidget(m_dock);
    delete dockWidget();
}

void WfDockTabPanel::fillDock(const QString& title, QWidget* parent) {
    m_dock = new ads::CDockWidget(title, parent);
    // The pages scroll by themselves: in a low dock there would be two bars side by side.
    m_dock->setWidget(m_tabWidget, ads::CDockWidget::ForceNoScrollArea);
    // Queued: only then has the splitter been laid out with the panel in it.
    const auto onChange = [this] {
        applyWantedSize();
        reportPanels();
    };
    QObject::connect(m_dock, &ads::CDockWidget::visibilityChanged, m_dock, onChange, Qt::QueuedConnection);
    // Who clicks on the title of a page that is there to be typed into means its field. Queued: the page isn't in front
    // yet.
    const auto enterPage = [this] {
        if (QWidget* page = m_tabWidget->currentWidget(); page && page->focusProxy())
            page->setFocus();
    };
    QObject::connect(m_dock->tabWidget(), &ads::CDockWidgetTab::clicked, m_tabWidget, enterPage, Qt::QueuedConnection);
}

void WfDockTabPanel::fillPlainDock(const QString& title, QWidget* parent) {
    m_plainDock = new QDockWidget(title, parent);
    m_plainDock->setWidget(m_tabWidget);
    QObject::connect(m_plainDock, &QDockWidget::visibilityChanged, m_plainDock, reportPanels, Qt::QueuedConnection);
}

QWidget* WfDockTabPanel::dockWidget() const {
    return m_dock ? static_cast<QWidget*>(m_dock) : m_plainDock;
}

QTabWidget* WfDockTabPanel::tabWidget() const {
    return m_tabWidget;
}

void WfDockTabPanel::dockHidden(const QString& settingsGroup, Qt::DockWidgetArea usualArea, int usualSize) {
    const WfSettings settings("Ui");
    const int area = settings.value(settingsGroup + "/area").toInt();
    const bool isArea = area == Qt::LeftDockWidgetArea || area == Qt::RightDockWidgetArea ||
                        area == Qt::TopDockWidgetArea || area == Qt::BottomDockWidgetArea;
    dockPanel(isArea ? Qt::DockWidgetArea(area) : usualArea);
    showPanel(false);

    const bool isAtSide = usualArea == Qt::LeftDockWidgetArea || usualArea == Qt::RightDockWidgetArea;
    const QString sizeKey = isAtSide ? "w" : "h";
    if (usualSize == 0)
        usualSize = settings.value(sizeKey, 580).toInt() / (isAtSide ? 5 : 3);
    setPanelSize(settings.value(settingsGroup + '/' + sizeKey, usualSize).toInt());
}

void WfDockTabPanel::dockPanel(Qt::DockWidgetArea area) {
    if (m_plainDock)
        getIqApplication()->mainWindow()->addDockWidget(area, m_plainDock);
    else if (IqMainWindow* window = getIqMainWindow())
        window->addPanel(area, m_dock);
}

void WfDockTabPanel::setPanelSize(int pixels) {
    m_wantedSize = pixels;
    applyWantedSize();
}

void WfDockTabPanel::applyWantedSize() {
    if (!m_dock || !m_dock->isVisible() || !m_dock->dockAreaWidget())
        return;
    int size = std::exchange(m_wantedSize, 0);
    auto* splitter = qobject_cast<QSplitter*>(m_dock->dockAreaWidget()->parentWidget());
    const bool isAtSide = splitter && splitter->orientation() == Qt::Horizontal;
    // The library forgets how wide a closed panel was when the one beside it is undocked.
    const bool isSqueezed = isAtSide && m_dock->width() <= m_dock->minimumSizeHint().width();
    if (!splitter || (size <= 0 && !isSqueezed))
        return;
    if (isAtSide)
        size = std::max(size, qRound(kLeastUsefulWidth * dpiScale(m_dock)));
    else
        size = std::min(size, qRound(splitter->height() * kLargestShareOfHeight));
    resizeSection(*splitter, splitter->indexOf(m_dock->dockAreaWidget()), size);
}

void WfDockTabPanel::setPanelMaximumHeight(int pixels) {
    if (m_dock)
        m_dock->setMaximumHeight(pixels * 9 / 10);
}

void WfDockTabPanel::hideToggleViewAction() {
    (m_dock ? m_dock->toggleViewAction() : m_plainDock->toggleViewAction())->setVisible(false);
}

void WfDockTabPanel::showPanel(bool shown) {
    // A tool that starts shows panels that are open: the library would give the keyboard to a floating one.
    if (m_dock && shown && !m_dock->isClosed())
        m_dock->setAsCurrentTab();
    else if (m_dock)
        m_dock->toggleView(shown);
    else if (m_plainDock)
        m_plainDock->setVisible(shown);
    if (!shown || !dockWidget())
        return;
    dockWidget()->raise();
    // At once, so that the caller can centre something in what is left of the view.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
    applyWantedSize();
}

bool WfDockTabPanel::isPanelInFront() const {
    // Not isVisible(): the window itself may be hidden.
    return m_dock ? !m_dock->isClosed() && m_dock->isCurrentTab() : m_plainDock && !m_plainDock->isHidden();
}

bool isPanelPages(const QWidget& widget) {
    return dynamic_cast<const PanelPages*>(&widget);
}

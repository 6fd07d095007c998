/*
 * Sets up the main window and turns what happens to it into console commands. Drawings dropped on
 * it or handed over, the help key and the console key are posted for the console to run later;
 * only a dropped piece of a drawing is inserted at once. The constructor starts the core when the
 * window is built, and the destructor stops it. Closing may take two rounds: the first has the
 * open drawings closed by a command, the second lets the window go.
 */
#include "core/mainwindow/main_window.h"

#include "core/console/clipboard_drawing.h"
#include "core/mainwindow/welcome_widget.h"
#include "core/services/command_line_arguments.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_application.h"
#include "core/services/iq_console.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "core/services/options.h"
#include "core/view/view_tab_widget.h"
#include "core/widgets/dock_manager.h"
#include "core/widgets/widget_geometry.h"
#include "kit/base/file_search.h"
#include "kit/base/numbers.h"

#include <QApplication>
#include <QClipboard>
#include <QCloseEvent>
#include <QMimeData>
#include <QShortcut>
#include <QStackedWidget>
#include <QStatusBar>
#include <QTabWidget>
#include <QTimer>

namespace {

// Does nothing while there is no console, so the shortcuts may be pressed at any time.
void post(const QString& command) {
    if (IqConsole* console = getIqConsole())
        guarded([&] { console->postponeCommand(command); });
}

QStringList drawingsIn(const QMimeData* data) {
    QStringList paths;
    // Links that aren't local files give an empty path, and files of other kinds fail the name
    // check; both are passed over.
    for (const QUrl& url : data ? data->urls() : QList<QUrl>()) {
        const QString path = url.toLocalFile();
        if (odIsDrawingName(path))
            paths.append(path);
    }
    return paths;
}

bool takesDrawingData(const QMimeData* data) {
    return getIqConsole() && getIqConsole()->currentDatabase() && hasClipboardDrawing(data);
}

// Coordinates in the form the command line takes. A z within 1e-10 of zero is left out: (1, 2, 0)
// gives two numbers, (1, 2, 3) gives three.
QString pointText(const OdGePoint3d& point) {
    QString text = odFormatDouble(point.x) + u',' + odFormatDouble(point.y);
    if (std::abs(point.z) > 1e-10)
        text += u',' + odFormatDouble(point.z);
    return text;
}

/// Inserts a piece of a drawing where it was dropped. False outside of a view.
bool insertAt(QPoint position, const QMimeData& data) {
    IqView* view = getIqViewSystem() ? getIqViewSystem()->viewAt(position, true, true) : nullptr;
    OdGePoint3d point;
    // All checks come before the clipboard is replaced, so a drop that misses leaves its content
    // alone.
    if (!view || !view->getDatabase() || !view->widgetToWorld(position, 0, IqView::kActiveViewport, point))
        return false;
    // The command takes it from there.
    QApplication::clipboard()->setMimeData(copyClipboardDrawing(data));
    getIqConsole()->executeWords({"dropgeom", pointText(point)}, false, view->getDatabase());
    return true;
}

/// Never as a move, after which the sender would delete the file.
void acceptAsCopy(QDropEvent& event) {
    event.setDropAction(Qt::CopyAction);
    event.accept();
}

} // namespace

WfMainWindow::WfMainWindow() : SARibbonMainWindow(nullptr, WrenfelTheme) {
    // createCenter() runs as an argument here, so the drawing tabs exist before the dock manager
    // does.
    m_dockManager = new WfDockManager(this, tr("图纸预览"), createCenter());
    setWindowTitle(tr("翎岫(%1)").arg(WfOptions::appVersion()));
    // That of the application, since floating panels show it too.
    QApplication::setWindowIcon(QIcon(":/WrenfelLogo.png"));
    setMinimumWidth(240);
    setAcceptDrops(true);
    statusBar()->setSizeGripEnabled(false);
    connect(new QShortcut(Qt::Key_F1, this), &QShortcut::activated, this, &WfMainWindow::showHelp);
    // Application-wide, so that the key also works while a floating panel has the focus.
    new QShortcut(Qt::Key_F12, this, this, &WfMainWindow::revertConsoleVisibility, Qt::ApplicationShortcut);
    restoreWidgetGeometry(this, {}, 1200, 600);
    // Last, because the core is handed a window that should be complete by then.
    getIqApplication()->startCore(this);
}

WfMainWindow::~WfMainWindow() {
    // Guarded, so that a failure in stopping the core neither leaves the destructor nor keeps the
    // options from being written.
    guarded([] { getIqApplication()->stopCore(); });
    WfOptions::instance()->toJson();
    getIqApplication()->setMainWindow(nullptr);
}

void WfMainWindow::addPanel(Qt::DockWidgetArea area, ads::CDockWidget* panel) {
    m_dockManager->addPanel(area, panel);
}

QWidget* WfMainWindow::createCenter() {
    auto* stack = new QStackedWidget;
    stack->addWidget(new WfWelcomeWidget_V2);

    m_drawingTabs = new WfViewTabWidget;

    stack->addWidget(m_drawingTabs);
    // Page 0 is the welcome page, page 1 the drawings. Without tabs the index is -1, so the
    // comparison gives 0; any tab gives 1.
    connect(m_drawingTabs, &QTabWidget::currentChanged, stack, [stack](int tab) { stack->setCurrentIndex(tab >= 0); });
    return stack;
}

void WfMainWindow::takeHandedOverDrawing(const QString& drawing) {
    if (isMinimized())
        showMaximized();
    raise();
    // Without a window manager, an open question would lie under the window now.
    QWidget* front = QApplication::activeModalWidget() ? QApplication::activeModalWidget() : this;
    front->raise();
    front->activateWindow();
    if (drawing.isEmpty())
        return;
    m_handedOver.append(drawing);
    // With more than one in the list, an earlier call is still waiting for a question to be
    // answered, and its timer will take this drawing along.
    if (m_handedOver.size() == 1)
        openHandedOverDrawings();
}

/// Not behind an open question, which would seem to be about the new drawing.
void WfMainWindow::openHandedOverDrawings() {
    constexpr int kRetryMs = 200;
    if (QApplication::activeModalWidget()) {
        QTimer::singleShot(kRetryMs, this, &WfMainWindow::openHandedOverDrawings);
        return;
    }
    // The list is emptied before the loop, so a drawing that arrives from now on counts as the
    // first again and starts a new round.
    for (const QString& drawing : std::exchange(m_handedOver, {})) {
        if (IqConsole* console = getIqConsole())
            guarded([&] { console->postponeWords(commandForDrawing(drawing), true, IqConsole::anyDatabase(), 100); });
    }
}

void WfMainWindow::revertConsoleVisibility() {
    const IqConsole* console = getIqConsole();
    post(console && console->isConsoleOpen() ? "commandlinehide" : "commandline");
}

void WfMainWindow::showHelp() {
    post("help");
}

void WfMainWindow::dragEnterEvent(QDragEnterEvent* event) {
    if (!takesDrawingData(event->mimeData()) && drawingsIn(event->mimeData()).isEmpty())
        event->ignore();
    else
        acceptAsCopy(*event);
}

void WfMainWindow::dropEvent(QDropEvent* event) {
    // Drawing data goes before files: if the mime data holds both, it is inserted and the files
    // aren't opened.
    if (takesDrawingData(event->mimeData())) {
        bool isInserted = false;
        guarded([&] { isInserted = insertAt(mapToGlobal(event->pos()), *event->mimeData()); });
        isInserted ? acceptAsCopy(*event) : event->ignore();
        return;
    }
    IqConsole* console = getIqConsole();
    const QStringList paths = drawingsIn(event->mimeData());
    if (!console || paths.isEmpty()) {
        event->ignore();
        return;
    }
    // Each file has its own guard, so one that fails doesn't keep the rest from being opened.
    for (const QString& path : paths)
        guarded([&] { console->postponeWords({"open", path}, true, IqConsole::anyDatabase()); });
    acceptAsCopy(*event);
}

void WfMainWindow::closeEvent(QCloseEvent* event) {
    guarded([&] { event->setAccepted(prepareToClose()); });
}

// True when the window may close now. While a drawing is being opened it may not, and the wish is
// passed to the application. With drawings open, "quit" is posted and this returns false; when the
// command closes the window again and no drawing is left, the last part runs.
bool WfMainWindow::prepareToClose() {
    IqConsole* console = getIqConsole();
    if (console && console->isOpenRunning()) {
        getIqApplication()->requestRestart(false);
        return false;
    }
    if (console && !console->openDatabases().empty()) {
        // The command closes the drawings, which may ask questions, and then closes this window again.
        post("^C^C quit");
        return false;
    }
    if (console)
        console->abortCommand();
    // Reached only when the window really closes, so a refused attempt saves nothing.
    saveWidgetGeometry(this, {});
    return true;
}

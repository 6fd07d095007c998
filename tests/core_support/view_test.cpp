/*
 * Shows a small plan in the main window and turns positions in its render area into mouse, wheel
 * and key input. The constructor draws the plan, opens it and waits until it can be rendered.
 * Mouse input goes through `Hand` to the canvas of the current drawing, which is looked up at each
 * call and so follows a change of drawing. Acts noted by `atWait` form a chain in which each one
 * registers its successor when it has ended.
 */
#include "tests/core_support/view_test.h"

#include "core/mainwindow/main_window.h"
#include "tests/core_support/hand.h"

#include <QApplication>
#include <QTabBar>
#include <QWindow>
#include <QtTest/qtestkeyboard.h>

namespace {

QWindow* window() {
    return dialogParent()->windowHandle();
}

QWidget* canvas() {
    return viewOf(getIqConsole()->currentDatabase())->renderWidget();
}

} // namespace

ShownViewTest::ShownViewTest() {
    plan.add(polyline(rectangle(0, 0, 200, 100), {}, true), 7);
    plan.add(solidHatch({rectangle(10, 10, 50, 30)}), 1);
    CircleData column = circle({150, 50}, 25);
    column.lineWeight = OdLineWeight(100);
    plan.add(column, 3);
    plan.add(text("Hall", {20, 65}, 18), 2);
    plan.beginSheet();
    plan.add(viewport({148, 105}, {200, 120}, {100, 50}, 150));
    plan.endBlock();
    // Back from the sheet that was just drawn, so that the drawing opens with its first layout.
    plan.database->setCurrentLayout(plan.database->layouts().front());

    mainWindow().resize(900, 700);
    mainWindow().show();
    show(plan.database, "/plans/Hall.dwg");
    // Positions and pictures need an exposed window and a valid device, which come only while
    // events are handled.
    EXPECT_TRUE(waitFor([] { return window()->isExposed() && view().getGsDevice()->isValid(); }));
}

void ShownViewTest::show(OdDbDatabase* database, const QString& path) {
    // The console has to know the drawing before views are made for it, as `view()` finds them by
    // the console's current database.
    console().addDatabase(database, path);
    views().createViews(database)->renderWidget()->setFixedSize(400, 300);
    QApplication::processEvents();
}

OdqView& ShownViewTest::view() {
    return dynamic_cast<OdqView&>(*viewOf(console().currentDatabase()));
}

OdGePoint3d ShownViewTest::worldAt(const QPoint& position) {
    OdGePoint3d point;
    EXPECT_TRUE(view().widgetToWorld(position, 0, IqView::kActiveViewport, point));
    return point;
}

QPoint ShownViewTest::pixelOf(const OdGePoint3d& point) {
    QPointF position;
    EXPECT_TRUE(view().worldToWidget(point, 0, IqView::kActiveViewport, position));
    // Rounded to the nearest pixel: (12.6, 7.4) becomes (13, 7).
    return position.toPoint();
}

QImage ShownViewTest::screen() {
    return view().renderPixmap(0, 0).toImage();
}

void ShownViewTest::press(const QPoint& position, Qt::MouseButton button) {
    Hand::press(*canvas(), position, button);
}

void ShownViewTest::release(const QPoint& position, Qt::MouseButton button) {
    Hand::release(*canvas(), position, button);
}

void ShownViewTest::click(const QPoint& position, Qt::MouseButton button) {
    Hand::click(*canvas(), position, button);
}

void ShownViewTest::move(const QPoint& position) {
    Hand::move(*canvas(), position);
}

void ShownViewTest::drag(const QPoint& from, const QPoint& to, Qt::MouseButton button) {
    Hand::drag(*canvas(), from, to, button);
}

void ShownViewTest::atWait(std::function<void()> act) {
    m_acts.push_back(std::move(act));
    // With more than one in the list a chain is already under way and will come to this act by
    // itself.
    if (m_acts.size() == 1)
        awaitNextAct();
}

void ShownViewTest::awaitNextAct() {
    ConsoleTest::atWait([this] {
        // The act stays in the list while it runs. One that notes another thus makes the size 2,
        // and no second chain begins.
        m_acts.front()();
        m_acts.pop_front();
        if (!m_acts.empty())
            awaitNextAct();
    });
}

void ShownViewTest::dragAtWait(const QPoint& from, const QPoint& to) {
    atWait([=] { drag(from, to, Qt::LeftButton); });
}

void ShownViewTest::turnWheel(const QPoint& position, int notches) {
    const QPoint at = canvas()->mapTo(dialogParent(), position);
    // One event for each notch, as a real wheel sends them: -3 gives three of -120, and 0 gives
    // none.
    for (int i = 0; i < std::abs(notches); ++i) {
        QWheelEvent event(at, window()->mapToGlobal(at), {}, {0, notches > 0 ? 120 : -120}, {}, {}, Qt::NoScrollPhase,
                          false);
        QApplication::sendEvent(window(), &event);
    }
}

/// There is no window manager that gives the window the focus, so keys go to the view itself.
void ShownViewTest::key(Qt::Key key, Qt::KeyboardModifiers modifiers) {
    QTest::keyClick(&view(), key, modifiers);
}

void ShownViewTest::clickLayoutTab(int index) {
    auto* bar = view().findChild<QTabBar*>("DrawingLayoutBar");
    Hand::click(*bar, bar->tabRect(index).center());
    // Tabs and layouts are counted alike. The wait allows for a change of layout that comes only
    // after the click has returned.
    EXPECT_TRUE(waitFor([index] {
        const OdDbDatabase* database = console().currentDatabase();
        return database->currentLayoutId() == database->layouts().at(index);
    }));
}

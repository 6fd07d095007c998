#pragma once

#include "core/services/iq_view_system.h"
#include "core/view/view.h"
#include "kit/gs/view.h"
#include "tests/core_support/console_test.h"
#include "tests/support/near.h"
#include "tests/support/sketch.h"

/// A small plan in a tab of the shown main window, and a hand on the mouse. The events enter at the window, as those
/// of the window system do. Positions are pixels of the render area, which is 400 by 300.
class ShownViewTest : public ConsoleTest {
protected:
    ShownViewTest();

    static IqViewSystem& views() { return *getIqViewSystem(); }
    /// Of the current drawing.
    static OdqView& view();
    static OdGsView& gsView() { return *view().getActiveModelGsView(); }
    static void show(OdDbDatabase* database, const QString& path);
    static void run(const QString& command) { console().executeCommand(command); }

    static OdGePoint3d worldAt(const QPoint& position);
    static QPoint pixelOf(const OdGePoint3d& point);
    static QImage screen();

    static void press(const QPoint& position, Qt::MouseButton button = Qt::LeftButton);
    static void release(const QPoint& position, Qt::MouseButton button = Qt::LeftButton);
    static void click(const QPoint& position, Qt::MouseButton button = Qt::LeftButton);
    static void move(const QPoint& position);
    static void drag(const QPoint& from, const QPoint& to, Qt::MouseButton button);
    static void turnWheel(const QPoint& position, int notches);
    static void key(Qt::Key key, Qt::KeyboardModifiers modifiers = {});
    static void clickLayoutTab(int index);
    /// Unlike those of the console's fixture, an act begins only when the one before has ended: mouse events run
    /// the event loop.
    void atWait(std::function<void()> act);
    /// For a command that asks for the two ends of a drag.
    void dragAtWait(const QPoint& from, const QPoint& to);

    /// A room from (0, 0) to (200, 100) with a red fill, a heavy circle and a name; and a sheet that shows it.
    Sketch plan;

private:
    void awaitNextAct();

    std::deque<std::function<void()>> m_acts;
};

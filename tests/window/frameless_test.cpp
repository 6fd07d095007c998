// The window moves and resizes itself here, since no window manager runs beside the tests.

#include "ribbon/bar.h"
#include "ribbon/main_window.h"
#include "tests/core_support/application_test.h"
#include "tests/core_support/hand.h"

#include <QAbstractButton>
#include <QApplication>
#include <QScreen>
#include <QTest>
#include <QWindow>

namespace {

// Drives a ribbon main window with made-up mouse input and checks how it moves, resizes, shapes
// the cursor and answers its title buttons. Each test gets a new window, shown and awaited at the
// start rectangle, so results can be compared with fixed coordinates. The helpers take points of
// the screen and subtract the window's position at that moment, which keeps a point valid while
// the window itself moves under it.
class FramelessWindow : public testing::Test {
protected:
    FramelessWindow() {
        window.ribbonBar()->addCategoryPage("Page");
        window.setMinimumSize(300, 200);
        window.setGeometry(start);
        window.show();
        EXPECT_TRUE(waitFor([this] { return window.geometry() == start; }));
    }

    /// All in pixels of the screen.
    void press(const QPoint& at) { Hand::press(window, at - window.pos()); }
    void move(const QPoint& to) {
        Hand::move(window, to - window.pos());
        QApplication::processEvents();
    }
    void release(const QPoint& at) {
        Hand::release(window, at - window.pos());
        QApplication::processEvents();
    }
    // Goes by way of the halfway point, so the window sees two moves before the release and not
    // one jump.
    void drag(const QPoint& from, const QPoint& to) {
        press(from);
        move((from + to) / 2);
        move(to);
        release(to);
    }
    QWindow* handle() const { return window.windowHandle(); }
    QPoint title() const { return window.pos() + QPoint(window.width() / 2, 15); }

    const QRect start{100, 100, 500, 300};
    SARibbonMainWindow window;
};

TEST_F(FramelessWindow, IsMovedByItsTitleAreaAlone) {
    drag(title(), title() + QPoint(60, 40));
    EXPECT_EQ(window.geometry(), start.translated(60, 40));
    // This press lies 200 pixels below the title point, inside the content, so dragging from there
    // has to leave the window in place.
    drag(title() + QPoint(0, 200), title());
    EXPECT_EQ(window.geometry(), start.translated(60, 40));
    // A hand that trembles during a click moves nothing.
    drag(title(), title() + QPoint(2, 1));
    EXPECT_EQ(window.geometry(), start.translated(60, 40));
}

TEST_F(FramelessWindow, IsResizedAtItsEdgesOnceTheButtonIsReleased) {
    // QRect counts its last pixel, so bottomRight() of the start is (599, 399) and the corner
    // pressed is (597, 397).
    const QPoint corner = start.bottomRight() - QPoint(2, 2);
    press(corner);
    move(corner + QPoint(50, 30));
    EXPECT_EQ(window.geometry(), start);
    release(corner + QPoint(50, 30));
    // The edge lands on the pointer itself, (647, 427), without keeping the 2 pixels between press
    // and edge.
    EXPECT_EQ(window.geometry().bottomRight(), corner + QPoint(50, 30));

    // Where it would get too narrow, the width stays as it was on the way; the height follows.
    const QRect before = window.geometry();
    // With the right edge at 647, the halfway point at x = 324 leaves a width of 324, but the end
    // at x = 547 would leave 101, below the minimum of 300.
    drag(before.topLeft() + QPoint(1, 1), before.topRight() - QPoint(100, 20));
    EXPECT_GE(window.width(), 300);
    EXPECT_EQ(window.geometry().right(), before.right());
    EXPECT_EQ(window.geometry().top(), before.top() - 20);
}

TEST_F(FramelessWindow, ShowsAtItsEdgesWhatADragWouldDo) {
    const struct {
        QPoint at;
        Qt::CursorShape shape;
    } cases[] = {{start.topLeft() + QPoint(2, 2), Qt::SizeFDiagCursor},
                 {start.bottomLeft() + QPoint(2, -2), Qt::SizeBDiagCursor},
                 {{start.right() - 3, start.center().y()}, Qt::SizeHorCursor},
                 {{start.center().x(), start.bottom() - 3}, Qt::SizeVerCursor},
                 {start.center(), Qt::ArrowCursor}};
    for (const auto& expected : cases) {
        move(expected.at);
        EXPECT_EQ(handle()->cursor().shape(), expected.shape);
    }
}

TEST_F(FramelessWindow, HasATitleToDoubleClickAndButtons) {
    // The first double click maximizes and the second restores; title() is asked anew because the
    // window's size has changed.
    for (const bool maximized : {true, false}) {
        Hand::doubleClick(window, title() - window.pos());
        EXPECT_EQ(window.isMaximized(), maximized);
    }
    const auto click = [this](const char* name) { window.findChild<QAbstractButton*>(name)->click(); };
    // The second round shows that the rectangle to return to survives a full cycle.
    for (int round = 0; round < 2; ++round) {
        click("MaximizeButton");
        EXPECT_TRUE(waitFor([this] { return window.geometry().contains(window.screen()->geometry()); }));
        EXPECT_TRUE(window.isMaximized());
        click("MaximizeButton");
        EXPECT_TRUE(waitFor([this] { return window.geometry() == start; }));
    }
    click("MinimizeButton");
    EXPECT_TRUE(window.isMinimized());
    click("CloseButton");
    EXPECT_FALSE(window.isVisible());
}

} // namespace

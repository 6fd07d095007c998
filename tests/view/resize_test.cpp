#include "core/widgets/dock_tab_panel.h"
#include "tests/core_support/view_test.h"

TEST_F(ShownViewTest, APanelCoversTheDrawingWithoutMovingItAndAWindowScalesIt) {
    QWidget& area = *view().renderWidget();
    area.setMinimumSize(50, 50);
    area.setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
    const auto cornersInWindow = [&] {
        screen();
        return QLine(area.mapTo(area.window(), pixelOf({0, 0, 0})), area.mapTo(area.window(), pixelOf({200, 100, 0})));
    };
    ASSERT_TRUE(waitFor([&] { return area.width() > 800; }));
    const QLine before = cornersInWindow();

    for (const Qt::DockWidgetArea side : {Qt::LeftDockWidgetArea, Qt::BottomDockWidgetArea}) {
        const QSize uncovered = area.size();
        WfDockTabPanel panel(area.window(), "Panel", "Panel");
        panel.dockPanel(side);
        panel.showPanel(true);
        ASSERT_TRUE(waitFor([&] { return area.size() != uncovered; }));
        const QLine after = cornersInWindow();
        EXPECT_LE((after.p1() - before.p1()).manhattanLength() + (after.p2() - before.p2()).manhattanLength(), 2);
    }

    area.window()->resize(area.window()->size() * 2);
    EXPECT_TRUE(waitFor([&] { return cornersInWindow().dx() > before.dx() * 3 / 2; }));
}

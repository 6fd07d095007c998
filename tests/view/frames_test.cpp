#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/view/point_formatter.h"
#include "core/view/rectangle_drawable.h"
#include "tests/core_support/view_test.h"
#include "tests/support/pictures.h"

namespace {

class Frames : public ShownViewTest {};

TEST_F(Frames, ARectangleStandsAroundItsBoxUntilItIsTakenAway) {
    const QImage plain = screen();
    const auto frame = WfRectangleDrawable::createObject(view().getGsModel(true));
    frame->setColor(OdCmEntityColor(255, 0, 255));
    frame->setExtents({{50, 20, 0}, {90, 60, 0}}, 0.25);
    frame->addToView(gsView());
    const auto at = [](const OdGePoint3d& point) { return screen().pixel(pixelOf(point)) & 0xffffff; };
    EXPECT_EQ(at({40, 40, 0}), 0xff00ffu);
    EXPECT_NE(at({50, 40, 0}), 0xff00ffu);

    frame->removeFromView(gsView());
    EXPECT_EQ(differingPixels(screen(), plain), 0);
}

TEST_F(Frames, PointsAreGivenInTheUsersSystemAndScale) {
    EXPECT_EQ(WfPointFormatter().format({1.005, -2, 7}), "(1.00, -2.00)");

    plan.database->edit<ViewportRecordData>(plan.database->activeViewportId())->ucs = {
        {100, 0, 0}, {0, 1, 0}, {-1, 0, 0}};
    const WfPointFormatter formatter(plan.database);
    EXPECT_TRUE(isNear(formatter.toUserPoint({100, 50, 0}, true), {50, 0, 0}));
    EXPECT_TRUE(isNear(formatter.fromUserPoint({50, 0, 0}), {100, 50, 0}));

    WfQuantityScaleManager& scales = *quantityModelOf(plan.database)->detailTable()->scaleManager();
    scales.setCurrentScale(0, scales.addScale({}, 0, 20));
    EXPECT_TRUE(isNear(formatter.toUserPoint({100, 50, 0}, true), {1000, 0, 0}));
    EXPECT_TRUE(isNear(formatter.toUserPoint({100, 50, 0}, false), {50, 0, 0}));

    // A scale leads to millimetres, which are no feet.
    plan.database->setSysVar("LUNITS", {OdResBuf::kRtInt16, int64_t(4)});
    scales.setCurrentScale(0, scales.addScale({}, 0, 25.4));
    EXPECT_EQ(formatter.format(formatter.toUserPoint({100, 2460, 0}, true)), "(205', 0\")");
    scales.setCurrentScale(0, scales.addScale({}, 0, 1));
    EXPECT_EQ(formatter.format(formatter.toUserPoint({100, 2460, 0}, true)), "(205', 0\")") << "without a scale";
}

} // namespace

#include "tests/selection/selection_test.h"

#include "core/filecmds/open_drawing.h"
#include "core/quantity/model/item_types.h"
#include "core/quantity/model/model.h"
#include "core/services/iq_quantity_table_system.h"

#include <QAbstractButton>
#include <QMessageBox>

SelectionTest::SelectionTest() {
    show(sketch.database, "/plans/Sketch.dwg");
    loadQuantityData(sketch.database);
    lookAt({100, 50, 0});
}

void SelectionTest::lookAt(const OdGePoint3d& point, double unitsPerPixel) {
    gsView().setView(point + OdGeVector3d::kZAxis, point, OdGeVector3d::kYAxis, 400 * unitsPerPixel,
                     300 * unitsPerPixel);
}

WfQuantityDetailItem* SelectionTest::measure(const OdGePoint2d& from, const OdGePoint2d& to) {
    return addLength(OdGePoint3d(from), OdGePoint3d(to));
}

void SelectionTest::showSheet() {
    sketch.beginSheet();
    sketch.add(viewport({148, 105}, {200, 120}, {100, 50}, 240));
    view().updateLayoutTabs();
    lookAt({148, 105, 0});
}

void SelectionTest::closeSketch() {
    const AtNextDialog discard([](QDialog& box) { static_cast<QMessageBox&>(box).button(QMessageBox::No)->click(); });
    EXPECT_TRUE(views().closeViews(sketch.database));
}

ArcData arc(OdGePoint2d center, double radius, double startAngle, double endAngle) {
    ArcData arc;
    arc.center = OdGePoint3d(center);
    arc.radius = radius;
    arc.startAngle = startAngle;
    arc.endAngle = endAngle;
    return arc;
}

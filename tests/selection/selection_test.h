#pragma once

#include "core/quantity/model/detail_table.h"
#include "core/selection/entity_picker.h"
#include "tests/core_support/view_test.h"

/// An empty drawing of its own, shown with one unit to a pixel around (100, 50).
class SelectionTest : public ShownViewTest {
protected:
    SelectionTest();

    /// Puts the point into the middle of the view.
    static void lookAt(const OdGePoint3d& point, double unitsPerPixel = 1);
    static WfEntityPicker pickerAt(double x, double y) { return {&view(), {x, y, 0}}; }
    /// A measured length.
    static WfQuantityDetailItem* measure(const OdGePoint2d& from, const OdGePoint2d& to);
    /// Gives the drawing a sheet, on whose (148, 105) a viewport shows (100, 50) at half its size, and goes there.
    void showSheet();
    /// Without saving.
    void closeSketch();

    Sketch sketch;
};

ArcData arc(OdGePoint2d center, double radius, double startAngle, double endAngle);

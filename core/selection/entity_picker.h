#pragma once

#include "core/drawing/pick_record.h"
#include "core/quantity/model/polygon2d.h"

#include <functional>

class IqView;
class OdGsDevice;
class OdGsView;
class QPoint;

/// Notes over several picks whether all that was picked lies at one height.
struct WfElevationCheck {
    enum State { kNothingSeen, kOneLevel, kSeveralLevels };

    void add(double height);

    double z = 0;
    State state = kNothingSeen;
};

/// Tells what lies under a point of a view, or in a window. Made on the stack for one question. Points and results are
/// in the coordinates of the active Gs view: on paper, what is seen through a viewport comes back in the paper's.
/// Marks are never found. The elevation checks may be null.
struct WfEntityPicker {
    using OutlineCheck = std::function<bool(const WfPolygon2d&)>;

    WfEntityPicker(const IqView* view, const OdGePoint3d& point, bool crossing = false)
        : view(view), point(point), crossing(crossing) {}

    /// Negative for no limit.
    void setMaxCount(int count) { maxCount = count; }

    /// The nearest first. The paper hides what the viewports show.
    WfPickRecords pick() const;
    /// In drawing order, on a sheet first what lies on the paper and then what each viewport shows, nothing twice. A
    /// window that is dragged up and to the left is a crossing one, too.
    WfPickRecords pickWindow(const OdGePoint3d& corner) const;

    // An upright edge has no length in plan. These give it only where nothing else lies, and note no height for it.

    /// The line segment, at z = 0, or the circular arc under the cursor; null when there is none.
    WfCurvePtr pickGeometry(WfElevationCheck* elevation) const;
    /// The same as a list.
    WfCurveList pickGeometries(WfElevationCheck* elevation) const;

    /// The whole outline under the cursor. One that is taken makes way for another whose line is there, too.
    std::optional<WfPolygon2d> pickPolygon(WfElevationCheck* elevation, const OutlineCheck& isTaken = {}) const;
    /// All outlines but those of dimensions, also in a reference that reaches beyond the window. `leftOut` counts the
    /// curves that have none, such as splines.
    std::vector<WfPolygon2d> pickPolygonsInWindow(const OdGePoint3d& corner, WfElevationCheck* elevation,
                                                  int* leftOut = nullptr) const;
    /// The closed polyline, circle or hatch loop under the cursor. One that is taken is none, and where another has a
    /// line in common with it, that line means the other.
    std::optional<WfPolygon2d> pickArea(WfElevationCheck* elevation, const OutlineCheck& isTaken = {}) const;

    /// How long a unit of the drawing is in what these give, by the viewports that the window touches: of several the
    /// shortest. 1 where there is none.
    double drawingUnit(const OdGePoint3d& corner) const;

    /// Whether a curve is under the cursor of which none of these make anything, such as a spline.
    bool isOnFreeCurve() const;

    const IqView* view;
    OdGePoint3d point;
    bool crossing;
    bool takesParts = false; ///< Whether a window takes what it holds of a larger reference.
    bool takesFaces = false; ///< Whether a window takes the edges of 3D faces.
    bool takesBars = false;  ///< Whether a click on a thin fill means its length, and no outline.
    int maxCount = 10;
};

/// One step of the picks above, for a reactor of one's own: in one of viewportsToSearch(). All records of the reactor
/// get that index.
void pickEntitiesAt(const IqView& view, int viewport, const OdGePoint3d& point, WfSelectBaseReactor& reactor);
void pickEntitiesInWindow(const IqView& view, int viewport, const OdGePoint3d& first, const OdGePoint3d& second,
                          bool forceCrossing, WfSelectBaseReactor& reactor);

/// Gives records of several Gs views of a device the places where one sees them in one of these, which looks at its
/// world from above.
void placeAsSeenIn(const OdGsView& view, const OdGsDevice& device, WfPickRecords& records);
/// What a device shows in a box of pixels, or what crosses it, as seen in its first Gs view. It needs no tab.
WfPickRecords pickEntitiesInBox(OdGsDevice& device, const QPoint& corner, const QPoint& opposite);

/// The longest lines and arcs that are drawn around the way from one point to another, but for dimensions.
WfCurveList followLine(const IqView& view, const OdGePoint3d& from, const OdGePoint3d& to);

/// `point`, moved onto the horizontal or the vertical through `base`, whichever is nearer.
OdGePoint3d orthoPoint(const OdGePoint3d& base, OdGePoint3d point);

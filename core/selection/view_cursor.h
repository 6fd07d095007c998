#pragma once

#include "core/quantity/model/polygon2d.h"
#include "kit/db/object_id.h"
#include "kit/ge/matrix.h"

class IqView;
class OdGeCurve3d;
class OdGsSelectionReactor;
class OdGsView;
class QPoint;
struct WfPickRecord;

/// The Gs views that a pick tries, in order: the active one in model space, else the paper and then each viewport.
std::vector<int> viewportsToSearch(const IqView& view);
/// The half side of the square that the cursor picks with, in device pixels.
int apertureOf(const IqView& view);
/// The whole device pixel at a point of the Gs view's world.
QPoint devicePointOf(const OdGsView& view, const OdGePoint3d& point);
/// Whether a point that a command has got is still on the screen. A frame that begins elsewhere is forgotten, not
/// meant.
bool isInSight(const IqView& view, const OdGePoint3d& point);
/// Whether a hand that has pressed at one point and let go at the other has drawn a frame. Else it meant what lies
/// under the press, and has slipped.
bool isFrame(const IqView& view, const OdGePoint3d& press, const OdGePoint3d& release);

/// Whether the layers show the entity that a pick record's path leads to, on a sheet through that viewport. A piece of
/// its picture may lie on a layer of its own.
bool isSeen(const OdDbObjectIdArray& path, OdDbObjectId viewport, OdDbObjectId layerOfPiece = {});

/// The cursor as one Gs view of a view sees it. "World" is that of the Gs view; "layout" that of the active one, in
/// which commands get their points. Valid until the camera or the device changes.
class WfViewCursor {
public:
    /// `point` lies in the layout; `viewport` is an index into the device, or -1.
    WfViewCursor(const IqView& view, int viewport, const OdGePoint3d& point);

    /// Null when there is no such view; nothing is hit then.
    OdGsView* gsView() const { return m_gsView; }
    /// The viewport or tile that it shows; null when there is no such view.
    OdDbObjectId viewportId() const;
    const OdGePoint3d& point() const { return m_point; }
    int aperture() const { return m_aperture; }
    const OdGeMatrix3d& worldToLayout() const { return m_toLayout; }

    /// False for a point outside a viewport of the paper.
    bool shows(const OdGePoint3d& point) const;
    double pixelsTo(const OdGePoint3d& point) const;
    double pixelsBetween(const OdGePoint3d& a, const OdGePoint3d& b) const;
    /// The point of the curve that appears nearest.
    OdGePoint3d nearestOn(const OdGeCurve3d& curve) const;
    bool touches(const OdGeCurve3d& curve) const;
    /// Visits the edges of the record's entity that are seen, in the coordinates of its block.
    void forEachSeenEdge(const WfPickRecord& record, const std::function<void(const OdGeCurve3d&)>& visit) const;
    /// Those that the cursor touches, in the world, the nearest first.
    WfCurveList touchedEdges(const WfPickRecord& record) const;

    /// Tells the reactor what lies in the aperture, the nearest first.
    void select(OdGsSelectionReactor& reactor) const { select(reactor, m_aperture); }
    /// The same in a larger or smaller square, whose half side is given in pixels.
    void select(OdGsSelectionReactor& reactor, int reach) const;

private:
    double pixelsToEdge(const OdGeCurve3d& edge, const OdGeMatrix3d& toWorld, const OdGeMatrix3d& toDevice) const;
    WfCurvePtr visiblePartOf(const struct InfiniteLineData& line, const OdGeMatrix3d& toWorld) const;

    OdGsView* m_gsView = nullptr;
    bool m_isClipped;
    int m_aperture;
    OdGePoint2d m_pixel;
    OdGePoint3d m_point;
    OdGeMatrix3d m_toDevice, m_fromDevice, m_toLayout;
};

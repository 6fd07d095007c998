#include "core/selection/view_cursor.h"

#include "core/drawing/pick_record.h"
#include "core/drawing/view_queries.h"
#include "core/services/iq_view.h"
#include "kit/db/database.h"
#include "kit/db/geometry/edges.h"
#include "kit/db/host_services.h"
#include "kit/db/records/curves.h"
#include "kit/db/records/views.h"
#include "kit/gi/style.h"
#include "kit/gs/device.h"
#include "kit/gs/view.h"

#include <QWidget>

#include <map>
#include <numeric>

namespace {

constexpr double kOutOfReach = 1e300;
/// Seen from afar, a whole contour or mesh lies in the aperture. Crossings are sought in pairs, so there is a limit.
constexpr size_t kMostEdges = 8;

QPoint rounded(const OdGePoint2d& pixel) {
    const auto whole = [](double value) { return int(std::clamp(std::floor(value + 0.5), -1e9, 1e9)); };
    return {whole(pixel.x), whole(pixel.y)};
}

} // namespace

std::vector<int> viewportsToSearch(const IqView& view) {
    if (view.isModelLayoutShown() || !view.getGsDevice())
        return {IqView::kActiveViewport};
    std::vector<int> indexes(size_t(view.getGsDevice()->numViews()));
    std::iota(indexes.begin(), indexes.end(), 0);
    return indexes;
}

int apertureOf(const IqView& view) {
    const double ratio = view.pixelRatio();
    return qRound(view.getDatabase()->appServices()->variable("APERTURE").getInt16() * ratio);
}

QPoint devicePointOf(const OdGsView& view, const OdGePoint3d& point) {
    return rounded((view.worldToDeviceMatrix() * point).convert2d());
}

bool isInSight(const IqView& view, const OdGePoint3d& point) {
    const OdGsView* active = view.getActiveModelGsView();
    if (!active)
        return false;
    const OdGePoint2d pixel = (active->worldToDeviceMatrix() * point).convert2d();
    return active->pointInViewport(pixel) && layoutGsView(view)->pointInViewport(pixel);
}

bool isFrame(const IqView& view, const OdGePoint3d& press, const OdGePoint3d& release) {
    const OdGsView& gsView = *view.getActiveModelGsView();
    const QPoint way = devicePointOf(gsView, release) - devicePointOf(gsView, press);
    return std::max(std::abs(way.x()), std::abs(way.y())) > 2 * apertureOf(view);
}

bool isSeen(const OdDbObjectIdArray& path, OdDbObjectId viewport, OdDbObjectId layerOfPiece) {
    const auto* seenThrough = viewport.data<ViewportData>();
    const auto isFrozen = [&](OdDbObjectId layer) {
        return seenThrough && std::count(seenThrough->frozenLayers.begin(), seenThrough->frozenLayers.end(), layer) > 0;
    };
    std::optional<OdGiAppearance> look;
    for (auto step = path.rbegin(); step != path.rend(); ++step) {
        if (!step->isValid())
            return false;
        const auto* entity = step->data<EntityData>();
        if (!entity)
            continue;
        OdGiStyle style;
        style.layer = step + 1 == path.rend() && !layerOfPiece.isNull() ? layerOfPiece : entity->layer;
        look = odgiResolve(style, look ? &*look : nullptr);
        if (entity->invisible || look->frozen || isFrozen(look->layer))
            return false;
    }
    return !look || !look->off;
}

WfViewCursor::WfViewCursor(const IqView& view, int viewport, const OdGePoint3d& point)
    : m_isClipped(viewport > 0), m_aperture(apertureOf(view)), m_point(point) {
    OdGsView* active = view.getActiveModelGsView();
    if (!active || viewport >= view.getGsDevice()->numViews())
        return;
    m_gsView = viewport < 0 ? active : view.getGsDevice()->viewAt(viewport);
    m_toDevice = m_gsView->worldToDeviceMatrix();
    m_fromDevice = m_toDevice.inverse();
    m_pixel = (active->worldToDeviceMatrix() * point).convert2d();
    if (m_gsView == active)
        return;
    m_point = m_fromDevice * OdGePoint3d(m_pixel);
    m_toLayout = matrixBetween(*m_gsView, *active);
}

OdDbObjectId WfViewCursor::viewportId() const {
    return m_gsView ? m_gsView->clientViewInfo().viewportObjectId : OdDbObjectId();
}

bool WfViewCursor::shows(const OdGePoint3d& point) const {
    return m_gsView && (!m_isClipped || m_gsView->pointInViewport((m_toDevice * point).convert2d()));
}

double WfViewCursor::pixelsTo(const OdGePoint3d& point) const {
    return (m_toDevice * point).convert2d().distanceTo(m_pixel);
}

double WfViewCursor::pixelsBetween(const OdGePoint3d& a, const OdGePoint3d& b) const {
    return (m_toDevice * a).convert2d().distanceTo((m_toDevice * b).convert2d());
}

OdGePoint3d WfViewCursor::nearestOn(const OdGeCurve3d& curve) const {
    if (curve.type() == OdGe::kLineSeg3d && !m_toDevice.isPerspective()) {
        const OdGeLineSeg2d seen((m_toDevice * curve.startPoint()).convert2d(),
                                 (m_toDevice * curve.endPoint()).convert2d());
        return curve.evalPoint(std::clamp(seen.paramOf(m_pixel), 0.0, 1.0));
    }
    // The cursor is a line of sight: move along it to the depth of what was found, until that stays the same.
    OdGePoint3d from = m_point, nearest;
    for (int round = 0; round < 16; ++round) {
        nearest = curve.closestPointTo(from);
        const OdGePoint3d level = m_fromDevice * OdGePoint3d(m_pixel, (m_toDevice * nearest).z);
        if (level.distanceTo(from) <= 1e-3 * level.distanceTo(nearest))
            break;
        from = level;
    }
    return nearest;
}

bool WfViewCursor::touches(const OdGeCurve3d& curve) const {
    return pixelsToEdge(curve, {}, m_toDevice) <= m_aperture;
}

double WfViewCursor::pixelsToEdge(const OdGeCurve3d& edge, const OdGeMatrix3d& toWorld,
                                  const OdGeMatrix3d& toDevice) const {
    if (edge.type() == OdGe::kLineSeg3d)
        return OdGeLineSeg2d((toDevice * edge.startPoint()).convert2d(), (toDevice * edge.endPoint()).convert2d())
            .distanceTo(m_pixel);
    OdGeExtents3d box = edge.extents();
    box.transformBy(toDevice);
    box.inflate(m_aperture);
    return box.convert2d().contains(m_pixel) ? pixelsTo(nearestOn(*transformedCurve(edge, toWorld))) : kOutOfReach;
}

/// Long enough for its ends and its middle to be out of reach, except for the start of a ray.
WfCurvePtr WfViewCursor::visiblePartOf(const InfiniteLineData& line, const OdGeMatrix3d& toWorld) const {
    const OdGePoint3d base = toWorld * line.basePoint;
    const OdGeVector3d way = (toWorld * line.direction).normalOr(OdGeVector3d::kXAxis);
    const double reach = base.distanceTo(m_point) + m_gsView->fieldWidth();
    return std::make_unique<OdGeLineSeg3d>(line.is<RayData>() ? base : base - way * reach, base + way * (5 * reach));
}

void WfViewCursor::forEachSeenEdge(const WfPickRecord& record, const OdDbEdgeVisitor& visit) const {
    forEachEdge(record.entity->data(), record.entity->database(), visit,
                [&](OdDbObjectId layer) { return isSeen(record.path, viewportId(), layer); });
}

WfCurveList WfViewCursor::touchedEdges(const WfPickRecord& record) const {
    WfCurveList edges;
    if (!record.entity || !m_gsView)
        return edges;
    if (const auto* line = record.entity->data().as<InfiniteLineData>()) {
        edges.push_back(visiblePartOf(*line, *record.transform));
        return edges;
    }
    std::multimap<double, WfCurvePtr> nearest;
    const OdGeMatrix3d toDevice = m_toDevice * *record.transform;
    forEachSeenEdge(record, [&](const OdGeCurve3d& edge) {
        const double distance = pixelsToEdge(edge, *record.transform, toDevice);
        if (!(distance <= m_aperture) || (nearest.size() == kMostEdges && distance >= nearest.rbegin()->first))
            return;
        nearest.emplace(distance, transformedCurve(edge, *record.transform));
        if (nearest.size() > kMostEdges)
            nearest.erase(std::prev(nearest.end()));
    });
    for (auto& [distance, edge] : nearest)
        edges.push_back(std::move(edge));
    return edges;
}

void WfViewCursor::select(OdGsSelectionReactor& reactor, int reach) const {
    if (!shows(m_point))
        return;
    const QPoint centre = rounded(m_pixel), side(reach, reach);
    const OdGsDCPoint corners[] = {centre - side, centre + side};
    m_gsView->select(corners, &reactor, OdGsView::kCrossing);
}

#include "core/measure/segment_chain.h"

#include "kit/ge/line_seg.h"

#include <QGuiApplication>

namespace {

constexpr OdGeTol kTolerance(kShortestLength);

bool areOnOneLine(const OdGePoint3d& a, const OdGePoint3d& b, const OdGePoint3d& c) {
    return (b - a).isParallelTo(c - a, kTolerance);
}

double planDistance(const OdGePoint3d& a, const OdGePoint3d& b) {
    return a.convert2d().distanceTo(b.convert2d());
}

/// Corners with the bulges of the segments that start there. A corner that is given twice keeps the later bulge.
class OutlineCorners {
public:
    void add(const OdGePoint3d& point, double bulge) {
        if (!m_points.empty() && m_points.back().isEqualTo(point.convert2d(), kTolerance)) {
            m_bulges.back() = bulge;
            return;
        }
        m_points.push_back(point.convert2d());
        m_bulges.push_back(bulge);
    }

    std::optional<WfPolygon2d> polygon() && {
        if (m_points.size() > 1 && m_points.back().isEqualTo(m_points.front(), kTolerance)) {
            m_points.pop_back();
            m_bulges.pop_back();
        }
        if (m_points.size() < 2)
            return {};
        return WfPolygon2d(std::move(m_points), std::move(m_bulges));
    }

private:
    OdGePoint2dArray m_points;
    OdGeDoubleArray m_bulges;
};

} // namespace

OdGePoint3d orthoWithShift(const OdGePoint3d& base, const OdGePoint3d& point) {
    return QGuiApplication::keyboardModifiers() & Qt::ShiftModifier ? orthoPoint(base, point) : point;
}

bool WfChainSegment::isComplete() const {
    return isPicked() ? polygon.has_value() : points.size() == (kind == WfInputMode::Arc ? 3 : 2);
}

bool WfChainSegment::accepts(const OdGePoint3d& point) const {
    const auto isThere = [&](const OdGePoint3d& given) { return given.isEqualTo(point, kTolerance); };
    return std::none_of(points.begin(), points.end(), isThere) &&
           (points.size() < 2 || !areOnOneLine(points[0], points[1], point));
}

OdGePoint3d WfChainSegment::constrained(const OdGePoint3d& point) const {
    return kind == WfInputMode::Line && points.size() == 1 ? orthoWithShift(points[0], point) : point;
}

OdGePoint3d WfChainSegment::startPoint() const {
    return polygon ? polygon->vertex(0) : points.front();
}

OdGePoint3d WfChainSegment::endPoint() const {
    return polygon ? polygon->vertex(size_t(polygon->segmentCount())) : points.back();
}

WfCurveList WfChainSegment::curves() const {
    if (polygon)
        return polygon->segmentCurves();
    WfCurveList list;
    if (kind == WfInputMode::Arc)
        list.push_back(std::make_unique<OdGeCircArc3d>(points[0], points[1], points[2]));
    else
        list.push_back(std::make_unique<OdGeLineSeg3d>(points[0], points[1]));
    return list;
}

void WfSegmentChain::beginSegment(WfInputMode kind) {
    m_current = {kind};
    if (!m_current.isPicked() && !m_completed.empty())
        m_current.points = {OdGePoint3d(m_completed.back().endPoint().convert2d())};
}

void WfSegmentChain::completeSegment() {
    m_completed.push_back(m_current);
    beginSegment(m_current.kind);
}

void WfSegmentChain::setMode(WfInputMode kind) {
    if (m_current.isPicked() || WfChainSegment{kind}.isPicked())
        return beginSegment(kind);
    m_current.kind = kind;
    if (kind == WfInputMode::Line && m_current.points.size() > 1)
        m_current.points.resize(1);
}

bool WfSegmentChain::addPoint(const OdGePoint3d& point) {
    if (!m_current.accepts(point))
        return false;
    m_current.points.push_back(point);
    if (m_current.isComplete())
        completeSegment();
    return true;
}

bool WfSegmentChain::hasAllOf(const WfPolygon2d& polygon, double shortest) const {
    return newStretches(curves(), {polygon}, shortest).empty();
}

void WfSegmentChain::addPicked(const WfPolygon2d& polygon, const WfElevationCheck& elevation, double shortest) {
    if (!hasAllOf(polygon, shortest))
        append(polygon, elevation, shortest);
}

void WfSegmentChain::addBoxed(const std::vector<WfPolygon2d>& polygons, const WfElevationCheck& elevation,
                              double shortest) {
    for (const WfPolygon2d& stretch : newStretches(curves(), polygons, shortest))
        append(stretch, elevation, shortest);
}

void WfSegmentChain::append(const WfPolygon2d& polygon, const WfElevationCheck& elevation, double shortest) {
    m_current.polygon = polygon;
    m_current.elevation = elevation;
    m_current.shortest = shortest;
    completeSegment();
}

void WfSegmentChain::joinPicked(WfPolygon2d polygon, const WfElevationCheck& elevation, double shortest) {
    if (hasAllOf(polygon, shortest))
        return;
    const WfChainSegment added{WfInputMode::PickSegment, {}, polygon};
    const OdGePoint3d start = added.startPoint(), end = added.endPoint();
    const auto distanceFrom = [&](const OdGePoint3d& point) {
        return std::min(planDistance(point, start), planDistance(point, end));
    };
    if (m_completed.size() == 1 && m_completed.front().isPicked() &&
        distanceFrom(m_completed.front().startPoint()) < distanceFrom(m_completed.front().endPoint()))
        m_completed.front().polygon->reverse();
    if (!m_completed.empty()) {
        const OdGePoint3d last = m_completed.back().endPoint();
        if (planDistance(last, end) < planDistance(last, start))
            polygon.reverse();
    }
    append(polygon, elevation, shortest);
}

void WfSegmentChain::stepBack() {
    // The start of a later segment was not given: it is the end of the one before.
    if (!m_completed.empty() && m_current.points.size() <= 1) {
        m_current = std::move(m_completed.back());
        m_completed.pop_back();
    }
    m_current.polygon.reset();
    if (!m_current.points.empty())
        m_current.points.pop_back();
}

bool WfSegmentChain::canSwitchEnd() const {
    return !m_current.isPicked() && !m_completed.empty() && m_completed.back().isPicked();
}

void WfSegmentChain::switchEnd() {
    if (!canSwitchEnd())
        return;
    m_completed.back().polygon->reverse();
    const OdGePoint3dArray given = m_current.points;
    beginSegment(m_current.kind);
    if (given.size() > 1)
        addPoint(given[1]);
}

bool WfSegmentChain::isClosed() const {
    return m_completed.size() >= 2 && m_completed.back().endPoint().convert2d().isEqualTo(
                                          m_completed.front().startPoint().convert2d(), kTolerance);
}

OdGePoint3dArray WfSegmentChain::points() const {
    OdGePoint3dArray all;
    for (const WfChainSegment& segment : m_completed) {
        all.insert(all.end(), segment.points.begin(), segment.points.end());
        for (int index = 0; segment.polygon && index < segment.polygon->vertexCount(); ++index)
            all.push_back(segment.polygon->vertex(size_t(index)));
    }
    all.insert(all.end(), m_current.points.begin(), m_current.points.end());
    return all;
}

WfCurveList WfSegmentChain::curves() const {
    WfCurveList all;
    for (const WfChainSegment& segment : m_completed) {
        for (WfCurvePtr& curve : segment.curves()) {
            if (curve->length() > segment.shortest)
                all.push_back(std::move(curve));
        }
    }
    return all;
}

std::optional<WfPolygon2d> WfSegmentChain::outline() const {
    OutlineCorners corners;
    for (const WfCurvePtr& curve : curves()) {
        const OdGePoint3d start = curve->startPoint(), end = curve->endPoint();
        const auto* arc = dynamic_cast<const OdGeCircArc3d*>(curve.get());
        corners.add(start,
                    arc ? arcBulgeThrough(start.convert2d(), arcMidPoint(*arc).convert2d(), end.convert2d()) : 0);
        corners.add(end, 0);
    }
    return std::move(corners).polygon();
}

WfElevationCheck WfSegmentChain::elevation() const {
    WfElevationCheck merged;
    for (const WfChainSegment& segment : m_completed) {
        if (segment.elevation.state == WfElevationCheck::kSeveralLevels)
            return segment.elevation;
        if (segment.elevation.state == WfElevationCheck::kOneLevel)
            merged.add(segment.elevation.z);
    }
    return merged;
}

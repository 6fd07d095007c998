#include "core/measure/segment_chain.h"

#include "kit/ge/line_seg.h"

#include <QGuiApplication>

namespace {

constexpr OdGeTol kTolerance(0.001);

bool areOnOneLine(const OdGePoint3d& a, const OdGePoint3d& b, const OdGePoint3d& c) {
    return (b - a).isParallelTo(c - a, kTolerance);
}

} // namespace

bool WfChainSegment::isComplete() const {
    return isPicked() ? polygon.has_value() : points.size() == (kind == WfInputMode::Arc ? 3 : 2);
}

bool WfChainSegment::accepts(const OdGePoint3d& point) const {
    const auto isThere = [&](const OdGePoint3d& given) { return given.isEqualTo(point, kTolerance); };
    return std::none_of(points.begin(), points.end(), isThere) &&
           (points.size() < 2 || !areOnOneLine(points[0], points[1], point));
}

OdGePoint3d WfChainSegment::constrained(const OdGePoint3d& point) const {
    const bool isOrtho =
        kind == WfInputMode::Line && points.size() == 1 && (QGuiApplication::keyboardModifiers() & Qt::ShiftModifier);
    return isOrtho ? orthoPoint(points[0], point) : point;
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

void WfSegmentChain::addPicked(const WfPolygon2d& polygon, const WfElevationCheck& elevation) {
    m_current.polygon = polygon;
    m_current.elevation = elevation;
    completeSegment();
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

bool WfSegmentChain::contains(const WfPolygon2d& polygon) const {
    // Switching the end may have turned it round.
    WfPolygon2d reversed = polygon;
    reversed.reverse();
    return std::any_of(m_completed.begin(), m_completed.end(), [&](const WfChainSegment& segment) {
        return segment.polygon && (segment.polygon->isEqualTo(polygon) || segment.polygon->isEqualTo(reversed));
    });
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
            if (curve->length() > kTolerance.equalPoint())
                all.push_back(std::move(curve));
        }
    }
    return all;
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

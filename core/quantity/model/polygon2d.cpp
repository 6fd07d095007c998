#include "core/quantity/model/polygon2d.h"

#include "core/drawing/plane_geometry.h"
#include "kit/base/error.h"
#include "kit/db/geometry/geometry.h"
#include "kit/ge/clipping.h"
#include "kit/ge/line_seg.h"
#include "kit/ge/polygon.h"

namespace {

constexpr double kExact = 1e-10;

OdGeVector3d normalOfPoints(const OdGePoint3dArray& points) {
    constexpr double kLeastDistance = 0.001;
    std::optional<OdGeVector3d> first;
    for (const OdGePoint3d& point : points) {
        const OdGeVector3d way = point - points.front();
        if (way.length() <= kLeastDistance)
            continue;
        if (!first) {
            first = way.normal();
        } else if (!first->isParallelTo(way, OdGeTol(1e-6))) {
            const OdGeVector3d normal = first->crossProduct(way.normal()).normal();
            return normal.isParallelTo(OdGeVector3d::kZAxis, OdGeTol(1e-6)) ? OdGeVector3d::kZAxis : normal;
        }
    }
    return OdGeVector3d::kZAxis;
}

WfPolygon2d projected(const OdGePoint3dArray& points, const OdGeDoubleArray& bulges, const OdGeVector3d& normal,
                      bool closed) {
    const OdGeMatrix3d toPlane = OdGeMatrix3d::worldToPlane(normal);
    OdGePoint2dArray vertices;
    for (const OdGePoint3d& point : points)
        vertices.push_back((toPlane * point).convert2d());
    return {std::move(vertices), bulges, normal, points.empty() ? 0 : (toPlane * points.front()).z, closed};
}

} // namespace

WfPolygon2d::WfPolygon2d(OdGePoint2dArray vertices, OdGeDoubleArray bulges, const OdGeVector3d& normal,
                         double elevation, bool closed)
    : m_vertices(std::move(vertices)), m_bulges(std::move(bulges)), m_normal(normal), m_elevation(elevation),
      m_closed(closed) {
    if (m_vertices.size() != m_bulges.size())
        throw OdError(eInvalidArrayLength);
    for (size_t index = 1; index < m_vertices.size(); ++index)
        if (m_vertices[index - 1].isEqualTo(m_vertices[index], OdGeTol(kExact)))
            m_bulges[index - 1] = 0;
}

WfPolygon2d WfPolygon2d::fromPoints(const OdGePoint3dArray& points, const OdGeDoubleArray& bulges, bool closed) {
    return projected(points, bulges, normalOfPoints(points), closed);
}

WfPolygon2d WfPolygon2d::fromArc(const OdGePoint3d& start, const OdGePoint3d& middle, const OdGePoint3d& end) {
    WfPolygon2d arc = fromPoints({start, end, middle}, {0, 0, 0}, false);
    arc.m_bulges = {arcBulgeThrough(arc.m_vertices[0], arc.m_vertices[2], arc.m_vertices[1]), 0};
    arc.m_vertices.pop_back();
    return arc;
}

std::optional<WfPolygon2d> WfPolygon2d::fromCurve(const OdGeCurve3d& curve) {
    if (dynamic_cast<const OdGeLineSeg3d*>(&curve))
        return fromPoints({curve.startPoint(), curve.endPoint()}, {0, 0}, false);
    const auto* arc = dynamic_cast<const OdGeCircArc3d*>(&curve);
    if (!arc)
        return std::nullopt;
    const OdGePoint3d start = arc->startPoint(), middle = arcMidPoint(*arc);
    if (std::abs(arc->interval().length() - Od2PI) > kExact)
        return fromArc(start, middle, arc->endPoint());
    return projected({start, middle, start}, {1, 1, 0},
                     normalOfPoints({start, arc->evalPoint(arc->startAng() + OdPI2), middle}), false);
}

OdGePoint3d WfPolygon2d::toWorld(const OdGePoint2d& point) const {
    return planePointToWorld(OdGePoint3d(point, m_elevation), m_normal);
}

OdGePoint3d WfPolygon2d::vertex(size_t index) const {
    if (m_vertices.empty() || index > m_vertices.size())
        throw OdError_InvalidIndex();
    return toWorld(m_vertices[index % m_vertices.size()]);
}

double WfPolygon2d::bulge(size_t index) const {
    if (index >= m_bulges.size())
        throw OdError_InvalidIndex();
    return m_bulges[index];
}

OdGePoint3d WfPolygon2d::segmentMidPoint(size_t index) const {
    const double segmentBulge = bulge(index);
    return toWorld(odSegmentPoint(m_vertices[index], m_vertices[(index + 1) % m_vertices.size()], segmentBulge, 0.5));
}

WfCurvePtr WfPolygon2d::segmentCurve(size_t index) const {
    if (index >= size_t(segmentCount()))
        return nullptr;
    PolylineData segment;
    segment.points = {m_vertices[index], m_vertices[(index + 1) % m_vertices.size()]};
    segment.bulges = {m_bulges[index], 0};
    segment.normal = m_normal;
    segment.elevation = m_elevation;
    return segmentOf(segment, 0);
}

WfCurveList WfPolygon2d::segmentCurves() const {
    WfCurveList curves;
    for (int index = 0; index < segmentCount(); ++index)
        curves.push_back(segmentCurve(size_t(index)));
    return curves;
}

double WfPolygon2d::area() const {
    return std::abs(odSignedArea(m_vertices, m_bulges));
}

double WfPolygon2d::length() const {
    return odPolylineLength(m_vertices, m_bulges, m_closed);
}

bool WfPolygon2d::isSelfIntersecting() const {
    // Sides that should touch may overlap by a hair, which nobody sees or could mend. And parts that turn opposite ways
    // need not cross.
    constexpr double kSliver = 5e-4, kFlat = 1e-9;
    const double around = length();
    return odMiscountedArea(odFlattened(m_vertices, m_bulges, 1e-6 * around)) >
           std::max(kSliver * area(), kFlat * around * around);
}

bool WfPolygon2d::isCircle(OdGePoint3d& center, double& radius) const {
    // A mirrored circle runs clockwise, and is a circle all the same.
    if (!m_closed || vertexCount() != 2 || std::abs(std::abs(m_bulges[0]) - 1) > kExact ||
        std::abs(m_bulges[0] - m_bulges[1]) > kExact)
        return false;
    center = OdGePoint3d(odMidpoint(m_vertices[0], m_vertices[1]));
    radius = m_vertices[0].distanceTo(m_vertices[1]) / 2;
    return true;
}

bool WfPolygon2d::isEqualTo(const WfPolygon2d& other) const {
    return std::equal(m_vertices.begin(), m_vertices.end(), other.m_vertices.begin(), other.m_vertices.end(),
                      [](auto& a, auto& b) { return a.isEqualTo(b); }) &&
           std::equal(m_bulges.begin(), m_bulges.end(), other.m_bulges.begin(),
                      [](double a, double b) { return std::abs(a - b) <= kExact; });
}

bool WfPolygon2d::operator==(const WfPolygon2d& other) const {
    return std::tie(m_vertices, m_bulges, m_normal, m_elevation, m_closed) ==
           std::tie(other.m_vertices, other.m_bulges, other.m_normal, other.m_elevation, other.m_closed);
}

void WfPolygon2d::reverse() {
    if (m_vertices.empty())
        return;
    std::reverse(m_vertices.begin(), m_vertices.end());
    std::reverse(m_bulges.begin(), m_bulges.end() - 1);
    for (double& bulge : m_bulges)
        bulge = 0 - bulge;
}

std::optional<OdGeCircArc3d> circleOfArcs(const OdGeCurve3d& a, const OdGeCurve3d& b) {
    const auto *first = dynamic_cast<const OdGeCircArc3d*>(&a), *second = dynamic_cast<const OdGeCircArc3d*>(&b);
    if (!first || !second || std::abs(first->interval().length() + second->interval().length() - Od2PI) > 1e-6)
        return {};
    const OdGeTol nearby(1e-6 * first->radius());
    const auto meet = [&](const OdGePoint3d& p, const OdGePoint3d& q) { return p.isEqualTo(q, nearby); };
    const bool isWhole = meet(first->center(), second->center()) && meet(first->startPoint(), second->endPoint()) &&
                         meet(first->endPoint(), second->startPoint()) &&
                         first->normal().dotProduct(second->normal()) > 0;
    return isWhole ? std::optional(OdGeCircArc3d(first->center(), first->normal(), first->radius())) : std::nullopt;
}

OdGePoint3d arcMidPoint(const OdGeCircArc3d& arc) {
    return arc.evalPoint((arc.startAng() + arc.endAng()) / 2);
}

double arcBulgeThrough(const OdGePoint2d& start, const OdGePoint2d& middle, const OdGePoint2d& end) {
    // The chords through any point of an arc turn by half its sweep.
    const OdGeVector2d in = middle - start, out = end - middle;
    const double cross = in.crossProduct(out);
    return std::abs(cross) <= kExact * in.length() * out.length()
               ? 0
               : odBulgeOfSweep(2 * std::atan2(cross, in.dotProduct(out)));
}

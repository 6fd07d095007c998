/*
 * Finds where a point falls along a segment, where two segments cross, and a segment's box and
 * sample points. The plane version lifts both segments into space and converts the answer back, so
 * both kinds follow the same rules for parallel and touching segments.
 */
#include "kit/ge/line_seg.h"

double OdGeLineSeg3d::paramOf(const OdGePoint3d& point) const {
    const OdGeVector3d way = m_end - m_start;
    return way.lengthSqrd() > 0 ? (point - m_start).dotProduct(way) / way.lengthSqrd() : 0;
}

std::optional<OdGePoint3d> OdGeLineSeg3d::intersectWith(const OdGeLineSeg3d& other, const OdGeTol& tol) const {
    const OdGeVector3d way = m_end - m_start, otherWay = other.m_end - other.m_start;
    const OdGeVector3d across = way.crossProduct(otherWay);
    // Not `tol`: a coarse one would hide real crossings of long lines at a flat angle.
    if (across.lengthSqrd() == 0 || way.isParallelTo(otherWay, OdGeTol()))
        return std::nullopt;

    // For (0, 0) to (4, 0) and (1, -1) to (1, 1), `across` has z = 8, so this is 2 * 8 / 64 = 0.25
    // and the point is (1, 0).
    const double param = (other.m_start - m_start).crossProduct(otherWay).dotProduct(across) / across.lengthSqrd();
    // Past an end, the clamped point is the end itself, which still counts if `other` passes
    // within the tolerance. Skew lines get this far, too, and are told apart only by `isOn`.
    const OdGePoint3d point = evalPoint(std::clamp(param, 0.0, 1.0));
    const double reach = m_start.asVector().length() + way.length() + otherWay.length();
    return other.isOn(point, tol.equalPointAt(reach)) ? std::optional(point) : std::nullopt;
}

void OdGeLineSeg3d::transformBy(const OdGeMatrix3d& matrix) {
    m_start.transformBy(matrix);
    m_end.transformBy(matrix);
}

void OdGeLineSeg3d::appendSamplePoints(double, OdGePoint3dArray& points) const {
    points.insert(points.end(), {m_start, m_end});
}

OdGeExtents3d OdGeLineSeg3d::extents() const {
    OdGeExtents3d box(m_start, m_start);
    box.addPoint(m_end);
    return box;
}

std::optional<OdGePoint2d> OdGeLineSeg2d::intersectWith(const OdGeLineSeg2d& other, const OdGeTol& tol) const {
    const std::optional<OdGePoint3d> point = convert3d().intersectWith(other.convert3d(), tol);
    return point ? std::optional(point->convert2d()) : std::nullopt;
}

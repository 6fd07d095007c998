#include "kit/gs/paint/projection.h"

namespace gs {

Projection::Projection(const OdGeMatrix3d& toDevice) : m_perspective(toDevice.isPerspective()) {
    const auto row = [&](int i) { return Row{{toDevice[i][0], toDevice[i][1], toDevice[i][2]}, toDevice[i][3]}; };
    m_x = row(0);
    m_y = row(1);
    m_w = row(3);
}

PlaneMap Projection::operator()(const Plane& plane) const {
    const auto inPlane = [&](const Row& row) {
        return OdGeVector3d(row.factors.dotProduct(plane.u), row.factors.dotProduct(plane.v), row.at(plane.origin));
    };
    return m_perspective ? PlaneMap(inPlane(m_x), inPlane(m_y), inPlane(m_w)) : PlaneMap(inPlane(m_x), inPlane(m_y));
}

double Projection::scaleAt(const OdGePoint3d& point) const {
    const double scale =
        std::sqrt(std::max(m_x.factors.convert2d().lengthSqrd(), m_y.factors.convert2d().lengthSqrd()));
    return m_perspective ? scale / std::max(depth(point), kNearest) : scale;
}

double Projection::scaleNear(const OdGeExtents3d& box) const {
    const double scale = std::max(m_x.factors.length(), m_y.factors.length());
    if (!m_perspective)
        return scale;
    return scale / std::max(nearestDepth(box), kNearEnough);
}

double Projection::nearestDepth(const OdGeExtents3d& box) const {
    double nearest = depth(box.corner(0));
    for (int i = 1; i < 8; ++i)
        nearest = std::min(nearest, depth(box.corner(i)));
    return nearest;
}

ScreenBox Projection::inPerspective(const Box& box) const {
    constexpr double kEverywhere = 1e15;
    const OdGeExtents3d extents = box.extents({});
    const double middle = depth(extents.center()), reach = m_w.reach(box);
    if (middle + reach < kNearest)
        return {{kEverywhere, kEverywhere}, {}};
    if (middle - reach < kNearest)
        return {{}, {kEverywhere, kEverywhere}};
    OdGeExtents2d projected;
    for (int corner = 0; corner < 8; ++corner)
        projected.addPoint((*this)(extents.corner(corner)));
    return {projected.center(), projected.diagonal() / 2};
}

} // namespace gs

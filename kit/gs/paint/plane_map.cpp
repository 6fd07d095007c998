#include "kit/gs/paint/plane_map.h"

namespace gs {

OdGeMatrix2d PlaneMap::near(const OdGePoint2d& p) const {
    if (!m_perspective)
        return OdGeMatrix2d::coordSystem({m_x.z, m_y.z}, {m_x.x, m_y.x}, {m_x.y, m_y.y});
    const double divisor = std::max(divisorAt(p), kNearest);
    const OdGePoint2d mapped =
        OdGePoint2d(m_x.x * p.x + m_x.y * p.y + m_x.z, m_y.x * p.x + m_y.y * p.y + m_y.z) / divisor;
    const OdGeVector2d x(m_x.x - mapped.x * m_w.x, m_y.x - mapped.y * m_w.x),
        y(m_x.y - mapped.x * m_w.y, m_y.y - mapped.y * m_w.y);
    return OdGeMatrix2d::coordSystem(mapped, x / divisor, y / divisor) * OdGeMatrix2d::translation(-p.asVector());
}

std::optional<PlaneMap> PlaneMap::inverse() const {
    const OdGeVector3d a = m_y.crossProduct(m_w), b = m_w.crossProduct(m_x), c = m_x.crossProduct(m_y);
    const double det = m_x.dotProduct(a);
    if (!(std::abs(det) > 0))
        return {};
    const OdGeVector3d x = OdGeVector3d(a.x, b.x, c.x) / det, y = OdGeVector3d(a.y, b.y, c.y) / det;
    return m_perspective ? PlaneMap(x, y, OdGeVector3d(a.z, b.z, c.z) / det) : PlaneMap(x, y);
}

} // namespace gs

#pragma once

#include "kit/ge/matrix.h"

#include <optional>

namespace gs {

// How near the camera things are, as a part of its way to the target.

constexpr double kNearest = 1e-4;    ///< What comes nearer is cut off.
constexpr double kNearEnough = 0.02; ///< Of a thing that begins nearer or behind, nothing is made finer than here.

/// Maps a plane to another one, also in perspective: (x, y) becomes what the first two rows make of (x, y, 1), divided
/// by what the third makes of it.
class PlaneMap {
public:
    PlaneMap() = default;
    PlaneMap(const OdGeVector3d& x, const OdGeVector3d& y, const OdGeVector3d& w = {0, 0, 1})
        : m_x(x), m_y(y), m_w(w), m_perspective(w.x != 0 || w.y != 0 || w.z != 1) {}
    PlaneMap(const OdGeMatrix2d& affine)
        : m_x(affine.entry[0][0], affine.entry[0][1], affine.entry[0][2]),
          m_y(affine.entry[1][0], affine.entry[1][1], affine.entry[1][2]) {}

    const OdGeVector3d& x() const { return m_x; }
    const OdGeVector3d& y() const { return m_y; }
    const OdGeVector3d& w() const { return m_w; }
    bool isPerspective() const { return m_perspective; }
    /// Not above 0 for points that the other plane doesn't have.
    double divisorAt(const OdGePoint2d& p) const { return m_w.x * p.x + m_w.y * p.y + m_w.z; }

    OdGePoint2d operator*(const OdGePoint2d& p) const {
        constexpr double kLeast = 1e-9;
        const OdGePoint2d mapped(m_x.x * p.x + m_x.y * p.y + m_x.z, m_y.x * p.x + m_y.y * p.y + m_y.z);
        return m_perspective ? mapped / std::max(divisorAt(p), kLeast) : mapped;
    }
    /// The affine map that is the same near a point that is seen.
    OdGeMatrix2d near(const OdGePoint2d& p) const;
    /// Nothing for a plane that is seen from its edge.
    std::optional<PlaneMap> inverse() const;

private:
    OdGeVector3d m_x{1, 0, 0}, m_y{0, 1, 0}, m_w{0, 0, 1};
    bool m_perspective = false;
};

} // namespace gs

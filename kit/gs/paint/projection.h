#pragma once

#include "kit/gs/paint/plane_map.h"
#include "kit/gs/scene/batch.h"

namespace gs {

/// A box as it lies on the device.
struct ScreenBox {
    OdGePoint2d center;
    OdGeVector2d half;

    double size() const { return 2 * std::max(half.x, half.y); }
    OdGeExtents2d extents() const { return {center - half, center + half}; }
    Overlap overlap(const ScreenBox& window) const {
        const double dx = std::abs(center.x - window.center.x), dy = std::abs(center.y - window.center.y);
        if (!(dx <= window.half.x + half.x && dy <= window.half.y + half.y))
            return Overlap::None;
        return dx + half.x <= window.half.x && dy + half.y <= window.half.y ? Overlap::Wholly : Overlap::Partly;
    }
};

/// From the coordinates of a block to device pixels, in double precision all the way.
class Projection {
public:
    Projection() = default;
    explicit Projection(const OdGeMatrix3d& toDevice);

    /// First the affine map `inner`, then this.
    Projection operator*(const OdGeMatrix3d& inner) const {
        Projection result = *this;
        result.m_x = m_x * inner;
        result.m_y = m_y * inner;
        if (m_perspective)
            result.m_w = m_w * inner;
        return result;
    }
    /// The same for coordinates that count from `origin`.
    Projection from(const OdGePoint3d& origin) const {
        Projection result = *this;
        result.m_x.offset = m_x.at(origin);
        result.m_y.offset = m_y.at(origin);
        result.m_w.offset = m_w.at(origin);
        return result;
    }

    bool isPerspective() const { return m_perspective; }
    /// In perspective: 1 in the plane of the target, 0 at the camera.
    double depth(const OdGePoint3d& point) const { return m_w.at(point); }
    /// Whether some of a box isn't before the camera.
    bool reachesBehind(const OdGeExtents3d& box) const { return m_perspective && nearestDepth(box) < kNearest; }

    OdGePoint2d operator()(const OdGePoint3d& point) const {
        const OdGePoint2d mapped(m_x.at(point), m_y.at(point));
        return m_perspective ? mapped / std::max(depth(point), kNearest) : mapped;
    }
    /// Not in perspective.
    OdGeVector2d operator()(const OdGeVector3d& vector) const {
        return {m_x.factors.dotProduct(vector), m_y.factors.dotProduct(vector)};
    }
    PlaneMap operator()(const Plane& plane) const;
    ScreenBox operator()(const Box& box) const {
        if (m_perspective)
            return inPerspective(box);
        const OdGePoint3d center(box.center[0], box.center[1], box.center[2]);
        return {{m_x.at(center), m_y.at(center)}, {m_x.reach(box), m_y.reach(box)}};
    }

    /// About how many pixels a unit has near a point.
    double scaleAt(const OdGePoint3d& point) const;
    /// The same for a thing in space, whichever way it is seen; in perspective, where it is nearest.
    double scaleNear(const OdGeExtents3d& box) const;

private:
    struct Row {
        OdGeVector3d factors;
        double offset = 0;

        double at(const OdGePoint3d& point) const { return factors.dotProduct(point.asVector()) + offset; }
        double reach(const Box& box) const {
            return std::abs(factors.x) * box.half[0] + std::abs(factors.y) * box.half[1] +
                   std::abs(factors.z) * box.half[2];
        }
        Row operator*(const OdGeMatrix3d& inner) const {
            const auto column = [&](int i) { return factors.dotProduct({inner[0][i], inner[1][i], inner[2][i]}); };
            return {{column(0), column(1), column(2)}, column(3) + offset};
        }
    };

    ScreenBox inPerspective(const Box& box) const;
    double nearestDepth(const OdGeExtents3d& box) const;

    Row m_x{{1, 0, 0}}, m_y{{0, 1, 0}}, m_w{{}, 1};
    bool m_perspective = false;
};

} // namespace gs

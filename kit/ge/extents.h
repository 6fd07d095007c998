/*
 * Boxes along the axes in the plane and in space, grown point by point, and a sweep that finds
 * touching pairs among many. An empty box has its minimum above its maximum; validity, growth and
 * the tests for overlap all build on this, so no separate flag is needed. The box in space leaves
 * x and y to the flat one where it can and adds z.
 */
#pragma once

#include "kit/ge/point.h"

#include <algorithm>
#include <numeric>
#include <vector>

class OdGeMatrix2d;

/// The least coordinate of an empty box, and minus its greatest.
inline constexpr double kOdEmptyExtent = 1e20;

/// A rectangle along the axes, empty by default. Its border belongs to it. Adding a NaN changes nothing.
class OdGeExtents2d {
public:
    constexpr OdGeExtents2d() = default;
    // The corners are taken as they are; in the wrong order they make a box that counts as empty.
    constexpr OdGeExtents2d(const OdGePoint2d& min, const OdGePoint2d& max) : m_min(min), m_max(max) {}

    const OdGePoint2d& minPoint() const { return m_min; }
    const OdGePoint2d& maxPoint() const { return m_max; }
    OdGePoint2d center() const { return odMidpoint(m_min, m_max); }
    // Negative in both directions for an empty box, so check isValidExtents() before using it as a
    // size.
    OdGeVector2d diagonal() const { return m_max - m_min; }
    // A single point or a line along an axis is valid, with a width or height of 0.
    bool isValidExtents() const { return m_max.x >= m_min.x && m_max.y >= m_min.y; }

    void addPoint(const OdGePoint2d& p) {
        // The stored value must come first: std::min and std::max return their first argument when
        // the comparison fails, as it does with a NaN.
        m_min = {std::min(m_min.x, p.x), std::min(m_min.y, p.y)};
        m_max = {std::max(m_max.x, p.x), std::max(m_max.y, p.y)};
    }
    void addExt(const OdGeExtents2d& box);
    /// Moves every side outward; an empty box stays empty.
    void inflate(double margin);
    void transformBy(const OdGeMatrix2d& matrix);

    bool contains(const OdGePoint2d& p) const {
        return p.x >= m_min.x && p.x <= m_max.x && p.y >= m_min.y && p.y <= m_max.y;
    }
    // The two opposite corners suffice, since the sides of both boxes are parallel.
    bool contains(const OdGeExtents2d& box) const { return contains(box.m_min) && contains(box.m_max); }
    bool intersects(const OdGeExtents2d& box) const {
        // Two boxes are apart exactly if they are apart along some axis. Equality counts as
        // touching.
        return box.m_min.x <= m_max.x && box.m_max.x >= m_min.x && box.m_min.y <= m_max.y && box.m_max.y >= m_min.y;
    }
    bool operator==(const OdGeExtents2d& box) const { return m_min == box.m_min && m_max == box.m_max; }
    bool operator!=(const OdGeExtents2d& box) const { return !(*this == box); }

private:
    // Turned inside out, so that the first point sets both corners: for x = 5, min(1e20, 5) and
    // max(-1e20, 5) are both 5.
    OdGePoint2d m_min{kOdEmptyExtent, kOdEmptyExtent};
    OdGePoint2d m_max{-kOdEmptyExtent, -kOdEmptyExtent};
};

/// The same in space.
class OdGeExtents3d {
public:
    constexpr OdGeExtents3d() = default;
    constexpr OdGeExtents3d(const OdGePoint3d& min, const OdGePoint3d& max) : m_min(min), m_max(max) {}

    const OdGePoint3d& minPoint() const { return m_min; }
    const OdGePoint3d& maxPoint() const { return m_max; }
    OdGePoint3d center() const { return odMidpoint(m_min, m_max); }
    OdGeVector3d diagonal() const { return m_max - m_min; }
    /// Bits 0, 1 and 2 of `index` choose the greater x, y and z.
    OdGePoint3d corner(int index) const {
        // Index 5, binary 101, takes the greater x, the lesser y and the greater z. Indices 0 to 7
        // give all eight corners.
        return {(index & 1 ? m_max : m_min).x, (index & 2 ? m_max : m_min).y, (index & 4 ? m_max : m_min).z};
    }
    OdGeExtents2d convert2d() const { return {m_min.convert2d(), m_max.convert2d()}; }
    bool isValidExtents() const { return convert2d().isValidExtents() && m_max.z >= m_min.z; }

    void addPoint(const OdGePoint3d& p) {
        m_min = {std::min(m_min.x, p.x), std::min(m_min.y, p.y), std::min(m_min.z, p.z)};
        m_max = {std::max(m_max.x, p.x), std::max(m_max.y, p.y), std::max(m_max.z, p.z)};
    }
    void addExt(const OdGeExtents3d& box);
    void inflate(double margin);
    void transformBy(const OdGeMatrix3d& matrix);

    bool contains(const OdGePoint3d& p) const {
        return convert2d().contains(p.convert2d()) && p.z >= m_min.z && p.z <= m_max.z;
    }
    bool contains(const OdGeExtents3d& box) const { return contains(box.m_min) && contains(box.m_max); }
    bool intersects(const OdGeExtents3d& box) const {
        return convert2d().intersects(box.convert2d()) && box.m_min.z <= m_max.z && box.m_max.z >= m_min.z;
    }
    bool operator==(const OdGeExtents3d& box) const { return m_min == box.m_min && m_max == box.m_max; }
    bool operator!=(const OdGeExtents3d& box) const { return !(*this == box); }

private:
    OdGePoint3d m_min{kOdEmptyExtent, kOdEmptyExtent, kOdEmptyExtent};
    OdGePoint3d m_max{-kOdEmptyExtent, -kOdEmptyExtent, -kOdEmptyExtent};
};

/// Whether `test(a, b)` holds for two boxes that touch. It gets their places in the list, each pair once, in no order.
/// Boxes that lie apart cost little, however many there are.
template <class Test> bool odAnyTouchingPair(const std::vector<OdGeExtents2d>& boxes, Test test) {
    OdGeExtents2d all;
    for (const OdGeExtents2d& box : boxes)
        all.addExt(box);
    // Sweeps along the longer side of the whole, where the boxes are likely to be spread out more
    // and fewer share a stretch.
    const auto axis = all.diagonal().y > all.diagonal().x ? &OdGePoint2d::y : &OdGePoint2d::x;
    // Places are sorted instead of boxes, so that `test` can be given positions in the caller's
    // list.
    std::vector<size_t> order(boxes.size());
    std::iota(order.begin(), order.end(), size_t());
    std::sort(order.begin(), order.end(),
              [&](size_t a, size_t b) { return boxes[a].minPoint().*axis < boxes[b].minPoint().*axis; });
    for (auto one = order.begin(); one != order.end(); ++one) {
        // The order is by lower ends, so the first box that begins beyond `end` rules out all
        // later ones. If boxes span 0 to 2, 1 to 3 and 5 to 6, the first meets the second and
        // stops at the third. An empty box ends at -1e20 and so meets nothing.
        const double end = boxes[*one].maxPoint().*axis;
        for (auto next = one + 1; next != order.end() && boxes[*next].minPoint().*axis <= end; ++next)
            if (boxes[*one].intersects(boxes[*next]) && test(*one, *next))
                return true;
    }
    return false;
}

#pragma once

#include "kit/base/span.h"
#include "kit/gi/hatch_pattern.h"

#include <QRect>

namespace gs {

/// An even-odd area on the device, reduced to the edges that matter for some rows of pixels.
class Clip {
public:
    Clip() = default;
    Clip(OdGiRings rings, const OdGeExtents2d& window) : m_rings(std::move(rings)) { assign(m_rings, window); }
    void assign(const OdGiRings& rings, const OdGeExtents2d& window);

    /// The whole area; nothing after assign().
    const OdGiRings& rings() const { return m_rings; }
    /// Of the whole area.
    const OdGeExtents2d& extents() const { return m_extents; }
    bool contains(const OdGePoint2d& point) const;
    /// Appends the fractions of the way from `a` to `b` at which an edge is crossed.
    void addCrossings(const OdGePoint2d& a, const OdGePoint2d& b, std::vector<double>& fractions) const;

private:
    friend class ScanConverter;
    struct Edge {
        OdGePoint2d top, bottom;

        double xAt(double y) const { return top.x + (bottom.x - top.x) * ((y - top.y) / (bottom.y - top.y)); }
    };

    OdGiRings m_rings;
    std::vector<Edge> m_edges;
    OdGeExtents2d m_extents;
};

using Clips = OdSpan<const Clip>;

bool insideAll(Clips clips, const OdGePoint2d& point);
/// No more of a box is shown than what the boxes of all clips have in common; it isn't valid when that is nothing.
OdGeExtents2d shownPart(Clips clips, OdGeExtents2d box);

/// The pixels from `left` up to, but without, `right` in one row.
struct PixelRun {
    int y, left, right;

    bool operator<(const PixelRun& other) const { return y != other.y ? y < other.y : left < other.left; }
};

/// Finds the pixels whose centres lie in an area. Keeps its memory from one area to the next.
class ScanConverter {
public:
    /// Top to bottom and left to right; good until the next call.
    OdSpan<const PixelRun> runs(const OdGiRings& rings, Clips clips, const QRect& window);

private:
    void convert(const Clip& area, const QRect& window, std::vector<PixelRun>& runs);

    Clip m_area;
    std::vector<uint64_t> m_crossings;
    std::vector<PixelRun> m_runs, m_clipRuns, m_common;
};

/// The points of the device that a rectangle of pixels covers.
inline OdGeExtents2d extentsOf(const QRect& pixels) {
    return {OdGePoint2d(pixels.left(), pixels.top()), OdGePoint2d(pixels.right() + 1, pixels.bottom() + 1)};
}

inline OdGiRings ringAround(const OdGeExtents2d& box) {
    const OdGePoint2d &low = box.minPoint(), &high = box.maxPoint();
    return {{low, {high.x, low.y}, high, {low.x, high.y}}, {4}};
}

/// The first pixel whose centre lies at or behind a coordinate, kept within [low, high].
inline int firstPixelFrom(double coordinate, int low, int high) {
    // In this order, what is no number becomes `low`.
    const double at = std::min(std::max(double(low), coordinate - 0.5), double(high));
    const int truncated = int(at);
    return truncated + (at > truncated);
}

} // namespace gs

#pragma once

#include "kit/gi/path.h"

#include <vector>

/// One family of parallel pattern lines: line n runs through base + n * offset.
struct OdGiPatternLines {
    OdGePoint2d base;
    OdGeVector2d direction; ///< Dashes are measured in lengths of this vector.
    OdGeVector2d offset;
    std::vector<double> dashes; ///< Above 0 a dash, below 0 a gap, 0 a dot; none for whole lines.
};

/// Closed rings of straight edges in a plane; a point is inside when an odd number of them surround it.
struct OdGiRings {
    std::vector<OdGePoint2d> points;
    std::vector<size_t> ends; ///< One behind the last point of each ring.

    void clear();
    void endRing();
    OdGeExtents2d extents() const;
    bool contains(const OdGePoint2d& point) const;

    template <class Visit> void forEachEdge(Visit visit) const {
        size_t first = 0;
        for (const size_t end : ends) {
            for (size_t from = end - 1, to = first; to < end; from = to++)
                visit(points[from], points[to]);
            first = end;
        }
    }
};

/// Loops that lie in the plane z = 0.
OdGiRings odgiRingsOf(OdSpan<const OdGiPath> loops);

/// Not valid when the two don't meet.
OdGeExtents2d odgiCommonPart(const OdGeExtents2d& a, const OdGeExtents2d& b);

/// Narrows [from, to] to the t for which base + t * direction lies in the box; false when nothing is left.
bool odgiClipLine(const OdGePoint2d& base, const OdGeVector2d& direction, const OdGeExtents2d& box, double& from,
                  double& to);

/// Gives the dashes of a family that lie inside the rings, at least those that meet the window.
/// A dot has two equal ends. Gives nothing and answers false when that would be more than `limit` lines or dashes.
bool odgiTracePattern(const OdGiPatternLines& family, const OdGiRings& rings, const OdGeExtents2d& window, size_t limit,
                      const std::function<void(const OdGePoint2d&, const OdGePoint2d&)>& dash);
/// Whether about more than `limit` dashes and whole lines of all families lie inside the rings. Dots don't count.
bool odgiHasMoreDashes(OdSpan<const OdGiPatternLines> pattern, const OdGiRings& rings, size_t limit);
/// Whether any line, dash or dot lies inside the rings.
bool odgiShowsPattern(OdSpan<const OdGiPatternLines> pattern, const OdGiRings& rings);

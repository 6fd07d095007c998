#pragma once

#include "kit/base/span.h"
#include "kit/ge/extents.h"

#include <array>
#include <optional>

/// Cuts what rims enclose in the plane into triangles that are as little pointed as possible. Places are whole numbers,
/// so that every decision is exact and no input leads it astray; what would take unreasonably long fails.
class OdGeTriangulation {
public:
    using Triangle = std::array<int, 3>; ///< Numbers of points, counter-clockwise.

    /// Everything lies within the box, whose corners are the points 0 to 3, counter-clockwise from the lowest.
    explicit OdGeTriangulation(const OdGeExtents2d& box);

    /// Its number. A point that can't be told from an earlier one gets that one's.
    int addPoint(const OdGePoint2d& point);
    /// A straight rim with the inside on its left; one that is passed both ways doesn't count. False when it crosses
    /// another one. Comes after all points that it may touch.
    bool addRim(int from, int to);
    /// Finds out what is inside: everything, if there are no rims. False when they contradict each other.
    bool close();

    /// Adds a point within the closed rims, and returns its number; -1 if it is outside, or nearer to a rim or to
    /// another point than `distance`.
    int addInnerPoint(const OdGePoint2d& point, double distance);

    std::vector<Triangle> inside() const;
    /// Whether the inside reaches the side of the box that begins at a corner.
    bool reachesSide(int corner) const;

private:
    using Whole = int64_t;
    struct Place {
        Whole x, y;
    };
    struct Rim {
        bool isThere = false;
        int passes = 0; ///< Counter-clockwise about the cell, less those the other way round.
    };
    /// Side i lies opposite to corner i.
    struct Cell {
        std::array<int, 3> corners;
        std::array<int, 3> neighbours; ///< -1 beyond the box.
        std::array<Rim, 3> rims;
        bool isInside = false;
    };
    struct Side {
        int cell, index;
    };

    Place placeOf(const OdGePoint2d& point) const;
    /// Above 0 if c lies on the left of the way from a to b.
    static Whole turn(const Place& a, const Place& b, const Place& c);
    static bool isInCircle(const Place& a, const Place& b, const Place& c, const Place& d);

    int cellAt(const Place& place) const;
    int insert(const Place& place, int cell);
    void setNeighbour(int cell, int old, int neighbour);
    int indexOf(int cell, int corner) const;
    void attach(int cell);
    /// The corner that faces a side from its other cell.
    int beyond(const Side& side) const;
    bool canFlip(const Side& side) const;
    bool isBetterFlipped(const Side& side) const;
    /// Connects the corners on both sides of it, in place of its ends.
    void flip(const Side& side);
    /// Shows `visit` the side opposite to a point in each cell around it, until it returns true.
    template <class Visit> bool findAround(int point, const Visit& visit) const;
    std::optional<Side> sideBetween(int a, int b) const;
    int lead(int from, int to);

    OdGePoint2d m_low;
    double m_scale;
    std::vector<Place> m_places;
    std::vector<int> m_cellOf; ///< One of those around each point.
    std::vector<Cell> m_cells;
    mutable int m_lastCell = 0;
    mutable int64_t m_stepsLeft = 1'000'000; ///< Grows with each point.
};

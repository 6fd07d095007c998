#pragma once

#include "kit/gs/paint/canvas.h"
#include "kit/gs/view.h"

namespace gs {

/// In pixels: farther than any curve that is told by its distance. So far is an area that holds the middle of the
/// region.
constexpr double kBehindCurves = 1e4;

/// A canvas that paints nothing, and notes how what it is given lies to a region of the device.
class Probe : public Canvas {
public:
    struct Findings {
        bool touched = false;
        bool leaves = false; ///< Something lies outside of the region.
        /// From the middle of the region to what touches it there: the curves come first, then the areas.
        double distance = HUGE_VAL;
    };

    /// Takes enough points for the mode.
    Probe(OdSpan<const OdGsDCPoint> points, OdGsView::SelectionMode mode);

    const OdGeExtents2d& extents() const { return m_extents; }
    /// True only when that is sure.
    bool surrounds(const OdGeExtents2d& box) const { return m_isRectangle && m_extents.contains(box); }
    /// What was found since the last call.
    Findings take() { return std::exchange(m_findings, {}); }

    void stroke(OdSpan<const OdGePoint2d> points, const Pen&) override;
    void fill(const OdGiRings& rings, Clips clips, const Brush&) override;

private:
    /// A point of the segment that lies in the region.
    std::optional<OdGePoint2d> meet(const OdGePoint2d& a, const OdGePoint2d& b);
    void touch(double distance);

    bool m_isRectangle;
    OdGeExtents2d m_extents;
    OdGePoint2d m_sample; ///< A point of the region.
    Clip m_polygon;
    Findings m_findings;
    std::vector<double> m_fractions;
};

} // namespace gs

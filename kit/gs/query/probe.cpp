#include "kit/gs/query/probe.h"

namespace gs {

Probe::Probe(OdSpan<const OdGsDCPoint> points, OdGsView::SelectionMode mode)
    : m_isRectangle(mode == OdGsView::kWindow || mode == OdGsView::kCrossing || mode == OdGsView::kPoint) {
    OdGiRings rings;
    for (const OdGsDCPoint& point : points)
        rings.points.emplace_back(point.x(), point.y());
    // A fence is a polygon without an inside: it comes back the way it went.
    for (size_t i = points.size() - 1; mode == OdGsView::kFence && i-- > 1;)
        rings.points.push_back(OdGePoint2d(rings.points[i]));
    rings.endRing();
    m_extents = rings.extents();
    m_polygon.assign(rings, m_extents);
    m_sample = m_isRectangle ? m_extents.center() : rings.points[0];
}

std::optional<OdGePoint2d> Probe::meet(const OdGePoint2d& a, const OdGePoint2d& b) {
    double from = 0, to = 1;
    const OdGeExtents2d box({std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)});
    const bool near = box.intersects(m_extents) && odgiClipLine(a, b - a, m_extents, from, to);
    m_findings.leaves |= !near || from > 0 || to < 1;
    if (!near)
        return {};
    if (m_isRectangle)
        return odLerp(a, b, (from + to) / 2);

    m_fractions.clear();
    m_polygon.addCrossings(a, b, m_fractions);
    const bool startsInside = m_polygon.contains(a);
    m_findings.leaves |= !startsInside || !m_fractions.empty();
    if (startsInside)
        return a;
    return m_fractions.empty() ? std::nullopt : std::optional(odLerp(a, b, m_fractions[0]));
}

void Probe::stroke(OdSpan<const OdGePoint2d> points, const Pen&) {
    for (size_t i = points.size() > 1 ? 1 : 0; i < points.size(); ++i) {
        const OdGePoint2d &a = points[i == 0 ? 0 : i - 1], &b = points[i];
        if (!meet(a, b))
            continue;
        const OdGeVector2d way = b - a;
        const double t =
            way.lengthSqrd() > 0 ? std::clamp((m_sample - a).dotProduct(way) / way.lengthSqrd(), 0.0, 1.0) : 0;
        m_findings.touched = true;
        m_findings.distance = std::min(m_findings.distance, m_sample.distanceTo(a + way * t));
    }
}

void Probe::fill(const OdGiRings& rings, Clips clips, const Brush&) {
    const bool left = m_findings.leaves;
    rings.forEachEdge([&](const OdGePoint2d& a, const OdGePoint2d& b) {
        const std::optional<OdGePoint2d> point = meet(a, b);
        m_findings.touched |= point && insideAll(clips, *point);
    });
    m_findings.touched |= rings.contains(m_sample) && insideAll(clips, m_sample);

    // No more of the area is shown than the box of any clip.
    for (const Clip& clip : clips) {
        const OdGeExtents2d shown = odgiCommonPart(clip.extents(), rings.extents());
        if (!shown.isValidExtents() || surrounds(shown)) {
            m_findings.leaves = left;
            m_findings.touched |= shown.isValidExtents() && rings.contains(shown.center());
        }
    }
}

} // namespace gs

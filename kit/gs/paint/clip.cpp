#include "kit/gs/paint/clip.h"

namespace gs {

void Clip::assign(const OdGiRings& rings, const OdGeExtents2d& window) {
    m_extents = rings.extents();
    m_edges.clear();
    rings.forEachEdge([&](const OdGePoint2d& a, const OdGePoint2d& b) {
        const Edge edge = a.y < b.y ? Edge{a, b} : Edge{b, a};
        if (edge.bottom.y >= window.minPoint().y && edge.top.y <= window.maxPoint().y)
            m_edges.push_back(edge);
    });
}

bool Clip::contains(const OdGePoint2d& point) const {
    bool inside = false;
    for (const Edge& edge : m_edges)
        inside ^= edge.top.y <= point.y && point.y < edge.bottom.y && point.x < edge.xAt(point.y);
    return inside;
}

void Clip::addCrossings(const OdGePoint2d& a, const OdGePoint2d& b, std::vector<double>& fractions) const {
    const OdGeVector2d way = b - a;
    for (const Edge& edge : m_edges) {
        if ((way.crossProduct(edge.top - a) > 0) == (way.crossProduct(edge.bottom - a) > 0))
            continue;
        const OdGeVector2d along = edge.bottom - edge.top;
        const double fraction = (edge.top - a).crossProduct(along) / way.crossProduct(along);
        if (fraction > 0 && fraction < 1)
            fractions.push_back(fraction);
    }
}

bool insideAll(Clips clips, const OdGePoint2d& point) {
    return std::all_of(clips.begin(), clips.end(), [&](const Clip& clip) { return clip.contains(point); });
}

OdGeExtents2d shownPart(Clips clips, OdGeExtents2d box) {
    for (const Clip& clip : clips)
        box = odgiCommonPart(box, clip.extents());
    return box;
}

void ScanConverter::convert(const Clip& area, const QRect& window, std::vector<PixelRun>& runs) {
    const int top = window.top(), bottom = window.bottom() + 1, left = window.left(), right = window.right() + 1;
    // Row and column in one number, both counted from the window's corner, so that one sort orders both.
    m_crossings.clear();
    for (const Clip::Edge& edge : area.m_edges) {
        const int end = firstPixelFrom(edge.bottom.y, top, bottom);
        for (int y = firstPixelFrom(edge.top.y, top, bottom); y < end; ++y)
            m_crossings.push_back(uint64_t(y - top) << 32 |
                                  uint32_t(firstPixelFrom(edge.xAt(y + 0.5), left, right) - left));
    }
    std::sort(m_crossings.begin(), m_crossings.end());

    runs.clear();
    for (size_t i = 0; i + 1 < m_crossings.size(); i += 2) {
        const uint64_t from = m_crossings[i], to = m_crossings[i + 1];
        if (uint32_t(from) < uint32_t(to))
            runs.push_back({top + int(from >> 32), left + int(uint32_t(from)), left + int(uint32_t(to))});
    }
}

OdSpan<const PixelRun> ScanConverter::runs(const OdGiRings& rings, Clips clips, const QRect& window) {
    m_area.assign(rings, extentsOf(window));
    convert(m_area, window, m_runs);
    for (const Clip& clip : clips) {
        if (m_runs.empty())
            break;
        convert(clip, QRect(QPoint(window.left(), m_runs.front().y), QPoint(window.right(), m_runs.back().y)),
                m_clipRuns);
        m_common.clear();
        for (auto a = m_runs.begin(), b = m_clipRuns.begin(); a != m_runs.end() && b != m_clipRuns.end();) {
            const PixelRun common{a->y, std::max(a->left, b->left), std::min(a->right, b->right)};
            if (a->y == b->y && common.left < common.right)
                m_common.push_back(common);
            ++(std::pair(a->y, a->right) < std::pair(b->y, b->right) ? a : b);
        }
        m_runs.swap(m_common);
    }
    return m_runs;
}

} // namespace gs

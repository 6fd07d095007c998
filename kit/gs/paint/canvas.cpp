#include "kit/gs/paint/canvas.h"

namespace gs {

void DarkPixels::add(OdSpan<const PixelRun> runs, const Brush& brush) {
    constexpr int kDark = 160, kHidesMore = 128;
    const bool isDark = brush.picture || qGray(brush.own) < kDark; // Who writes white on a photograph sees it there.
    if (runs.empty() || brush.alpha < kHidesMore || !(isDark || brush.isMask))
        return;
    m_rows.resize(std::max(m_rows.size(), size_t(runs[runs.size() - 1].y) + 1));
    for (const PixelRun& run : runs) {
        std::vector<bool>& row = m_rows[size_t(run.y)];
        row.resize(std::max(row.size(), size_t(run.right)));
        std::fill(row.begin() + run.left, row.begin() + run.right, isDark);
    }
}

OdRgb DarkPixels::colorOn(OdSpan<const OdGePoint2d> line, const Pen& pen, const OdGeExtents2d& window) const {
    if (m_rows.empty() || qGray(pen.color) >= qGray(pen.own))
        return pen.color;
    const auto isDark = [this](int x, int y) {
        return size_t(y) < m_rows.size() && size_t(x) < m_rows[size_t(y)].size() && m_rows[size_t(y)][size_t(x)];
    };
    bool isInWindow = false;
    for (size_t i = 0; i < line.size(); ++i) {
        const OdGePoint2d &a = line[i > 0 ? i - 1 : 0], &b = line[i];
        double from = 0, to = 1;
        if (!odgiClipLine(a, b - a, window, from, to))
            continue;
        isInWindow = true;
        for (const double at : {from, (from + to) / 2, to}) {
            const OdGePoint2d point = odLerp(a, b, at);
            const int x = int(point.x), y = int(point.y);
            if (!isDark(x - 1, y - 1) && !isDark(x + 1, y - 1) && !isDark(x - 1, y + 1) && !isDark(x + 1, y + 1))
                return pen.color;
        }
    }
    return isInWindow ? pen.own : pen.color;
}

} // namespace gs

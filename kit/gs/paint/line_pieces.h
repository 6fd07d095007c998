#pragma once

#include "kit/gs/paint/canvas.h"

// How a stroke falls into pieces is the same for both renderers, and so are their pixels.

namespace gs {

/// A piece of a line that is one pixel wide. It paints each of some columns once, or rows when it is steep, sharing the
/// colour between the two pixels nearest to the line.
struct Hairline {
    bool steep;
    int first, end; ///< The columns, or rows.
    double at;      ///< The other coordinate in the middle of the first.
    double slope;
};

/// The share of the colour that a pixel gets for being covered in part. A little more than that part, since a line
/// that is spread over two pixels looks dimmer than one that isn't.
constexpr double hairlineStrength(double covered) {
    return covered * (1.4 - 0.4 * covered);
}

/// Where a stroke turns from columns to rows, neither of them knows which pixels the other has painted. One too few
/// would be a nick, as in each circle at 45 degrees, and one too many a blot.
class Turns {
public:
    /// Takes the pixels [first, end) of a piece from `a` to `b`, which goes backwards if it is not `forward`, and adds
    /// or drops one behind a turn.
    void settle(bool steep, bool forward, bool snapped, double a, double b, int& first, int& end) {
        m_isOpen |= m_hasStarted && steep != m_steep;
        m_hasStarted = true;
        m_steep = steep;
        if (m_isOpen && !snapped && first < end) {
            // One too many is seen less.
            const double gap = m_behind + (forward ? first + 0.5 - a : b - end + 0.5);
            const int missing = gap >= 1.2 ? 1 : gap < 0.2 ? -1 : 0;
            forward ? first -= missing : end += missing;
        }
        if (first >= end) {
            m_behind += b - a;
            return;
        }
        m_behind = forward ? b - end + 0.5 : first + 0.5 - a;
        m_isOpen = false;
    }

private:
    bool m_hasStarted = false, m_steep = false, m_isOpen = false;
    double m_behind = 0; ///< How far the stroke has gone since the middle of the last pixel.
};

/// Cuts a stroke into what reaches the window, and calls `hairline(Hairline)`, `dot(x, y)` for a pixel, and
/// `capsule(a, b)` for all points within half the pen's width of a segment.
template <class Target>
void cutStroke(OdSpan<const OdGePoint2d> points, float width, const QRect& window, Target& target) {
    const int left = window.left(), right = window.right() + 1, top = window.top(), bottom = window.bottom() + 1;
    const double reach = width / 2 + 1;
    const OdGeExtents2d near({left - reach, top - reach}, {right + reach, bottom + reach});
    const bool thin = width <= 1;

    bool shown = false;
    Turns turns;
    OdGePoint2d last = points[0];
    for (size_t i = 1; i < points.size(); ++i) {
        OdGePoint2d a = last, b = points[i];
        // Pieces that are too short to be told apart are merged.
        if ((b - a).lengthSqrd() < (thin ? 0.3 : 1) && i + 1 < points.size())
            continue;
        last = b;
        if (!near.contains(a) || !near.contains(b)) {
            double from = 0, to = 1;
            const OdGeVector2d way = b - a;
            shown = true;
            if (std::max(a.y, b.y) < near.minPoint().y || std::min(a.y, b.y) > near.maxPoint().y ||
                !odgiClipLine(a, way, near, from, to))
                continue;
            // Only to keep the numbers small: a cut line would be snapped differently from tile to tile.
            if (way.lengthSqrd() > 1e8) {
                b = a + way * to;
                a = a + way * from;
            }
        }
        const bool snapped = snapToPixels(a, b, width);
        if (!thin) {
            target.capsule(a, b);
            shown = true;
            continue;
        }

        // Not left to rounding at 45 degrees, where so many hatches lie.
        const bool steep = std::abs(b.y - a.y) > std::abs(b.x - a.x) * (1 + 1e-6);
        if (steep) {
            a = {a.y, a.x};
            b = {b.y, b.x};
        }
        const bool forward = a.x <= b.x;
        if (!forward)
            std::swap(a, b);
        const int low = steep ? top : left, high = steep ? bottom : right;
        int first = firstPixelFrom(a.x, low - 2, high + 2), end = firstPixelFrom(b.x, low - 2, high + 2) + snapped;
        turns.settle(steep, forward, snapped, a.x, b.x, first, end);
        shown |= first < end;
        first = std::max(first, low);
        end = std::min(end, high);
        if (first < end) {
            const double slope = a.x < b.x ? (b.y - a.y) / (b.x - a.x) : 0;
            target.hairline({steep, first, end, a.y + (first + 0.5 - a.x) * slope, slope});
        }
    }

    const OdGePoint2d point = points[0] + OdGeVector2d(kNudge, kNudge);
    if (shown || !near.contains(point))
        return;
    if (!thin)
        target.capsule(point, point);
    else if (point.x >= left && point.x < right && point.y >= top && point.y < bottom)
        target.dot(left + int(point.x - left), top + int(point.y - top));
}

} // namespace gs

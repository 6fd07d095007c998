#include "kit/gs/paint/tracer.h"

namespace gs {
namespace {

/// In pixels; a denser line type is drawn as a plain line.
constexpr double kLeastPeriod = 4;

double periodOf(const OdGiDashPattern& pattern) {
    double period = 0;
    for (const double length : pattern.dashes)
        period += std::abs(length);
    return period;
}

} // namespace

bool Tracer::showsDashes(const Look& look, double pixelsPerUnit) const {
    return m_detail == Detail::Picture && periodOf(*look.dashes) * look.dashScale * pixelsPerUnit >= kLeastPeriod;
}

void Tracer::traceDashes(const Look& look, bool endless) {
    const OdGiDashPattern& pattern = *look.dashes;
    const double scale = look.dashScale, period = periodOf(pattern) * scale;
    // A line with ends holds whole repeats only. They are centred, and its first and last dash take up the rest.
    const double length = m_distances.back();
    const double repeats = std::floor(length / period);
    if (!endless && !(repeats >= 1))
        return stroke(m_points, look.pen);
    const double start = endless ? 0 : (length - repeats * period - std::max(pattern.dashes[0], 0.0) * scale) / 2;

    m_dash.clear();
    for (size_t i = 1; i < m_points.size(); ++i) {
        const OdGePoint2d& origin = m_points[i - 1];
        const double behind = m_distances[i - 1], span = m_distances[i] - behind;
        const OdGeVector2d perUnit = (m_points[i] - origin) / span;
        double from = 0, to = span;
        if (!(span > 0) || !odgiClipLine(origin, perUnit, m_window, from, to))
            continue;

        const auto dash = [&](double begin, double end) {
            begin = std::max(begin - behind, from);
            end = std::min(end - behind, to);
            if (begin > end)
                return;
            // One that goes on from the last piece is joined to it.
            if (begin > 0 || m_dash.empty() || m_dash.back() != origin) {
                stroke(m_dash, look.pen);
                m_dash.assign(1, origin + perUnit * begin);
            }
            m_dash.push_back(end == span ? m_points[i] : origin + perUnit * end);
        };
        double first = std::floor((behind + from - start) / period), last = std::floor((behind + to - start) / period);
        if (!endless) {
            first = std::clamp(first, 0.0, repeats);
            last = std::clamp(last, 0.0, repeats);
        }
        // Seen from the side or squeezed by its reference, this piece may be far denser than the path.
        if (!(last - first < 2 + (to - from) * perUnit.length()) || !(std::abs(first) < 1e15)) {
            dash(behind, behind + span);
            continue;
        }
        for (double repeat = first; repeat <= last; ++repeat) {
            const double repeatStart = start + repeat * period;
            if (!endless && repeat == repeats) {
                dash(repeatStart, length);
                break;
            }
            double at = repeatStart;
            for (size_t element = 0; element < pattern.dashes.size(); ++element) {
                const double size = pattern.dashes[element] * scale;
                if (!endless && repeat == 0 && element == 0)
                    dash(0, at + std::max(size, 0.0));
                else if (size >= 0)
                    dash(at, at + size);
                at += std::abs(size);
            }
            for (const OdGiDashPattern::Ornament& ornament : pattern.ornaments) {
                const double along = repeatStart + std::min(ornament.distance * scale, period * (1 - 1e-9)) - behind;
                if (along >= from && along < to)
                    traceOrnament(ornament, origin + perUnit * along, perUnit * scale, look.pen);
            }
        }
    }
    stroke(m_dash, look.pen);
}

void Tracer::traceOrnament(const OdGiDashPattern::Ornament& ornament, const OdGePoint2d& at, const OdGeVector2d& xAxis,
                           const Pen& pen) {
    // The device's y runs downwards.
    const Projection toDevice(
        OdGeMatrix3d::coordSystem(OdGePoint3d(at), OdGeVector3d(xAxis), OdGeVector3d(-xAxis.perpVector()), {}));
    for (const OdGiPath& path : ornament.strokes) {
        if (path.empty())
            continue;
        m_ornament.clear();
        flattener(toDevice).addPath({path.points(), path.bends()}, m_ornament);
        stroke(m_ornament, pen);
    }
}

} // namespace gs

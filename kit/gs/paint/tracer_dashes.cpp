#include "kit/gs/paint/tracer.h"

namespace gs {
namespace {

/// In pixels; a denser line type is drawn as a plain line.
constexpr double kLeastPeriod = 4;
constexpr double kMostDashesPerPixel = 4;

double periodOf(const OdGiDashPattern& pattern) {
    double period = 0;
    for (const double length : pattern.dashes)
        period += std::abs(length);
    return period;
}

} // namespace

/// How the repeats of a line type lie along a path. One with ends holds whole repeats only. They are centred, and its
/// first and last dash take up the rest.
struct Tracer::Rhythm {
    Rhythm(const Look& itsLook, double itsLength, bool endless)
        : look(itsLook), length(itsLength), period(periodOf(*look.dashes) * look.dashScale) {
        if (endless)
            return;
        first = 0;
        last = std::floor(length / period);
        start = (length - last * period - std::max(look.dashes->dashes[0], 0.0) * look.dashScale) / 2;
    }

    const Look& look;
    double length, period;
    double start = 0; ///< Of repeat 0.
    /// The repeats that the ends of the path stretch; an endless one has none.
    double first = -std::numeric_limits<double>::infinity(), last = std::numeric_limits<double>::infinity();
};

/// A straight piece of a path.
struct Tracer::Piece {
    OdGePoint2d begin, end;
    double behind, length; ///< Of the path before it, and its own.
    OdGeVector2d perUnit = (end - begin) / length;
    double from = 0, to = length; ///< What lies in the window.
};

bool Tracer::showsDashes(const Look& look, double pixelsPerUnit) const {
    const double least = std::max(kLeastPeriod, double(look.dashes->dashes.size()) / kMostDashesPerPixel);
    return m_detail == Detail::Picture && periodOf(*look.dashes) * look.dashScale * pixelsPerUnit >= least;
}

void Tracer::traceDashes(const Look& look, bool endless) {
    const Rhythm rhythm(look, m_distances.back(), endless);
    if (!(rhythm.last >= 1))
        return stroke(m_points, look.pen);

    m_dash.clear();
    for (size_t i = 1; i < m_points.size(); ++i) {
        Piece piece{m_points[i - 1], m_points[i], m_distances[i - 1], m_distances[i] - m_distances[i - 1]};
        if (piece.length > 0 && odgiClipLine(piece.begin, piece.perUnit, m_window, piece.from, piece.to))
            traceRepeats(rhythm, piece);
    }
    stroke(m_dash, look.pen);
}

void Tracer::traceRepeats(const Rhythm& rhythm, const Piece& piece) {
    const auto repeatAt = [&](double along) {
        return std::clamp(std::floor((piece.behind + along - rhythm.start) / rhythm.period), rhythm.first, rhythm.last);
    };
    const double first = repeatAt(piece.from), last = repeatAt(piece.to);
    // Seen from the side or squeezed by its reference, this piece may be far denser than the path.
    if (!(last - first < 2 + (piece.to - piece.from) * piece.perUnit.length()) || !(std::abs(first) < 1e15))
        return addDash(piece, piece.behind, piece.behind + piece.length, rhythm.look.pen);
    for (double repeat = first; repeat <= last; ++repeat)
        traceRepeat(rhythm, piece, repeat);
}

void Tracer::traceRepeat(const Rhythm& rhythm, const Piece& piece, double repeat) {
    const OdGiDashPattern& pattern = *rhythm.look.dashes;
    const Pen& pen = rhythm.look.pen;
    const double scale = rhythm.look.dashScale, start = rhythm.start + repeat * rhythm.period;
    if (repeat == rhythm.last)
        return addDash(piece, start, rhythm.length, pen);

    double at = start;
    for (const double& element : pattern.dashes) {
        const double size = element * scale;
        if (repeat == rhythm.first && &element == pattern.dashes.data())
            addDash(piece, 0, at + std::max(size, 0.0), pen);
        else if (size >= 0)
            addDash(piece, at, at + size, pen);
        at += std::abs(size);
    }
    for (const OdGiDashPattern::Ornament& ornament : pattern.ornaments) {
        const double along = start + std::min(ornament.distance * scale, rhythm.period * (1 - 1e-9)) - piece.behind;
        if (along >= piece.from && along < piece.to)
            traceOrnament(ornament, piece.begin + piece.perUnit * along, piece.perUnit * scale, pen);
    }
}

void Tracer::addDash(const Piece& piece, double begin, double end, const Pen& pen) {
    begin = std::max(begin - piece.behind, piece.from);
    end = std::min(end - piece.behind, piece.to);
    if (begin > end)
        return;
    // One that goes on from the last piece is joined to it.
    if (begin > 0 || m_dash.empty() || m_dash.back() != piece.begin) {
        stroke(m_dash, pen);
        m_dash.assign(1, piece.begin + piece.perUnit * begin);
    }
    m_dash.push_back(end == piece.length ? piece.end : piece.begin + piece.perUnit * end);
}

void Tracer::traceOrnament(const OdGiDashPattern::Ornament& ornament, const OdGePoint2d& at, const OdGeVector2d& xAxis,
                           const Pen& pen) {
    // The device's y runs downwards.
    const Projection toDevice(
        OdGeMatrix3d::coordSystem(OdGePoint3d(at), OdGeVector3d(xAxis), OdGeVector3d(-xAxis.perpVector()), {}));
    const bool runsBack = xAxis.x < -1e-6 * xAxis.length() || (xAxis.x < 1e-6 * xAxis.length() && xAxis.y > 0);
    for (const OdGiPath& path : runsBack && !ornament.backwards.empty() ? ornament.backwards : ornament.strokes) {
        if (path.empty())
            continue;
        m_ornament.clear();
        flattener(toDevice).addPath({path.points(), path.bends()}, m_ornament);
        stroke(m_ornament, pen);
    }
}

} // namespace gs

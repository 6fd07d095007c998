/*
 * Draws polylines: first the centre line, then its walls if it has a thickness, then the filled
 * body if it has a width. The body is made of bands, one for each segment of some length, in the
 * polyline's own plane; outlines go to world coordinates just before they are painted. Straight
 * bands of equal width meet in mitres, and a linetype cuts bands into separate fills. Old-style
 * polylines are turned into light ones and take the same path.
 */
#include "kit/ge/polygon.h"
#include "kit/gi/entities/entities_p.h"

namespace {

/// Sharper corners are cut off: their tip would be this many half widths away.
constexpr double kMiterLimit = 4;
// Counts dashes, gaps and dots alike; from this number on, the body is drawn without its linetype.
constexpr double kMaxWideDashes = 5000;

/// One segment of a wide polyline, in its plane.
struct Band {
    OdGePoint2d from, to;
    double bulge, startHalfWidth, endHalfWidth;

    bool isArc() const { return odIsArcSegment(from, to, bulge); }
    double length() const { return odSegmentLength(from, to, bulge); }
    OdGePoint2d pointAt(double t) const { return odSegmentPoint(from, to, bulge, t); }
    double halfWidthAt(double t) const { return odLerp(startHalfWidth, endHalfWidth, t); }
    // The direction turns evenly along an arc and is that of the chord in the middle. For a half
    // circle it is 90 degrees off the chord at either end. The ends have to differ, or the chord
    // has no direction.
    OdGeVector2d leftAt(double t) const {
        const OdGeVector2d left = (to - from).normal().perpVector();
        return bulge == 0 ? left : OdGeVector2d(left).rotateBy(odSweepOfBulge(bulge) * (t - 0.5));
    }
    // The sweep is divided, not the bulge, as a bulge does not grow evenly with its angle: half of
    // an arc with bulge 1 has a sweep of 90 degrees and a bulge of about 0.414.
    Band part(double t0, double t1) const {
        return {pointAt(t0), pointAt(t1), odBulgeOfSweep(odSweepOfBulge(bulge) * (t1 - t0)), halfWidthAt(t0),
                halfWidthAt(t1)};
    }
};

/// From a vertex to the left edge, for a half width of 1, where two straight bands meet in a mitre.
std::optional<OdGeVector2d> mitre(const Band* before, const Band* after) {
    if (!before || !after || before->isArc() || after->isArc() || before->endHalfWidth != after->startHalfWidth)
        return std::nullopt;
    // The mean of two unit vectors gets shorter the sharper the turn, and the tip moves away by
    // the inverse. At a right angle it is 0.707 long and the tip 1.414 half widths away. A
    // polyline that turns straight back has a mean of about 0, which the limit catches before the
    // division.
    const OdGeVector2d mean = (before->leftAt(1) + after->leftAt(0)) / 2;
    if (mean.length() * kMiterLimit < 1)
        return std::nullopt;
    return mean / mean.lengthSqrd();
}

OdGiPath straightOutline(const Band& band, const Band* before, const Band* after) {
    // Both bands at a vertex compute the same mitre, so their outlines share that edge without a
    // gap or an overlap. Without a mitre the end is cut square.
    const OdGeVector2d start = mitre(before, &band).value_or(band.leftAt(0)) * band.startHalfWidth;
    const OdGeVector2d end = mitre(&band, after).value_or(band.leftAt(1)) * band.endHalfWidth;
    return boundaryOf(std::array{band.from - start, band.to - end, band.to + end, band.from + start});
}

OdGiPath arcOutline(const Band& band) {
    const double radius = band.length() / std::abs(odSweepOfBulge(band.bulge));
    // A dot is drawn as an arc that is wider than its radius. Neither edge reaches further from the arc than the
    // centre.
    const auto edge = [&](double t, double side) {
        return OdGePoint3d(band.pointAt(t) + band.leftAt(t) * (side * std::min(band.halfWidthAt(t), radius)));
    };
    OdGiPath outline;
    // With one width the edges are arcs around the same centre and keep the bulge, negated on the
    // way back. A changing width makes them spirals, which have to be sampled; the second runs
    // backwards so that the outline goes on from where the first ended.
    if (band.startHalfWidth == band.endHalfWidth) {
        outline.start(edge(0, -1));
        outline.bulgeTo(edge(1, -1), band.bulge, OdGeVector3d::kZAxis);
        outline.lineTo(edge(1, 1));
        outline.bulgeTo(edge(0, 1), -band.bulge, OdGeVector3d::kZAxis);
    } else {
        outline.addCurve([&](double t) { return edge(t, -1); }, 0, 1);
        outline.addCurve([&](double t) { return edge(1 - t, 1); }, 0, 1);
    }
    outline.close();
    return outline;
}

/// The body of a wide polyline, as one fill for each segment or dash: an outline around the whole would get holes
/// where it overlaps itself.
class WideBody {
public:
    WideBody(Painter& painter, const PolylineData& polyline, const OdGeMatrix3d& plane, const OdGiStyle& style)
        : m_painter(painter), m_polyline(polyline), m_plane(plane), m_style(withRole(style, OdGiRole::WithWeights)) {
        for (size_t i = 0; i < segmentCount(polyline); ++i) {
            const PolylineData::Widths widths = polyline.widthsAt(i);
            const Band band{polyline.points[i], polyline.points[(i + 1) % polyline.points.size()], polyline.bulgeAt(i),
                            std::abs(widths.start) / 2, std::abs(widths.end) / 2};
            // A segment without length has no direction for its edges. Leaving it out also makes
            // the bands on either side neighbours, so that they can meet in a mitre.
            if (band.from != band.to)
                m_bands.push_back(band);
        }
        findDashes();
    }

    void draw() {
        double walked = 0;
        for (size_t i = 0; i < m_bands.size(); ++i) {
            const Band& band = m_bands[i];
            // A linetype that runs through goes on from the length walked so far. Otherwise each
            // segment starts in the middle of the first dash, and one that is shorter than a
            // period stays whole.
            const bool runsThrough = m_polyline.linetypeRunsThrough;
            if (band.startHalfWidth == 0 && band.endHalfWidth == 0)
                drawThin(band);
            else if (m_dashes.empty() || (!runsThrough && band.length() < m_period))
                drawBand(band, neighbour(i, -1), neighbour(i, 1));
            else
                drawDashes(band, runsThrough ? walked : std::abs(m_dashes[0]) / 2);
            walked += band.length();
        }
    }

private:
    void findDashes() {
        const auto* linetype = m_painter.at.resolve(m_style).linetype.data<LinetypeData>();
        // Whole bands do when just the extents are wanted.
        if (!linetype || m_painter.options.regenType == kOdGiForExtents)
            return;
        for (const LinetypeData::Dash& dash : linetype->dashes) {
            m_dashes.push_back(dash.length * m_style.linetypeScale * m_painter.vars().ltscale);
            m_period += std::abs(m_dashes.back());
        }
        // Each segment costs a walk through the dashes, of which a file may list any number.
        constexpr double kMostSteps = 1e7;
        const double length = odPolylineLength(m_polyline.points, m_polyline.bulges, m_polyline.closed);
        const auto count = double(m_dashes.size());
        // Written as a negated "less than" so that a period of 0 and a NaN also drop the dashes;
        // drawDashes() would never get ahead with a period of 0. A length of 100 with 2 entries
        // keeps a period of 0.5, as 200 is below 2500, but not one of 0.03.
        if (!(length * count < kMaxWideDashes * m_period) || !std::isfinite(m_period) ||
            double(m_bands.size()) * count > kMostSteps)
            m_dashes.clear();
    }

    const Band* neighbour(size_t index, int step) const {
        const size_t count = m_bands.size();
        const bool atEnd = step < 0 ? index == 0 : index + 1 == count;
        // The count is added and the remainder taken so that a step of -1 from band 0 gives the
        // last band, in spite of unsigned numbers.
        return atEnd && !m_polyline.closed ? nullptr : &m_bands[(index + count + size_t(step)) % count];
    }

    void drawThin(const Band& band) {
        OdGiPath path;
        path.start(OdGePoint3d(band.from));
        path.bulgeTo(OdGePoint3d(band.to), band.bulge, OdGeVector3d::kZAxis);
        path.transformBy(m_plane);
        m_painter.path(path, m_style);
    }

    void drawBand(const Band& band, const Band* before, const Band* after) {
        OdGiPath outline = band.isArc() ? arcOutline(band) : straightOutline(band, before, after);
        outline.transformBy(m_plane);
        // The walls come first, because the fill below gives the outline away.
        if (m_polyline.thickness != 0)
            m_painter.extrudeSolid(outline, m_polyline.normal * m_polyline.thickness, undashed(m_style));
        m_painter.solid(std::move(outline), m_style);
    }

    void drawDashes(const Band& band, double phase) {
        const double length = band.length();
        // Starts at or before the band, so the first dash may be cut. With dashes of 2 and -1 and
        // a phase of 1, it starts at -1: the band shows a dash from 0 to 1, a gap to 2 and a dash
        // to 4.
        double start = -std::fmod(phase, m_period);
        for (size_t i = 0; start < length; i = (i + 1) % m_dashes.size()) {
            const double end = start + std::abs(m_dashes[i]);
            if (m_dashes[i] > 0 && end > 0) {
                drawBand(band.part(std::max(0.0, start / length), std::min(1.0, end / length)), nullptr, nullptr);
            } else if (m_dashes[i] == 0 && start >= 0) {
                // A dot becomes a line across the band. One that falls right on the band's end is
                // left to the next band.
                const double t = start / length;
                const OdGeVector2d across = band.leftAt(t) * band.halfWidthAt(t);
                m_painter.line(m_plane * OdGePoint3d(band.pointAt(t) - across),
                               m_plane * OdGePoint3d(band.pointAt(t) + across), undashed(m_style));
            }
            start = end;
        }
    }

    Painter& m_painter;
    const PolylineData& m_polyline;
    const OdGeMatrix3d& m_plane;
    const OdGiStyle m_style;
    std::vector<Band> m_bands;
    std::vector<double> m_dashes;
    double m_period = 0;
};

bool isWide(const PolylineData& polyline) {
    // Widths beyond the last segment do not count, such as that of the last vertex of an open
    // polyline. The constant width matters just when no widths are listed.
    for (size_t i = 0; i < std::min(polyline.widths.size(), segmentCount(polyline)); ++i)
        if (polyline.widths[i].start != 0 || polyline.widths[i].end != 0)
            return true;
    return polyline.widths.empty() && polyline.constantWidth != 0 && polyline.points.size() > 1;
}

} // namespace

void draw(Painter& painter, const PolylineData& polyline, const OdGiStyle& style) {
    if (polyline.points.empty())
        return;
    // This is the painter's shared buffer, so the path is built and used up here before the body
    // is drawn.
    OdGiPath& path = painter.scratch;
    path.start(OdGePoint3d(polyline.points[0], polyline.elevation));
    for (size_t i = 0, count = segmentCount(polyline); i < count; ++i) {
        const OdGePoint3d next(polyline.points[i + 1 == polyline.points.size() ? 0 : i + 1], polyline.elevation);
        if (const double bulge = polyline.bulgeAt(i); bulge != 0)
            path.bulgeTo(next, bulge, OdGeVector3d::kZAxis);
        else
            path.lineTo(next);
    }
    if (polyline.normal != OdGeVector3d::kZAxis)
        path.transformBy(OdGeMatrix3d::planeToWorld(polyline.normal));

    const bool wide = isWide(polyline);
    // The roles tell the centre line and the body apart, as both stand for the same wide polyline.
    const OdGiStyle thin = wide ? withRole(style, OdGiRole::WithoutWeights) : style;
    painter.path(path, thin, !polyline.linetypeRunsThrough);
    if (polyline.thickness != 0)
        painter.extrude(path, polyline.normal * polyline.thickness, thin);
    if (wide) {
        // The bands are flat, so the plane has to lift them to the elevation first and turn them
        // afterwards. The path above has the elevation in its points.
        const OdGeMatrix3d plane =
            OdGeMatrix3d::planeToWorld(polyline.normal) * OdGeMatrix3d::translation({0, 0, polyline.elevation});
        WideBody(painter, polyline, plane, style).draw();
    }
}

void draw(Painter& painter, const Polyline2dData& polyline, const OdGiStyle& style) {
    draw(painter, lightPolylineOf(polyline), style);
}

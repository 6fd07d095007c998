/*
 * Draws a dimension, by its block if that has entities and otherwise from its points. For the
 * latter, visitRecord picks the overload of DimensionPicture for the record, which flattens the
 * points into the dimension's plane, draws extension lines and hands a Track to drawTrack. That
 * places the label, breaks or lengthens the dimension line around it and adds arrows and text.
 * Extension lines have to come before the track, because they note in m_textSide which of them the
 * text belongs to.
 */
#include "kit/db/dim_vars.h"
#include "kit/gi/dimension_text.h"
#include "kit/gi/entities/arrowheads_p.h"
#include "kit/gi/entities/entities_p.h"

namespace {

/// A dimension line: straight, or an arc. It is walked by the distance from its start, also beyond its ends.
struct Track {
    OdGePoint2d origin;     ///< The start of a straight one, the centre of an arc.
    OdGeVector2d direction; ///< Of a straight one.
    double length = 0;
    double radius = 0, startAngle = 0;

    // Equal points have no direction to normalise, so `otherwise` supplies one and the length is
    // 0.
    static Track between(const OdGePoint2d& from, const OdGePoint2d& to, const OdGeVector2d& otherwise = {1, 0}) {
        return {from, from == to ? otherwise : (to - from).normal(), from.distanceTo(to)};
    }
    OdGeVector2d radial(double s) const { return OdGeVector2d::fromAngle(startAngle + s / radius); }
    // The radius tells the two kinds apart. On an arc of radius 2 that starts at angle 0, a
    // distance of pi is a quarter turn and gives the origin plus (0, 2).
    OdGePoint2d at(double s) const { return origin + (radius > 0 ? radial(s) * radius : direction * s); }
    OdGeVector2d tangent(double s) const { return radius > 0 ? radial(s).perpVector() : direction; }
    double distanceOf(const OdGePoint2d& point) const {
        if (radius == 0)
            return (point - origin).dotProduct(direction);
        // Measures the angle from the middle of the arc, so that the jump of a full turn lies
        // opposite to it. On an arc of radius 1 from 0 to 90 degrees, a point at 350 degrees gets
        // about -0.17, just before the start, and not 6.11.
        return length / 2 + radius * std::remainder((point - origin).angle() - startAngle - length / 2 / radius, Od2PI);
    }
};

/// The same line, in the direction in which one reads.
OdGeVector2d readable(const OdGeVector2d& direction) {
    // Vertical lines read upwards. The tolerance treats nearly vertical ones alike, so that
    // rounding noise in x doesn't turn a text upside down.
    return direction.x < -1e-6 || (direction.x < 1e-6 && direction.y < 0) ? -direction : direction;
}

/// Draws a dimension from its points and variables, for files that don't bring its picture. Works in its plane.
class DimensionPicture {
public:
    DimensionPicture(Painter& painter, const DimensionData& dimension, const OdGiStyle& style)
        : m_painter(painter), m_dimension(dimension), m_vars(scaledDimVars(dimension, dimension.style)), m_style(style),
          m_lineStyle(withPen(style, m_vars.dimclrd, m_vars.dimltype, m_vars.dimlwd)),
          m_toPlane(OdGeMatrix3d::worldToPlane(dimension.normal)),
          m_plane(
              TextPlane::turned(planePointToWorld({0, 0, dimension.elevation}, dimension.normal), dimension.normal, 0)),
          m_gap(std::abs(m_vars.dimgap)), m_text(makeText()), m_label(painter, m_text, m_gap) {}

    // Takes the records that no other overload fits; nothing is drawn for them.
    void operator()(const ObjectData&) {}

    void operator()(const LinearDimensionData& data) {
        const OdGeLineSeg3d line = *dimensionLineOf(data);
        const OdGePoint2d start = flat(line.startPoint()), end = flat(line.endPoint());
        drawExtension(flat(data.extension1), start, false);
        drawExtension(flat(data.extension2), end, true);
        const auto* rotated = data.as<RotatedDimensionData>();
        // The rotation matters just where both ends coincide and the line has no direction of its
        // own.
        drawTrack(Track::between(start, end, OdGeVector2d::fromAngle(rotated ? rotated->rotation : 0)));
    }

    void operator()(const Angular3PointDimensionData& data) {
        drawAngle(flat(data.center), flat(data.extension1), flat(data.extension2), flat(data.arcPoint));
    }

    void operator()(const ArcDimensionData& data) {
        drawAngle(flat(data.center), flat(data.extension1), flat(data.extension2), flat(data.arcPoint));
    }

    void operator()(const Angular2LineDimensionData& data) {
        const OdGePoint2d start1 = flat(data.line1Start), start2 = flat(data.line2Start);
        const OdGeVector2d way1 = flat(data.line1End) - start1, way2 = flat(data.line2End) - start2;
        // Twice the area that both directions span; it is 0 for parallel lines, which have no
        // common centre.
        const double turn = way1.crossProduct(way2);
        if (turn == 0)
            return;
        // The intersection of both lines. From (0, 0) along (1, 0) and from (2, -1) along (0, 1),
        // the factor is 2 and the centre (2, 0).
        const OdGePoint2d center = start1 + way1 * ((start2 - start1).crossProduct(way2) / turn);
        const OdGeVector2d toArc = data.arcPoint - center;
        // The point of a line that is nearest to the arc, on the side of the centre that the arc point chooses.
        const auto leg = [&](const OdGePoint2d& start, const OdGeVector2d& way, double side) {
            const OdGeVector2d ray = way.normal() * (side < 0 ? -1 : 1);
            // The ends of the measured line as distances from the centre along the ray. If they
            // are 2 and 5 and the arc's radius is 8, the leg ends at 5 and the extension line
            // fills the rest. The tiny lower bound keeps the point off the centre, where it would
            // have no direction.
            const double a = (start - center).dotProduct(ray), b = a + way.dotProduct(ray);
            return center +
                   ray * std::max(1e-6 * toArc.length(), std::clamp(toArc.length(), std::min(a, b), std::max(a, b)));
        };
        // These quotients are the coordinates of the arc point along way1 and way2; their signs
        // tell which of the four sectors is measured.
        drawAngle(center, leg(start1, way1, toArc.crossProduct(way2) / turn),
                  leg(start2, way2, way1.crossProduct(toArc) / turn), data.arcPoint);
    }

    void operator()(const RadialDimensionData& data) {
        const Track track = Track::between(flat(data.center), flat(data.chordPoint));
        // The line from the centre is drawn if DIMTOFL asks for it or the text stands within the
        // radius. Otherwise a centre mark and a track of length 0 at the chord point remain, whose
        // arrow has to lie outside.
        if (m_vars.dimtofl || placeLabel(track).distance <= track.length)
            return drawTrack(track, false);
        drawCenterMark(track.origin);
        drawTrack({track.at(track.length), track.direction}, false);
    }

    void operator()(const DiametricDimensionData& data) {
        drawTrack(Track::between(flat(data.farChordPoint), flat(data.chordPoint)));
    }

    void operator()(const RadialLargeDimensionData& data) {
        const OdGePoint2d chord = flat(data.chordPoint), start = flat(data.overrideCenter);
        const Track radius = Track::between(flat(data.center), chord);
        // Drops the jog point onto the true radius, so that the last piece runs straight to the
        // chord point.
        const OdGePoint2d jog = radius.at(radius.distanceOf(flat(data.jogPoint)));
        const double aside = radius.direction.crossProduct(start - jog);
        // Without an angle the jog takes 45 degrees. The lower bound keeps the tangent below from
        // nearing 0, which would put the corner far away.
        const double angle = std::clamp(data.jogAngle > 0 ? data.jogAngle : OdPI / 4, odToRadians(5), OdPI2);
        // The corner lies beside the radius as far as the override centre does, so the first line
        // runs parallel to it. With an offset of 3 and 45 degrees, it is 3 nearer to the chord
        // than the jog.
        const OdGePoint2d corner =
            jog + radius.direction.perpVector() * aside + radius.direction * std::abs(aside) / std::tan(angle);
        line(start, corner, m_lineStyle);
        line(corner, jog, m_lineStyle);
        drawTrack(Track::between(jog, chord), false);
    }

    void operator()(const OrdinateDimensionData& data) {
        const OdGePoint2d feature = flat(data.feature), end = flat(data.leaderEnd);
        OdGeVector2d along = OdGeVector2d::fromAngle(-data.horizontalDirection + (data.measuresX ? OdPI2 : 0));
        // The leader runs towards its stored end, whichever way the axis points.
        if (along.dotProduct(end - feature) < 0)
            along = -along;
        // The leader has a straight start, a slanted piece that takes up the sideways offset, and
        // a straight end. With a reach of 9 and arrows of 1, `leg` is 2 and they meet at 5 and 7;
        // a short leader is split into thirds.
        const double reach = along.dotProduct(end - feature), leg = std::min(2 * m_vars.dimasz, reach / 3);
        const OdGePoint2d bend = feature + along * (reach - 2 * leg);
        const OdGiStyle style = extensionStyle(m_vars.dimltex1);
        line(feature + along * std::min(m_vars.dimexo, reach - 2 * leg), bend, style);
        line(bend, end - along * leg, style);
        // A text above the line is underlined by the leader over its whole width and lifted by
        // half its height.
        const double underText = m_vars.dimtad != 0 ? 2 * halfLabel().x : 0;
        line(end - along * leg, end + along * underText, style);
        const OdGeVector2d lift = readable(along).perpVector() * (underText > 0 ? halfLabel().y : 0);
        drawLabel(storedTextPosition().value_or(end + along * halfLabel().x + lift), readable(along));
    }

private:
    MTextData makeText() const {
        MTextData text;
        text.text = dimensionText(m_dimension, m_vars);
        text.textHeight = m_vars.dimtxt;
        text.style = m_vars.dimtxsty;
        // Middle centre, so that the text lies around the point that drawLabel gives.
        text.attachment = 5;
        // A negative DIMGAP asks for a frame; its magnitude still counts as the gap.
        if (m_vars.dimtfill != 0 || m_vars.dimgap < 0) {
            const int fill = m_vars.dimtfill == 1   ? MTextData::UseDrawingBackground
                             : m_vars.dimtfill == 2 ? MTextData::Fill
                                                    : 0;
            text.background.ensure() = {fill | (m_vars.dimgap < 0 ? MTextData::Frame : 0), 1 + m_gap / m_vars.dimtxt,
                                        m_vars.dimtfillclr};
        }
        return text;
    }

    OdGePoint2d flat(const OdGePoint3d& point) const { return (m_toPlane * point).convert2d(); }
    OdGePoint3d lifted(const OdGePoint2d& point) const { return m_plane.at(point.x, point.y); }
    // `x` has to be a unit vector; the plane's y axis is the same vector turned by a quarter.
    TextPlane planeAt(const OdGePoint2d& origin, const OdGeVector2d& x) const {
        return {lifted(origin), m_plane.x * x.x + m_plane.y * x.y, m_plane.y * x.x - m_plane.x * x.y};
    }
    void line(const OdGePoint2d& from, const OdGePoint2d& to, const OdGiStyle& style) {
        m_painter.line(lifted(from), lifted(to), style);
    }
    OdGiStyle extensionStyle(OdDbObjectId linetype) const {
        return withPen(m_style, m_vars.dimclre, linetype, m_vars.dimlwe);
    }

    /// Half of the text's size, with the gap around it.
    OdGeVector2d halfLabel() const {
        const OdTextBox& frame = m_label.layout().frame;
        // Without text the gap doesn't count either, so that no room is kept for an empty label.
        return m_text.text.isEmpty() ? OdGeVector2d()
                                     : OdGeVector2d(frame.width() / 2 + m_gap, frame.height() / 2 + m_gap);
    }

    std::optional<OdGePoint2d> storedTextPosition() const {
        return isTextPlaced(m_dimension) ? std::optional(m_dimension.textPosition) : std::nullopt;
    }

    void drawLabel(const OdGePoint2d& middle, const OdGeVector2d& direction) {
        m_label.plane = planeAt(middle, direction);
        m_label.draw(withColor(m_style, m_vars.dimclrt));
    }

    void drawExtension(const OdGePoint2d& from, const OdGePoint2d& to, bool isSecond) {
        const Track track = Track::between(from, to);
        const bool holdsText = m_vars.dimjust == OverFirst + isSecond;
        // Noted before the return below, so that a suppressed extension line still attracts the
        // text.
        if (holdsText || m_vars.dimjust == AtFirst + isSecond)
            m_textSide = {to, track.direction};
        if ((isSecond ? m_vars.dimse2 : m_vars.dimse1) || track.length <= m_vars.dimexo)
            return;
        // With a fixed length the line starts later: of a track of 10, a length of 4 leaves the
        // part from 6 on, but it doesn't start before the offset DIMEXO.
        const double start = m_vars.dimfxlon ? std::max(m_vars.dimexo, track.length - m_vars.dimfxl) : m_vars.dimexo;
        const double underText = holdsText && standsBesideLine() && !m_dimension.textMoved ? 2 * halfLabel().x : 0;
        line(track.at(start), track.at(track.length + std::max(m_vars.dimexe, underText)),
             extensionStyle(isSecond ? m_vars.dimltex2 : m_vars.dimltex1));
    }

    void drawCenterMark(const OdGePoint2d& center) {
        if (m_vars.dimcen == 0)
            return;
        for (const OdGeVector2d& arm : {OdGeVector2d(m_vars.dimcen, 0), OdGeVector2d(0, m_vars.dimcen)})
            line(center - arm, center + arm, m_lineStyle);
    }

    void drawAngle(const OdGePoint2d& center, OdGePoint2d first, OdGePoint2d second, const OdGePoint2d& onArc) {
        const double radius = center.distanceTo(onArc);
        // Written so that a radius that isn't a number returns too.
        if (!(radius > 0))
            return;
        drawExtension(first, center + (first - center).normal() * radius, false);
        drawExtension(second, center + (second - center).normal() * radius, true);
        double start = (first - center).angle(), end = (second - center).angle();
        // The track runs counterclockwise and has to contain the arc point. With legs at 0 and 90
        // degrees and the point at 200, the ends swap, and the arc covers the 270 degrees from 90
        // on.
        if (odNormalizeAngle((onArc - center).angle() - start) > odSweepAngle(start, end))
            std::swap(start, end);
        drawTrack({center, {}, radius * odSweepAngle(start, end), radius, start});
    }

    Arrowhead arrowhead(OdDbObjectId block) const {
        return m_vars.dimtsz > 0 ? Arrowhead::tick(m_vars.dimtsz) : Arrowhead(block, m_vars.dimasz);
    }

    /// Where the text stands, and the part of the track that it covers.
    struct Label {
        OdGePoint2d middle;
        OdGeVector2d direction;
        // `distance` is that of the middle, below 0 or above the length when the text stands
        // outside; `reach` extends to either side of it.
        double distance = 0, reach = 0;
        bool cutsTrack = false;
    };

    OdGeVector2d labelDirection(const Track& track, double distance) const {
        // A rotation of the text's own comes first; otherwise DIMTIH decides inside the track and
        // DIMTOH outside.
        if (m_dimension.textRotation != 0)
            return OdGeVector2d::fromAngle(m_dimension.textRotation);
        const bool inside = distance >= 0 && distance <= track.length;
        return (inside ? m_vars.dimtih : m_vars.dimtoh) ? OdGeVector2d::fromAngle(-m_dimension.horizontalDirection)
                                                        : readable(track.tangent(distance));
    }

    /// How far the text reaches from its middle along `way`.
    double labelReach(const OdGeVector2d& direction, const OdGeVector2d& way) const {
        const OdGeVector2d half = halfLabel();
        // Half the extent of a turned rectangle: halves of 4 and 1 reach 1 across the text and
        // about 3.54 at 45 degrees.
        return half.x * std::abs(direction.dotProduct(way)) + half.y * std::abs(direction.crossProduct(way));
    }

    /// Some programs store the middle, whatever the style says.
    std::optional<OdGePoint2d> storedTextPosition(const Track& track) const {
        const auto stored = storedTextPosition();
        // The stored middle is dropped if the style wants the text at an extension line, nobody
        // moved it, and it lies within a tenth of the text height of the track's middle.
        const bool contradicts = stored && m_textSide && !m_dimension.textMoved &&
                                 std::abs(track.distanceOf(*stored) - track.length / 2) < 0.1 * m_vars.dimtxt;
        return contradicts ? std::nullopt : stored;
    }

    /// Where the text stands along the track, unless somebody placed it.
    double justified(const Track& track, double room) const {
        // The margin leaves two arrow lengths before the text. With a length of 20, arrows of 1
        // and a room of 4 it is 4, so the text stands at 4 or 16, or at 10 when centred. With a
        // room of 25 it doesn't fit and goes to 34.5, beyond the end, unless DIMTIX holds it
        // inside.
        const double margin = 2 * m_vars.dimasz + room / 2, middle = track.length / 2;
        const bool fits = m_vars.dimtix || room <= track.length;
        const double fromEnd = !fits ? -margin : m_textSide ? std::min(margin, middle) : middle;
        return m_textSide && track.distanceOf(m_textSide->foot) < middle ? fromEnd : track.length - fromEnd;
    }

    bool standsBesideLine() const { return m_vars.dimtad != 0 || m_label.layout().parting; }

    /// The text follows the extension line, beyond the dimension line.
    Label labelOverExtension(const Track& track) const {
        const auto& [foot, beyond] = *m_textSide;
        Label label;
        label.distance = std::clamp(track.distanceOf(foot), 0.0, track.length);
        label.direction =
            m_dimension.textRotation != 0 ? OdGeVector2d::fromAngle(m_dimension.textRotation) : readable(beyond);
        const OdGeVector2d half = halfLabel(), up = label.direction.perpVector();
        // Beside the line, the text moves up by half its height or puts its parting on the line;
        // otherwise it starts DIMEXE further out. `reach` stays 0, so the dimension line remains
        // whole.
        const OdGeVector2d aside =
            standsBesideLine() ? up * -m_label.layout().parting.value_or(-half.y) : beyond * m_vars.dimexe;
        label.middle = storedTextPosition(track).value_or(foot + beyond * half.x + aside);
        return label;
    }

    Label placeLabel(const Track& track) const {
        if (m_textSide && m_vars.dimjust >= OverFirst)
            return labelOverExtension(track);
        auto stored = storedTextPosition(track);
        Label label;
        // The direction depends on whether the text is inside, and the room on the direction. So a
        // first distance yields the room, justified() then the final distance, and the direction
        // is taken again below.
        label.distance = stored ? track.distanceOf(*stored) : track.length / 2;
        const double room = 2 * labelReach(labelDirection(track, label.distance), track.tangent(label.distance));
        if (!stored)
            label.distance = justified(track, room);
        label.direction = labelDirection(track, label.distance);
        // Some programs store a point of the line, and still write above it.
        if (stored && m_vars.dimtad != 0 && stored->distanceTo(track.at(label.distance)) < 0.1 * m_vars.dimtxt)
            stored.reset();

        const OdGeVector2d tangent = readable(track.tangent(label.distance)), up = tangent.perpVector();
        const double height = labelReach(label.direction, up);
        const bool isParallel = std::abs(label.direction.crossProduct(tangent)) < 1e-6;
        // A text that is turned against the line, such as a horizontal one on a vertical line,
        // stands in the line even if DIMTAD asks for above.
        const bool beside = m_vars.dimtad != 0 && isParallel;
        label.reach = labelReach(label.direction, tangent);
        const OdGePoint2d onTrack = track.at(label.distance);
        if (const auto parting = m_label.layout().parting;
            parting && isParallel && (!stored || stored->distanceTo(onTrack) < height)) {
            // Shifts the text so that its parting falls on the line, which then needs no gap.
            label.middle = onTrack - label.direction.perpVector() * *parting;
            return label;
        }
        label.middle = stored.value_or(onTrack + up * (!beside ? 0 : m_vars.dimtad == 4 ? -height : height));
        // Part of the gap may overlap the line: with a height of 2 and a gap of 0.5 the line is
        // cut below 1.625. A text beside it, at 2, leaves it whole.
        label.cutsTrack = label.middle.distanceTo(onTrack) < height - 0.75 * m_gap;
        return label;
    }

    /// The line of a radius or diameter bends towards a text beside it, and then covers the track as far as there.
    void bendTowards(Label& label, const Track& track) {
        constexpr double kLeastTurn = 0.25; // The sine of some 15 degrees: a flatter bend would lie far away.
        const double turn = track.direction.crossProduct(label.direction);
        if (m_dimension.is<LinearDimensionData>() || track.radius > 0 || std::abs(turn) < kLeastTurn)
            return;
        // Where the line through the text's middle crosses the track, as a distance along the
        // track.
        const double distance = (label.middle - track.origin).crossProduct(label.direction) / turn;
        const OdGePoint2d bend = track.at(distance);
        const double tail = (bend - label.middle).dotProduct(label.direction), half = halfLabel().x;
        // The bend would lie under the text itself, so there is nothing to connect.
        if (std::abs(tail) <= half)
            return;
        line(bend, label.middle + label.direction * std::copysign(half, tail), m_lineStyle);
        label.distance = distance;
        label.reach = 0;
        label.cutsTrack = false;
    }

    void drawTrack(const Track& track, bool hasFirstArrow = true) {
        Label label = placeLabel(track);
        bendTowards(label, track);
        const Arrowhead first = arrowhead(firstArrow(m_vars)), second = arrowhead(secondArrow(m_vars));
        const bool labelInside = label.distance >= 0 && label.distance <= track.length;
        const double firstLength = hasFirstArrow ? first.length() : 0;
        // The arrows go outside when they and the text in the line don't fit between the ends: two
        // arrows of 3 and a reach of 2.5 need 11 of a track of 10.
        const bool outside =
            (!hasFirstArrow && label.distance > track.length) ||
            firstLength + second.length() + (labelInside && label.cutsTrack ? 2 * label.reach : 0) > track.length;
        // How far the line runs on beyond an end; below 0 it leaves room for the arrow.
        const auto overshoot = [&](double arrow) { return arrow == 0 ? m_vars.dimdle : outside ? 2 * arrow : -arrow; };
        // With arrows of 1 on a track of 10 the line runs from 1 to 9, or from -2 to 12 if they
        // are outside. A text outside draws the line on under itself: at -6 with a reach of 2, it
        // starts at -8. A text inside changes neither end.
        const double from = std::min(hasFirstArrow ? -overshoot(firstLength) : 0,
                                     label.distance - (labelInside ? -track.length : label.reach));
        const double to =
            std::max(track.length + overshoot(second.length()), labelInside ? 0 : label.distance + label.reach);

        // The upper bound is at least `from`, because std::clamp needs ordered bounds and arrows
        // can leave a line that ends before it starts.
        const double gap = label.cutsTrack ? label.reach : 0,
                     split = std::clamp(label.distance, from, std::max(from, to));
        // A line without a gap or a suppressed half goes out in one piece, so that its dashes
        // don't start anew at the text.
        if (!m_vars.dimsd1 && !m_vars.dimsd2 && gap == 0) {
            drawPiece(track, from, to);
        } else {
            if (!m_vars.dimsd1)
                drawPiece(track, from, split - gap);
            if (!m_vars.dimsd2)
                drawPiece(track, split + gap, to);
        }
        // Flipping reverses the side that the room chose, so a flipped arrow that would be outside
        // lies inside. A suppressed half loses its arrow too.
        if (hasFirstArrow && !m_vars.dimsd1)
            drawArrow(first, track, 0, outside != m_dimension.flipArrow1 ? -1 : 1);
        if (!m_vars.dimsd2)
            drawArrow(second, track, track.length, outside != m_dimension.flipArrow2 ? 1 : -1);
        drawLabel(label.middle, label.direction);
    }

    /// `side` is where the arrow's body lies: 1 further along the track.
    void drawArrow(const Arrowhead& arrow, const Track& track, double distance, double side) {
        // The direction is taken at the middle of the arrow's body, so that on an arc it follows
        // the curve under the arrow and not the tangent at the tip.
        const OdGeVector2d pointing = track.tangent(distance + side * arrow.length() / 2) * -side;
        arrow.draw(m_painter, planeAt(track.at(distance), pointing), m_lineStyle);
    }

    void drawPiece(const Track& track, double from, double to) {
        // A gap or arrow that takes up all of the line leaves an empty or reversed piece.
        if (!(from < to))
            return;
        if (track.radius == 0)
            return line(track.at(from), track.at(to), m_lineStyle);
        const OdGeCircArc3d arc(lifted(track.origin), m_plane.x.crossProduct(m_plane.y), m_plane.x, track.radius,
                                track.startAngle + from / track.radius, track.startAngle + to / track.radius);
        m_painter.sink.arc(m_painter.at, arc, m_lineStyle);
    }

    /// The values of DIMJUST that aren't the middle.
    enum Justification { AtFirst = 1, AtSecond, OverFirst, OverSecond };
    struct ExtensionEnd {
        OdGePoint2d foot; ///< On the dimension line.
        // The direction in which the extension line runs on past the dimension line.
        OdGeVector2d beyond;
    };

    // The members are initialised in this order, and later ones use earlier ones: makeText() reads
    // m_vars and m_gap, and m_label is built from m_text.
    Painter& m_painter;
    const DimensionData& m_dimension;
    const DimVars m_vars;
    const OdGiStyle m_style, m_lineStyle;
    const OdGeMatrix3d m_toPlane;
    const TextPlane m_plane;
    const double m_gap;
    const MTextData m_text;
    ParagraphText m_label;
    std::optional<ExtensionEnd> m_textSide; ///< The extension line that the style puts the text at.
};

} // namespace

void draw(Painter& painter, const DimensionData& dimension, const OdGiStyle& style) {
    // A block without entities counts as no picture, so that the dimension is still drawn from its
    // points.
    const auto* block = dimension.block.data<BlockRecordData>();
    if (block && !block->entities.empty())
        painter.showBlock({dimension.block, blockTransformOf(dimension)}, style);
    else
        visitRecord(dimension, DimensionPicture(painter, dimension, style));
}

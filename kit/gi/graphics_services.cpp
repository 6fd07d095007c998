/*
 * Answers the database's questions about graphics by running a Painter into different sinks. For
 * extents the sink is a calculator that gathers a box; for exploding it is one that turns each
 * primitive it accepts back into a record in world coordinates. The two paragraph functions need a
 * Painter only for laying out text, so their calculator's extents are never read. The last
 * function enters all of these in the table of services, and has to run before the database can
 * call them.
 */
#include "kit/gi/graphics_services.h"

#include "kit/db/font_files.h"
#include "kit/db/graphics_services.h"
#include "kit/ge/circ_arc.h"
#include "kit/ge/ellip_arc.h"
#include "kit/ge/polygon.h"
#include "kit/gi/entities/text_drawing_p.h"
#include "kit/gi/fast_ext_calc.h"
#include "kit/gi/transient_context_p.h"

namespace {

/// Makes simple entities of primitives.
class Exploder : public OdGiPrimitiveSink {
public:
    std::vector<RecordPtr> pieces;

private:
    /// Where a curve comes to rest or turns back, halving never makes it flat.
    static constexpr int kMostSplits = 8;

    // Appends a record and returns it for the caller to fill in its geometry. Pieces from inside a
    // container get resolved values, because once they stand alone there is no container left to
    // inherit from. Pieces of a top-level entity keep its own settings, except for the layer,
    // which is resolved either way. A linetype scale of 0, which undashed() sets, becomes 1 in the
    // record.
    template <class Data> Data& add(const OdGiTraversal& at, const OdGiStyle& style) {
        auto& piece = static_cast<Data&>(*pieces.emplace_back(makeRecord<Data>()));
        const OdGiAppearance look = at.resolve(style);
        const bool nested = !at.stack.empty();
        piece.layer = look.layer;
        piece.color = nested ? look.color : style.color;
        piece.linetype = nested ? look.linetype : style.linetype;
        piece.lineWeight = OdLineWeight(nested ? look.lineWeight : style.lineWeight);
        piece.transparency = style.transparency;
        piece.linetypeScale = style.linetypeScale > 0 ? style.linetypeScale : 1;
        return piece;
    }

    /// Masks, and the second form of a wide polyline, are nothing that could stand alone.
    static bool counts(const OdGiStyle& style) {
        return style.role != OdGiRole::Mask && style.role != OdGiRole::WithoutWeights;
    }

    void polyline(const OdGiTraversal& at, OdSpan<const OdGePoint3d> points, const OdGiStyle& style) override {
        if (!counts(style))
            return;
        if (points.size() == 1) { // A point would look as PDMODE says.
            auto& dot = add<LineData>(at, style);
            dot.start = dot.end = at.toWorld * points[0];
        }
        for (size_t i = 1; i < points.size(); ++i) {
            auto& line = add<LineData>(at, style);
            line.start = at.toWorld * points[i - 1];
            line.end = at.toWorld * points[i];
        }
    }

    void path(const OdGiTraversal& at, const OdGiPath& path, bool, const OdGiStyle& style) override {
        if (path.bends().empty() || !counts(style))
            return polyline(at, path.points(), style);
        // The bend stored with a point belongs to the segment that ends there, so the bend of
        // point 0 is not used here.
        for (size_t i = 1; i < path.points().size(); ++i)
            segment(at, {path.points()[i - 1], path.points()[i], path.bends()[i].side, path.bends()[i].bulge}, style);
    }

    // Makes an arc of a bent segment if it is circular, and otherwise halves it until it is nearly
    // straight. From (0, 0) to (2, 0) with side (0, -1) and bulge 1, half is (1, 0) and rise is
    // (0, -1), so the arc runs through (1, -1): a semicircle. Uneven scaling spoils this relation
    // of side to chord. Eight splits give at most 256 lines.
    void segment(const OdGiTraversal& at, const OdGiArcSegment<OdGePoint3d, OdGeVector3d>& bent, const OdGiStyle& style,
                 int splits = kMostSplits) {
        const OdGeVector3d half = (bent.to - bent.from) / 2, rise = bent.side * bent.bulge;
        const double slack = 1e-9 * half.lengthSqrd();
        // Circular means that side is as long as half the chord and at right angles to it. The
        // slack grows with the chord, so size doesn't matter; if both ends coincide it is 0 and
        // the test fails.
        const bool circular = std::abs(bent.side.lengthSqrd() - half.lengthSqrd()) < slack &&
                              std::abs(bent.side.dotProduct(half)) < slack;
        if (const auto found = OdGeCircArc3d::through(bent.from, bent.from + half + rise, bent.to); found && circular)
            return arc(at, *found, style);
        // Written as a negation so that a rise that is not a number also ends in a line.
        if (splits == 0 || !(rise.length() > half.length() / 200))
            return polyline(at, std::array{bent.from, bent.to}, style);
        const auto [first, second] = bent.halves();
        segment(at, first, style, splits - 1);
        segment(at, second, style, splits - 1);
    }

    void arc(const OdGiTraversal& at, const OdGeCircArc3d& arc, const OdGiStyle& style) override {
        ellipse(at, OdGeEllipArc3d(arc), style);
    }

    void ellipse(const OdGiTraversal& at, const OdGeEllipArc3d& local, const OdGiStyle& style) override {
        // The transform comes before the choice of record, since an unevenly scaled block turns
        // circles into ellipses and may turn ellipses into circles.
        OdGeEllipArc3d curve = local;
        curve.transformBy(at.toWorld);
        if (curve.isCircular(OdGeTol(1e-9 * curve.majorRadius())))
            return addCircular(at, curve, style);
        auto& piece = add<EllipseData>(at, style);
        piece.center = curve.center();
        piece.majorAxis = curve.majorVector();
        piece.normal = curve.normal();
        piece.axisRatio = curve.minorRadius() / curve.majorRadius();
        piece.startParameter = curve.startAng();
        piece.endParameter = curve.endAng();
    }

    // Turning the normal over reverses the sense of rotation, so the ends change places to keep
    // the same arc. Around -Z, a quarter from (1, 0) runs clockwise as seen from above to (0, -1);
    // it is stored around +Z as starting at (0, -1) and ending at (1, 0).
    void addCircular(const OdGiTraversal& at, const OdGeEllipArc3d& curve, const OdGiStyle& style) {
        const bool flipped = curve.normal().z < 0; // Seen from above, as the arcs of a plan are.
        const OdGeVector3d normal = flipped ? -curve.normal() : curve.normal();
        const OdGeMatrix3d toPlane = OdGeMatrix3d::worldToPlane(normal);
        const auto angleOf = [&](const OdGePoint3d& p) { return (toPlane * (p - curve.center())).convert2d().angle(); };
        const bool whole = curve.interval().length() > Od2PI - 1e-9;
        CircularData& piece = whole ? static_cast<CircularData&>(add<CircleData>(at, style)) : add<ArcData>(at, style);
        piece.center = toPlane * curve.center();
        piece.radius = curve.majorRadius();
        piece.normal = normal;
        if (auto* part = piece.as<ArcData>()) {
            part->startAngle = angleOf(flipped ? curve.endPoint() : curve.startPoint());
            part->endAngle = angleOf(flipped ? curve.startPoint() : curve.endPoint());
        }
    }

    /// How far the letters lean beyond what the font of their text style does by itself.
    static double obliqueOf(const OdGiTextRun& run) {
        // The first glyph speaks for the whole run. Slant over height is the tangent of its lean,
        // from which the font's own is taken: 0.5 / 1 - 0.2 gives atan(0.3), about 17 degrees.
        // Less than a thousandth of a radian counts as upright.
        const OdPlacedGlyph* letter = run.glyphs.empty() ? nullptr : &run.glyphs.front();
        if (!letter || letter->slant == 0 || !(letter->scaleY > 0))
            return 0;
        const double own = fontOf(run.textStyle, fontFinderOf(run.textStyle.database())).lean();
        const double oblique = std::atan(letter->slant / letter->scaleY - own);
        return std::abs(oblique) < 1e-3 ? 0 : oblique;
    }

    void text(const OdGiTraversal& at, const OdGiTextRun& run, const OdGiStyle& style) override {
        const OdGeVector3d x = at.toWorld * run.xAxis, y = at.toWorld * run.yAxis;
        auto& piece = add<TextData>(at, style);
        piece.normal = x.crossProduct(y).normalOr(OdGeVector3d::kZAxis);
        const OdGeMatrix3d toPlane = OdGeMatrix3d::worldToPlane(piece.normal);
        const OdGePoint3d start = toPlane * (at.toWorld * run.origin);
        piece.text = run.text;
        piece.style = run.textStyle;
        piece.height = run.height * y.length();
        piece.oblique = obliqueOf(run);
        piece.rotation = (toPlane * x).convert2d().angle();
        piece.position = start.convert2d();
        piece.elevation = start.z;
        // Whatever widths the run was made of, it keeps its length, which counts as if its letters stood upright.
        const double overhang = std::max(0.0, run.height * std::tan(piece.oblique));
        piece.horizontalMode = TextData::Fit;
        // Fit stretches the text between position and this point. At height 10 and a lean with
        // tangent 0.3, the overhang is 3, so a run that reaches to 43 gets its end at 40. Letters
        // that lean backwards take nothing off.
        piece.alignment = (start + toPlane * x * (run.high.x - overhang)).convert2d();
    }

    void fill(const OdGiTraversal& at, OdSpan<const OdGiPath> loops, const OdGiStyle& style) override {
        if (!counts(style) || loops.empty() || loops[0].empty())
            return;
        auto& piece = add<HatchData>(at, style);
        piece.solidFill = true;
        piece.patternName = "SOLID";
        for (OdGiPath loop : loops) {
            loop.transformBy(at.toWorld);
            const OdGePoint3dArray points = loop.flattened();
            // The first loop fixes the plane for the whole hatch, and the others are expressed in
            // it. Its normal is turned upwards, so the direction in which the loop runs doesn't
            // matter: a loop at z = 5 gets elevation 5 either way round.
            if (piece.loops.empty()) {
                const OdGeVector3d normal = odPolygonNormal(points).normalOr(OdGeVector3d::kZAxis);
                piece.normal = normal.z < 0 ? -normal : normal;
                piece.elevation = piece.normal.dotProduct(points[0].asVector());
            }
            const OdGeMatrix3d toPlane = OdGeMatrix3d::worldToPlane(piece.normal);
            HatchLoopData& made = piece.loops.emplace_back(HatchLoopData{HatchLoopData::Polyline});
            for (const OdGePoint3d& point : points)
                made.points.push_back((toPlane * point).convert2d());
        }
    }
};

OdGeExtents3d measure(const EntityData& entity, const OdDbDatabase* database) {
    OdGiFastExtCalc calculator;
    calculator.draw(entity, database);
    return calculator.extents();
}

OdGeVector2d paragraphSize(const MTextData& text, const OdDbDatabase* database) {
    OdGiFastExtCalc nowhere;
    Painter painter(nowhere, {});
    painter.useDatabase(database);
    const OdTextBox box = ParagraphText(painter, text).layout().box;
    return box.isEmpty() ? OdGeVector2d() : OdGeVector2d(box.right - box.left, box.top - box.bottom);
}

// Makes a text without columns of each column. The caller must pass a text that has columns, as
// they are read unchecked.
std::vector<RecordPtr> columnsOf(const MTextData& text, const OdDbDatabase* database) {
    constexpr int kSides = 3, kMost = 100;
    OdGiFastExtCalc nowhere;
    Painter painter(nowhere, {});
    painter.useDatabase(database);
    const ParagraphText paragraph(painter, text);
    const OdParagraphLayout& layout = paragraph.layout();
    // Breaks may open more columns than the text was given. Those stay in the last one.
    const std::vector<OdString> contents =
        odColumnContents(text.text, layout, text.columns->count > 0 ? std::min(text.columns->count, kMost) : kMost);
    // The frame holds n columns and n - 1 gutters, and columnStarts leaves out the first column. A
    // frame of 34 with a gutter of 2 and two starts gives 36 / 3 - 2 = 10.
    const double gutter = text.columns->gutter,
                 width = (layout.frame.width() + gutter) / double(layout.columnStarts.size() + 1) - gutter;
    // Attachments count in rows of three, so 5 gives side 1, the middle. Each column hangs from
    // the top of the frame, which is why only the side is kept and side + 1 is stored.
    const int side = (std::clamp<int>(text.attachment, 1, 9) - 1) % kSides;

    std::vector<RecordPtr> columns;
    for (const OdString& part : contents) {
        auto& column = static_cast<MTextData&>(*columns.emplace_back(makeRecord(MTextData(text))));
        const size_t place =
            text.columns->flowReversed ? layout.columnStarts.size() + 1 - columns.size() : columns.size() - 1;
        column.text = part;
        column.width = width;
        column.attachment = int16_t(side + 1);
        column.location = paragraph.plane.at(layout.frame.left + double(place) * (width + gutter) + width * side / 2,
                                             layout.frame.top);
        column.columns.reset();
        column.actualWidth = column.actualHeight = 0;
    }
    return columns;
}

std::vector<RecordPtr> explode(const EntityData& entity, const OdDbDatabase* database) {
    Exploder exploder;
    Painter(exploder, {kOdGiForExplode}).drawRecord(entity, database);
    return std::move(exploder.pieces);
}

} // namespace

void odgiInstallGraphicsServices() {
    OdDbGraphicsServices& services = odDbGraphicsServices();
    services.extents = measure;
    services.paragraphSize = paragraphSize;
    services.columns = columnsOf;
    services.drawOrder = odgiDrawOrder;
    services.explode = explode;
    services.draw = drawRecordInContext;
}

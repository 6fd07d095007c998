/*
 * Draws single lines, attributes, paragraphs and shapes. A single line goes through drawLine,
 * which takes format and alignment from the record, lays out one run and places it on a TextPlane;
 * attributes and their definitions choose between that and a paragraph. A paragraph is laid out in
 * the constructor of ParagraphText, within the frame that frameOf describes, and painted later by
 * its draw. Both ways end in drawRun, which hands glyphs to the sink and draws the rules beside
 * them. Shapes go another way: their glyph is broken into strokes that are painted as paths.
 */
#include "kit/db/database.h"
#include "kit/db/font_files.h"
#include "kit/gi/entities/entities_p.h"
#include "kit/gi/entities/paragraph_fitter_p.h"
#include "kit/gi/entities/text_drawing_p.h"
#include "kit/text/line_layout.h"

namespace {

enum AttributeMode { NoAttributes, NormalAttributes, AllAttributes };

double positiveOr(double value, double otherwise) {
    return value > 0 ? value : otherwise;
}

// The text's own height comes first, then that of its style, then the drawing's textsize; zero or
// negative ones are passed over.
double heightOr(double height, OdDbObjectId textStyle, const Painter& painter) {
    const auto* style = textStyle.data<TextStyleData>();
    return positiveOr(height, positiveOr(style ? style->height : 0, painter.vars().textsize));
}

/// The stored start of an aligned line holds for the font that it was written in, if it was computed at all. So the
/// line is hung on its alignment point anew, unless that was never set.
OdLineAlignment alignmentOf(const TextData& text) {
    OdLineAlignment alignment{OdLineAlignment::Horizontal(text.horizontalMode),
                              OdLineAlignment::Vertical(text.verticalMode), text.position.distanceTo(text.alignment)};
    // An alignment point at the origin may be meant, so it counts as unset only if the start is
    // too far away for the text. With height 2.5, factor 1 and 4 letters the limit is 2.5 * 10 =
    // 25 units.
    const bool unset = text.alignment == OdGePoint2d() && !alignment.isBetweenPoints() &&
                       alignment.length > text.height * positiveOr(text.widthFactor, 1) * (2 * text.text.size() + 2);
    const bool isKnown = text.horizontalMode <= TextData::Fit && text.verticalMode <= TextData::Top;
    return unset || !isKnown ? OdLineAlignment() : alignment;
}

/// From its start. In a TrueType font it includes the room behind the last letter.
double widthOf(const OdTextRun& run, const OdTextFormat& format) {
    return format.font->isTrueType() ? run.advance : std::max(run.box.right, 0.0);
}

/// Of a line that isn't aligned at its left, the stored start tells the width.
double storedWidth(const TextData& text) {
    // The distance is measured along the writing direction, so a vertical alignment that shifts
    // the point sideways doesn't count.
    const double fromPoint =
        std::abs((text.alignment - text.position).dotProduct(OdGeVector2d::fromAngle(text.rotation)));
    return text.horizontalMode == TextData::Left    ? 0
           : text.horizontalMode == TextData::Right ? fromPoint
                                                    : 2 * fromPoint;
}

// Squeezes a line to its stored width if its font stands in for another one. It never widens, and
// it leaves lines between two points alone, whose length the alignment already gives. The fit
// stays set in the caller's format.
OdTextRun layOutFitted(const OdString& string, OdTextFormat& format, const OdLineAlignment& alignment,
                       double storedWidth) {
    const OdTextRun run = odLayOutAlignedLine(string, format, alignment);
    const double own = widthOf(run, format);
    if (alignment.isBetweenPoints() || !format.font->standsIn() || storedWidth >= own ||
        !isTrustedWidth(storedWidth, own))
        return run;
    // A stored width of 40 for a line that comes out 50 wide gives a fit of 0.8, and the second
    // layout applies it.
    format.fit = storedWidth / own;
    return odLayOutAlignedLine(string, format, alignment);
}

OdTextFormat formatOf(const TextData& text, Painter& painter) {
    return {&painter.font(text.style), heightOr(text.height, text.style, painter), positiveOr(text.widthFactor, 1),
            text.oblique};
}

/// Only stroke fonts can be written downwards.
bool isStacked(const TextData& text, const OdTextFormat& format) {
    const auto* style = text.style.data<TextStyleData>();
    return style && style->vertical && !format.font->isTrueType();
}

void drawLine(Painter& painter, const TextData& text, const OdString& string, const OdGiStyle& style) {
    OdTextFormat format = formatOf(text, painter);
    const OdLineAlignment alignment = alignmentOf(text);
    const bool between = alignment.isBetweenPoints();
    // Being hung between two points wins over a vertical style.
    const OdTextRun run = isStacked(text, format) && !between
                              ? odLayOutStackedLine(string, format, alignment.horizontal)
                              : layOutFitted(string, format, alignment, storedWidth(text));

    // The run is laid out relative to its anchor, so this has to agree with the alignment used
    // above: the start for these lines, the alignment point for all others.
    const bool atStart =
        between || (alignment.horizontal == OdLineAlignment::Left && alignment.vertical == OdLineAlignment::Baseline);
    const bool backwards = text.generation & TextData::MirroredInX;
    // Between two points the stored rotation is ignored. A backwards line gets half a turn here,
    // and the flip of x below points it at the alignment point again, so that it still fills the
    // stretch between them. Points that coincide have no direction, so the stored rotation serves.
    const double rotation =
        between && alignment.length > 0 ? (text.alignment - text.position).angle() + backwards * OdPI : text.rotation;
    const OdGePoint3d anchor(atStart ? text.position : text.alignment, text.elevation);
    TextPlane plane = TextPlane::turned(planePointToWorld(anchor, text.normal), text.normal, rotation);
    if (backwards)
        plane.x = -plane.x;
    if (text.generation & TextData::MirroredInY)
        plane.y = -plane.y;
    drawRun(painter, run, plane, style, text.style);
}

// Works on a copy, so the stored paragraph keeps its null style while the drawn one borrows that
// of the attribute.
MTextData paragraphOf(const TaggedTextData& attribute) {
    MTextData text = *attribute.multiline;
    if (text.style.isNull())
        text.style = attribute.style;
    return text;
}

void drawValue(Painter& painter, const TaggedTextData& attribute, const OdGiStyle& style) {
    const int mode = painter.vars().attmode;
    // An attmode of 0 hides every attribute, 2 shows even the invisible ones, and other values
    // respect the flag of each attribute.
    if (mode == NoAttributes || (attribute.flags & TaggedTextData::Invisible && mode != AllAttributes))
        return;
    if (!attribute.multiline)
        return drawLine(painter, attribute, attribute.text, style);
    draw(painter, paragraphOf(attribute), style);
}

/// Some programs store the place and width of the tag, others those of the default value.
bool isPlacedForValue(const AttributeDefinitionData& definition, Painter& painter) {
    const double stored = storedWidth(definition);
    const OdTextFormat format = formatOf(definition, painter);
    const auto offBy = [&](const OdString& text) {
        return std::abs(widthOf(odLayOutLine(text, format), format) - stored);
    };
    // The value must match the stored width better than the tag does, and to within one text
    // height. With 30 stored, a value 29 wide, a tag 12 wide and height 2.5, it is off by 1, which
    // is below min(18, 2.5).
    return offBy(definition.text) < std::min(offBy(definition.tag), format.height);
}

void drawTag(Painter& painter, const AttributeDefinitionData& definition, const OdGiStyle& style) {
    if (definition.multiline && definition.flags & TaggedTextData::Constant) {
        MTextData tag = paragraphOf(definition);
        tag.text = definition.tag;
        tag.actualWidth = tag.actualHeight = 0; // Those of the default value.
        return draw(painter, tag, style);
    }
    // A left line starts at the same place whatever its text is, so there is nothing to find out.
    if (definition.horizontalMode == TextData::Left || !isPlacedForValue(definition, painter))
        return drawLine(painter, definition, definition.tag, style);
    // The alignment point belongs to the value here, and a tag of another width centred on it
    // would be shifted. Written from the stored start, the tag begins where the value would.
    TextData fromStart = definition;
    fromStart.horizontalMode = TextData::Left;
    fromStart.verticalMode = TextData::Baseline;
    drawLine(painter, fromStart, definition.tag, style);
}

bool isInTable(const MTextData& text, const Painter& painter) {
    const auto* block = text.owner.data<BlockRecordData>();
    // A text without an owner block, such as one that is made up for a table cell, is judged by
    // the entity that is being drawn.
    return block ? block->name.startsWith("*T", Qt::CaseInsensitive) : painter.at.entity.data<TableData>() != nullptr;
}

// Chooses the column layout by precedence: a column that the painter knows as a separate entity,
// then a text without columns of its own, then the columns stored in the text.
OdParagraphFrame frameOf(const MTextData& text, Painter& painter) {
    OdParagraphFrame frame{text.width, text.attachment, positiveOr(text.lineSpacingFactor, 1),
                           text.lineSpacingStyle == 2};
    frame.breaksAtHyphens = isInTable(text, painter);
    if (const SeparateColumn* column = painter.separateColumns.find(text, painter.at.entity)) {
        frame.width = positiveOr(column->width, text.width);
        frame.gutter = column->gutter;
        // The last one holds all that is left, and its column breaks open further ones.
        frame.columns = column->isLast ? 2 : 1;
        return frame;
    }
    const MTextData::Columns& columns = *text.columns;
    // Written as a negation so that a width that isn't a number also counts as having no columns.
    if (columns.type == 0 || !(columns.width > 0)) {
        frame.width = text.width > 0 ? positiveOr(columnWidthOf(text), text.width) : 0;
        return frame;
    }
    constexpr int kMostColumns = 100;
    // Neither a count nor heights are given, so the text may open as many columns as it needs, up
    // to the limit. Otherwise the larger of the two decides: a count of 2 with 3 heights gives 3
    // columns.
    const bool countIsOpen = columns.count < 1 && columns.heights.empty();
    frame.width = columns.width;
    frame.columns =
        countIsOpen ? kMostColumns : std::min(kMostColumns, std::max(columns.count, int(columns.heights.size())));
    frame.gutter = columns.gutter;
    frame.columnsReversed = columns.flowReversed;
    // Without heights of their own the columns share the height of the text as the single entry.
    frame.columnHeights = columns.heights.empty() ? std::vector{text.height} : columns.heights;
    return frame;
}

// Without a font the answer has a null glyph, which the caller must check before it takes strokes
// from it.
OdPlacedGlyph glyphOf(Painter& painter, const ShapeData& shape) {
    const FoundShape found = findShape(shape, painter.database(), painter.fontFinder());
    if (!found.font)
        return {};
    // The size is the height above the baseline: size 5 in a font that rises 10 units gives a
    // scale of 0.5. The width factor stretches x alone and leaves the slant as it is.
    const double scale = shape.size / found.font->above();
    return {found.font->glyph(found.number),       0, 0, float(scale * shape.widthFactor), float(scale),
            float(scale * std::tan(shape.oblique))};
}

} // namespace

TextPlane TextPlane::along(const OdGePoint3d& origin, const OdGeVector3d& normal, const OdGeVector3d& direction) {
    const OdGeVector3d z = normal.normalOr(OdGeVector3d::kZAxis);
    // A direction along the normal, or a zero one, gives no cross product, so an arbitrary axis in
    // the plane replaces it. Since x is then derived from y and z, a direction that leans out of
    // the plane is flattened into it.
    const OdGeVector3d y = z.crossProduct(direction).normalOr(z.crossProduct(z.perpVector()));
    return {origin, y.crossProduct(z), y};
}

TextPlane TextPlane::turned(const OdGePoint3d& origin, const OdGeVector3d& normal, double rotation) {
    const OdGeVector2d x = OdGeVector2d::fromAngle(rotation);
    const OdGeMatrix3d toWorld = OdGeMatrix3d::planeToWorld(normal);
    return {origin, toWorld * OdGeVector3d(x), toWorld * OdGeVector3d(x.perpVector())};
}

OdGiPath TextPlane::outline(const OdTextBox& box) const {
    return OdGiPath(
        std::array{at(box.left, box.bottom), at(box.right, box.bottom), at(box.right, box.top), at(box.left, box.top)},
        true);
}

OdGiPath TextPlane::bar(const OdTextRule& rule) const {
    const OdGePoint2d from(rule.from.x, rule.from.y), to(rule.to.x, rule.to.y);
    // Half the width goes to each side of the line, so a rule 0.2 wide reaches 0.1 to either side.
    const OdGeVector2d side = (to - from).perpVector().normal() * (rule.width / 2.0);
    const auto corner = [&](const OdGePoint2d& point) { return at(point.x, point.y); };
    return OdGiPath(std::array{corner(from - side), corner(to - side), corner(to + side), corner(from + side)}, true);
}

void appendStrokes(const OdPlacedGlyph& glyph, const TextPlane& plane, std::vector<OdGiPath>& strokes) {
    glyph.glyph->forEachStroke([&](const OdGlyphPoint* points, size_t count) {
        // Each stroke begins a path of its own; in a shared one, lineTo would join the end of a
        // stroke to the start of the next.
        OdGiPath& stroke = strokes.emplace_back();
        for (size_t i = 0; i < count; ++i) {
            const OdGlyphPoint point = glyph.map(points[i]);
            stroke.lineTo(plane.at(point.x, point.y));
        }
    });
}

void drawRun(Painter& painter, const OdTextRun& run, const TextPlane& plane, OdGiStyle style, OdDbObjectId textStyle) {
    style = undashed(style);
    if (run.color)
        style.color = *run.color; // "By block" means the block that the text is in.
    // Glyphs, box and rules are all relative to the place of the run, so they share this shifted
    // plane.
    const TextPlane own = plane.movedTo(run.x, run.y);
    // A run may consist of rules alone, and then the sink gets no text.
    if (!run.glyphs.empty())
        painter.sink.text(painter.at,
                          {run.text,
                           own.origin,
                           own.x,
                           own.y,
                           {run.box.left, run.box.bottom},
                           {run.box.right, run.box.top},
                           run.glyphs,
                           run.height,
                           textStyle},
                          style);
    for (const OdTextRule& rule : run.rules) {
        if (rule.width > 0)
            painter.fill(own.bar(rule), style);
        else
            painter.line(own.at(rule.from.x, rule.from.y), own.at(rule.to.x, rule.to.y), style);
    }
}

// Keeps references to the painter and the text, so both must outlive this object. The layout is
// finished here; the plane can still be changed before draw, since it is applied only then.
ParagraphText::ParagraphText(Painter& painter, const MTextData& text, std::optional<double> dimensionGap)
    : plane(TextPlane::along(text.location, text.normal, text.direction)), m_painter(painter), m_text(text) {
    OdTextFormat format{&painter.font(text.style), heightOr(text.textHeight, text.style, painter)};
    if (const auto* style = text.style.data<TextStyleData>()) {
        format.widthFactor = positiveOr(style->widthFactor, 1);
        format.obliqueAngle = style->oblique;
    }
    OdParagraphFrame frame = frameOf(text, painter);
    frame.dimensionGap = dimensionGap;
    m_layout = ParagraphFitter(text, format, frame, painter.fontFinder()).layOut();
}

void ParagraphText::draw(const OdGiStyle& style) const {
    // The background goes first, or it would cover the letters. A text without any extent gets
    // neither mask nor frame.
    if (m_text.background->flags != 0 && !m_layout.box.isEmpty())
        drawBackground(undashed(style));
    for (const OdTextRun& run : m_layout.runs)
        drawRun(m_painter, run, plane, style, m_text.style);
}

void ParagraphText::drawBackground(const OdGiStyle& style) const {
    const MTextData::Background& background = *m_text.background;
    OdTextBox box = m_layout.box;
    box.add(m_layout.frame);
    // The scale counts from the text itself: 1.5 with height 2 leaves a margin of 1, and 1 or less
    // leaves none.
    const double margin = (std::max(1.0, background.scale) - 1) * m_text.textHeight;
    const OdGiPath outline =
        plane.outline({box.left - margin, box.bottom - margin, box.right + margin, box.top + margin});
    // The drawing's background takes precedence over a fill colour if both flags are set. The
    // frame is independent of them and comes last, so that a fill doesn't hide it.
    if (background.flags & MTextData::UseDrawingBackground)
        m_painter.fill(outline, withRole(style, OdGiRole::Mask));
    else if (background.flags & MTextData::Fill)
        m_painter.fill(outline, withColor(style, background.color));
    if (background.flags & MTextData::Frame)
        m_painter.path(outline, style);
}

void draw(Painter& painter, const TextData& text, const OdGiStyle& style) {
    drawLine(painter, text, text.text, style);
}

void draw(Painter& painter, const AttributeData& attribute, const OdGiStyle& style) {
    drawValue(painter, attribute, style);
}

// Directly in a layout, or without an owner, a definition shows its tag. Within any other block it
// shows its value if it is constant, and otherwise nothing.
void draw(Painter& painter, const AttributeDefinitionData& definition, const OdGiStyle& style) {
    const auto* block = definition.owner.data<BlockRecordData>();
    if (!block || !block->layout.isNull())
        drawTag(painter, definition, style);
    else if (definition.flags & TaggedTextData::Constant)
        drawValue(painter, definition, style);
}

void draw(Painter& painter, const MTextData& text, const OdGiStyle& style) {
    ParagraphText(painter, text).draw(style);
}

void draw(Painter& painter, const ShapeData& shape, const OdGiStyle& style) {
    std::vector<OdGiPath> strokes;
    if (const OdPlacedGlyph glyph = glyphOf(painter, shape); glyph.glyph)
        appendStrokes(glyph, TextPlane::turned(shape.position, shape.normal, shape.rotation), strokes);
    for (const OdGiPath& stroke : strokes)
        painter.path(stroke, undashed(style));
}

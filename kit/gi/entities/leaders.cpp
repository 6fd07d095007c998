#include "kit/db/geometry/leader_hook.h"
#include "kit/db/stored_fields.h"
#include "kit/gi/dimension_text.h"
#include "kit/gi/entities/arrowheads_p.h"
#include "kit/gi/entities/entities_p.h"

namespace {

constexpr int kTopToBottom = 3;

struct LeaderLine {
    OdGePoint3dArray points; ///< From the arrow on.
    OdGeVector3d normal;
    bool splined = false;
    OdGeVector3d endTangent;
    OdSpan<const MLeaderBreakData> breaks;
};

void drawWithBreaks(Painter& painter, const LeaderLine& line, const OdGiStyle& style) {
    OdGiPath path;
    for (size_t i = 0; i < line.points.size(); ++i) {
        path.lineTo(line.points[i]);
        for (const MLeaderBreakData& gap : line.breaks) {
            if (size_t(gap.segment) != i)
                continue;
            path.lineTo(gap.start);
            painter.path(path, style);
            path.start(gap.end);
        }
    }
    painter.path(path, style);
}

void drawLeaderLine(Painter& painter, LeaderLine line, const Arrowhead& arrow, const OdGiStyle& style) {
    OdGePoint3dArray& points = line.points;
    points.erase(std::unique(points.begin(), points.end()), points.end());
    if (points.size() < 2)
        return;
    const OdGeVector3d first = points[1] - points[0];
    if (first.length() > arrow.length()) {
        arrow.draw(painter, TextPlane::along(points[0], line.normal, -first), style);
        points[0] += first.normal() * arrow.length();
    }
    if (line.splined)
        painter.path(pathOf(OdGeNurbCurve3d::interpolate(points, first, line.endTangent)), style);
    else
        drawWithBreaks(painter, line, style);
}

/// The text is measured where it can be found: it may be in another font now, and newer DWG files store no width.
double underlinedWidth(Painter& painter, const LeaderData& leader) {
    if (const auto* text = leader.annotation.data<MTextData>())
        return ParagraphText(painter, *text).layout().box.width();
    return leader.annotationType == 0 ? leader.textWidth : 0;
}

/// The text of a multileader as a paragraph of its own.
MTextData paragraphOf(const MLeaderTextData& text, double textHeight) {
    MTextData paragraph;
    paragraph.text = text.text;
    paragraph.color = text.color;
    paragraph.location = text.location;
    paragraph.normal = text.normal;
    paragraph.direction = text.direction;
    paragraph.textHeight = textHeight;
    paragraph.width = text.width;
    paragraph.height = text.height;
    paragraph.attachment = std::clamp<int16_t>(text.attachment, 1, 3);
    paragraph.flowDirection = text.flowDirection;
    paragraph.lineSpacingStyle = text.lineSpacingStyle;
    paragraph.lineSpacingFactor = text.lineSpacingFactor;
    paragraph.style = text.style;
    if (text.backgroundFill)
        paragraph.background.ensure() = {MTextData::Fill |
                                             (text.backgroundIsDrawing ? MTextData::UseDrawingBackground : 0),
                                         text.backgroundScale, text.backgroundColor, text.backgroundTransparency};
    if (text.columnType != 0)
        paragraph.columns.ensure() = {text.columnType,   int32_t(text.columnHeights.size()),
                                      text.columnWidth,  text.columnGutter,
                                      text.autoHeight,   text.columnFlowReversed,
                                      text.columnHeights};
    return paragraph;
}

class MultiLeader {
public:
    MultiLeader(Painter& painter, const MLeaderData& data, const OdGiStyle& style)
        : m_painter(painter), m_data(data), m_context(data.context), m_look(data.look), m_style(style),
          m_lineStyle(withPen(style, m_look.lineColor, m_look.linetype, m_look.lineWeight)) {}

    void draw() {
        // The ground of a text reaches further than the gap before it, and must not hide the ends of the lines.
        if (m_context.text)
            drawText();
        for (const MLeaderRootData& root : m_context.roots)
            drawRoot(root);
        if (m_context.block)
            drawBlock(*m_context.block);
    }

private:
    bool isVertical(const MLeaderRootData& root) const { return root.attachmentDirection != 0; }
    bool showsDogleg(const MLeaderRootData& root) const {
        return m_look.dogleg && m_look.landing && root.hasDogleg && !isVertical(root) && root.landingDistance != 0;
    }
    /// The text lies behind the dogleg even where that isn't shown.
    OdGePoint3d endOf(const MLeaderRootData& root) const {
        const bool isApart = root.hasDogleg && !isVertical(root) && root.landingDistance != 0;
        return isApart ? root.lastPoint + root.dogleg.normal() * root.landingDistance : root.lastPoint;
    }

    void drawRoot(const MLeaderRootData& root) {
        if (m_look.leaderType == 0)
            return;
        for (const MLeaderLineData& line : root.lines)
            drawLine(root, line);
        if (showsDogleg(root) && m_look.leaderType == 1 && !root.lines.empty())
            drawWithBreaks(m_painter, {{root.lastPoint, endOf(root)}, {}, false, {}, root.breaks}, m_lineStyle);
    }

    void drawLine(const MLeaderRootData& root, const MLeaderLineData& data) {
        const auto own = [&](MLeaderLineData::Overrides what) { return data.overrides & what; };
        const int type = own(data.Type) ? data.leaderType : m_look.leaderType;
        if (type == 0)
            return;
        LeaderLine line{data.points, m_context.baseDirection.crossProduct(m_context.baseVertical), type == 2,
                        isVertical(root) ? OdGeVector3d() : root.dogleg, data.breaks};
        if (root.hasLastPoint)
            line.points.push_back(showsDogleg(root) && !line.splined ? root.lastPoint : endOf(root));
        const Arrowhead arrow(own(data.Arrow) ? data.arrow : m_look.arrow,
                              own(data.ArrowSize) ? data.arrowSize * m_context.scale : m_context.arrowSize);
        drawLeaderLine(m_painter, line, arrow,
                       withPen(m_style, own(data.Color) ? data.color : m_look.lineColor,
                               own(data.Linetype) ? data.linetype : m_look.linetype,
                               own(data.Weight) ? data.lineWeight : m_look.lineWeight));
    }

    /// We write every text across, so the stored place of one that ran downwards doesn't fit it.
    void moveToLanding(ParagraphText& text) const {
        const OdTextBox& box = text.layout().box;
        if (box.isEmpty() || m_context.roots.empty() || isVertical(m_context.roots.front()))
            return;
        const MLeaderRootData& root = m_context.roots.front();
        const bool fromLeft = root.dogleg.dotProduct(text.plane.x) > 0;
        const double edge = fromLeft ? box.left - m_context.landingGap : box.right + m_context.landingGap;
        text.plane = text.plane.movedTo((endOf(root) - text.plane.at(edge, 0)).dotProduct(text.plane.x), 0);
    }

    void drawText() {
        MTextData data = paragraphOf(*m_context.text, m_context.textHeight);
        data.text = labelTextOf(m_data);
        ParagraphText text(m_painter, data);
        if (data.flowDirection == kTopToBottom)
            moveToLanding(text);
        text.draw(withColor(m_style, m_context.text->color));
        const OdTextBox& box = text.layout().box;
        if (box.isEmpty())
            return;
        const double gap = m_context.landingGap;
        if (m_look.textFrame)
            return m_painter.path(
                text.plane.outline({box.left - gap, box.bottom - gap, box.right + gap, box.top + gap}), m_lineStyle);

        for (const MLeaderRootData& root : m_context.roots) {
            const bool fromLeft = root.dogleg.dotProduct(text.plane.x) > 0;
            const int attachment = fromLeft ? m_context.leftAttachment : m_context.rightAttachment;
            const bool underlines = attachment == 5 || attachment == 6 || attachment == 8;
            if (!underlines || isVertical(root) || root.lines.empty())
                continue;
            const OdGePoint3d start = endOf(root), far = text.plane.at(fromLeft ? box.right : box.left, 0);
            m_painter.line(start, start + text.plane.x * (far - start).dotProduct(text.plane.x), m_lineStyle);
        }
    }

    void drawBlock(const MLeaderBlockData& content) {
        BlockReferenceData reference;
        reference.block = content.block;
        reference.position = OdGeMatrix3d::worldToPlane(content.normal) * content.location;
        reference.scale = content.scale;
        reference.rotation = content.rotation;
        reference.normal = content.normal;
        const OdGeMatrix3d transform = blockTransformOf(reference);
        const OdGiStyle style = withColor(m_style, content.color);
        m_painter.showBlock({content.block, transform}, style);

        const TransformScope inBlock(m_painter.at, transform);
        for (const MLeaderData::Label& label : m_data.labels) {
            const auto* definition = label.definition.data<AttributeDefinitionData>();
            if (!definition || definition->flags & (TaggedTextData::Invisible | TaggedTextData::Constant))
                continue;
            TextData text = *definition;
            text.text = label.text;
            ::draw(m_painter, text, withColor(style, definition->color));
        }
    }

    Painter& m_painter;
    const MLeaderData& m_data;
    const MLeaderContextData& m_context;
    const MLeaderLookData& m_look;
    const OdGiStyle m_style, m_lineStyle;
};

} // namespace

void draw(Painter& painter, const LeaderData& leader, const OdGiStyle& style) {
    if (leader.points.size() < 2)
        return;
    const DimVars vars = scaledDimVars(leader, leader.style);
    const OdGiStyle look = withPen(style, vars.dimclrd, {}, vars.dimlwd);
    LeaderLine line{leader.points, leader.normal, leader.splined};

    const OdGePoint3d end = leader.points.back();
    const OdGeVector3d toText = directionToText(leader);
    if (leader.annotationType <= 1)
        line.endTangent = toText;
    if (const auto hookStart = hookStartOf(leader)) {
        line.points.back() = *hookStart;
        painter.line(*hookStart, end, look);
    }
    if (const double width = vars.dimtad != 0 ? underlinedWidth(painter, leader) : 0; width > 0)
        painter.line(end, end + toText * (width + std::abs(vars.dimgap)), look);
    drawLeaderLine(painter, line, Arrowhead(vars.dimldrblk, leader.arrowhead ? vars.dimasz : 0), look);
}

void draw(Painter& painter, const MLeaderData& leader, const OdGiStyle& style) {
    MultiLeader(painter, leader, style).draw();
}

void draw(Painter& painter, const ToleranceData& tolerance, const OdGiStyle& style) {
    const DimVars vars = scaledDimVars(tolerance, tolerance.style);
    const double height = vars.dimtxt;
    const OdGiStyle frameStyle = undashed(withColor(style, vars.dimclrd));
    TextPlane row = TextPlane::along(tolerance.location, tolerance.normal, tolerance.direction);
    for (const QString& line : QString(tolerance.text).replace("^J", "\n").split('\n', Qt::SkipEmptyParts)) {
        double left = 0;
        for (const QString& cell : QString(line).replace("%%V", "%%v").split("%%v", Qt::SkipEmptyParts)) {
            MTextData data;
            data.text = cell;
            data.textHeight = height;
            data.style = vars.dimtxsty;
            data.attachment = 4;
            ParagraphText text(painter, data);
            const double width = std::max(2 * height, text.layout().frame.width() + height);
            text.plane = row.movedTo(left + (width - text.layout().frame.width()) / 2, 0);
            text.draw(withColor(style, vars.dimclrt));
            painter.path(row.outline({left, -height, left + width, height}), frameStyle);
            left += width;
        }
        row = row.movedTo(0, -2 * height);
    }
}

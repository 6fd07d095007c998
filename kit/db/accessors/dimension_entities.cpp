/*
 * Holds the dimension and leader answers that need more than one field. Dimension values combine
 * the record with its effective variables, and multileader answers walk the roots of its context
 * and the lines under each root. The label of a multileader becomes a paragraph record first and
 * then an object of its own.
 */
#include "kit/db/accessors/dimension_entities.h"

#include "kit/db/geometry/geometry.h"
#include "kit/db/geometry/transform.h"
#include "kit/db/stored_fields.h"

OdGePoint3d OdDbDimension::textPosition() const {
    return planePointToWorld(OdGePoint3d(data().textPosition, data().elevation), data().normal);
}

double OdDbDimension::getMeasurement() const {
    return measurementOf(data(), dimVars());
}

OdGePoint3d OdDbLeader::vertexAt(size_t index) const {
    return elementAt(data().points, index);
}

std::vector<int> OdDbMLeader::getLeaderLineIndexes() const {
    std::vector<int> indexes;
    // The order is that of the roots and then of their lines; the indexes are neither sorted nor
    // freed of duplicates.
    for (const MLeaderRootData& root : data().context.roots)
        for (const MLeaderLineData& line : root.lines)
            indexes.push_back(line.index);
    return indexes;
}

OdGePoint3dArray OdDbMLeader::vertices(int lineIndex) const {
    for (const MLeaderRootData& root : data().context.roots)
        for (const MLeaderLineData& line : root.lines) {
            // The first line with this index wins, whichever root it belongs to.
            if (line.index != lineIndex)
                continue;
            OdGePoint3dArray points = line.points;
            // The lines of a root share its last point, so it is added to the copy: two own points
            // and a last point give three. A line without points stays empty and looks like an
            // unknown one.
            if (root.hasLastPoint && !points.empty())
                points.push_back(root.lastPoint);
            return points;
        }
    return {};
}

OdSmartPtr<OdDbMText> OdDbMLeader::mtext() const {
    const MLeaderContextData& context = data().context;
    if (!context.text)
        return nullptr;
    MTextData paragraph = paragraphOf(*context.text, context.textHeight);
    paragraph.text = labelTextOf(data());
    // Copied before the color is set below, so that a color of the text's own wins; a text colored
    // by block keeps what this step leaves.
    copyProperties(data(), paragraph);
    if (!context.text->color.isByBlock())
        paragraph.color = context.text->color;
    return fromRecord(makeRecord(std::move(paragraph)), database());
}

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
    // Forces the attachment into 1 to 3: 0 becomes 1 and 7 becomes 3.
    paragraph.attachment = std::clamp<int16_t>(text.attachment, 1, 3);
    paragraph.flowDirection = text.flowDirection;
    paragraph.lineSpacingStyle = text.lineSpacingStyle;
    paragraph.lineSpacingFactor = text.lineSpacingFactor;
    paragraph.style = text.style;
    // Without a fill the background part is not created at all. With one, the drawing's background
    // is an extra flag on top of Fill, not a replacement for it.
    if (text.backgroundFill)
        paragraph.background.ensure() = {MTextData::Fill |
                                             (text.backgroundIsDrawing ? MTextData::UseDrawingBackground : 0),
                                         text.backgroundScale, text.backgroundColor, text.backgroundTransparency};
    // The column count is the number of stored heights, so count and heights agree: three heights
    // give 3, and none gives 0.
    if (text.columnType != 0)
        paragraph.columns.ensure() = {text.columnType,   int32_t(text.columnHeights.size()),
                                      text.columnWidth,  text.columnGutter,
                                      text.autoHeight,   text.columnFlowReversed,
                                      text.columnHeights};
    return paragraph;
}

/*
 * Turns an item's colours, widths, opacities and pictures into what the graphics kit takes, and
 * lays out the text of marks. The two text functions only work out the upper left corner and the
 * direction of a block; drawBlock() then places the lines. Converted pictures are kept, so that a
 * redraw doesn't convert them again.
 */
#include "core/quantity/marks/mark_drawing.h"

#include "core/quantity/model/detail_item.h"

#include <QHash>

namespace {

const QColor kSelectedColor(0, 255, 0), kSelectedUnderCursorColor(0, 192, 0);
constexpr int kFirstPixelWeight = 241, kWidestIndex = 14;
// The space between two lines of text, as a share of the text size.
constexpr double kLineGap = 0.2;
/// What turning a block leaves of the x of an upright line, as a share of its length.
constexpr double kRounding = 1e-6;

const char* colorKeyOf(int type) {
    switch (type) {
    case WfItemType::area: return "_acolor_";
    case WfItemType::marker: return "_lbcolor_";
    case WfItemType::linearDimension: return "_ldcolor_";
    case WfItemType::text: return "_tdcolor_";
    default: return "_lncolor_";
    }
}

double widestLine(OdGiWorldGeometry& geometry, const QStringList& lines, const OdGiTextStyle& style) {
    double widest = 0;
    for (const QString& line : lines)
        widest = std::max(widest, geometry.textWidth(line, style));
    return widest;
}

/// `top` is the upper left corner of the block.
void drawBlock(OdGiWorldGeometry& geometry, const QStringList& lines, OdGePoint2d top, const OdGeVector2d& direction,
               const OdGiTextStyle& style) {
    // A text starts at its lower left, so the first line lies one text size below the top. With
    // size 10 the lines start 10, 22 and 34 below it.
    const OdGeVector2d down = -direction.perpVector() * style.size;
    for (const QString& line : lines) {
        geometry.text(OdGePoint3d(top + down), OdGeVector3d::kZAxis, OdGeVector3d(direction), line, true, style);
        top += down * (1 + kLineGap);
    }
}

} // namespace

QColor markColor(const WfQuantityDetailItem& item, int type, bool isLit, bool printing) {
    if (isLit)
        return item.isSelected() ? kSelectedUnderCursorColor : QColor(Qt::white);
    return markStyleColor(item, colorKeyOf(type), printing);
}

QColor markStyleColor(const WfQuantityDetailItem& item, const QString& key, bool printing) {
    // Selection goes before the item's own colour, in print too.
    if (item.isSelected())
        return kSelectedColor;
    const QColor color = item.value(key).value<QColor>();
    return printing && color == Qt::white ? QColor(Qt::black) : color;
}

int markLineWeight(int widthIndex) {
    // Index 2 gives 243, which is 3 pixels. An index of 40 is held at 14 and gives 255.
    return kFirstPixelWeight + std::clamp(widthIndex, 0, kWidestIndex);
}

int markTextWeight() {
    return markLineWeight(kWidestIndex);
}

OdCmEntityColor entityColorOf(const QColor& color) {
    // As the foreground colour, white stays visible on a sheet and on a light background.
    return color == Qt::white ? OdCmEntityColor::fromIndex(OdCmEntityColor::kACIforeground)
                              : OdCmEntityColor::fromRgb(color.rgb());
}

OdCmTransparency transparencyOfOpacity(double opacity) {
    // The cast cuts off the fraction: 0.5 becomes 127.
    return OdCmTransparency::fromAlpha(uint8_t(std::clamp(opacity, 0.0, 1.0) * 255));
}

OdGiRasterImagePtr rasterImageFromQImage(const QImage& image) {
    // Copies of a QImage share their key until one of them is changed, and a changed image gets a
    // new entry. Entries stay until the program ends.
    static QHash<qint64, OdGiRasterImagePtr> converted;
    if (image.isNull())
        return nullptr;
    // For a new key this puts in a null pointer, which is filled through the reference.
    OdGiRasterImagePtr& raster = converted[image.cacheKey()];
    if (!raster)
        raster = OdGiRasterImage::createObject(image.convertToFormat(QImage::Format_ARGB32_Premultiplied));
    return raster;
}

void drawMarkTextLines(OdGiWorldGeometry& geometry, const QStringList& lines, const OdGePoint3d& anchor,
                       const OdGiTextStyle& style, bool centred) {
    // There is one gap fewer than there are lines: two lines of size 10 are 22 high.
    const double height = (lines.size() * (1 + kLineGap) - kLineGap) * style.size;
    // When not centred, the anchor is the middle of the left edge.
    const OdGeVector2d toCorner(centred ? -widestLine(geometry, lines, style) / 2 : 0, height / 2);
    drawBlock(geometry, lines, anchor.convert2d() + toCorner, OdGeVector2d::kXAxis, style);
}

void drawMarkTextAlong(OdGiWorldGeometry& geometry, const QStringList& lines, const OdGePoint3d& start,
                       const OdGePoint3d& end, const OdGiTextStyle& style) {
    OdGeVector2d direction = (end - start).convert2d().normal();
    // A segment without length has no direction, so its text lies level.
    if (direction.isZeroLength(OdGeTol()))
        direction = OdGeVector2d::kXAxis;
    // A line that runs to the left is turned round, so that its text isn't upside down. The
    // tolerance keeps rounding errors from turning an upright line.
    if (direction.x < -kRounding)
        direction = -direction;
    // Here each line counts with its gap, which keeps the text off the segment: two lines of size
    // 10 begin 24 above it, and the last one stands 2 above it.
    const OdGeVector2d toCorner = direction.perpVector() * ((1 + kLineGap) * lines.size() * style.size) -
                                  direction * (widestLine(geometry, lines, style) / 2);
    drawBlock(geometry, lines, odMidpoint(start, end).convert2d() + toCorner, direction, style);
}

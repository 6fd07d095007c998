#pragma once

// What marks and the previews of the measuring tools share.

#include "kit/gi/draw_context.h"
#include "kit/gi/raster_image.h"

#include <QColor>
#include <QStringList>

class WfQuantityDetailItem;

/// Of lines and fills: green when selected, white under the cursor, else the item's own. Paper gets black for white.
QColor markColor(const WfQuantityDetailItem& item, int type, bool isLit, bool printing);
/// Of labels, which don't show the cursor.
QColor markStyleColor(const WfQuantityDetailItem& item, const QString& key, bool printing);
/// The line weight of index + 1 pixels, from 1 to 15.
int markLineWeight(int widthIndex);
/// More than any text takes: the strokes of letters grow with their height on the screen.
int markTextWeight();
OdCmEntityColor entityColorOf(const QColor& color);
OdCmTransparency transparencyOfOpacity(double opacity);
/// The same object for the same pixels; null for a null image.
OdGiRasterImagePtr rasterImageFromQImage(const QImage& image);

/// Lines of text one below the other, their block centred on `anchor` in height, and in width when `centred`.
void drawMarkTextLines(OdGiWorldGeometry& geometry, const QStringList& lines, const OdGePoint3d& anchor,
                       const OdGiTextStyle& style, bool centred);
/// The same above the middle of a segment, reading from left to right.
void drawMarkTextAlong(OdGiWorldGeometry& geometry, const QStringList& lines, const OdGePoint3d& start,
                       const OdGePoint3d& end, const OdGiTextStyle& style);

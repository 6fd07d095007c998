#pragma once

#include "kit/base/color.h"
#include "kit/base/string.h"
#include "kit/dwg/codec/bytes.h"
#include "kit/ge/extents.h"

/// What a 16-bit metafile draws, as far as tables and sketches need it: lines, filled rectangles and texts. Places run
/// from (0, 0) at the lower left of the picture to (1, 1).
struct MetafilePicture {
    struct Line {
        OdGePoint2d from, to;
        OdRgb color;
    };
    struct Fill {
        OdGeExtents2d box;
        OdRgb color;
    };
    struct Text {
        OdString text;
        OdGePoint2d start; ///< Of the baseline.
        double height;     ///< Of capitals, as a part of the picture's height.
        double width;      ///< As a part of the picture's width; 0 if it isn't stored.
        OdRgb color;
        OdString typeface;
    };
    std::vector<Fill> fills; ///< They lie below the rest.
    std::vector<Line> lines;
    std::vector<Text> texts;

    bool isEmpty() const { return fills.empty() && lines.empty() && texts.empty(); }
};

/// Damage for records that reach beyond their bytes; unknown ones are passed over.
MetafilePicture readMetafile(dwg::ByteSpan file);
/// The parameters of the first record that holds a whole bitmap; empty when there is none.
dwg::ByteSpan bitmapOfMetafile(dwg::ByteSpan file);

#pragma once

#include "kit/base/color.h"
#include "kit/base/string.h"
#include "kit/dwg/codec/bytes.h"
#include "kit/ge/extents.h"

#include <optional>
#include <variant>

/// What a 16-bit metafile draws, as far as tables, charts and sketches need it. Places run from (0, 0) at the lower
/// left to `size`, and lengths are in the same units.
struct MetafilePicture {
    /// By the even-odd rule.
    struct Area {
        std::vector<OdGePoint2dArray> loops;
        OdRgb color;
    };
    struct Line {
        OdGePoint2dArray points;
        OdRgb color;
        double width; ///< 0 is the thinnest.
    };
    struct Text {
        OdString text;
        OdGePoint2d place;
        double angle;
        double before,
            below;     ///< From the start of the baseline to `place`: parts of the width, and of the font's size.
        double height; ///< Of the font.
        double width;  ///< 0 if it isn't stored.
        OdRgb color;
        OdString typeface;
    };
    struct Bitmap {
        OdGeExtents2d box;
        dwg::Bytes bytes;
        std::optional<OdRgb> clear; ///< This colour lets the ground show through.
    };
    std::vector<std::variant<Area, Line, Text, Bitmap>> parts; ///< From below to above.
    OdGeVector2d size{1, 1};
};

/// Passes over records that are unknown or damaged.
MetafilePicture readMetafile(dwg::ByteSpan file);

#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

struct OdGlyphPoint {
    float x = 0, y = 0;
};

/// A box in the plane of a text; empty until a point is added.
struct OdTextBox {
    double left = 1e20, bottom = 1e20, right = -1e20, top = -1e20;

    bool isEmpty() const { return left > right; }
    double width() const { return isEmpty() ? 0 : right - left; }
    double height() const { return isEmpty() ? 0 : top - bottom; }

    void add(double x, double y) {
        *this = {std::min(left, x), std::min(bottom, y), std::max(right, x), std::max(top, y)};
    }
    void add(const OdTextBox& other, double dx = 0, double dy = 0) {
        if (other.isEmpty())
            return;
        add(other.left + dx, other.bottom + dy);
        add(other.right + dx, other.top + dy);
    }
};

/// The strokes of a character or shape in the units of its font, arcs cut into lines. It never changes and lives as
/// long as its font, which for all fonts of OdFontTable is as long as the process.
struct OdGlyph {
    std::vector<OdGlyphPoint> points;
    std::vector<uint32_t> ends; ///< One behind the last point of each stroke.
    OdTextBox box;              ///< Empty for a blank.
    OdGlyphPoint advance;

    template <class Visit> void forEachStroke(Visit visit) const {
        uint32_t first = 0;
        for (const uint32_t end : ends) {
            visit(points.data() + first, size_t(end - first));
            first = end;
        }
    }
};

/// A glyph's place in the plane of its text.
struct OdPlacedGlyph {
    const OdGlyph* glyph = nullptr;
    float x = 0, y = 0;
    float scaleX = 1, scaleY = 1, slant = 0;
    float strokeWidth = 0; ///< 0: the pen's.
    float climb = 0;       ///< How far it rises to the right, per unit of its font; 0 unless it lies on its side.

    OdGlyphPoint map(OdGlyphPoint point) const {
        return {x + point.x * scaleX + point.y * slant, y + point.x * climb + point.y * scaleY};
    }
};

#pragma once

#include "kit/base/color.h"
#include "kit/text/text_font.h"

/// How characters are written.
struct OdTextFormat {
    const OdTextFont* font = &OdTextFont::standard();
    double height = 1;
    double widthFactor = 1;
    double obliqueAngle = 0;
    double tracking = 1;    ///< A factor on the advances.
    double wideSize = 1;    ///< A factor on East Asian characters, which keep their middle.
    double fit = 1;         ///< A further width factor, which no formatting code changes.
    bool keepsFont = false; ///< Formatting codes don't change it either.
    bool downwards = false; ///< Characters follow below each other, where none lies on its side.
    bool underline = false, overline = false, strikeThrough = false;
    std::optional<OdCmEntityColor> color; ///< Nothing: the entity's.

    OdCharacterShape shape(char32_t character) const {
        const OdCharacterShape own = font->shape(character);
        return odIsWideCharacter(character) ? own.sized(float(wideSize)) : own;
    }
    double advance(char32_t character) const {
        return shape(character).advance * height * widthFactor * fit * trackingOf(character);
    }
    /// East Asian characters fill their cells. Moved together, they would overlap.
    double trackingOf(char32_t character) const { return tracking < 1 && odIsWideCharacter(character) ? 1 : tracking; }
    float strokeWidth() const { return float(font->strokeWidth() * height); }
};

/// A line under, over or through characters, or the bar of a fraction.
struct OdTextRule {
    OdGlyphPoint from, to;
    float width = 0; ///< 0: the pen's.
};

/// Characters on one baseline, in one colour. All but `x` and `y` counts from the start of that baseline.
struct OdTextRun {
    double x = 0, y = 0; ///< The place in the paragraph.
    OdString text;
    std::optional<OdCmEntityColor> color;
    std::vector<OdPlacedGlyph> glyphs;
    std::vector<OdTextRule> rules;
    OdTextBox box; ///< The strokes of the glyphs, and the advances of blanks.
    double advance = 0;
    double height = 0; ///< Of the tallest format.

    void append(char32_t character, const OdTextFormat& format);
};

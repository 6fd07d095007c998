#pragma once

#include <QString>

// A text was fitted into its table cell or its line with the widths of its own font. Where a built-in font stands in
// for a well-known one, it takes that font's widths. `stem` is the font's name in lower case, without path and suffix.

/// The advance of a printable ASCII character in text heights. `ownAdvance` is that of the font that stands in.
double standInAdvance(const QString& stem, bool trueType, char character, double ownAdvance);

/// Of letters beyond ASCII that have no base letter there.
struct LetterWidth {
    double value = 1; ///< A factor on the own advance; or the advance itself.
    bool isFixed = false;
};
LetterWidth standInLetterWidth(const QString& stem, bool trueType);

/// How high the capitals of a stroke font are, in text heights.
double standInLetterHeight(const QString& stem);

/// The advance of East Asian characters in text heights. 0: that of the font that stands in.
double standInWideAdvance(const QString& stem, bool trueType);

/// How wide the strokes of a TrueType face are, in text heights.
double standInStrokeWidth(const QString& stem, bool isBold);

bool isItalicFont(const QString& stem);
bool isBoldFont(const QString& stem);

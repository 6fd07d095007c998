#pragma once

#include <QString>

// A text was fitted into its table cell or its line with the widths of its own font. Where a built-in font stands in
// for a well-known one, it takes that font's widths. `stem` is the font's name in lower case, without path and suffix.
//
// All widths are advances in text heights, which are those of capitals: Arial's em is 1.4 of them. Few fonts have a
// table (width_tables_p.h). The others take that of the font they resemble, times a factor. The factors were measured
// in real drawings: programs store how wide a paragraph came out and where an aligned line begins, so a text in that
// font tells its true width, and the factor is the median of that width over ours. To add a font, do the same.

struct WidthTable;

struct StandInWidths {
    const char* part;                  ///< Of the font's name. A blank stands for the name's start or end, too.
    const WidthTable* table = nullptr; ///< Null: the widths are those of the font that stands in.
    double letters = 1;                ///< A factor on them.
    double others = 1;                 ///< The same for characters that are in no table, on our own widths.
    bool isFixed = false;              ///< All characters are equally wide: both are in text heights.
    double capitals = 1;               ///< A further factor on those of ASCII.
    double blank = 0;                  ///< Its advance in text heights, if it isn't that of the table.

    /// In text heights. `ownAdvance` is that of the font that stands in.
    double advance(char16_t character, double ownAdvance, bool isBold) const;
    /// Whether letters have as much room before them as behind them. Those of the built-in fonts have less.
    bool areCentred() const;
};

/// Lives as long as the process.
const StandInWidths& standInWidths(const QString& stem, bool trueType);

/// How high the capitals of a stroke font are, in text heights.
double standInLetterHeight(const QString& stem);

/// The advance of East Asian characters in text heights. 0: that of the font that stands in.
double standInWideAdvance(const QString& stem, bool trueType);

/// How wide the strokes of a TrueType face are, in text heights.
double standInStrokeWidth(const QString& stem, bool isBold);

bool isItalicFont(const QString& stem);
bool isBoldFont(const QString& stem);

#pragma once

#include "kit/text/text_run.h"

/// Lengths are in heights of the whole text.
struct ParagraphStyle {
    enum Alignment { ByAttachment, Left, Center, Right, Justified, Distributed };
    struct TabStop {
        double position;
        Alignment alignment;
    };

    double firstIndent = 0, leftIndent = 0, rightIndent = 0; ///< The first counts from the left one.
    double spaceBefore = 0, spaceAfter = 0;
    char spacingKind = '*'; ///< 'e' exact, 'a' at least, 'm' multiple, '*' as the whole text.
    double spacing = 1;
    Alignment alignment = ByAttachment;
    std::vector<TabStop> tabStops;
};

struct CharacterStyle : OdTextFormat {
    int verticalAlignment = 0; ///< Within the line: 0 bottom, 1 middle, 2 top.
};

struct Fraction {
    QString upper, lower;
    char kind = '/'; ///< '/' with a bar, '#' slanted, '^' without a line.
};

struct TextItem {
    char32_t character; ///< 0 for a fraction.
    uint32_t style;
    uint32_t fraction;
    uint32_t place; ///< Among the contents.
};

struct Paragraph {
    std::vector<TextItem> items;
    ParagraphStyle style;
    double heightAtEnd = 0; ///< What an empty paragraph is as high as.
    bool startsColumn = false;
    bool isBelowLine = false; ///< Starts what stands below a dimension line.
    size_t place = 0;         ///< Of its beginning among the contents.
};

struct FormattedText {
    std::vector<Paragraph> paragraphs;
    std::vector<CharacterStyle> styles;
    std::vector<Fraction> fractions;
};

/// Of the formatting codes in a text, those that hold for what follows it, with the braces that are still open.
QString lastingCodesIn(QStringView contents);

/// `finder` serves the codes that change the font.
FormattedText parseParagraphs(QStringView contents, const OdTextFormat& format, const OdFontFinder& finder);

#pragma once

#include "kit/text/text_run.h"

/// The frame that formatted text flows into.
struct OdParagraphFrame {
    double width = 0;   ///< Of one column. 0: lines are not wrapped.
    int attachment = 1; ///< Which point of the text is (0, 0): 1 to 3 top, 4 to 6 middle, 7 to 9 bottom; left to right.
    double lineSpacingFactor = 1;
    bool exactLineSpacing = false; ///< Else lines with taller characters get more room.

    int columns = 1; ///< That the text flows into; column breaks may add more.
    double gutter = 0;
    bool columnsReversed = false;
    std::vector<double> columnHeights;  ///< The last one holds for those that follow; none or 0: no limit.
    double longestLine = 0;             ///< Where lines are broken, if that is before the column's width.
    bool breaksAtHyphens = false;       ///< What is wider than the column and has no blank.
    std::optional<double> dimensionGap; ///< Kept clear on both sides of the dimension line that parts the text.
};

struct OdParagraphLayout {
    std::vector<OdTextRun> runs;   ///< In reading order.
    OdTextBox box;                 ///< The actual width and height, with the space above the first paragraph.
    OdTextBox frame;               ///< The columns' width, from the top of the first line to the last baseline.
    bool hasStandIns = false;      ///< Some of the fonts are missing.
    std::optional<double> parting; ///< The height at which a dimension line parts the text.
    std::vector<int> columnStarts; ///< Where among the contents each column after the first begins.
};

/// Lays out text with formatting codes. `finder` serves the codes that change the font.
OdParagraphLayout odLayOutParagraphs(QStringView contents, const OdTextFormat& format, const OdParagraphFrame& frame,
                                     const OdFontFinder& finder = {});

/// The contents of each column, to stand alone. Beyond `most`, the last one has all the rest.
std::vector<OdString> odColumnContents(QStringView contents, const OdParagraphLayout& layout, size_t most);

/// What formatted text says, on one line.
QString odPlainText(QStringView contents);

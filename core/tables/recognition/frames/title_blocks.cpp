/*
 * Looks among the lines of a sheet for a title block or an inner border that is not drawn as a
 * rectangle. One way starts from the box around the labels, whose distances from the edges decide
 * where to look; the others start from a known rectangle and complete the border around it or the
 * block in its corner. Uprights and level lines have to support each other before a shape counts.
 * The searches only read the line index, and a side that is missing or cannot be told apart gives
 * an empty result.
 */
#include "core/tables/recognition/frames/title_blocks.h"

namespace {

/// Between the edge of the paper and the inner border.
constexpr double kLeastMargin = 1, kWidestMargin = 30, kOuterMargin = 10;
constexpr double kSheetSide = 297, kInnerSide = 287;

// Relies on the order in the index, where an upright runs from its upper end p1 to its lower end
// p2.
double heightOf(const WfTableLine& line) {
    return line.p1.y - line.p2.y;
}

/// The rectangle that has an upright line as its left and a level one as its upper or lower side.
OdGeExtents2d rectBeside(const WfTableLine& upright, const WfTableLine& level) {
    // An upright at x = 300 from 60 down to 10 and a level line from 300 to 410 give 300 to 410 by
    // 10 to 60. Only the length of the level line is used, so it may lie at either end of the
    // upright.
    return {upright.p2, {upright.p1.x + level.p2.x - level.p1.x, upright.p1.y}};
}

/// Whether a line as high as the sheet, but for its margins, stands in it.
bool isAsHighAs(const WfTableLine& line, const OdGeExtents2d& sheet) {
    return heightOf(line) >= heightOf(sheet) - kWidestMargin;
}

} // namespace

// Several lines from one point count like none, since nothing tells which one belongs to the
// border.
WfTitleBlockSearch::Line WfTitleBlockSearch::lineFrom(const OdGePoint2d& point) const {
    const WfFrameLineIndex::Ending ending = m_lines.linesEndingAt(End::Left, point, m_tolerance);
    return ending.isOne() ? ending.line : nullptr;
}

OdGeExtents2d WfTitleBlockSearch::BorderLines::rect() const {
    return {{left->p1.x, bottom->p2.y}, {right->p1.x, bottom->p2.y + heightOf(*left)}};
}

std::optional<WfTitleBlockSearch::Found> WfTitleBlockSearch::splitTitleBlock(const OdGeExtents2d& sheet,
                                                                             const OdGeExtents2d& labels) const {
    // Labels from 300 to 410 in a sheet from 0 to 420 leave 300 on the left and 10 on the right,
    // so they are on the right. Equal distances count as right, and as below rather than above.
    const double above = std::abs(sheet.maxPoint().y - labels.maxPoint().y);
    const double below = std::abs(sheet.minPoint().y - labels.minPoint().y);
    const bool areRight =
        std::abs(sheet.minPoint().x - labels.minPoint().x) >= std::abs(sheet.maxPoint().x - labels.maxPoint().x);
    if (above < below)
        return areRight ? upperRightTitleBlock(sheet, labels) : std::nullopt;
    if (widthOf(labels) > 0.7 * widthOf(sheet))
        return bottomStripTitleBlock(sheet, labels);
    return areRight ? lowerRightTitleBlock(sheet, labels) : std::nullopt;
}

std::optional<WfTitleBlockSearch::Found> WfTitleBlockSearch::upperRightTitleBlock(const OdGeExtents2d& sheet,
                                                                                  const OdGeExtents2d& labels) const {
    // The left side hangs from the upper edge, in the right half but left of the labels, and
    // reaches down at least to their lower limit. The first one whose bottom line ends at the
    // sheet's right edge is taken.
    for (const Line left : m_lines.verticalsEndingAtHeight(End::Upper, sheet.maxPoint().y, m_tolerance)) {
        if (left->p1.x <= sheet.center().x || left->p1.x >= labels.minPoint().x || left->p2.y > labels.minPoint().y)
            continue;
        const Line bottom = lineFrom(left->p2);
        if (bottom && isWithin(bottom->p2.x, sheet.maxPoint().x, m_tolerance))
            return Found{rectBeside(*left, *bottom), {}};
    }
    return std::nullopt;
}

std::optional<WfTitleBlockSearch::Found> WfTitleBlockSearch::bottomStripTitleBlock(const OdGeExtents2d& sheet,
                                                                                   const OdGeExtents2d& labels) const {
    Line left = nullptr, right = nullptr;
    std::optional<double> height;
    bool isLevel = true;
    // Of the uprights strictly inside the sheet that reach the top of the labels, this keeps the
    // nearest on either side of the labels, and notes whether all of them, those among the labels
    // included, end at one height.
    for (const Line line : m_lines.verticalsEndingAtHeight(End::Lower, sheet.minPoint().y, m_tolerance)) {
        const double x = line->p1.x;
        if (line->p1.y < labels.maxPoint().y || x <= sheet.minPoint().x || x >= sheet.maxPoint().x)
            continue;
        if (x < labels.minPoint().x && (!left || x > left->p1.x))
            left = line;
        if (x > labels.maxPoint().x && (!right || x < right->p1.x))
            right = line;
        isLevel = isLevel && isWithin(height.value_or(line->p1.y), line->p1.y, kTableSame);
        height = line->p1.y;
    }
    if (left) {
        const Line top = lineFrom(left->p1);
        const double end = right ? right->p1.x : sheet.maxPoint().x;
        return top && isWithin(top->p2.x, end, m_tolerance) ? std::optional(Found{rectBeside(*left, *top), {}})
                                                            : std::nullopt;
    }
    // No upright stands beside the labels, but those among them end level, so the strip may span
    // the sheet. With tops at 40, its upper line must begin at the sheet's left edge at that
    // height.
    const Line top = !right && height && isLevel ? lineFrom({sheet.minPoint().x, *height}) : nullptr;
    if (!top)
        return std::nullopt;
    return Found{{{top->p1.x, sheet.minPoint().y}, {top->p2.x, top->p1.y}}, {}};
}

std::optional<WfTitleBlockSearch::Found> WfTitleBlockSearch::lowerRightTitleBlock(const OdGeExtents2d& sheet,
                                                                                  const OdGeExtents2d& labels) const {
    std::optional<BorderLines> border;
    if (isWithin(heightOf(sheet), kSheetSide, 0.01))
        border = innerBorderLines(sheet);
    const double lowest = border ? border->bottom->p1.y : sheet.minPoint().y;
    const std::vector<Line> standing = m_lines.verticalsEndingAtHeight(End::Lower, lowest, m_tolerance);
    // Sheets of another height get the search for an inner border only if an upright 1 to 30 from
    // the left edge is nearly as high as the sheet.
    const auto isInnerSide = [&](Line line) {
        return line->p1.x >= sheet.minPoint().x + kLeastMargin && line->p1.x <= sheet.minPoint().x + kWidestMargin &&
               isAsHighAs(*line, sheet);
    };
    if (std::any_of(standing.begin(), standing.end(), isInnerSide)) {
        if (const auto again = innerBorderLines(sheet))
            border = again;
    }
    // Once an inner border is found, the title block sits in the corner of that border, so its
    // foot and right end are measured there instead of at the edge of the sheet.
    const double bottom = border ? border->bottom->p1.y : sheet.minPoint().y;
    const double right = border ? border->right->p1.x : sheet.maxPoint().x;
    for (const Line left : m_lines.verticalsEndingAtHeight(End::Lower, bottom, m_tolerance)) {
        if (left->p1.x < sheet.center().x || left->p1.x >= labels.minPoint().x || left->p1.y < labels.maxPoint().y)
            continue;
        const Line top = lineFrom(left->p1);
        if (top && isWithin(top->p2.x, right, m_tolerance))
            return Found{rectBeside(*left, *top), border ? std::optional(border->rect()) : std::nullopt};
    }
    return std::nullopt;
}

std::optional<WfTitleBlockSearch::BorderLines> WfTitleBlockSearch::innerBorderLines(const OdGeExtents2d& sheet) const {
    const double start = sheet.minPoint().x;
    const std::vector<Line> standing = m_lines.verticalsEndingAtHeight(End::Lower, sheet.minPoint().y, kOuterMargin);
    for (const Line left : standing) {
        if (left->p1.x < start + kLeastMargin || left->p1.x >= start + kWidestMargin ||
            left->p1.y > sheet.maxPoint().y || left->p2.y < sheet.minPoint().y - m_tolerance ||
            !isAsHighAs(*left, sheet))
            continue;
        if (const auto border = innerBorderWithLeft(left, sheet, standing))
            return border;
    }
    return std::nullopt;
}

std::optional<WfTitleBlockSearch::BorderLines>
WfTitleBlockSearch::innerBorderWithLeft(Line left, const OdGeExtents2d& sheet,
                                        const std::vector<Line>& standing) const {
    const double lowest = sheet.minPoint().y, highest = sheet.maxPoint().y;
    const WfFrameLineIndex::Ending bottom = m_lines.linesEndingAt(End::Left, left->p2, m_tolerance);
    // A single line from the foot of the left side must run on past the right side: if it ends at
    // 420, the right side lies from 410 to just under 419. If none fits, the search ends here and
    // the second way is not tried.
    if (bottom.isOne()) {
        const double end = bottom.line->p2.x;
        for (const Line right : m_lines.verticalsEndingAtHeight(End::Lower, bottom.line->p1.y, m_tolerance)) {
            if (right->p1.x >= end - kOuterMargin && right->p1.x < end - kLeastMargin &&
                right->p1.y <= highest - kLeastMargin && right->p2.y >= lowest + kLeastMargin &&
                isAsHighAs(*right, sheet))
                return BorderLines{left, right, bottom.line};
        }
        return std::nullopt;
    }
    const auto isRightSide = [&](Line line) {
        const double end = sheet.maxPoint().x;
        return line->p1.x >= end - kWidestMargin && line->p1.x < end - kLeastMargin && line->p1.y <= highest &&
               line->p2.y >= lowest && isAsHighAs(*line, sheet);
    };
    const auto right = std::find_if(standing.begin(), standing.end(), isRightSide);
    // The second way needs the foot of the left side to be free. The bottom line then comes from
    // the sheet's left edge and ends at the right side.
    if (bottom.count > 0 || right == standing.end())
        return std::nullopt;
    const double y = isWithin((*right)->p2.y, lowest, m_tolerance) ? (*right)->p2.y : left->p2.y;
    const Line across = lineFrom({sheet.minPoint().x, y});
    return across && isWithin(across->p2.x, (*right)->p1.x, m_tolerance)
               ? std::optional(BorderLines{left, *right, across})
               : std::nullopt;
}

std::optional<OdGeExtents2d> WfTitleBlockSearch::innerBorderFromCorner(const OdGeExtents2d& titleBlock,
                                                                       const OdGeExtents2d& sheet) const {
    constexpr double kMostOfSheet = 0.7;
    if (isWithin(widthOf(sheet), kInnerSide, 1e-10))
        return sheet;
    const double edge = titleBlock.maxPoint().x, left = sheet.minPoint().x;
    if (edge <= sheet.center().x)
        return std::nullopt;

    // A copy, since its lower end is pulled down to the title block further on, and the line in
    // the index must stay as it is.
    std::optional<WfTableLine> right;
    for (const Line line : m_lines.verticalsNear({{edge, sheet.minPoint().y}, {edge, sheet.maxPoint().y}})) {
        if (isWithin(line->p1.x, edge, m_tolerance) &&
            overlapLength(line->p2.y, line->p1.y, sheet.minPoint().y, sheet.maxPoint().y) >
                kMostOfSheet * heightOf(sheet))
            right = *line;
    }
    if (!right)
        return std::nullopt;
    right->p2.y = std::min(right->p2.y, titleBlock.minPoint().y);

    Line top = nullptr, bottom = nullptr;
    for (const Line line : m_lines.horizontalsNear(grown(boxOf(*right), m_tolerance))) {
        if (!isWithin(line->p2.x, right->p2.x, m_tolerance) || line->p2.x - line->p1.x < kMostOfSheet * widthOf(sheet))
            continue;
        if (isWithin(line->p1.y, right->p1.y, m_tolerance))
            top = line;
        else if (isWithin(line->p1.y, right->p2.y, m_tolerance))
            bottom = line;
    }
    if (!top)
        return std::nullopt;
    // Without a lower line the title block's lower edge replaces it, but only for a right side 287
    // high and an upper line that begins inside the sheet.
    if (!bottom) {
        if (!isWithin(heightOf(*right), kInnerSide, 1e-10) || top->p1.x <= left + m_tolerance)
            return std::nullopt;
        return OdGeExtents2d({top->p1.x, titleBlock.minPoint().y}, {right->p1.x, top->p1.y});
    }
    double start = top->p1.x;
    if (start < left - m_tolerance)
        return std::nullopt;
    // An upper line from the very edge of the sheet does not show where the left side is. If it
    // runs from 0 to 410 and the leftmost high upright stands at 25, the border goes from 25 to
    // 410.
    if (start <= left + m_tolerance) {
        Line side = nullptr;
        for (const Line line : m_lines.verticalsNear({sheet.minPoint(), {sheet.center().x, sheet.maxPoint().y}})) {
            if (line->p1.x < sheet.center().x && line->p1.x >= left + m_tolerance &&
                heightOf(*line) >= kMostOfSheet * heightOf(sheet) && (!side || line->p1.x < side->p1.x))
                side = line;
        }
        if (!side)
            return std::nullopt;
        start = side->p1.x;
    }
    return OdGeExtents2d({start, bottom->p1.y}, {right->p1.x, top->p1.y});
}

std::optional<OdGeExtents2d> WfTitleBlockSearch::titleBlockInCorner(const OdGeExtents2d& innerBorder) const {
    const OdGePoint2d low = innerBorder.minPoint(), high = innerBorder.maxPoint();
    // What ends at the right side, and what stands on the lower one or hangs from the upper one.
    std::vector<Line> ending, standing, hanging;
    for (const Line line : m_lines.horizontalsNear({{high.x, low.y}, high})) {
        if (isWithin(line->p2.x, high.x, m_tolerance) && line->p2.y > low.y + m_tolerance &&
            line->p1.y < high.y - m_tolerance)
            ending.push_back(line);
    }
    for (const Line line : m_lines.verticalsNear(innerBorder)) {
        // Lines along the left and right sides belong to the border itself. An upright that
        // touches both the upper and the lower side goes into neither list.
        if (line->p1.x <= low.x + m_tolerance || line->p1.x >= high.x - m_tolerance)
            continue;
        const bool reachesDown = isWithin(line->p2.y, low.y, m_tolerance);
        const bool reachesUp = isWithin(line->p1.y, high.y, m_tolerance);
        if (reachesDown && !reachesUp)
            standing.push_back(line);
        else if (reachesUp && !reachesDown)
            hanging.push_back(line);
    }
    const auto isFurtherLeft = [](Line a, Line b) { return a->p1.x < b->p1.x; };
    const auto isLower = [](Line a, Line b) { return a->p1.y < b->p1.y; };
    if (ending.empty())
        return std::nullopt;
    if (!standing.empty()) {
        // Uprights at 290 and 350 with tops at 60 and 50 give a block that starts at 290 and is
        // bounded by 60 above, provided that a level line ends at the right side no higher than
        // that. If none does, the upper corner is not tried.
        const double left = (*std::min_element(standing.begin(), standing.end(), isFurtherLeft))->p1.x;
        const double top = (*std::max_element(standing.begin(), standing.end(), isLower))->p1.y;
        const auto reaches = [&](Line line) { return line->p1.y <= top + m_tolerance; };
        return std::any_of(ending.begin(), ending.end(), reaches)
                   ? std::optional(OdGeExtents2d({left, low.y}, {high.x, top}))
                   : std::nullopt;
    }
    // In the upper corner the level lines set the limits instead: the leftmost start among them
    // and the lowest height. A hanging upright must then stand at that start or to the right of
    // it.
    const double left = (*std::min_element(ending.begin(), ending.end(), isFurtherLeft))->p1.x;
    const double bottom = (*std::min_element(ending.begin(), ending.end(), isLower))->p1.y;
    const auto reaches = [&](Line line) { return line->p1.x >= left - m_tolerance; };
    return std::any_of(hanging.begin(), hanging.end(), reaches) ? std::optional(OdGeExtents2d({left, bottom}, high))
                                                                : std::nullopt;
}

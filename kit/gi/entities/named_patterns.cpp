/*
 * Holds the line families of known hatch patterns in a table and looks them up by name. Small
 * builders turn sizes such as a brick's length into families of parallel lines, each with a base
 * point, a direction, a step to the next line and dashes. In the dashes a positive number is
 * drawn, a negative one is a gap and 0 is a dot. The table is built at the first lookup and then
 * shared. A name that it lacks gets plain lines at 45 degrees, whose distance depends on how the
 * name begins.
 */
#include "kit/gi/entities/named_patterns_p.h"

#include "kit/ge/angle.h"

#include <QStringList>

#include <map>
#include <numeric>

namespace {

using Lines = std::vector<OdGiPatternLines>;
using Dashes = std::vector<double>;

// The height of a triangle with three sides of 1, about 0.866.
const double kRowOfTriangles = std::sqrt(0.75);
// The diagonal of a square with sides of 0.125, about 0.177: a dash of that length at 45 degrees
// goes 0.125 across and 0.125 up.
const double kDiagonal = 0.125 * std::sqrt(2);

/// Lines at an angle in degrees, `gap` apart. Each line's dashes start `shift` further along than those of the last.
OdGiPatternLines lines(double angle, double gap, const OdGePoint2d& base = {}, const Dashes& dashes = {},
                       double shift = 0) {
    // The step to the next line has a part along the lines and one square to them. At angle 0, gap
    // 2 and shift 1 it is (1, 2).
    const OdGeVector2d direction = OdGeVector2d::fromAngle(odToRadians(angle));
    return {base, direction, direction * shift + direction.perpVector() * gap, dashes};
}

Lines joined(std::initializer_list<Lines> parts) {
    Lines all;
    for (const Lines& part : parts)
        all.insert(all.end(), part.begin(), part.end());
    return all;
}

Lines grid(double angle, double gap) {
    return {lines(angle, gap), lines(angle + 90, gap)};
}

/// Cells with an edge at that angle.
Lines honeycomb(double side, double angle) {
    // Three edges meet at the origin, 120 degrees apart. Along a line an edge is followed by a gap
    // of two sides, and the next line is shifted by half of that period of three, which staggers
    // the cells.
    Lines edges;
    for (const double turn : {0, 120, 240})
        edges.push_back(lines(angle + turn, side * kRowOfTriangles, {}, {side, -2 * side}, 1.5 * side));
    return edges;
}

/// Small triangles in rows that are turned by an angle, so that they look scattered.
Lines triangles(double angle, double side, double distance, const OdGePoint2d& base) {
    // The second number is a gap as long as `distance` is larger than `side`: 0.05 and 0.6 give a
    // dash of 0.05 and a gap of 0.55, so triangles repeat every 0.6.
    const Dashes dashes{side, side - distance};
    const double gap = distance * kRowOfTriangles;
    // The third side starts where the first one ends and runs to the tip of the second. The
    // triangles stand on a grid that looks the same when turned by 60 degrees, so the three
    // families stay in step.
    const OdGePoint2d next = base + OdGeVector2d::fromAngle(odToRadians(angle)) * side;
    return {lines(angle, gap, base, dashes, distance / 2), lines(angle + 60, gap, base, dashes, distance / 2),
            lines(angle + 120, gap, next, dashes, distance / 2)};
}

Lines dots(double angle, double distance) {
    // Each row is shifted by 0.38 of the distance, so that the dots do not line up in columns.
    return {lines(angle, distance, {}, {0, -distance}, 0.38 * distance)};
}

Lines bricks(double length, double height) {
    // A joint is one course high and skips the next. The second family fills the skipped courses,
    // half a brick further along.
    const Dashes joint{height, -height};
    return {lines(0, height), lines(90, length, {}, joint), lines(90, length, {length / 2, height}, joint)};
}

/// Each stone has its own outline.
Lines mortaredBricks(double length, double height, double mortar) {
    // `across` begins with a gap, as the bricks that start at x = 0 are those of the second
    // course. For 16, 8 and 0.375 it is -8.375 and 7.625: together two courses, with the drawn
    // part as high as a brick without its mortar.
    const Dashes along{length - mortar, -mortar}, across{-height - mortar, height - mortar};
    return {lines(0, height, {}, along, length / 2), lines(0, height, {-length / 2, mortar}, along, length / 2),
            lines(90, length / 2, {}, across, height), lines(90, length / 2, {-mortar, 0}, across, height)};
}

/// Squares of strips that run up and across by turns.
Lines parquet(double side, int strips) {
    Lines all;
    // The last round is needed for the far border of a square: the first family draws a border
    // line just beside every other square, and the last one fills its gaps. With side 12 and 6
    // strips the lines are at 0, 2 and so on up to 12.
    for (int i = 0; i <= strips; ++i) {
        const double at = side * i / strips;
        all.push_back(lines(90, side, {at, 0}, {side, -side}, side));
        all.push_back(lines(0, side, {side, at}, {side, -side}, side));
    }
    return all;
}

Lines zigzag(double size) {
    const Dashes dashes{size, -size};
    // The second stroke starts at the top of the first and goes down. Each shift of half a size
    // cancels the slant of the step, so that the copies lie side by side at the same height.
    return {lines(60, size * kRowOfTriangles, {}, dashes, -size / 2),
            lines(-60, size * kRowOfTriangles, {size / 2, size * kRowOfTriangles}, dashes, size / 2)};
}

/// Bricks that meet at right angles, each end against a side.
Lines herringbone(double angle, double length, double width) {
    const Dashes dashes{length, -width};
    // The gap in each line is one width, where a board of the other direction passes through. The
    // second family has a negative distance so that its steps climb along the same diagonal as
    // those of the first.
    const OdGePoint2d corner = OdGePoint2d() + OdGeVector2d::fromAngle(odToRadians(angle)) * width;
    return {lines(angle, width, {}, dashes, width), lines(angle + 90, -width, corner, dashes, width)};
}

/// Rows of boards whose joints lie at odd places.
Lines shakes(double height, const Dashes& widths) {
    const double length = std::accumulate(widths.begin(), widths.end(), 0.0);
    Lines all{lines(0, height)};
    double joint = 0;
    // For widths of 6 and 8, one course has joints at 0 and 6, the next at 2.4 and 9.2. The whole
    // row repeats after the sum of the widths.
    for (const double width : widths) {
        all.push_back(lines(90, length, {joint, 0}, {height, -height}));
        all.push_back(lines(90, length, {joint + 0.4 * width, height}, {height, -height}));
        joint += width;
    }
    return all;
}

/// Lines that are drawn `count` times, close together.
Lines strands(double angle, double gap, int count, double distance, const Dashes& dashes = {}, double shift = 0) {
    Lines all;
    // Each strand is a family of its own, moved square to the lines. With 4 strands 0.125 apart
    // and a gap of 0.75, lines lie at 0, 0.125, 0.25 and 0.375 and then again from 0.75.
    const OdGeVector2d aside = OdGeVector2d::fromAngle(odToRadians(angle)).perpVector();
    for (int i = 0; i < count; ++i)
        all.push_back(lines(angle, gap, OdGePoint2d() + aside * (i * distance), dashes, shift));
    return all;
}

/// Short slanting dashes between lines that are 0.125 apart.
Lines cork(double x) {
    // A dash rises by 0.125, from 0.0625 below a line to 0.0625 above it.
    return {lines(135, 2 * kDiagonal, {x, -0.0625}, {kDiagonal, -kDiagonal})};
}

Lines iso(const Dashes& dashes) {
    return {lines(0, 5, {}, dashes)};
}

Lines crosses(double size, double distance) {
    // An arm and its gap make up twice the distance, and each row is shifted by one distance, so
    // crosses stand like the fields of one colour on a chessboard. The bases lie half an arm back,
    // which puts both arms' middles at the origin.
    const Dashes dashes{size, size - 2 * distance};
    return {lines(0, distance, {-size / 2, 0}, dashes, distance),
            lines(90, distance, {0, -size / 2}, dashes, distance)};
}

// Names in a row of the table are split at the bars and each gets its own copy of the lines. They
// have to be in lower case, because patternNamed() looks for a lower-case key.
const std::map<QString, Lines>& knownPatterns() {
    static const std::map<QString, Lines> known = [] {
        // The four lengths add up to 4 * kDiagonal, which is 0.5 across and 0.5 up, so the
        // slanting dashes stay in step with the rows that are 0.25 apart.
        const Dashes flexDashes{0.0625, 0.125 - 2 * kDiagonal, 0.0625, -2 * kDiagonal};
        const std::pair<const char*, Lines> table[] = {
            {"ansi31|iron", {lines(45, 0.125)}},
            {"ansi32", {lines(45, 0.375), lines(45, 0.375, {0.177, 0})}},
            {"ansi33|brass|bronze", {lines(45, 0.25), lines(45, 0.25, {0.177, 0}, {0.125, -0.0625})}},
            {"ansi34|plastic|rubber", strands(45, 0.75, 4, 0.125)},
            {"ansi35", {lines(45, 0.25), lines(45, 0.25, {0.177, 0}, {0.3125, -0.0625, 0, -0.0625})}},
            {"ansi36|marble", {lines(45, 0.125, {}, {0.3125, -0.0625, 0, -0.0625}, 0.21875)}},
            {"ansi37|lead", grid(45, 0.125)},
            {"ansi38|aluminum", {lines(45, 0.125), lines(135, 0.125, {}, {0.3125, -0.1875}, 0.25)}},
            {"steel", {lines(45, 0.125), lines(45, 0.125, {0, 0.0625})}},
            {"line", {lines(0, 0.125)}},
            {"net|box|square", grid(0, 0.125)},
            {"net3", {lines(0, 0.125), lines(60, 0.125), lines(120, 0.125)}},
            {"dash", {lines(0, 0.125, {}, {0.125, -0.125}, 0.125)}},
            {"angle", {lines(0, 0.275, {}, {0.2, -0.075}), lines(90, 0.275, {}, {0.2, -0.075})}},
            {"cross", crosses(0.125, 0.25)},
            {"earth",
             joined({strands(0, 0.25, 3, 0.09, {0.2, -0.3}, 0.25), strands(90, 0.25, 3, 0.09, {0.2, -0.3}, 0.25)})},
            {"grate", {lines(0, 0.03125), lines(90, 0.125)}},
            {"plast", strands(0, 0.25, 3, 0.03125)},
            {"plasti", strands(0, 0.25, 4, 0.03125)},
            {"zigzag",
             {lines(0, 0.125, {}, {0.125, -0.125}, 0.125), lines(90, 0.125, {0.125, 0}, {0.125, -0.125}, 0.125)}},
            {"honey|hex", honeycomb(0.125, 0)},
            {"honeycomb", honeycomb(0.21, 90)},
            {"brick|brick01", bricks(0.5, 0.25)},
            {"ar-b816", bricks(16, 8)},
            {"ar-b816c", mortaredBricks(16, 8, 0.375)},
            {"ar-brstd|ar-brelm", bricks(8, 2.667)},
            {"ar-b88", bricks(8, 8)},
            {"ar-hbone", herringbone(45, 12, 4)},
            {"ar-parq1", parquet(12, 6)},
            {"ar-rshke", shakes(12, {6, 8, 5, 9, 7})},
            {"ar-rroof",
             {lines(0, 1, {}, {15, -2, 5, -1}, 2.2), lines(0, 1.33, {1.33, 0.5}, {3, -0.33, 6, -0.75}, -1),
              lines(0, 0.67, {0.5, 0.85}, {8, -1.4, 4, -1}, 5.2)}},
            {"dots", {lines(0, 0.0625, {}, {0, -0.0625}, 0.03125)}},
            {"cork", joined({{lines(0, 0.125)}, cork(0.0625), cork(0.09375), cork(0.125)})},
            {"flex", {lines(0, 0.25, {}, {0.25, -0.25}), lines(45, kDiagonal, {0.25, 0}, flexDashes, kDiagonal)}},
            {"grass",
             {lines(90, 4 * kDiagonal, {}, {0.1875, 0.1875 - 8 * kDiagonal}, 4 * kDiagonal),
              lines(45, 1, {}, {0.1875, -0.8125}), lines(135, 1, {}, {0.1875, -0.8125})}},
            {"acad_iso02w100", iso({12, -3})},
            {"acad_iso03w100", iso({12, -18})},
            {"acad_iso04w100", iso({24, -3, 0.5, -3})},
            {"acad_iso05w100", iso({24, -3, 0.5, -3, 0.5, -3})},
            {"acad_iso06w100", iso({24, -3, 0.5, -3, 0.5, -3, 0.5, -3})},
            {"acad_iso07w100", iso({0.5, -3})},
            {"acad_iso08w100", iso({24, -3, 6, -3})},
            {"acad_iso09w100", iso({24, -3, 6, -3, 6, -3})},
            {"acad_iso10w100", iso({12, -3, 0.5, -3})},
            {"acad_iso11w100", iso({12, -3, 12, -3, 0.5, -3})},
            {"acad_iso12w100", iso({12, -3, 0.5, -3, 0.5, -3})},
            {"acad_iso13w100", iso({12, -3, 12, -3, 0.5, -3, 0.5, -3})},
            {"acad_iso14w100", iso({12, -3, 0.5, -3, 0.5, -3, 0.5, -3})},
            {"acad_iso15w100", iso({12, -3, 12, -3, 0.5, -3, 0.5, -3, 0.5, -3})},
            {"sand|gost_sand|ar-sand", joined({dots(37, 0.17), dots(7, 0.21), triangles(20, 0.05, 0.6, {})})},
            {"gravel|ar-conc", joined({triangles(20, 0.2, 1.9, {}), triangles(47, 0.15, 1.7, {1, 0.7})})},
            {"concrete|gost_concrete", {lines(45, 0.09), lines(45, 0.09, {0, 0.064}, {0.08, -0.04})}},
            {"gost_stone", {lines(45, 0.3, {}, {0.35, -0.15}, 0.2)}},
            {"gost_wood|wood", {lines(90, 0.1)}},
            {"insul|arcs", zigzag(1)},
        };
        std::map<QString, Lines> byName;
        for (const auto& [names, pattern] : table)
            for (const QString& name : QString(names).split('|'))
                byName[name] = pattern;
        return byName;
    }();
    return known;
}

} // namespace

std::vector<OdGiPatternLines> patternNamed(const OdString& name) {
    constexpr double kFine = 0.125, kCoarse = 0.5; // Patterns that nobody else knows are mostly coarse.
    const QString key = QString(name).toLower();
    const auto found = knownPatterns().find(key);
    return found != knownPatterns().end() ? found->second : Lines{lines(45, key.startsWith("ansi") ? kFine : kCoarse)};
}

// The start of the name decides, not the table, so names that the table lacks get an answer too.
bool isPatternInInches(const OdString& name) {
    return !QString(name).startsWith("acad_iso", Qt::CaseInsensitive);
}

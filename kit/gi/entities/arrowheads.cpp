/*
 * Draws the ends of dimension lines and leaders, either from a block of the drawing or from a
 * table of shapes of size 1. The constructor keeps a block only if it has entities, but keeps its
 * name in both cases. That name picks the table entry, which decides in length() how much of the
 * line is left out and in draw() what appears when there is no block.
 */
#include "kit/gi/entities/arrowheads_p.h"

#include "kit/gi/entities/entities_p.h"

namespace {

/// Of size 1, with the tip at the origin and the body towards -x.
struct StandardShape {
    const char* name;
    bool filled;
    std::vector<OdGePoint2d> outline;
    double radius = 0;    ///< Of a circle around the tip.
    double tailFrom = -1; ///< A line from there to -1.
    bool sitsOnLine = false;
};

const StandardShape& standardShape(const QString& name) {
    constexpr double kSixth = 1.0 / 6;
    static const std::vector<OdGePoint2d> kArrow{{0, 0}, {-1, kSixth}, {-1, -kSixth}, {0, 0}},
        kBox{{.5, .5}, {-.5, .5}, {-.5, -.5}, {.5, -.5}, {.5, .5}}, kDatum{{0, .577}, {-1, 0}, {0, -.577}, {0, .577}};
    static const StandardShape kShapes[] = {
        {"CLOSEDFILLED", true, kArrow},
        {"CLOSEDBLANK", false, kArrow},
        {"CLOSED", false, kArrow, 0, 0},
        {"OPEN", false, {{-1, kSixth}, {0, 0}, {-1, -kSixth}}, 0, 0},
        {"OPEN30", false, {{-1, .268}, {0, 0}, {-1, -.268}}, 0, 0},
        {"OPEN90", false, {{-.5, .5}, {0, 0}, {-.5, -.5}}, 0, 0},
        {"DOT", true, {}, .5, -.5},
        {"DOTBLANK", false, {}, .5, -.5},
        {"ORIGIN", false, {}, .5, 0},
        {"ORIGIN2", false, {}, .5, -.5},
        {"BOXBLANK", false, kBox, 0, -.5},
        {"BOXFILLED", true, kBox, 0, -.5},
        {"DATUMBLANK", false, kDatum},
        {"DATUMFILLED", true, kDatum},
        {"DOTSMALL", true, {}, .125, -1, true},
        {"SMALL", false, {}, .25, -1, true},
        {"OBLIQUE", false, {{-.5, -.5}, {.5, .5}}, 0, -1, true},
        {"ARCHTICK", true, {{-.553, -.447}, {-.447, -.553}, {.553, .447}, {.447, .553}}, 0, -1, true},
        {"INTEGRAL", false, {{-.35, -.35}, {-.12, -.23}, {0, 0}, {.12, .23}, {.35, .35}}, 0, -1, true},
        {"NONE", false, {}, 0, -1, true},
    };
    const auto found = std::find_if(std::begin(kShapes), std::end(kShapes),
                                    [&](const StandardShape& shape) { return name == QLatin1String(shape.name); });
    // An unknown or empty name gives the first entry, so CLOSEDFILLED has to stay at the top.
    return found == std::end(kShapes) ? kShapes[0] : *found;
}

} // namespace

Arrowhead::Arrowhead(OdDbObjectId block, double size) : m_size(size) {
    if (const auto* record = block.data<BlockRecordData>()) {
        // The table is compared letter by letter, so "_Dot" has to become "DOT" here.
        m_name = record->name.toUpper().remove('_');
        if (!record->entities.empty())
            m_block = block;
    }
}

Arrowhead Arrowhead::tick(double size) {
    // OBLIQUE reaches only half a unit to each side, hence the doubling: size 3 gives a stroke
    // from (-3, -3) to (3, 3).
    Arrowhead tick({}, 2 * size);
    tick.m_name = "OBLIQUE";
    return tick;
}

double Arrowhead::length() const {
    return standardShape(m_name).sitsOnLine ? 0 : m_size;
}

void Arrowhead::draw(Painter& painter, const TextPlane& plane, const OdGiStyle& style) const {
    // Written as a negation so that NaN is turned away as well.
    if (!(m_size > 0))
        return;
    const OdGeMatrix3d placed = OdGeMatrix3d::coordSystem(plane.origin, plane.x * m_size, plane.y * m_size,
                                                          plane.x.crossProduct(plane.y) * m_size);
    const OdGiStyle look = undashed(style);
    if (!m_block.isNull())
        return painter.showBlock({m_block, placed}, look);

    const StandardShape& shape = standardShape(m_name);
    OdGiPath outline;
    for (const OdGePoint2d& point : shape.outline)
        outline.lineTo(OdGePoint3d(point));
    if (shape.radius > 0)
        outline = pathOf(OdGeCircArc3d({}, OdGeVector3d::kZAxis, shape.radius));
    outline.transformBy(placed);
    if (shape.filled)
        painter.solid(outline, look);
    else
        painter.path(outline, look);
    // Closes the gap between the shape and the end of the line. DOT at size 4 has radius 2 and a
    // tail from -2 to -4, which is where length() lets the line end.
    if (shape.tailFrom > -1)
        painter.line(plane.at(shape.tailFrom * m_size, 0), plane.at(-m_size, 0), look);
}

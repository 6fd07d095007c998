/*
 * Measures drawables by painting them into a sink that gathers extents instead of showing
 * anything. Each draw call makes a painter that starts from the target transform, and the painter
 * calls back the primitive methods below, which bring their geometry to world coordinates and add
 * its points or boxes. Clipped instances are measured apart in a second calculator, cut to their
 * clip and then added as one box.
 */
#include "kit/gi/fast_ext_calc.h"

#include "kit/gi/painter_p.h"

namespace {

constexpr OdGiVectorizerOptions kForExtents{kOdGiForExtents};

OdGeExtents3d extentsOfPath(const OdGiPath& path) {
    return odgiPathExtents(path.points(), path.bends());
}

class MeasuringPainter : public Painter {
public:
    MeasuringPainter(OdGiPrimitiveSink& sink, const OdGeMatrix3d& toTarget) : Painter(sink, kForExtents) {
        at.toWorld = toTarget;
        at.transformed = !toTarget.isIdentity();
    }
};

} // namespace

void OdGiFastExtCalc::draw(OdDbObjectId entity) {
    MeasuringPainter(*this, m_toTarget).drawEntity(entity);
}

void OdGiFastExtCalc::draw(const OdGiDrawable* drawable) {
    if (drawable)
        MeasuringPainter(*this, m_toTarget).drawDrawable(*drawable);
}

void OdGiFastExtCalc::draw(const EntityData& entity, const OdDbDatabase* database) {
    MeasuringPainter(*this, m_toTarget).drawRecord(entity, database);
}

void OdGiFastExtCalc::addBox(const OdGeExtents3d& inWorld) {
    if (!inWorld.isValidExtents())
        return;
    addPoint(inWorld.minPoint());
    addPoint(inWorld.maxPoint());
}

bool OdGiFastExtCalc::instance(const OdGiTraversal& at, const OdGiInstance& instance, const OdGiStyle&) {
    if (instance.clip.empty())
        return false;
    // A clipped block that contains itself would be measured without end. The list is handed down
    // to each nested calculator, so a block that is already under way adds nothing more.
    if (std::count(m_clippedBlocks.begin(), m_clippedBlocks.end(), instance.block))
        return true;
    OdGiFastExtCalc contents;
    contents.m_clippedBlocks = m_clippedBlocks;
    contents.m_clippedBlocks.push_back(instance.block);
    // A plain painter has no target transform, so the contents are measured in the block's own
    // coordinates, where the clip is applied.
    Painter(contents, kForExtents).drawBlock(instance.block);

    OdGeExtents3d clip;
    for (const OdGiPath& loop : instance.clip)
        clip.addExt(extentsOfPath(loop));
    OdGePoint3d low = contents.m_extents.minPoint(), high = contents.m_extents.maxPoint();
    // Cuts to the box of the clip, not to its outline, and leaves z alone. Contents from 0 to 100
    // with a clip from 20 to 150 give 20 to 100.
    for (const int axis : {0, 1}) {
        low[axis] = std::max(low[axis], clip.minPoint()[axis]);
        high[axis] = std::min(high[axis], clip.maxPoint()[axis]);
    }
    // Contents wholly outside the clip leave low above high, and nothing is added.
    if (OdGeExtents3d shown(low, high); shown.isValidExtents()) {
        shown.transformBy(at.toWorld * instance.transform);
        addBox(shown);
    }
    return true;
}

void OdGiFastExtCalc::polyline(const OdGiTraversal& at, OdSpan<const OdGePoint3d> points, const OdGiStyle&) {
    for (const OdGePoint3d& point : points)
        addPoint(at.transformed ? at.toWorld * point : point);
}

void OdGiFastExtCalc::path(const OdGiTraversal& at, const OdGiPath& path, bool, const OdGiStyle&) {
    if (!at.transformed)
        return addBox(extentsOfPath(path));
    // The path is transformed before it is measured, since turning a finished box enlarges it: for
    // a circle of radius 1 turned by 45 degrees it would reach 1.41 instead of 1.
    OdGiPath inWorld = path;
    inWorld.transformBy(at.toWorld);
    addBox(extentsOfPath(inWorld));
}

void OdGiFastExtCalc::text(const OdGiTraversal& at, const OdGiTextRun& run, const OdGiStyle& style) {
    const auto corner = [&](double x, double y) { return run.origin + run.xAxis * x + run.yAxis * y; };
    const OdGePoint3d corners[] = {corner(run.low.x, run.low.y), corner(run.high.x, run.low.y),
                                   corner(run.high.x, run.high.y), corner(run.low.x, run.high.y)};
    polyline(at, corners, style);
}

void OdGiFastExtCalc::hatch(const OdGiTraversal& at, const OdGiHatch& hatch, const OdGiStyle& style) {
    // Taken by value, because the loop is moved from the hatch plane in place.
    for (OdGiPath loop : hatch.loops) {
        loop.transformBy(hatch.plane);
        path(at, loop, false, style);
    }
}

void OdGiFastExtCalc::point(const OdGiTraversal& at, const OdGePoint3d& position, OdSpan<const OdGiPath>, double,
                            const OdGiStyle& style) {
    polyline(at, {&position, 1}, style);
}

void OdGiFastExtCalc::infiniteLine(const OdGiTraversal& at, const OdGePoint3d& base, const OdGeVector3d& direction,
                                   bool bothWays, const OdGiStyle&) {
    // Both are points, so the transform's shift applies to each and their difference keeps the
    // direction.
    const OdGePoint3d first = at.toWorld * base, second = at.toWorld * (base + direction);
    bothWays ? xline(first, second) : ray(first, second);
}

#pragma once

#include "kit/ge/extents.h"
#include "kit/gi/primitive_sink.h"

struct EntityData;

/// Measures what entities and drawables draw, without a device and whatever the state of their layers: curves exactly,
/// texts by their strokes. A derived class may leave things out through enter(), or give infinite lines a length.
class OdGiFastExtCalc : public OdGiPrimitiveSink {
public:
    OdGiFastExtCalc() = default;
    /// Measures in another coordinate system. Mapping the finished box instead would make it larger wherever something
    /// is turned.
    explicit OdGiFastExtCalc(const OdGeMatrix3d& toTarget) : m_toTarget(toTarget) {}

    // Each of these adds to the extents.
    void draw(OdDbObjectId entity);
    void draw(const OdGiDrawable* drawable);
    /// A record that need not be in `database`, which may be null.
    void draw(const EntityData& entity, const OdDbDatabase* database);

    /// Not valid while nothing was measured.
    const OdGeExtents3d& extents() const { return m_extents; }

protected:
    /// These get two points in the world, one unit of the line's own direction apart, and add nothing.
    virtual void xline(const OdGePoint3d& /*first*/, const OdGePoint3d& /*second*/) {}
    virtual void ray(const OdGePoint3d& /*base*/, const OdGePoint3d& /*through*/) {}
    void addPoint(const OdGePoint3d& inWorld) { m_extents.addPoint({inWorld.x, inWorld.y, odgiUsableZ(inWorld.z)}); }
    void text(const OdGiTraversal& at, const OdGiTextRun& run, const OdGiStyle& style) override;

private:
    void addBox(const OdGeExtents3d& inWorld);
    bool instance(const OdGiTraversal& at, const OdGiInstance& instance, const OdGiStyle&) override;
    void polyline(const OdGiTraversal& at, OdSpan<const OdGePoint3d> points, const OdGiStyle&) override;
    void path(const OdGiTraversal& at, const OdGiPath& path, bool, const OdGiStyle&) override;
    void hatch(const OdGiTraversal& at, const OdGiHatch& hatch, const OdGiStyle& style) override;
    void point(const OdGiTraversal& at, const OdGePoint3d& position, OdSpan<const OdGiPath>, double,
               const OdGiStyle& style) override;
    void infiniteLine(const OdGiTraversal& at, const OdGePoint3d& base, const OdGeVector3d& direction, bool bothWays,
                      const OdGiStyle&) override;

    OdGeExtents3d m_extents;
    OdGeMatrix3d m_toTarget;
    OdDbObjectIdArray m_clippedBlocks; ///< Those that are being measured, outermost first.
};

#pragma once

#include "kit/gs/paint/looks.h"

namespace gs {

/// A block on the way down from the top of a view.
struct Place {
    Projection projection;
    const Place* outer = nullptr; ///< Null at the top, and the members below with it.
    const Instance* instance = nullptr;
    const Look* look = nullptr;
    const OdGiEntityPath* path = nullptr;
    double size = 1e9;            ///< Of the instance, in pixels.
    mutable uint32_t tag = kNone; ///< For a walker's own use.
};

/// A primitive that is shown, as it is met.
struct Sighting {
    const Place& place;
    const Batch& batch;
    const Primitive& primitive;
    const Look& look;
    const OdGiEntityPath& path;
    ScreenBox box;
};

/// Goes through what a shot shows near a window, in drawing order and down into instances. Painting, picking and
/// measuring derive from it, and so agree on what is there. One per thread.
class Walker {
public:
    virtual ~Walker() = default;

protected:
    explicit Walker(const Shot& shot) : m_shot(shot), m_looks(shot) {}

    /// `reach` says how many pixels outside of the window a primitive's box may lie.
    void setWindow(const OdGeExtents2d& window, double reach);
    void walk(const Item& item);
    void walkEntity(const Item& item, uint32_t entity);

    /// Never called for an instance.
    virtual void visit(const Sighting& sighting) = 0;
    /// With m_prunes: true passes over all that lies in the box.
    virtual bool skips(const ScreenBox&) const { return false; }

    bool isInWindow(const ScreenBox& box) const { return box.extents().intersects(m_window); }
    /// The view's boundary and those of the clipped references around the primitive that is visited.
    Clips clips() const { return m_clips; }
    /// Other clips have another number, never 0.
    uint32_t clipsNumber() const { return m_clipsNumber; }
    /// The entity of the item that holds the primitive that is visited.
    uint32_t topEntity() const { return m_topEntity; }

    const Shot& m_shot;
    Looks m_looks;
    bool m_prunes = false;
    /// Of an instance that covers few pixels, no more primitives are visited than it takes to cover them.
    bool m_thinsOut = false;
    /// Faces are only visited when nothing else is, but for those who want bodies besides.
    bool m_facesOnly = false, m_withShapes = false;

private:
    /// What stays the same for all primitives of a batch.
    struct Stage {
        const Place& place;
        const Batch& batch;
        Projection boxProjection;
        ScreenBox window;
    };

    Stage stageFor(const Place& place, const Batch& batch) const;
    Overlap overlap(const Stage& stage, const Box& box) const;
    void walkBatch(const Place& place, const Batch& batch);
    void walkRange(const Stage& stage, Range range);
    void consider(const Stage& stage, uint32_t index);
    void enter(const Sighting& sighting);

    OdGeExtents2d m_window;
    std::vector<Clip> m_clips;
    uint32_t m_clipsNumber = 0;
    std::vector<uint64_t> m_found;
    std::vector<uint32_t> m_candidates; ///< A stack: the primitives of each batch that is being walked.
    uint32_t m_topEntity = 0;
    bool m_merging = false, m_merged = false;
};

} // namespace gs

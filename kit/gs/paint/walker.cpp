#include "kit/gs/paint/walker.h"

#include "kit/gs/paint/flatten.h"
#include "kit/gs/scene/scene.h"

namespace gs {

void Walker::setWindow(const OdGeExtents2d& window, double reach) {
    m_window = window;
    m_window.inflate(reach);
    m_clips.clear();
    if (!m_shot.boundary.ends.empty())
        m_clips.emplace_back(m_shot.boundary, m_window);
}

void Walker::walk(const Item& item) {
    if (item.entities.empty())
        return walkBatch(Place{m_shot.projection}, *item.batch);
    const Place top{m_shot.projection};
    const Stage stage = stageFor(top, *item.batch);
    if (overlap(stage, item.batch->tree.bounds()) == Overlap::None)
        return;
    for (const uint32_t entity : item.entities)
        walkRange(stage, item.batch->primitivesOf(entity));
}

void Walker::walkEntity(const Item& item, uint32_t entity) {
    const Place top{m_shot.projection};
    walkRange(stageFor(top, *item.batch), item.batch->primitivesOf(entity));
}

Walker::Stage Walker::stageFor(const Place& place, const Batch& batch) const {
    const double figure = batch.pointSize * m_shot.viewHeight;
    return {place,
            batch,
            place.projection.from(batch.origin),
            {m_window.center(), m_window.diagonal() / 2 + OdGeVector2d(figure, figure)}};
}

Overlap Walker::overlap(const Stage& stage, const Box& box) const {
    const ScreenBox projected = stage.boxProjection(box);
    const Overlap result = projected.overlap(stage.window);
    if (!m_prunes || result == Overlap::None)
        return result;
    return skips(projected) ? Overlap::None : Overlap::Partly;
}

void Walker::walkBatch(const Place& place, const Batch& batch) {
    constexpr uint32_t kFewPrimitives = 16;
    const Stage stage = stageFor(place, batch);
    const uint32_t count = uint32_t(batch.primitives.size());
    const Overlap whole = overlap(stage, batch.tree.bounds());
    if (whole == Overlap::None)
        return;
    if (whole == Overlap::Wholly || count <= kFewPrimitives || m_merging)
        return walkRange(stage, {0, count});

    // The index finds them in its own order; a bit for each brings them back into that of drawing.
    const size_t base = m_candidates.size(), words = (count + 63) / 64;
    m_candidates.resize(base + words);
    batch.tree.query([&](const Box& box) { return overlap(stage, box); },
                     [&](uint32_t index) { m_candidates[base + index / 64] |= uint64_t(1) << index % 64; });
    for (size_t word = 0; word < words; ++word) {
        for (uint64_t bits = m_candidates[base + word]; bits != 0; bits &= bits - 1)
            consider(stage, uint32_t(word * 64 + qCountTrailingZeroBits(quint64(bits))));
    }
    m_candidates.resize(base);
}

void Walker::walkRange(const Stage& stage, Range range) {
    for (uint32_t i = range.first; i < range.first + range.count && !m_merged; ++i)
        consider(stage, i);
}

void Walker::consider(const Stage& stage, uint32_t index) {
    const Batch& batch = stage.batch;
    const ScreenBox box = stage.boxProjection(batch.boxes[index]);
    if (box.overlap(stage.window) == Overlap::None || batch.boxes[index].empty() || (m_prunes && skips(box)))
        return;
    const Primitive& primitive = batch.primitives[index];
    const Look& look = m_looks.of(batch, primitive.style, stage.place.look);
    const bool isInstance = primitive.kind == Primitive::Kind::Instance;
    if (isInstance ? look.hidesContents : look.hidden)
        return;

    const OdGiEntityPath whole{batch.entities[primitive.entity], stage.place.path};
    const OdGiEntityPath part{primitive.part == kNone ? OdDbObjectId() : batch.parts[primitive.part].entity, &whole};
    if (m_shot.filter && !(m_shot.filter(whole) && (part.entity.isNull() || m_shot.filter(part))))
        return;
    if (!stage.place.outer)
        m_topEntity = primitive.entity;

    const Sighting sighting{stage.place, batch, primitive, look, part.entity.isNull() ? whole : part, box};
    if (isInstance)
        return enter(sighting);
    visit(sighting);
    m_merged = m_merging;
}

void Walker::enter(const Sighting& sighting) {
    const Instance& instance = sighting.batch.instances[sighting.primitive.detail];
    const Place place{sighting.place.projection * instance.transform, &sighting.place, &instance, &sighting.look,
                      &sighting.path};
    const bool clipped = sighting.primitive.range.count > 0;
    if (clipped) {
        OdGiRings rings;
        Flattener(place.projection, m_window).addRings(sighting.batch, sighting.primitive.range, rings);
        if (!rings.extents().intersects(m_window))
            return;
        m_clips.emplace_back(rings, m_window);
    }

    const bool merges = !m_merging && sighting.box.size() < m_mergeBelow && instance.block->pointSize == 0;
    m_merging |= merges;
    for (const Batch& batch : instance.block->batches)
        walkBatch(place, batch);
    if (merges)
        m_merging = m_merged = false;
    if (clipped)
        m_clips.pop_back();
}

} // namespace gs

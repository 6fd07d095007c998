#include "kit/gs/paint/walker.h"

#include "kit/gs/paint/flatten.h"
#include "kit/gs/scene/scene.h"

namespace gs {
namespace {

// In pixels. An instance below the first is the first thing in it that shows; below the second, a sample of its parts.
constexpr double kDotSize = 1.5;
constexpr double kSpeckSize = 10;

// The compiler drops calls of a function that does no more than this.
[[gnu::always_inline]] inline void prefetch(const Batch& batch, const Primitive& primitive) {
    __builtin_prefetch(&batch.entities[primitive.entity]);
    __builtin_prefetch(&batch.styles[primitive.style]);
    if (primitive.kind == Primitive::Kind::Path) {
        __builtin_prefetch(&batch.points[primitive.range.first]);
        __builtin_prefetch(&batch.points[primitive.range.first + primitive.range.count - 1].z);
    }
}

} // namespace

void Walker::setWindow(const OdGeExtents2d& window, double reach) {
    m_window = window;
    m_window.inflate(reach);
    m_clips.clear();
    ++m_clipsNumber;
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
    double beyond = batch.pointSize * m_shot.viewHeight;
    if (m_shot.ornamentReach > 0)
        beyond += m_shot.ornamentReach * batch.linetypeScale * place.projection.scaleAt(batch.origin);
    return {place,
            batch,
            place.projection.from(batch.origin),
            {m_window.center(), m_window.diagonal() / 2 + OdGeVector2d(beyond, beyond)}};
}

Overlap Walker::overlap(const Stage& stage, const Box& box) const {
    const ScreenBox projected = stage.boxProjection(box);
    const Overlap result = projected.overlap(stage.window);
    if (!m_prunes || result == Overlap::None)
        return result;
    return skips(projected) ? Overlap::None : Overlap::Partly;
}

void Walker::walkBatch(const Place& place, const Batch& batch) {
    constexpr uint32_t kFewPrimitives = 16, kLeastSample = 4;
    const Stage stage = stageFor(place, batch);
    const uint32_t count = uint32_t(batch.primitives.size());
    const Overlap whole = overlap(stage, batch.tree.bounds());
    if (whole == Overlap::None)
        return;
    if (m_thinsOut && !m_merging && place.size < kSpeckSize && count > kLeastSample && batch.pointSize == 0) {
        // Counted from the last, which lies on top.
        const uint32_t step = 1 + uint32_t(count / std::max<double>(kLeastSample, place.size * place.size / 2));
        for (uint32_t i = (count - 1) % step; i < count; i += step)
            consider(stage, i);
        return;
    }
    if (whole == Overlap::Wholly || count <= kFewPrimitives || m_merging)
        return walkRange(stage, {0, count});

    // The index finds them in its own order; a bit for each brings them back into that of drawing.
    // They lie scattered, and waiting for memory would take longer than painting: it is asked for well ahead.
    m_found.assign((count + 63) / 64, 0);
    batch.tree.query([&](const Box& box) { return overlap(stage, box); },
                     [&](uint32_t index) {
                         m_found[index / 64] |= uint64_t(1) << index % 64;
                         __builtin_prefetch(&batch.boxes[index]);
                         __builtin_prefetch(&batch.primitives[index]);
                         __builtin_prefetch(&batch.primitives[index].detail);
                     });
    const size_t first = m_candidates.size();
    for (size_t word = 0; word < m_found.size(); ++word) {
        for (uint64_t bits = m_found[word]; bits != 0; bits &= bits - 1)
            m_candidates.push_back(uint32_t(word * 64 + qCountTrailingZeroBits(quint64(bits))));
    }

    constexpr size_t kAhead = 8;
    const size_t end = m_candidates.size();
    for (size_t i = first; i < end + kAhead; ++i) {
        if (i < end)
            prefetch(batch, batch.primitives[m_candidates[i]]);
        if (i >= first + kAhead)
            consider(stage, m_candidates[i - kAhead]);
    }
    m_candidates.resize(first);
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
    const bool isInstance = primitive.kind == Primitive::Kind::Instance;
    if (!isInstance && Primitive::isFace(primitive.kind) != m_facesOnly &&
        !(m_withShapes && !m_merging && primitive.kind == Primitive::Kind::Shape))
        return;
    const Look& look = m_looks.of(batch, primitive.style, stage.place.look);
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
    const Place place{sighting.place.projection * instance.transform,
                      &sighting.place,
                      &instance,
                      &sighting.look,
                      &sighting.path,
                      sighting.box.size()};
    const bool clipped = sighting.primitive.range.count > 0;
    if (clipped) {
        OdGiRings rings;
        Flattener(place.projection, m_window).addRings(sighting.batch, sighting.primitive.range, rings);
        if (!rings.extents().intersects(m_window))
            return;
        m_clips.emplace_back(std::move(rings), m_window);
        ++m_clipsNumber;
    }

    const bool merges = m_thinsOut && !m_merging && place.size < kDotSize && instance.block->pointSize == 0;
    m_merging |= merges;
    for (const Batch& batch : instance.block->batches)
        walkBatch(place, batch);
    if (merges)
        m_merging = m_merged = false;
    if (clipped) {
        m_clips.pop_back();
        ++m_clipsNumber;
    }
}

} // namespace gs

#include "kit/gs/scene/batch_builder.h"

#include "kit/db/extra_values.h"
#include "kit/gs/scene/smoothing.h"

namespace gs {
namespace {

template <class T> uint32_t append(std::vector<T>& all, T element) {
    all.push_back(std::move(element));
    return uint32_t(all.size() - 1);
}

template <class T> Range appendAll(std::vector<T>& all, OdSpan<const T> elements) {
    const Range range{uint32_t(all.size()), uint32_t(elements.size())};
    all.insert(all.end(), elements.begin(), elements.end());
    return range;
}

const OdGeMatrix3d* transformOf(const OdGiTraversal& at) {
    return at.transformed ? &at.toWorld : nullptr;
}

Plane transformed(const Plane& plane, const OdGeMatrix3d& matrix) {
    return {matrix * plane.origin, matrix * plane.u, matrix * plane.v};
}

/// The rectangle around the loops, turned by the gradient's angle.
Plane gradientPlane(const OdGiHatch& hatch) {
    const OdGeMatrix3d turn = OdGeMatrix3d::rotation(hatch.gradient->angle, OdGeVector3d::kZAxis);
    OdGeExtents3d box;
    for (OdGiPath loop : hatch.loops) {
        loop.transformBy(turn.transpose());
        box.addExt(loop.extents());
    }
    return transformed({box.minPoint(), {box.diagonal().x, 0, 0}, {0, box.diagonal().y, 0}}, turn);
}

} // namespace

void BatchBuilder::endEntity(OdDbObjectId entity) {
    m_batch.entities.push_back(entity);
    m_batch.entityEnds.push_back(uint32_t(m_batch.primitives.size()));
    m_entered.clear();
}

Batch BatchBuilder::take() {
    std::vector<OdDbObjectId>& blocks = m_batch.blocks;
    std::sort(blocks.begin(), blocks.end());
    blocks.erase(std::unique(blocks.begin(), blocks.end()), blocks.end());
    smoothFaces(m_batch);

    // A copy has no spare capacity; assigning an empty batch keeps ours.
    static const Batch empty;
    Batch result = m_batch;
    m_batch = empty;
    m_styles.clear();
    m_scales.clear();
    m_lastStyle = kNone;
    return result;
}

bool BatchBuilder::enter(const OdGiTraversal& at) {
    if (m_entered.empty())
        m_outermost = at.entity;
    m_entered.push_back(scalesOf(at.entity));
    return true;
}

void BatchBuilder::leave(const OdGiTraversal&) {
    m_entered.pop_back();
}

Range BatchBuilder::scalesOf(OdDbObjectId entity) {
    const auto* data = entity.data<EntityData>();
    const OdDbObjectIdArray scales = data ? annotationScalesOf(*data) : OdDbObjectIdArray();
    if (scales.empty())
        return {};
    const auto [known, isNew] = m_scales.try_emplace(scales);
    if (isNew)
        known->second = appendAll(m_batch.scales, OdSpan<const OdDbObjectId>(scales));
    return known->second;
}

uint32_t BatchBuilder::styleIndex(const Style& style) {
    const std::vector<Style>& styles = m_batch.styles;
    const auto isLikeIt = [&](const Style& other) {
        return other.container == style.container && other.scales == style.scales;
    };
    if (m_lastStyle != kNone && isLikeIt(styles[m_lastStyle]) && styles[m_lastStyle].style == style.style)
        return m_lastStyle;
    const auto [first, last] = m_styles.equal_range(style.style);
    for (auto known = first; known != last; ++known) {
        if (isLikeIt(styles[known->second]))
            return m_lastStyle = known->second;
    }
    m_lastStyle = append(m_batch.styles, style);
    m_styles.emplace(style.style, m_lastStyle);
    return m_lastStyle;
}

uint32_t BatchBuilder::partIndex(const OdGiTraversal& at) {
    // What a transient drawable draws inside itself may be gone when it is picked, so it counts as the drawable.
    const bool nested = !m_outermost.isNull() && at.entity != m_outermost;
    const Part part{nested ? at.entity : OdDbObjectId(), at.marker};
    if (part.entity.isNull() && part.marker == -1)
        return kNone;
    std::vector<Part>& parts = m_batch.parts;
    if (parts.empty() || parts.back().entity != part.entity || parts.back().marker != part.marker)
        parts.push_back(part);
    return uint32_t(parts.size() - 1);
}

Primitive& BatchBuilder::add(Primitive::Kind kind, const OdGiTraversal& at, const OdGiStyle& style, Range range,
                             uint32_t detail) {
    const auto scalesAt = [&](size_t depth) { return depth < m_entered.size() ? m_entered[depth] : Range(); };
    uint32_t container = kNone;
    for (size_t depth = 0; depth < at.stack.size(); ++depth)
        container = styleIndex({at.stack[depth].style, container, scalesAt(depth)});
    const uint32_t index = styleIndex({style, container, scalesAt(at.stack.size())});
    const uint32_t entity = uint32_t(m_batch.entities.size());
    m_batch.primitives.push_back(
        {kind, false, at.alongFaces, at.acrossFaces, index, entity, partIndex(at), range, detail});
    return m_batch.primitives.back();
}

StoredPath BatchBuilder::store(const PathView& path, const OdGeMatrix3d* transform) {
    StoredPath stored{appendAll(m_batch.points, path.points)};
    if (!path.bends.empty())
        stored.firstBend = appendAll(m_batch.bends, path.bends).first;
    if (!transform)
        return stored;
    for (size_t i = 0; i < path.points.size(); ++i)
        m_batch.points[stored.points.first + i] = *transform * path.points[i];
    for (size_t i = 0; i < path.bends.size(); ++i)
        m_batch.bends[stored.firstBend + i].side = *transform * path.bends[i].side;
    return stored;
}

Range BatchBuilder::store(OdSpan<const OdGiPath> loops, const OdGeMatrix3d* transform) {
    const uint32_t first = uint32_t(m_batch.loops.size());
    for (const OdGiPath& loop : loops) {
        if (!loop.empty())
            m_batch.loops.push_back(store(PathView{loop.points(), loop.bends()}, transform));
    }
    return {first, uint32_t(m_batch.loops.size()) - first};
}

bool BatchBuilder::instance(const OdGiTraversal& at, const OdGiInstance& instance, const OdGiStyle& style) {
    const OdGeMatrix3d transform = at.transformed ? at.toWorld * instance.transform : instance.transform;
    add(Primitive::Kind::Instance, at, style, store(instance.clip, nullptr),
        append(m_batch.instances, {transform, instance.block}));
    if (m_batch.blocks.empty() || m_batch.blocks.back() != instance.block)
        m_batch.blocks.push_back(instance.block);
    return true;
}

void BatchBuilder::polyline(const OdGiTraversal& at, OdSpan<const OdGePoint3d> points, const OdGiStyle& style) {
    if (!points.empty())
        add(Primitive::Kind::Path, at, style, store(PathView{points, {}}, transformOf(at)).points, kNone);
}

void BatchBuilder::path(const OdGiTraversal& at, const OdGiPath& path, bool dashEachSegment, const OdGiStyle& style) {
    if (path.empty())
        return;
    const StoredPath stored = store(PathView{path.points(), path.bends()}, transformOf(at));
    add(Primitive::Kind::Path, at, style, stored.points, stored.firstBend).dashEachSegment = dashEachSegment;
}

void BatchBuilder::text(const OdGiTraversal& at, const OdGiTextRun& run, const OdGiStyle& style) {
    if (run.glyphs.empty())
        return;
    Text text{transformed({run.origin, run.xAxis, run.yAxis}, at.toWorld), run.low, run.high, run.height};
    for (const OdPlacedGlyph& glyph : run.glyphs)
        text.strokeWidth = std::max<double>(text.strokeWidth, glyph.strokeWidth);
    add(Primitive::Kind::Text, at, style, appendAll(m_batch.glyphs, run.glyphs), append(m_batch.texts, text));
}

void BatchBuilder::fill(const OdGiTraversal& at, OdSpan<const OdGiPath> loops, const OdGiStyle& style) {
    add(Primitive::Kind::Area, at, style, store(loops, transformOf(at)), kNone);
}

void BatchBuilder::face(const OdGiTraversal& at, OdSpan<const OdGiPath> loops, const OdGiStyle& style) {
    add(Primitive::Kind::Face, at, style, store(loops, transformOf(at)), kNone);
}

void BatchBuilder::shape(const OdGiTraversal& at, const std::shared_ptr<const OdGiShape>& shape,
                         OdSpan<const uint32_t> faces, const OdGiStyle& style) {
    add(Primitive::Kind::Shape, at, style, appendAll(m_batch.shapeFaces, faces),
        append(m_batch.shapes, {at.toWorld, shape}));
}

void BatchBuilder::hatch(const OdGiTraversal& at, const OdGiHatch& hatch, const OdGiStyle& style) {
    const OdGeMatrix3d toBlock = at.toWorld * hatch.plane;
    uint32_t detail = kNone;
    if (hatch.gradient) {
        detail = append(m_batch.fillings, {transformed(gradientPlane(hatch), toBlock), {}, *hatch.gradient, {}});
    } else if (!hatch.pattern.empty()) {
        const Plane plane{toBlock.getCsOrigin(), toBlock.getCsXAxis(), toBlock.getCsYAxis()};
        detail = append(m_batch.fillings, {plane, {hatch.pattern.begin(), hatch.pattern.end()}, {}, {}});
    }
    add(Primitive::Kind::Area, at, style, store(hatch.loops, &toBlock), detail);
}

void BatchBuilder::picture(const OdGiTraversal& at, const OdGiPicture& picture, const OdGiStyle& style) {
    if (picture.image.isNull())
        return;
    const Plane plane{picture.origin, picture.u, picture.v};
    const OdGePoint3d corners[] = {plane.at(0, 0), plane.at(1, 0), plane.at(1, 1), plane.at(0, 1)};
    const OdGiPath whole(corners);
    add(Primitive::Kind::Area, at, style,
        store(picture.clip.empty() ? OdSpan<const OdGiPath>(&whole, 1) : picture.clip, transformOf(at)),
        append(m_batch.fillings, {transformed(plane, at.toWorld), {}, {}, picture.image}));
}

void BatchBuilder::point(const OdGiTraversal& at, const OdGePoint3d& position, OdSpan<const OdGiPath> figure,
                         double size, const OdGiStyle& style) {
    if (size > 0 || figure.empty())
        return OdGiPrimitiveSink::point(at, position, figure, size, style);
    const Anchor anchor{at.toWorld * position, {}, size < 0 ? std::min(1.0, -size / 100) : 0.05};
    add(Primitive::Kind::Point, at, style, store(figure, nullptr), append(m_batch.anchors, anchor));
}

void BatchBuilder::infiniteLine(const OdGiTraversal& at, const OdGePoint3d& base, const OdGeVector3d& direction,
                                bool bothWays, const OdGiStyle& style) {
    add(bothWays ? Primitive::Kind::InfiniteLine : Primitive::Kind::Ray, at, style, {},
        append(m_batch.anchors, {at.toWorld * base, at.toWorld * direction}));
}

} // namespace gs

/*
 * Walks through entities, blocks and drawables and hands what they draw to a sink as primitives.
 * An entity is first offered to the sink, then drawn under its own database by the draw function
 * for its record type, which calls back into the painter for lines, faces or nested blocks. All of
 * them share the traversal `at`, whose stack, transform and current entity are changed by scope
 * objects and so restored on the way out, even after an exception. The functions at the end derive
 * styles and find fonts.
 */
#include "kit/gi/painter_p.h"

#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/database.h"
#include "kit/db/font_files.h"
#include "kit/db/host_services.h"
#include "kit/db/xdata.h"
#include "kit/gi/entities/entities_p.h"
#include "kit/gi/external_references.h"
#include "kit/gi/transient_context_p.h"

namespace {

// Bounds the container stack and, separately, the nesting of drawables that have no id.
constexpr size_t kMaxDepth = 64;
/// Ten references in each of ten nested blocks are a small file that would be drawn for hours.
constexpr size_t kMaxNestedEntities = 20'000'000;

} // namespace

/// Keeps a container on the traversal's stack.
class Painter::Inside {
public:
    // Records at.entity as the container, so it must be made before a nested entity takes that
    // place.
    Inside(OdGiTraversal& at, OdDbObjectId block, const OdGiStyle& style) : m_at(at) {
        at.stack.push_back({at.entity, block, style});
    }
    ~Inside() { m_at.stack.pop_back(); }

private:
    OdGiTraversal& m_at;
};

Painter::Painter(OdGiPrimitiveSink& sink, const OdGiVectorizerOptions& options) : sink(sink), options(options) {
    useDatabase(options.database);
}

void Painter::drawEntity(OdDbObjectId id) {
    const auto* entity = id.data<EntityData>();
    // An empty stack means a top-level entity, so each of those starts with a fresh allowance.
    // Invisible entities count too, as walking over them also takes time.
    m_nestedEntities = at.stack.empty() ? 0 : m_nestedEntities + 1;
    if (!entity || entity->invisible)
        return;
    const ValueScope<OdDbObjectId> current(at.entity, id);
    const ValueScope<const OdGiDrawable*> noDrawable(at.drawable, nullptr);
    if (!sink.enter(at))
        return;
    // An id without a database leaves the current one in use.
    drawRecord(*entity, id.database() ? id.database() : m_database);
    sink.leave(at);
}

// The switch of database must come before styleOf(), which maps layers through the external
// drawing found for it. An OdError costs only the rest of this entity: what the sink already got
// stays, and the caller goes on with the next one. If there was no database before, the new one
// stays.
void Painter::drawRecord(const EntityData& entity, const OdDbDatabase* database) {
    const OdDbDatabase* outer = m_database;
    useDatabase(database);
    const OdGiStyle style = styleOf(entity);
    try {
        visitRecord(entity, [&](const auto& record) { draw(*this, record, style); });
    } catch (const OdError& error) {
        odTrace("An entity could not be drawn: " + error.description());
    }
    if (outer)
        useDatabase(outer);
}

void Painter::drawBlock(OdDbObjectId block) {
    m_openBlocks.push_back(block);
    for (const OdDbObjectId entity : odgiDrawOrder(block))
        drawEntity(entity);
    m_openBlocks.pop_back();
}

bool Painter::mayEnter(OdDbObjectId block) const {
    // The list of open blocks stops cycles: if A holds B and B refers to A, A is still open and is
    // refused. The same block may still appear many times side by side, which only the count of
    // entities limits.
    return at.stack.size() < kMaxDepth && m_nestedEntities < kMaxNestedEntities &&
           std::find(m_openBlocks.begin(), m_openBlocks.end(), block) == m_openBlocks.end();
}

void Painter::showBlock(const OdGiInstance& instance, const OdGiStyle& style) {
    // The sink is asked last, so it hears only of blocks that could be entered. If it answers
    // true, it has dealt with the instance itself and the contents are not walked.
    if (!instance.block.data<BlockRecordData>() || !mayEnter(instance.block) || sink.instance(at, instance, style))
        return;
    ++m_nestedEntities;
    const Inside inside(at, instance.block, style);
    const TransformScope placed(at, instance.transform);
    drawBlock(instance.block);
}

// Draws attributes as nested in the current entity, but without a transform of their own, unlike
// the contents of a block. Ids of anything else are passed over.
void Painter::drawParts(const OdDbObjectIdArray& parts, const OdGiStyle& style) {
    const Inside inside(at, {}, style);
    for (const OdDbObjectId part : parts)
        if (part.data<AttributeData>())
            drawEntity(part);
}

bool Painter::drawDrawable(const OdGiDrawable& drawable) {
    const OdDbObjectId id = drawable.id();
    if (id.data<BlockRecordData>())
        drawBlock(id);
    else
        drawEntity(id);
    // Whatever has an id was drawn above from the database. Only a drawable without one goes on to
    // be drawn as a transient, and as no open block guards it against containing itself, the depth
    // does.
    if (!id.isNull() || size_t(m_drawableDepth) >= kMaxDepth)
        return false;

    const ValueScope<int> depth(m_drawableDepth, m_drawableDepth + 1);
    const ValueScope<OdDbObjectId> noEntity(at.entity, {});
    const ValueScope<const OdGiDrawable*> current(at.drawable, &drawable);
    return drawTransient(*this, drawable);
}

// The finder and the cached fonts belong to one database and are dropped together. Staying in the
// same database keeps them, which spares a new search for every entity.
void Painter::useDatabase(const OdDbDatabase* database) {
    if (database == m_database)
        return;
    m_database = database;
    m_external = findExternalDrawing(database);
    m_fontFinder.reset();
    m_fonts.clear();
}

const HeaderVars& Painter::vars() const {
    static const HeaderVars defaults;
    return m_database ? m_database->header().vars : defaults;
}

OdGiStyle Painter::styleOf(const EntityData& entity) const {
    OdGiStyle style;
    style.layer = m_external ? m_external->layerInHost(entity.layer) : entity.layer;
    style.linetype = entity.linetype;
    style.color = entity.color;
    style.transparency = entity.transparency;
    // 0 is reserved for undashed(), so a scale that is not positive must not get through from a
    // record.
    style.linetypeScale = entity.linetypeScale > 0 ? float(entity.linetypeScale) : 1;
    style.lineWeight = entity.lineWeight;
    style.plotStyleType = entity.extra->plotStyleType;
    style.plotStyle = entity.extra->plotStyle;
    style.material = entity.extra->material;
    return style;
}

const OdFontFinder& Painter::fontFinder() {
    if (!m_fontFinder)
        m_fontFinder = fontFinderOf(m_database);
    return *m_fontFinder;
}

const OdTextFont& Painter::font(OdDbObjectId textStyle) {
    // A style not seen before gets a null entry here, which is filled through the reference.
    // Nothing may therefore clear m_fonts between these lines.
    const OdTextFont*& font = m_fonts[textStyle];
    if (!font)
        font = &fontOf(textStyle, fontFinder());
    return *font;
}

void Painter::line(const OdGePoint3d& from, const OdGePoint3d& to, const OdGiStyle& style) {
    const OdGePoint3d points[] = {from, to};
    sink.polyline(at, points, style);
}

void Painter::polyline(OdSpan<const OdGePoint3d> points, const OdGiStyle& style) {
    if (!points.empty())
        sink.polyline(at, points, style);
}

void Painter::path(const OdGiPath& path, const OdGiStyle& style, bool dashEachSegment) {
    if (!path.empty())
        sink.path(at, path, dashEachSegment, style);
}

// Where fills are not shown, the closed outline stands in for the area.
void Painter::solid(OdGiPath loop, const OdGiStyle& style) {
    loop.close();
    if (showsFills())
        fill(loop, undashed(style));
    else
        path(loop, undashed(style));
}

void Painter::face(OdSpan<const OdGiPath> loops, const OdGiStyle& style) {
    if (options.withFaces && !loops.empty())
        sink.face(at, loops, undashed(style));
}

void Painter::face(OdSpan<const OdGePoint3d> corners, const OdGiStyle& style) {
    if (!options.withFaces || corners.size() < 3)
        return;
    const OdGiPath outline(corners);
    face({&outline, 1}, style);
}

void Painter::extrudeSolid(const OdGiPath& outline, const OdGeVector3d& offset, const OdGiStyle& style) {
    OdGiPath farEnd = outline;
    farEnd.transformBy(OdGeMatrix3d::translation(offset));
    face({&outline, 1}, style);
    face({&farEnd, 1}, style);
    extrude(outline, offset, style);
}

// Makes the sides, the lines joining both ends and the far outline; the near outline is not drawn
// here. Faces follow the flattened curve, but joining lines start only at the outline's own
// points, so an arc shows none along its facets. The outline is moved last because the lines need
// it in its first place.
void Painter::extrude(OdGiPath outline, const OdGeVector3d& offset, const OdGiStyle& style) {
    const ValueScope<bool> edges(at.alongFaces, true);
    const std::vector<OdGePoint3d> base = options.withFaces ? outline.flattened() : std::vector<OdGePoint3d>();
    for (size_t i = 1; i < base.size(); ++i)
        face(std::array{base[i - 1], base[i], base[i] + offset, base[i - 1] + offset}, style);
    for (const OdGePoint3d& point : outline.points())
        line(point, point + offset, style);
    outline.transformBy(OdGeMatrix3d::translation(offset));
    path(outline, style, true);
}

OdGiStyle withColor(OdGiStyle style, OdCmEntityColor color) {
    if (!color.isByBlock() && !color.isNone())
        style.color = color;
    return style;
}

// Lays a part's own pen over the style of its entity. A missing linetype or a ByBlock value keeps
// what the entity has.
OdGiStyle withPen(OdGiStyle style, OdCmEntityColor color, OdDbObjectId linetype, OdLineWeight weight) {
    if (linetype.isValid() && linetype != linetype.database()->header().linetypeByBlock)
        style.linetype = linetype;
    if (weight != kLnWtByBlock)
        style.lineWeight = weight;
    return withColor(style, color);
}

OdGiStyle withRole(OdGiStyle style, OdGiRole role) {
    style.role = role;
    return style;
}

OdGiStyle undashed(OdGiStyle style) {
    style.linetypeScale = 0;
    return style;
}

/// Of a typeface.
static int32_t faceFlagsOf(const TextStyleData& style) {
    const OdResBufChain* items = findXData(style, "ACAD");
    const OdResBuf* flags = items ? findGroup(*items, 1071) : nullptr;
    return flags ? flags->getInt32() : 0;
}

const OdTextFont& fontOf(OdDbObjectId textStyle, const OdFontFinder& finder) {
    const auto* style = textStyle.data<TextStyleData>();
    if (!style)
        return OdTextFont::find({}, finder);
    const OdString typeface = typefaceOf(*style);
    // A font file ending in .shx takes precedence over a typeface. Otherwise the typeface is used
    // with its flags, where 0x03000000 would mean both bold and italic, and a style without such
    // data is neither.
    if (!typeface.isEmpty() && !style->font.endsWith(".shx", Qt::CaseInsensitive)) {
        constexpr int32_t kItalic = 0x01000000, kBold = 0x02000000;
        const int32_t flags = faceFlagsOf(*style);
        return OdTextFont::find({typeface, style->bigFont, true, bool(flags & kItalic), bool(flags & kBold)}, finder);
    }
    return OdTextFont::find({style->font, style->bigFont}, finder);
}

/*
 * Works out how entities appear in place: their extents, color, linetype, width and visibility,
 * including what they take over from the block references around them. A pick record's path runs
 * from the entity outwards. InsertStacks turns it into lists that begin outermost, and
 * effectiveColor() and polylineWidth() walk those from the back, that is from the innermost
 * reference. EntityCollector makes records of the same form by walking the model space and the
 * blocks within it.
 */
#include "core/drawing/drawing_helpers.h"

#include "kit/db/database.h"
#include "kit/db/extra_values.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/records/dimensions.h"
#include "kit/db/records/symbols.h"
#include "kit/gi/fast_ext_calc.h"
#include "kit/gs/view.h"

namespace {

/// Gives endless lines a length, and leaves out the definition points of a dimension.
class WfGiFastExtCalc : public OdGiFastExtCalc {
public:
    WfGiFastExtCalc(double field, bool isDimension) : m_field(field), m_isDimension(isDimension) {}

private:
    bool enter(const OdGiTraversal& at) override { return !m_isDimension || !at.entity.data<PointData>(); }
    void xline(const OdGePoint3d& first, const OdGePoint3d& second) override {
        // The line is centred on its first point and 0.4 of the field long: a field of 100 gives
        // 20 to each side. A ray gets the same length, all on one side.
        const OdGeVector3d half = (first - second).normal() * (0.2 * m_field);
        addPoint(first - half);
        addPoint(first + half);
    }
    void ray(const OdGePoint3d& base, const OdGePoint3d& through) override {
        addPoint(base);
        addPoint(base + (through - base).normal() * (0.4 * m_field));
    }

    double m_field;
    bool m_isDimension;
};

OdCmEntityColor layerColorOf(const EntityData& entity) {
    const auto* layer = entity.layer.data<LayerData>();
    return layer ? layer->color.entityColor() : entity.color;
}

bool isOnLayerZero(const EntityData& entity) {
    const auto* layer = entity.layer.data<LayerData>();
    return layer && layer->name == u"0";
}

// Candidates in order of precedence, of which polylineWidth() takes the first that isn't zero. An
// empty list sends it on to the line weight. That happens for other entities, for spline-fitted
// polylines, and where the first vertex has a flag other than that of a tangent.
std::vector<double> startWidthsOf(const EntityData& entity) {
    if (const auto* light = entity.as<PolylineData>()) {
        if (light->widths.empty())
            return {light->constantWidth};
        return {light->widths.front().start, light->widths.front().end, light->constantWidth};
    }
    const auto* heavy = entity.as<Polyline2dData>();
    if (!heavy || (heavy->flags & Polyline2dData::SplineFit) || heavy->vertices.empty())
        return {};
    const auto* first = heavy->vertices.front().data<Vertex2dData>();
    if (!first || (first->flags & ~VertexData::HasTangent))
        return {};
    return {first->startWidth, first->endWidth};
}

/// What the references of a pick pass on, after what holds outside all of them.
struct InsertStacks {
    explicit InsertStacks(const WfPickRecord& picked) {
        // Runs from the outermost container inwards and stops before path[0], which is the entity
        // itself. The path also holds the blocks, which are passed over.
        for (size_t i = picked.path.size(); i-- > 1;) {
            if (const auto* reference = picked.path[i].data<BlockReferenceData>()) {
                colors.push_back(reference->color);
                layerColors.push_back(layerColorOf(*reference));
                weights.push_back(reference->lineWeight);
            }
        }
    }

    // The first entry of each list holds outside all references, so the search for a value other
    // than ByBlock ends there at the latest. `layerColors` copies `colors` and must be declared
    // after it.
    std::vector<OdCmEntityColor> colors{OdCmEntityColor::fromRgb(0xFFFFFF)};
    std::vector<OdCmEntityColor> layerColors = colors;
    std::vector<OdLineWeight> weights{OdLineWeight(0)};
};

class EntityCollector {
public:
    explicit EntityCollector(const OdDbDatabase& database)
        : m_layers(layerStateMap(database)), m_onlyScale(onlyScaleShown(database)) {}

    // Goes through the block's entities in their stored order and descends into references on the
    // way. m_path and m_references describe the way down, so whatever is pushed must be popped
    // again before returning.
    void walkBlock(OdDbObjectId block, const OdGeMatrix3d& transform) {
        // A damaged file may hold a block inside itself, or a chain of them without end.
        constexpr size_t kDeepest = 256;
        const auto* record = block.data<BlockRecordData>();
        if (!record || record->isXref || m_references.size() > kDeepest ||
            std::count(m_path.begin(), m_path.end(), block))
            return;
        m_path.push_back(block);
        for (const OdDbObjectId id : record->entities) {
            const auto* entity = id.data<EntityData>();
            if (!entity || entity->invisible || isOfOtherScale({&id, 1}, m_onlyScale))
                continue;
            // The layer of the reference isn't tested here. It matters just for content on layer
            // "0", which isOnVisibleLayer() resolves through m_references.
            if (const auto* reference = entity->as<BlockReferenceData>())
                walkReference(id, *reference, transform);
            else if (isOnVisibleLayer(*entity, m_references, m_layers))
                collect(id, transform);
        }
        m_path.pop_back();
    }

    QList<WfPickRecord> records;

private:
    void walkReference(OdDbObjectId id, const BlockReferenceData& reference, const OdGeMatrix3d& transform) {
        m_path.push_back(id);
        m_references.push_back(&reference);
        // The block's own transform applies first, then that of the surroundings.
        walkBlock(reference.block, transform * blockTransformOf(reference));
        // Attributes lie beside the reference and not in its block, so they get the outer
        // transform. They are collected while the reference is still on the path, to find its
        // color and weight.
        for (const OdDbObjectId attribute : reference.attributes)
            collect(attribute, transform);
        m_references.pop_back();
        m_path.pop_back();
    }

    void collect(OdDbObjectId id, const OdGeMatrix3d& transform) {
        WfPickRecord record;
        record.entity = id.open<OdDbEntity>();
        if (!m_path.empty())
            record.transform.ensure() = transform;
        // The entity comes first, then its containers from the inside out. For a line in block B,
        // shown by reference R in model space M, m_path is M, R, B and the path becomes line, B,
        // R, M.
        record.path = {id};
        record.path.insert(record.path.end(), m_path.rbegin(), m_path.rend());
        if (record.entity)
            records.append(record);
    }

    const LayerStateMap m_layers;
    const OdDbObjectId m_onlyScale;
    OdDbObjectIdArray m_path; ///< Outermost first.
    std::vector<const EntityData*> m_references;
};

} // namespace

// An id that isn't an entity gives default extents, so callers should check isValidExtents().
OdGeExtents3d entityExtents(const OdDbDatabase& database, OdDbHandle handle, const OdGsView* view) {
    const OdDbObjectId id = database.getOdDbObjectId(handle);
    const auto* entity = id.data<EntityData>();
    if (!entity)
        return {};
    // The smaller side of the view sets the length of endless lines; without a view they become
    // 0.4 units long.
    const double field = view ? std::min(view->fieldWidth(), view->fieldHeight()) : 1;
    WfGiFastExtCalc calculator(field, entity->is<DimensionData>());
    calculator.draw(id);
    const OdGeExtents3d box = calculator.extents();
    if (!view || !entity->is<PointData>() || !box.isValidExtents())
        return box;
    // A point has no size of its own. With a field of 100 it gets 2 units to each side in x and y.
    const OdGeVector3d border(field / 50, field / 50, 0);
    return {box.minPoint() - border, box.maxPoint() + border};
}

// Counts the entities without extents, provided that nothing in the space can be seen: a single
// visible entity or a second viewport makes the result 0. So 0 doesn't mean that there are no
// blank ones. `space` must be the id of a block record.
int countWithoutPicture(const OdDbDatabase& database, OdDbObjectId space) {
    int blank = 0, viewports = 0;
    for (const OdDbObjectId id : space.data<BlockRecordData>()->entities) {
        if (id.data<ViewportData>())
            ++viewports; // The first one is the sheet itself.
        else if (id.data<EntityData>() && !entityExtents(database, id.handle()).isValidExtents())
            ++blank;
        else if (id.data<EntityData>())
            return 0;
        if (viewports > 1)
            return 0;
    }
    return blank;
}

// A color of its own stands, and ByLayer normally means the entity's layer. ByBlock asks the
// references from the innermost outwards, and so does ByLayer on layer "0", which takes the color
// of their layers. Both lists must be equally long and begin outermost.
OdCmEntityColor effectiveColor(const OdDbEntity& entity, const std::vector<OdCmEntityColor>& referenceColors,
                               const std::vector<OdCmEntityColor>& referenceLayerColors) {
    const OdCmEntityColor own = entity.entityColor();
    const bool takesReferenceLayer = own.isByLayer() && isOnLayerZero(entity.data()) && !referenceColors.empty();
    if (!own.isByBlock() && !takesReferenceLayer)
        return own.isByLayer() ? layerColorOf(entity.data()) : own;
    OdCmEntityColor color = OdCmEntityColor::kByBlock;
    // Goes outwards while the answer is still ByBlock. An innermost reference that is ByBlock
    // passes the question on; if the next is ByLayer and its layer is red, the result is red.
    for (size_t i = referenceColors.size(); i-- > 0 && color.isByBlock();)
        color = takesReferenceLayer || referenceColors[i].isByLayer() ? referenceLayerColors.at(i) : referenceColors[i];
    return color;
}

// A null linetype stands for that of the layer. References aren't consulted, so a linetype that
// depends on them is returned as it is.
OdDbObjectId effectiveLinetype(const OdDbEntity& entity) {
    const auto* layer = entity.layerId().data<LayerData>();
    return entity.data().linetype.isNull() && layer ? layer->linetype : entity.linetypeId();
}

// The polyline's own width comes first, then the line weight divided by 10: a weight of 25 gives
// 2.5. A weight by layer is looked up on the layer; one by block goes through the references from
// the innermost outwards.
double polylineWidth(const OdDbEntity& entity, const std::vector<OdLineWeight>& referenceWeights) {
    for (const double width : startWidthsOf(entity.data())) {
        if (std::abs(width) > 1e-10)
            return width;
    }
    OdLineWeight weight = entity.lineWeight();
    if (const auto* layer = entity.layerId().data<LayerData>(); layer && weight == kLnWtByLayer)
        weight = layer->lineWeight;
    for (size_t i = referenceWeights.size(); i-- > 0 && weight == kLnWtByBlock;)
        weight = referenceWeights[i];
    return int(weight) / 10.0;
}

// A record without an entity gives black.
OdCmEntityColor pickedEntityColor(const WfPickRecord& picked) {
    if (!picked.entity)
        return OdCmEntityColor::fromRgb(0);
    const InsertStacks stacks(picked);
    return effectiveColor(*picked.entity, stacks.colors, stacks.layerColors);
}

OdDbObjectId pickedEntityLinetype(const WfPickRecord& picked) {
    return picked.entity ? effectiveLinetype(*picked.entity) : OdDbObjectId();
}

double pickedPolylineWidth(const WfPickRecord& picked) {
    return picked.entity ? polylineWidth(*picked.entity, InsertStacks(picked).weights) : 0;
}

// Notes for each layer whether it is switched on and whether it is layer "0". This is a snapshot,
// so it must be made anew after layers change.
LayerStateMap layerStateMap(const OdDbDatabase& database) {
    LayerStateMap states;
    for (const OdDbObjectId id : database.symbols(OdDbTableType::Layer))
        states[id] = {!id.data<LayerData>()->off, id.data<LayerData>()->name == u"0"};
    return states;
}

// An entity on layer "0" is as visible as the reference around it, and so on outwards while the
// references are on layer "0" too. A line on "0" in a reference on "Walls" vanishes with "Walls";
// a line on "Doors" in the same reference depends on "Doors" alone. `references` must begin with
// the outermost.
bool isOnVisibleLayer(const EntityData& entity, const std::vector<const EntityData*>& references,
                      const LayerStateMap& layers) {
    const auto stateOf = [&layers](const EntityData& of) {
        const auto found = layers.find(of.layer);
        // A layer that the map doesn't list gets the default state.
        return found == layers.end() ? LayerState() : found->second;
    };
    LayerState state = stateOf(entity);
    for (size_t i = references.size(); i-- > 0 && state.isLayerZero;)
        state = stateOf(*references[i]);
    return state.isOn;
}

// Xrefs are left out with all they contain. Block references yield no record of their own, but
// appear in the paths of their contents and attributes.
QList<WfPickRecord> collectModelSpaceEntities(const OdDbDatabase& database) {
    EntityCollector collector(database);
    collector.walkBlock(database.getModelSpaceId(), {});
    return collector.records;
}

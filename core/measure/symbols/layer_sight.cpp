#include "core/measure/symbols/layer_sight.h"

#include "kit/db/database.h"
#include "kit/db/records/blocks.h"
#include "kit/db/records/symbols.h"
#include "kit/db/records/texts.h"
#include "kit/gi/external_references.h"

namespace {

/// A damaged file may hold a chain of blocks without end.
constexpr int kDeepest = 256;

/// Of texts with a tag, a reference shows its attributes, and those definitions that are the same for all.
bool isDrawnInReference(const EntityData& entity) {
    const auto* text = entity.as<TaggedTextData>();
    return !text || (!(text->flags & TaggedTextData::Invisible) &&
                     (text->is<AttributeData>() || text->flags & TaggedTextData::Constant));
}

} // namespace

WfLayerSight WfLayerSights::of(OdSpan<const OdDbObjectId> path) {
    Layer container;
    bool isFrozen = false;
    for (size_t i = 0; i < path.size(); ++i) {
        const auto* entity = path[i].data<EntityData>();
        if (i + 1 == path.size()) {
            const WfLayerSight sight = sightOf(entity, i > 0 ? &container : nullptr);
            return isFrozen ? std::min(sight, WfLayerSight::Frozen) : sight;
        }
        if (!entity || entity->invisible)
            break;
        container = layerOf(*entity, i > 0 ? &container : nullptr);
        isFrozen |= container.isFrozen;
    }
    return WfLayerSight::Off;
}

/// Inside a reference, layer "0" is the reference's. What another drawing holds takes the host's layers.
WfLayerSights::Layer WfLayerSights::layerOf(const EntityData& entity, const Layer* container) {
    const OdDbObjectId id = layerInHost(entity.layer);
    if (container && !id.isNull() && id == id.database()->header().layerZero)
        return *container;
    if (m_isOfViewport)
        return {false, m_frozenInViewport.count(id) > 0};
    const auto* layer = id.data<LayerData>();
    return layer ? Layer{layer->off, layer->frozen} : Layer();
}

OdDbObjectId WfLayerSights::layerInHost(OdDbObjectId layer) {
    if (layer.isNull())
        return layer;
    if (layer.database() != m_database) {
        m_database = layer.database();
        m_external = findExternalDrawing(m_database);
    }
    return m_external ? m_external->layerInHost(layer) : layer;
}

WfLayerSight WfLayerSights::sightOf(const EntityData* entity, const Layer* container) {
    if (!entity || entity->invisible)
        return WfLayerSight::Off;
    const Layer layer = layerOf(*entity, container);
    WfLayerSight sight = layer.isOff ? WfLayerSight::Off : WfLayerSight::Seen;
    if (const auto* reference = entity->as<BlockReferenceData>()) {
        sight = contentsOf(reference->block, layer);
        for (const OdDbObjectId id : reference->attributes) {
            const auto* attribute = id.data<EntityData>();
            if (sight != WfLayerSight::Seen && attribute && isDrawnInReference(*attribute))
                sight = std::max(sight, sightOf(attribute, &layer));
        }
    }
    return layer.isFrozen ? std::min(sight, WfLayerSight::Frozen) : sight;
}

WfLayerSight WfLayerSights::contentsOf(OdDbObjectId block, const Layer& container) {
    const auto* record = block.data<BlockRecordData>();
    if (record && record->isXref && record->entities.empty()) {
        block = odgiExternalModelSpace(block);
        record = block.data<BlockRecordData>();
    }
    if (!record)
        return WfLayerSight::Off;
    const auto [known, isNew] = m_known.try_emplace({block, container.isOff}, WfLayerSight::Off);
    if (!isNew || m_depth >= kDeepest)
        return known->second;
    // Whether the reference is frozen is its own matter.
    const Layer inherited{container.isOff, false};
    ++m_depth;
    WfLayerSight sight = WfLayerSight::Off;
    for (const OdDbObjectId id : record->entities) {
        const auto* entity = id.data<EntityData>();
        if (entity && isDrawnInReference(*entity))
            sight = std::max(sight, sightOf(entity, &inherited));
        if (sight == WfLayerSight::Seen)
            break;
    }
    --m_depth;
    return known->second = sight;
}

/*
 * Reads the states of a drawing's layers and switches them for picked entities, for measured items
 * or for the drawing as a whole. Most operations go through switchLayers, which walks the layer
 * table inside one undo block, then broadcasts and repaints; setLayerOn and setLayerFrozen beneath
 * it change one record and stay silent. Layers of marks are kept apart from the others, because
 * their visibility is also an option of the quantity model. keepLayers therefore switches one kind
 * only, and setAllLayersOn brings the layers and the option into step.
 */
#include "core/layers/layer_operations.h"

#include "core/quantity/marks/mark_manager.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view_system.h"
#include "core/services/refresh_events.h"
#include "core/services/text_helpers.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/database.h"
#include "kit/db/records/all.h"
#include "kit/gi/external_references.h"

namespace {

bool contains(const OdDbObjectIdArray& ids, OdDbObjectId id) {
    return std::find(ids.begin(), ids.end(), id) != ids.end();
}

OdDbObjectId markLayerOf(const WfQuantityDetailItem& item) {
    return marksOf(item.table()->model())->markLayerId(item.layerName());
}

// Inverts the flag: a layer whose `off` is true enters the map of layerOnStates as false.
WfLayerStates statesWithout(const OdDbDatabase* drawing, bool LayerData::*flag) {
    const QMap<QString, OdDbObjectId> layers = layerRecords(drawing);
    WfLayerStates states;
    // A QMap is walked in ascending order of its keys, so the end is the right hint for each
    // insertion.
    for (auto layer = layers.begin(); layer != layers.end(); ++layer)
        states.insert(states.constEnd(), layer.key(), !(layer->data<LayerData>()->*flag));
    return states;
}

void showSwitchedLayers(OdDbDatabase& drawing) {
    getIqApplication()->refresh(RefreshEvent::layerChanged);
    refreshDrawingDisplay(drawing);
}

/// Hands each layer to `change`, as one step of undo, and announces the result.
template <class Change> void switchLayers(OdDbDatabase& drawing, Change change) {
    {
        const OdDbUndoBlock step(drawing);
        for (const OdDbObjectId layer : drawing.symbols(LayerData::kTable))
            change(layer);
    }
    showSwitchedLayers(drawing);
}

// Of the chosen kind, the layers in `kept` go on and the others off. Layers of the other kind stay
// as they are, even if `kept` names them.
void keepLayers(OdDbDatabase& drawing, const OdDbObjectIdArray& kept, bool amongMarkLayers) {
    switchLayers(drawing, [&](OdDbObjectId layer) {
        if (isMarkLayer(layer) == amongMarkLayers)
            setLayerOn(layer, contains(kept, layer));
    });
}

// False, too, when there is no quantity service to ask.
bool isMarkVisible(OdDbDatabase& drawing) {
    const IqQuantityTableSystem* service = getIqQuantityTableSystem();
    return service && service->isMarkVisible(&drawing);
}

} // namespace

bool isMarkLayer(OdDbObjectId layer) {
    const WfQuantityModel* document = quantityModelOf(layer.database());
    return document && marksOf(document)->isMarkLayer(layer);
}

QMap<QString, OdDbObjectId> layerRecords(const OdDbDatabase* drawing) {
    QMap<QString, OdDbObjectId> layers;
    for (const OdDbObjectId layer : drawing ? drawing->symbols(LayerData::kTable) : OdDbObjectIdArray())
        layers.insert(escapeXml(symbolName(layer)), layer);
    return layers;
}

WfLayerStates layerOnStates(const OdDbDatabase* drawing) {
    return statesWithout(drawing, &LayerData::off);
}

WfLayerStates layerThawedStates(const OdDbDatabase* drawing) {
    return statesWithout(drawing, &LayerData::frozen);
}

OdDbObjectIdArray entityLayerIds(const OdDbObjectIdArray& path) {
    // Starts at the first dimension in the path, or at the entity itself if there is none. The
    // path must not be empty, since its first id is dereferenced then.
    auto picked = std::find_if(path.begin(), path.end(), [](OdDbObjectId id) { return id.data<DimensionData>(); });
    if (picked == path.end())
        picked = path.begin();

    OdDbObjectIdArray layers;
    const auto addLayerOf = [&layers](OdDbObjectId id) {
        const auto* entity = id.data<EntityData>();
        if (!entity)
            return;
        const ExternalDrawing* external = findExternalDrawing(id.database());
        // The layer of an entity in an external drawing is an id of that drawing, so it is mapped
        // to the host's layer.
        const OdDbObjectId layer = external ? external->layerInHost(entity->layer) : entity->layer;
        if (!contains(layers, layer))
            layers.push_back(layer);
    };
    addLayerOf(*picked);
    OdDbObjectId owner = picked->ownerId();
    if (owner.data<EntityData>()) { // An attribute belongs to its reference.
        addLayerOf(owner);
        owner = owner.ownerId();
    }
    // All references to the block count, not only the one that `path` leads through.
    for (const OdDbObjectId reference : picked->database()->blockReferences(owner))
        addLayerOf(reference);

    // What lies on layer 0 takes the layer of its holder, through any number of blocks.
    for (auto step = picked; step != path.end(); ++step) {
        // Added before the test, so the first layer other than 0 is still taken. For a line on 0,
        // in a reference on 0, in a reference on "Walls", the loop runs to the third step and adds
        // Walls. Holders that are no entities don't stop it.
        addLayerOf(*step);
        if (const auto* entity = step->data<EntityData>(); entity && symbolName(entity->layer) != "0")
            break;
    }
    return layers;
}

void setLayersOn(OdDbDatabase& drawing, const OdDbObjectIdArray& layers, bool on) {
    switchLayers(drawing, [&](OdDbObjectId layer) {
        if (contains(layers, layer))
            setLayerOn(layer, on);
    });
}

void hideEntityLayers(const OdDbObjectIdArray& path) {
    // The outermost holder, last in the path, tells which drawing to switch, as the entity itself
    // may lie in an external one. The path must not be empty.
    setLayersOn(*path.back().database(), entityLayerIds(path), false);
}

void keepEntityLayers(OdDbDatabase& drawing, const OdDbObjectIdArray& path) {
    keepLayers(drawing, entityLayerIds(path), false);
}

void hideItemLayer(OdDbDatabase& drawing, const WfQuantityDetailItem& item) {
    setLayersOn(drawing, {markLayerOf(item)}, false);
}

void keepItemLayer(OdDbDatabase& drawing, const WfQuantityDetailItem& item) {
    keepLayers(drawing, {markLayerOf(item)}, true);
}

/// Whether marks show, their document says, so undo has to take it along. Layers of marks that were switched one by one
/// are first brought in line with it, as changes of the drawing: undoing then leaves them as they were.
void setAllLayersOn(OdDbDatabase& drawing, bool on) {
    // Read before anything is switched, since both the layers of marks and the undo entry need the
    // old state.
    const bool showedMarks = isMarkVisible(drawing);
    {
        const OdDbUndoBlock step(drawing);
        // With `on` true and the marks hidden, ordinary layers go on while those of marks go off
        // first; setMarkVisible then takes over.
        for (const OdDbObjectId layer : drawing.symbols(LayerData::kTable))
            setLayerOn(layer, isMarkLayer(layer) ? showedMarks : on);
        setMarkVisible(drawing, on);
        // Only a real change is logged. `other` is the state to go to: each call sets it and
        // stores the one it leaves, so the first call restores showedMarks, the next one returns
        // to the later state, and so on.
        if (isMarkVisible(drawing) != showedMarks)
            drawing.logOutsideChange([&drawing, other = showedMarks]() mutable {
                setMarkVisible(drawing, std::exchange(other, isMarkVisible(drawing)));
            });
    }
    showSwitchedLayers(drawing);
}

void restoreLayerStates(OdDbDatabase& drawing, const WfLayerStates& on, const WfLayerStates& thawed) {
    switchLayers(drawing, [&](OdDbObjectId layer) {
        const QString key = escapeXml(symbolName(layer));
        if (isMarkLayer(layer) || !on.contains(key))
            return;
        setLayerOn(layer, on[key]);
        // The current layer may only be frozen by the file.
        const bool thaws = thawed.value(key, true);
        // The current layer may be thawed here but isn't frozen: that would raise an error and
        // break off the loop before the remaining layers.
        if (thaws || layer != drawing.header().vars.clayer)
            setLayerFrozen(layer, !thaws);
    });
}

void setMarkVisible(OdDbDatabase& drawing, bool visible) {
    if (WfQuantityModel* document = quantityModelOf(&drawing)) {
        document->options()->setValue("MarkVisible", visible);
        marksOf(document)->applyMarkVisibility();
    }
    // Sent last, so that whoever answers it finds the option and the layers already set.
    getIqApplication()->refresh(RefreshEvent::appvarChanged, "markvisible");
}

void showMarks(OdDbDatabase& drawing) {
    if (!isMarkVisible(drawing))
        setMarkVisible(drawing, true);
}

void showItemMarks(OdDbDatabase& drawing, const WfQuantityDetailItem& item) {
    showMarks(drawing);
    const OdDbObjectId layer = markLayerOf(item);
    if (const auto* data = layer.data<LayerData>(); !data || !data->off)
        return;
    {
        // Takes the place of an undo block here, and ends before the broadcast.
        const OdDbChangeScope quiet(drawing, OdDbChangeMode::Quiet);
        setLayerOn(layer, true);
    }
    showSwitchedLayers(drawing);
}

void setLayerOn(OdDbObjectId layer, bool on) {
    // `off` is the opposite of `on`, so the two differ when the layer already is as asked: off =
    // false and on = true need no change. The record is then not opened at all.
    if (const auto* data = layer.data<LayerData>(); !data || data->off != on)
        return;
    layer.open<OdDbLayerTableRecord>()->setIsOff(!on);
}

void setLayerFrozen(OdDbObjectId layer, bool frozen) {
    if (const auto* data = layer.data<LayerData>(); data && data->frozen != frozen)
        layer.open<OdDbLayerTableRecord>()->setIsFrozen(frozen);
}

void refreshDrawingDisplay(OdDbDatabase& drawing) {
    if (IqViewSystem* views = getIqViewSystem())
        views->repaintViews(&drawing, false);
}

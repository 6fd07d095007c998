/*
 * Saves the properties of a drawing's layers as one flat list of typed items in a record, and puts
 * them back from it. The records lie by name in a dictionary below the layer table, and every
 * operation finds them through the same lookup. In the list, an item that names a layer opens a
 * run of values that belong to it, up to the next such item. Writing and reading both depend on
 * that order.
 */
#include "kit/db/layer_states.h"

#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/records/objects.h"
#include "kit/db/xdata.h"

namespace {

constexpr const char* kStatesKey = "ACAD_LAYERSTATES";

// The types of the items in a record. LayerName and LinetypeName are read but not written here.
// Mask, Description, HasViewportOverrides and CurrentLayer are written, but restoring makes no use
// of them.
enum Group {
    PlotStyle = 1,
    LinetypeName = 6,
    LayerName = 8,
    ColorIndex = 62,
    Flags = 90,
    Mask = 91,
    ColorWord = 92,
    HasViewportOverrides = 290,
    ColorName = 300,
    Description = 301,
    CurrentLayer = 302,
    Layer = 330,
    Linetype = 331,
    Weight = 370,
    Transparency = 440,
};

/// From bit 0 on.
constexpr bool LayerData::*kFlags[] = {&LayerData::off, &LayerData::frozen, &LayerData::locked, &LayerData::plottable,
                                       &LayerData::frozenInNewViewports};

// Null when the table, the dictionary or the entry is missing, and also when the entry is no
// Xrecord.
OdDbObjectId findState(const OdDbDatabase& database, const OdString& name) {
    const ObjectData* table = database.tableId(OdDbTableType::Layer).data();
    const OdDbObjectId state = table ? findExtension(*table, {kStatesKey, name}) : OdDbObjectId();
    return state.data<XrecordData>() ? state : OdDbObjectId();
}

void appendLayer(OdResBufChain& items, const OdDbLayerTableRecord& layer) {
    // One bit for each member of kFlags, so their order there is part of the stored format. A
    // layer that is off, locked and plottable gives 1 + 4 + 8 = 13.
    int64_t flags = 0;
    for (size_t bit = 0; bit < std::size(kFlags); ++bit)
        flags |= int64_t(layer.data().*kFlags[bit]) << bit;
    const OdCmColor color = layer.color();
    const OdCmTransparency transparency = layer.transparency();
    // The layer's id has to come first, since restoring gives the values to the layer named last.
    // An alpha of 255 is stored as 0 in place of its word.
    items.insert(items.end(), {{Layer, layer.objectId()},
                               {Flags, flags},
                               {ColorIndex, int64_t(color.colorIndex())},
                               {Weight, int64_t(layer.lineWeight())},
                               {Linetype, layer.linetypeObjectId()},
                               {PlotStyle, layer.plotStyleName()},
                               {Transparency, int64_t(transparency.alpha() == 255 ? 0 : transparency.word())}});
    // Follows the index, so that on restoring the exact colour replaces the indexed one. The
    // detour through 32 bits stores a word with its top bit set as a negative number: 0xC2000000
    // becomes -1040187392.
    if (color.isByColor())
        items.emplace_back(ColorWord, int64_t(int32_t(color.color())));
    // Comes last, because restoring it only adds names to the colour that the layer has by then.
    if (!color.colorName().isEmpty())
        items.emplace_back(ColorName, OdString(color.bookName() + '$' + color.colorName()));
}

void restoreValue(OdDbLayerTableRecord& layer, const OdResBuf& item) {
    const OdDbDatabase& database = *layer.database();
    switch (item.restype()) {
    case Flags: {
        const auto data = layer.edit();
        for (size_t bit = 0; bit < std::size(kFlags); ++bit)
            (*data).*kFlags[bit] = item.getInt64() >> bit & 1;
        // The current layer is thawed even where the state has it frozen.
        data->frozen &= layer.objectId() != database.header().vars.clayer;
        break;
    }
    case ColorIndex:
        // Other indexes, such as 0 or 256, leave the layer's colour alone.
        if (item.getInt16() >= 1 && item.getInt16() <= 255)
            layer.setColor(OdCmColor::fromIndex(item.getInt16()));
        break;
    case ColorWord: layer.setColor(OdCmColor::fromRgb(OdRgb(item.getInt64()))); break;
    case ColorName:
        // Cut at the first '$': "Book$Red" gives the colour "Red" and the book "Book".
        layer.edit()->color.setNames(item.getString().section('$', 1), item.getString().section('$', 0, 0));
        break;
    case Weight: layer.setLineWeight(OdLineWeight(item.getInt16())); break;
    case Linetype:
    case LinetypeName: {
        const OdDbObjectId id = item.restype() == Linetype
                                    ? item.getObjectId()
                                    : database.findSymbol(OdDbTableType::Linetype, item.getString());
        // If the linetype is gone, or the id leads to something else, the layer keeps the one it
        // has.
        if (id.data<LinetypeData>())
            layer.setLinetypeObjectId(id);
        break;
    }
    case PlotStyle: layer.setPlotStyleName(item.getString()); break;
    case Transparency: layer.setTransparency(OdCmTransparency::fromWord(uint32_t(item.getInt64()))); break;
    }
}

} // namespace

bool OdDbLayerState::has(const OdDbDatabase& database, const OdString& name) {
    return !findState(database, name).isNull();
}

void OdDbLayerState::save(OdDbDatabase& database, const OdString& name, int mask) {
    XrecordData state;
    // These stand before the first layer, so restoring passes over them while it has no layer
    // open.
    state.items = {{Mask, int64_t(mask)},
                   {Description, ""},
                   {HasViewportOverrides, int64_t(0)},
                   {CurrentLayer, symbolName(database.header().vars.clayer)}};
    for (const OdDbObjectId layer : database.symbols(OdDbTableType::Layer))
        appendLayer(state.items, *layer.open<OdDbLayerTableRecord>());
    // Spans both the making of the dictionary, where there is none yet, and the adding of the
    // state.
    const OdDbUndoBlock step(database);
    database.addToDictionary(ensureExtension(database.tableId(OdDbTableType::Layer), {kStatesKey}), name,
                             std::move(state));
}

OdResult OdDbLayerState::restore(OdDbDatabase& database, const OdString& name) {
    const auto* state = findState(database, name).data<XrecordData>();
    if (!state)
        return eKeyNotFound;
    const OdDbUndoBlock step(database);
    const OdDbChangeScope display(database, OdDbChangeMode::Display);
    OdSmartPtr<OdDbLayerTableRecord> layer;
    for (const OdResBuf& item : state->items) {
        // A layer that can't be opened leaves the pointer null, so its values are skipped and
        // don't end up on the layer before it.
        if (item.restype() == Layer)
            layer = item.getObjectId().open<OdDbLayerTableRecord>();
        else if (item.restype() == LayerName)
            layer = database.findSymbol(OdDbTableType::Layer, item.getString()).open<OdDbLayerTableRecord>();
        else if (layer)
            restoreValue(*layer, item);
    }
    return eOk;
}

OdResult OdDbLayerState::remove(OdDbDatabase& database, const OdString& name) {
    return has(database, name) ? database.erase(findState(database, name)) : eKeyNotFound;
}

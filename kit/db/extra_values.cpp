/*
 * Answers questions about annotation scales, associativity, hyperlinks, hatch patterns and layer
 * overrides from loose groups that hang on a record. A query finds its groups with findXData or
 * findExtension, picks values by group code, and gives an empty or default result where a link of
 * that chain is absent. The scale queries build on one another: isAnnotative gates
 * annotationScalesOf, from which isOfOtherScale and annotationFactorOf take their scales. The
 * onlyScaleShown pair supplies the scale to compare with, and null there means that nothing is
 * hidden. No result is cached here.
 */
#include "kit/db/extra_values.h"

#include "kit/db/accessors/objects.h"
#include "kit/db/dynamic_properties.h"
#include "kit/db/records/blocks.h"
#include "kit/db/records/dimensions.h"
#include "kit/db/records/objects.h"
#include "kit/db/records/symbols.h"
#include "kit/db/xdata.h"

namespace {

/// Dictionaries from files may hold each other.
constexpr int kDeepest = 8;

// The groups and the values of the streams are alternatives and are never merged: a code that
// non-empty groups lack gives null, even if the streams have it.
const OdResBuf* groupOf(OdDbObjectId id, int code) {
    const auto* object = id.data<ProxyObjectData>();
    if (!object)
        return nullptr;
    const CarriedData& contents = object->contents;
    return findGroup(contents.groups.empty() ? contents.streams->values : contents.groups, code);
}

/// That of one representation. A proxy, as DXF has it of some kinds, tells no more than its references.
OdDbObjectId scaleOf(OdDbObjectId context) {
    const auto* object = context.data<ProxyObjectData>();
    if (!object)
        return {};
    // This id is returned unchecked. Whether it leads to a ScaleData is for annotationScalesOf to
    // test.
    if (const OdResBuf* group = groupOf(context, 340))
        return group->getObjectId();
    const auto& references = object->contents.streams->references;
    // No group code tells which reference is the scale, so the kind of the object behind it
    // decides, and the first match wins.
    const auto scale = std::find_if(references.begin(), references.end(),
                                    [](auto& reference) { return reference.id.template data<ScaleData>() != nullptr; });
    return scale == references.end() ? OdDbObjectId() : scale->id;
}

// Searches dictionaries depth first, with proxies as the leaves. The first call has depth 0, and a
// dictionary at depth 8 is no longer opened, which is what ends a cycle.
bool holdsAssociationOf(OdDbObjectId holder, OdDbObjectId entity, int depth) {
    if (const auto* object = holder.data<ProxyObjectData>()) {
        const OdResBuf* dimension = object->originalClass.className == "AcDbDimAssoc" ? groupOf(holder, 330) : nullptr;
        return dimension && dimension->getObjectId() == entity;
    }
    const auto* dictionary = holder.data<DictionaryData>();
    return dictionary && depth < kDeepest &&
           std::any_of(dictionary->entries.begin(), dictionary->entries.end(),
                       [&](auto& entry) { return holdsAssociationOf(entry.object, entity, depth + 1); });
}

// Takes null, so that callers can pass on the result of data() as it is.
bool hasAnnotativeMark(const ObjectData* object) {
    const OdResBufChain* items = object && object->extra ? findXData(*object, "AcadAnnotative") : nullptr;
    if (!items)
        return false;
    // The first number is a version.
    const auto isNumber = [](const OdResBuf& item) { return item.restype() == 1070; };
    // Of the numbers 1 and 0, the 1 is passed over and the 0 makes the answer false. With a single
    // number there is no flag, which also means false. The test for end() keeps version + 1 from
    // stepping behind the list.
    const auto version = std::find_if(items->begin(), items->end(), isNumber);
    const auto flag = version == items->end() ? version : std::find_if(version + 1, items->end(), isNumber);
    return flag != items->end() && flag->getBool();
}

/// Whether the viewports of a layout show annotative objects of other scales, too.
bool showsAllScales(const LayoutData& layout) {
    const OdResBufChain* items = layout.extra ? findXData(layout, "AcadAnnoAV") : nullptr;
    const OdResBuf* flag = items ? findGroup(*items, 1070) : nullptr;
    return flag && flag->getBool();
}

} // namespace

bool isAnnotative(const EntityData& entity) {
    if (const auto* leader = entity.as<MLeaderData>())
        return leader->look.annotative;
    // A reference is annotative through its block, so marks in its own extended data don't count.
    // Either the block that it names or its dynamic block may bear the mark.
    if (const auto* reference = entity.as<BlockReferenceData>())
        return hasAnnotativeMark(reference->block.data<BlockRecordData>()) ||
               hasAnnotativeMark(dynamicBlockOf(*reference).data<BlockRecordData>());
    return hasAnnotativeMark(&entity);
}

OdDbObjectIdArray annotationScalesOf(const EntityData& entity) {
    OdDbObjectIdArray scales;
    const auto* contexts =
        findExtension(entity, {"AcDbContextDataManager", "ACDB_ANNOTATIONSCALES"}).data<DictionaryData>();
    // The dictionary alone isn't enough: an entity that has contexts but no annotative mark yields
    // no scales.
    if (!contexts || !isAnnotative(entity))
        return scales;
    // Entries that lead to no ScaleData are dropped, so callers can rely on the kind of each id.
    // The order is that of the dictionary, and duplicates stay.
    for (const DictionaryData::Entry& entry : contexts->entries)
        if (const OdDbObjectId scale = scaleOf(entry.object); scale.data<ScaleData>())
            scales.push_back(scale);
    return scales;
}

OdDbObjectId annotationScaleOf(const ViewportData& viewport) {
    const auto* record = findExtension(viewport, {"ASDK_XREC_ANNOTATION_SCALE_INFO"}).data<XrecordData>();
    const OdResBuf* scale = record ? findGroup(record->items, 340) : nullptr;
    return scale ? scale->getObjectId() : OdDbObjectId();
}

OdDbObjectId onlyScaleShown(const OdDbDatabase& database) {
    // Just the text "0" limits the display to the current scale; any other value counts as showing
    // all.
    const bool showsAll = dictionaryVariable(database, "ANNOALLVISIBLE") != OdString("0");
    return showsAll ? OdDbObjectId() : currentAnnotationScale(database);
}

OdDbObjectId onlyScaleShown(const ViewportData& viewport) {
    // The setting for all scales belongs to the layout, reached through the block that owns the
    // viewport. Without a layout, the viewport's own scale decides.
    const auto* sheet = viewport.owner.data<BlockRecordData>();
    const auto* layout = sheet ? sheet->layout.data<LayoutData>() : nullptr;
    return layout && showsAllScales(*layout) ? OdDbObjectId() : annotationScaleOf(viewport);
}

/// By name: referenced drawings have scales of their own.
bool areOtherScales(OdSpan<const OdDbObjectId> scales, OdDbObjectId onlyShown) {
    const auto* shown = onlyShown.data<ScaleData>();
    // An empty list means that the object is bound to no scale, so it is never hidden. Something
    // with the scales "1:50" and "1:100" stays where "1:100" shows and is hidden where "1:20"
    // does. An id without a ScaleData matches nothing.
    return shown && !scales.empty() && std::none_of(scales.begin(), scales.end(), [&](OdDbObjectId id) {
               const auto* scale = id.data<ScaleData>();
               return scale && scale->name.iEquals(shown->name);
           });
}

bool isOfOtherScale(OdSpan<const OdDbObjectId> path, OdDbObjectId onlyShown) {
    // Testing for null first spares the dictionary searches for the whole path where all scales
    // show.
    return !onlyShown.isNull() && std::any_of(path.begin(), path.end(), [&](OdDbObjectId id) {
        const auto* entity = id.data<EntityData>();
        return entity && areOtherScales(annotationScalesOf(*entity), onlyShown);
    });
}

std::optional<double> annotationFactorOf(const EntityData& entity, OdDbObjectId scale) {
    const auto* factor = scale.data<ScaleData>();
    const OdDbObjectIdArray scales = annotationScalesOf(entity);
    // The scale is sought by id here, not by name as in areOtherScales, so a scale of the same
    // name from another drawing gives nothing. Zero drawing units are turned away because the
    // division below needs them.
    if (!factor || factor->drawingUnits == 0 || std::find(scales.begin(), scales.end(), scale) == scales.end())
        return std::nullopt;
    // One paper unit for 50 drawing units gives 0.02.
    return factor->paperUnits / factor->drawingUnits;
}

bool isAssociative(OdDbObjectId entity) {
    const auto* data = entity.data<EntityData>();
    return data && data->extra && holdsAssociationOf(data->extra->extensionDictionary, entity, 0);
}

std::optional<OdDbHyperlink> hyperlinkOf(const EntityData& entity) {
    const OdResBufChain* items = entity.extra ? findXData(entity, "PE_URL") : nullptr;
    if (!items)
        return std::nullopt;
    std::vector<OdString> texts;
    // The strings count by position alone: name, description, sub-location. Items with other codes
    // in between are skipped.
    for (const OdResBuf& item : *items) {
        if (item.restype() == 1000)
            texts.push_back(item.getString());
    }
    if (texts.empty())
        return std::nullopt;
    // Pads with empty strings so that the three accesses below are valid. A single string gives a
    // link with just a name; strings behind the third are ignored.
    texts.resize(std::max<size_t>(texts.size(), 3));
    return OdDbHyperlink{texts[0], texts[1], texts[2]};
}

OdGePoint2d patternOriginOf(const HatchData& hatch) {
    const OdResBufChain* items = hatch.extra ? findXData(hatch, "ACAD") : nullptr;
    const OdResBuf* origin = items ? findGroup(*items, 1010) : nullptr;
    return origin ? origin->getPoint2d() : OdGePoint2d();
}

OdCmEntityColor patternBackgroundOf(const HatchData& hatch) {
    const OdResBufChain* items = hatch.extra ? findXData(hatch, "HATCHBACKGROUNDCOLOR") : nullptr;
    const OdResBuf* word = items ? findGroup(*items, 1071) : nullptr;
    // The cast keeps the low 32 bits, so a word stored as a negative number gets its bits back:
    // -1023410174 becomes 0xC3000002. A word that fromWord rejects counts as no background.
    return word ? OdCmEntityColor::fromWord(uint32_t(word->getInt64())).value_or(OdCmEntityColor::kNone)
                : OdCmEntityColor::kNone;
}

OdDbLayerOverride layerOverrideOf(const LayerData& layer, OdDbObjectId viewport) {
    OdDbLayerOverride found;
    // The codes of the four records differ, so one loop can read them all and the switch tells the
    // property.
    for (const char* key : {"ADSK_XREC_LAYER_COLOR_OVR", "ADSK_XREC_LAYER_ALPHA_OVR", "ADSK_XREC_LAYER_LINEWT_OVR",
                            "ADSK_XREC_LAYER_LINETYPE_OVR"}) {
        const auto* record = findExtension(layer, {key}).data<XrecordData>();
        if (!record)
            continue;
        // A record lists viewports one after another: a 335 names one, and the values up to the
        // next 335 are its own. For 335 A, 420 x, 335 B, 420 y, asking for B gives y. Starting at
        // false in each record ignores values in front of the first 335.
        bool isOurs = false;
        for (const OdResBuf& item : record->items) {
            if (item.restype() == 335)
                isOurs = item.getObjectId() == viewport;
            if (!isOurs)
                continue;
            switch (item.restype()) {
            case 420: found.color = OdCmEntityColor::fromWord(uint32_t(item.getInt64())); break;
            case 440: found.transparency = OdCmTransparency::fromWord(uint32_t(item.getInt64())); break;
            case 91: found.lineWeight = item.getInt16(); break;
            case 343: found.linetype = item.getObjectId(); break;
            default: break;
            }
        }
    }
    return found;
}

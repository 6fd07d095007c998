/*
 * Reads and changes the records of symbol tables, and checks the names they are given. Some values
 * aren't fields of the record: a layer's transparency and description and a style's typeface are
 * in extended data, and a view's category and layer state in an extra record of its extension
 * dictionary. Setters for such values compare with the getter first, so that an unchanged value
 * makes no undo step. Layer visibility takes another path, as a change in display mode.
 */
#include "kit/db/accessors/symbol_tables.h"

#include "kit/db/accessors/objects.h"
#include "kit/db/records/texts.h"
#include "kit/db/xdata.h"

namespace {

constexpr const char* kTransparencyApplication = "AcCmTransparency";
constexpr const char* kDescriptionApplication = "AcAecLayerStandard";
constexpr const char* kViewInfoKey = "ADSK_XREC_VTRVIEWINFO";

/// Groups of a view's information record.
enum ViewText { Category = 300, LayerState = 302 };

// Null when the view has no such record, which both the getter and the setter below rely on.
const XrecordData* viewInfoOf(const ViewData& view) {
    return findExtension(view, {kViewInfoKey}).data<XrecordData>();
}

// Accepts a null list and one that is too short, so callers can pass on the result of findXData()
// unchecked.
OdString textAt(const OdResBufChain* items, size_t index) {
    return items && index < items->size() ? (*items)[index].getString() : OdString();
}

OdString viewText(const ViewData& view, ViewText which) {
    const XrecordData* info = viewInfoOf(view);
    const OdResBuf* text = info ? findGroup(info->items, which) : nullptr;
    // The stored text "<None>" means no value and is read as empty.
    return text && text->getString() != "<None>" ? text->getString() : OdString();
}

void setViewText(OdDbViewTableRecord& view, ViewText which, const OdString& text) {
    // Equal text returns before the check for a database, so clearing an empty value is harmless
    // even on a detached view.
    if (viewText(view.data(), which) == text)
        return;
    if (view.objectId().isNull())
        throw OdError(eNoDatabase);
    OdDbDatabase& database = *view.database();
    // Undoes the making of the extension dictionary and record together with the new text.
    const OdDbUndoBlock step(database);
    if (!viewInfoOf(view.data()))
        database.addToDictionary(ensureExtension(view.objectId()), kViewInfoKey, XrecordData());
    const auto info = database.edit<XrecordData>(findExtension(view.data(), {kViewInfoKey}));
    OdResBufChain& items = info->items;
    // Finds the first group that isn't below the wanted one, to replace it or insert before it.
    // This keeps the groups in ascending order: a category, 300, goes in front of an existing
    // layer state, 302.
    const auto place = std::find_if(items.begin(), items.end(), [&](auto& item) { return item.restype() >= which; });
    if (place != items.end() && place->restype() == which)
        place->value() = text;
    else
        items.insert(place, {which, text});
}

bool hasFixedName(OdDbObjectId id) {
    const HeaderData& header = id.database()->header();
    const auto* block = id.data<BlockRecordData>();
    // A block that belongs to a layout is a model or paper space. The others are compared by id,
    // so they are recognised whatever their names are.
    return (block && block->layout.isValid()) || id == header.layerZero || id == header.linetypeByLayer ||
           id == header.linetypeByBlock || id == header.linetypeContinuous;
}

/// Files may hold such names and layers; only renaming refuses them.
void checkNewLayerName(const LayerData& layer, const OdString& name) {
    // Stricter than odIsValidSymbolName(), which lets a leading star and an inner bar pass. A name
    // of 255 characters is accepted, one of 256 is not.
    constexpr int kLongestName = 255;
    if (layer.dependent)
        throw OdError(eNotApplicable);
    if (name.size() > kLongestName || name.startsWith('*') || name.contains('|'))
        throw OdError(eInvalidName);
}

} // namespace

bool odIsValidSymbolName(const OdString& name) {
    const auto isEdgeAllowed = [](QChar character) { return character != ' ' && character != '|'; };
    // The test for an empty name has to come first, since front() and back() need a character. The
    // search for a star starts at position 1: "*U1" passes, "A*" and "**" don't.
    if (name.isEmpty() || name == "*" || !isEdgeAllowed(name.front()) || !isEdgeAllowed(name.back()) ||
        name.indexOf('*', 1) >= 0)
        return false;
    static const QString kForbidden = R"(",/:;<>=?\`)";
    return std::none_of(name.begin(), name.end(), [](QChar c) { return c < ' ' || kForbidden.contains(c); });
}

OdString symbolName(OdDbObjectId record) {
    const auto* symbol = record.data<SymbolData>();
    return symbol ? symbol->name : OdString();
}

OdString unusedName(const OdDbDatabase& database, OdDbTableType table, const OdString& prefix) {
    // Counting on from the size of the table finds a free number at once, however many were made before.
    const auto* records = database.tableId(table).data<SymbolTableData>();
    // With 5 records and the prefix "View" it tries "View5", then "View6" if that is taken. A
    // missing table starts at 0.
    for (size_t number = records ? records->records.size() : 0;; ++number)
        if (const OdString name = prefix + QString::number(number); database.findSymbol(table, name).isNull())
            return name;
}

OdDbTableType tableOf(const SymbolData& record) {
    // Must list the tables in the order of the record kinds, since the distance from kFirstKind is
    // the index: a kind two above it gives the linetype table. A new kind of symbol record needs
    // its entry here.
    constexpr OdDbTableType kTables[] = {BlockRecordData::kTable,    LayerData::kTable,    LinetypeData::kTable,
                                         TextStyleData::kTable,      DimStyleData::kTable, ViewData::kTable,
                                         ViewportRecordData::kTable, UcsData::kTable,      RegAppData::kTable};
    return kTables[size_t(record.kind) - size_t(SymbolData::kFirstKind)];
}

OdCmTransparency layerTransparency(const LayerData& layer) {
    const OdResBufChain* items = findXData(layer, kTransparencyApplication);
    // Group 1071 holds a 32-bit integer; the cast to unsigned keeps its bits. Without the data or
    // the group, the alpha is 255, which is opaque.
    const OdResBuf* word = items ? findGroup(*items, 1071) : nullptr;
    return OdCmTransparency::fromAlpha(word ? OdCmTransparency::fromWord(uint32_t(word->getInt64())).alpha() : 255);
}

OdString typefaceOf(const TextStyleData& style) {
    return textAt(findXData(style, "ACAD"), 0);
}

void OdDbSymbolTableRecord::setName(const OdString& name) {
    // Comes before the checks, so that a name from a file which they would refuse can be set again
    // unchanged.
    if (name == data().name)
        return;
    if (!odIsValidSymbolName(name))
        throw OdError(eInvalidName);
    if (const auto* layer = data().as<LayerData>())
        checkNewLayerName(*layer, name);
    // A detached record is in no table, so nothing can clash with it and no fixed name applies.
    if (!objectId().isNull()) {
        if (hasFixedName(objectId()))
            throw OdError(eNotApplicable);
        // The lookup may find this very record, which is no duplicate.
        if (const OdDbObjectId other = database()->findSymbol(tableOf(data()), name);
            !other.isNull() && other != objectId())
            throw OdError(eDuplicateRecordName);
    }
    edit()->name = name;
}

int blockFlags(const BlockRecordData& block) {
    // One definition that isn't constant is enough. Ids of other entities give null and don't
    // count.
    const bool asksForValues = std::any_of(block.entities.begin(), block.entities.end(), [](OdDbObjectId id) {
        const auto* definition = id.data<AttributeDefinitionData>();
        return definition && !(definition->flags & TaggedTextData::Constant);
    });
    // Each condition is 0 or 1 before its shift, so an overlaid external reference without other
    // marks gives 4 + 8 = 12.
    return block.anonymous | asksForValues << 1 | block.isXref << 2 | block.isOverlay << 3 | block.dependent << 4;
}

void OdDbLayerTableRecord::setIsOff(bool off) {
    // The scope lives to the end of the method, so the edit falls within it. A detached layer has
    // no database to open one on.
    std::optional<OdDbChangeScope> display;
    if (database())
        display.emplace(*database(), OdDbChangeMode::Display);
    edit()->off = off;
}

void OdDbLayerTableRecord::setIsFrozen(bool frozen) {
    std::optional<OdDbChangeScope> display;
    if (database()) {
        // Raised before the scope opens and the record is touched. Thawing is allowed for any
        // layer.
        if (frozen && objectId() == database()->header().vars.clayer)
            throw OdError(eCannotFreezeCurrentLayer);
        display.emplace(*database(), OdDbChangeMode::Display);
    }
    edit()->frozen = frozen;
}

void OdDbLayerTableRecord::setTransparency(OdCmTransparency value) {
    // Only the alpha is compared and stored, so values that differ in their kind but not in alpha
    // count as equal.
    if (value.alpha() != transparency().alpha())
        setXData(kTransparencyApplication, {{1071, int64_t(OdCmTransparency::fromAlpha(value.alpha()).word())}});
}

OdString OdDbLayerTableRecord::description() const {
    return textAt(findXData(data(), kDescriptionApplication), 1);
}

void OdDbLayerTableRecord::setDescription(const OdString& text) {
    // The description is the second string of the data. The first is written back as it was,
    // because setXData() gets the application's whole list.
    if (text != description())
        setXData(kDescriptionApplication,
                 {{1000, textAt(findXData(data(), kDescriptionApplication), 0)}, {1000, text}});
}

OdString OdDbLayerTableRecord::plotStyleName() const {
    // With styles by colour the name follows from the colour index, so 7 gives "Color_7".
    // Otherwise it is the key under which the style's dictionary holds it.
    if (database() && database()->header().vars.pstylemode)
        return "Color_" + QString::number(data().color.colorIndex());
    return dictionaryKey(data().plotStyle);
}

bool OdDbLayerTableRecord::setPlotStyleName(const OdString& name) {
    if (!database() || database()->header().vars.pstylemode || name.isEmpty())
        return false;
    const OdDbUndoBlock step(*database());
    const OdDbObjectId names = database()->getPlotStyleNameDictionaryId();
    OdDbObjectId style = findInDictionary(names, {name});
    // An unknown name isn't refused but gets a placeholder in the dictionary, in the same undo
    // step as the layer's change.
    if (style.isNull())
        style = database()->addToDictionary(names, name, PlaceholderData());
    edit()->plotStyle = style;
    return true;
}

void OdDbLinetypeTableRecord::setDashes(const std::vector<double>& lengths) {
    const auto linetype = edit();
    linetype->dashes.clear();
    linetype->patternLength = 0;
    for (const double length : lengths) {
        linetype->dashes.push_back({length});
        // Gaps are negative lengths, so the absolute values are added: 0.5 and -0.25 make a
        // pattern of 0.75. A dot, 0, adds nothing.
        linetype->patternLength += std::abs(length);
    }
}

OdString OdDbViewTableRecord::getCategoryName() const {
    return viewText(data(), Category);
}

OdString OdDbViewTableRecord::getLayerState() const {
    return viewText(data(), LayerState);
}

void OdDbViewTableRecord::setCategoryName(const OdString& name) {
    // The view must be in a database only when the text really changes; setViewText() raises
    // eNoDatabase then.
    setViewText(*this, Category, name);
}

void OdDbViewTableRecord::setLayerState(const OdString& name) {
    setViewText(*this, LayerState, name);
}

/*
 * Compares block references by a table of rows and, apart from it, by named values: attributes and
 * dynamic properties. DrawingFacts::prepare has to run for a block before attributeDefinitions can
 * return anything for it, and attributesOf starts from those definitions. NamedSelection holds
 * which of the two groups count and offers both a comparison and a hash, which must stay in step:
 * what areEqual accepts may not differ in the exact part of the hash.
 */
#include "core/compare/engine/references_p.h"
#include "core/compare/engine/value_texts.h"
#include "core/drawing/block_queries.h"
#include "core/drawing/entity_text.h"
#include "kit/db/dynamic_properties.h"
#include "kit/db/extra_values.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/records/texts.h"

namespace WfDiffTr {

namespace {

using NamedValue = WfEntityPropertySet::NamedValue;

/// Anonymous blocks get a new number with each saving, which tells nothing: the contents decide.
std::optional<WfDiffText> blockName(const BlockReferenceData&, const Subject& subject) {
    const OdString* name = knownNameOf(effectiveBlockId(subject.id));
    if (!name)
        return std::nullopt;
    // Only names that begin with an asterisk lose their final digits: "*U123" is shown as it is
    // but gets "*u" as its third field, while "Door12" keeps its number as "door12". The limit of
    // 1 keeps the asterisk itself.
    int length = name->size();
    while (name->startsWith('*') && length > 1 && name->at(length - 1).isDigit())
        --length;
    return WfDiffText{*name, false, name->left(length).toCaseFolded()};
}

template <class Make> auto ofUnit(Make make) {
    return [make](const BlockReferenceData& reference) {
        // The unit belongs to the block's record, not to the reference. If the record cannot be
        // read, both unit rows are empty. blockUnit(0) only serves to deduce the type and is not
        // called.
        const auto* block = reference.block.data<BlockRecordData>();
        using Value = decltype(make(blockUnit(0)));
        return block ? std::optional<Value>(make(blockUnit(block->units))) : std::nullopt;
    };
}

WfDiffText textOf(const TaggedTextData& attribute) {
    return {attribute.multiline ? normalizeText(attribute.multiline->text, true) : normalizeText(attribute.text, false),
            false,
            {}};
}

WfDiffText textOf(const OdDbDynBlockReferenceProperty& property) {
    if (property.value.restype() == OdResBuf::kRtNone)
        return {};
    // Flip properties are known by their connection name, and their value is read as a truth value
    // to give a word instead of a number.
    if (property.connectionName == property.kFlipConnection)
        return {property.value.getBool() ? QT_TR_NOOP("已翻转") : QT_TR_NOOP("未翻转"), true, {}};
    return {dynamicPropertyValueText(property, property.value), false, {}};
}

void addValues(EntityHash& hash, const NamedValues& named) {
    for (const NamedValue& value : named.values)
        WfDiffTr::addTo(hash, value.name), WfDiffTr::addTo(hash, value.value);
}

bool haveEqualValues(const NamedValues& a, const NamedValues& b) {
    for (size_t i = 0; i < a.values.size(); ++i) {
        const WfDiffText* partner = partnerOf(a.values, i, b.values);
        // A value missing from b counts as a difference only if b's list is complete. With three
        // values in a and two in an incomplete b, the references are equal as long as those two
        // agree.
        if (partner ? partner->identity() != a.values[i].value.identity() : b.isComplete)
            return false;
    }
    // Pairs were compared above, so this pass only looks for values of b that a lacks.
    for (size_t i = 0; i < b.values.size(); ++i) {
        if (!partnerOf(b.values, i, a.values) && a.isComplete)
            return false;
    }
    return true;
}

} // namespace

void DrawingFacts::prepare(OdDbObjectId block) {
    const auto* record = block.data<BlockRecordData>();
    if (!record)
        return;
    // The entry is made even for a block without definitions, and clearing it allows a repeated
    // call for the same block without doubling them.
    std::vector<OdDbObjectId>& definitions = m_definitions[block];
    definitions.clear();
    for (const OdDbObjectId id : record->entities) {
        if (id.data<AttributeDefinitionData>())
            definitions.push_back(id);
    }
}

const std::vector<OdDbObjectId>& DrawingFacts::attributeDefinitions(OdDbObjectId block) const {
    // The static empty list gives the returned reference something lasting to refer to. An
    // unprepared block looks the same as one without attributes.
    static const std::vector<OdDbObjectId> none;
    const auto found = m_definitions.find(block);
    return found == m_definitions.end() ? none : found->second;
}

NamedValues attributesOf(const Subject& reference) {
    const char* const group = QT_TR_NOOP("属性");
    const auto& data = reference.data<BlockReferenceData>();
    NamedValues named;
    // Definitions come first as defaults, so an attribute that the reference lacks still shows the
    // definition's text. They need no null test, since prepare kept only ids that open as
    // definitions.
    for (const OdDbObjectId id : reference.drawing.attributeDefinitions(data.block)) {
        const auto* definition = id.data<AttributeDefinitionData>();
        named.values.push_back({group, definition->tag, textOf(*definition)});
    }
    // Sized before any extra attribute is appended, so only places from definitions can be taken.
    // With one definition "A" and two attributes "A", the first replaces the default and the
    // second is appended.
    std::vector<bool> isTaken(named.values.size());
    for (const OdDbObjectId id : data.attributes) {
        const auto* attribute = id.data<AttributeData>();
        if (!attribute)
            continue;
        size_t place = 0;
        while (place < isTaken.size() && (isTaken[place] || named.values[place].name != attribute->tag))
            ++place;
        if (place < isTaken.size()) {
            isTaken[place] = true;
            named.values[place].value = textOf(*attribute);
        } else {
            named.values.push_back({group, attribute->tag, textOf(*attribute)});
        }
    }
    return named;
}

NamedValues dynamicValuesOf(const Subject& reference) {
    NamedValues named;
    // The call also sets isComplete, on which haveEqualValues depends.
    for (const OdDbDynBlockReferenceProperty& property : dynamicPropertiesOf(reference.id, &named.isComplete)) {
        if (property.name != "Origin")
            named.values.push_back({QT_TR_NOOP("自定义"), property.name, textOf(property)});
    }
    return named;
}

const WfDiffText* partnerOf(const std::vector<NamedValue>& values, size_t index,
                            const std::vector<NamedValue>& kOthers) {
    const auto isNamesake = [&](const NamedValue& value) {
        // Groups are C strings, and equal texts may have different addresses, so strcmp compares
        // them.
        return value.name == values[index].name && strcmp(value.group, values[index].group) == 0;
    };
    // Repeated names are paired by their order. For the second "A" the rank is 1: the first
    // namesake on the other side lowers it to 0, the next one is returned. The result points into
    // the other list and is valid no longer than that.
    auto rank = std::count_if(values.begin(), values.begin() + ptrdiff_t(index), isNamesake);
    for (const NamedValue& other : kOthers) {
        if (isNamesake(other) && rank-- == 0)
            return &other.value;
    }
    return nullptr;
}

NamedSelection::NamedSelection(const WfDiffOptions& options)
    : attributes(options.isOn("CmpBlk") && options.isOn("CmpBlk_UserAttributes")),
      dynamicValues(options.isOn("CmpBlk") && options.isOn("CmpBlk_DynParams")) {}

bool NamedSelection::areEqual(const Subject& a, const Subject& b) const {
    // A group that is switched off counts as equal and is not even collected.
    return (!attributes || haveEqualValues(attributesOf(a), attributesOf(b))) &&
           (!dynamicValues || haveEqualValues(dynamicValuesOf(a), dynamicValuesOf(b)));
}

void NamedSelection::addTo(EntityHash& hash, const Subject& reference) const {
    if (attributes) {
        // Equal references may have their attributes in another order.
        Digest members;
        for (const NamedValue& value : attributesOf(reference).values) {
            EntityHash member;
            // Qualified because the member addTo hides the functions of that name in the
            // namespace.
            WfDiffTr::addTo(member, value.name);
            WfDiffTr::addTo(member, value.value);
            members += member.all;
        }
        hash.addExact(members);
    }
    // These may differ in equal references, where a file lost some.
    if (dynamicValues) {
        EntityHash values;
        addValues(values, dynamicValuesOf(reference));
        // Goes into the overall hash only and not through addExact, because haveEqualValues
        // forgives values missing from an incomplete list.
        hash.all.add(values.all);
    }
}

ComparedKind referenceKind() {
    const auto rows = rowsOf<BlockReferenceData>({
        {76, kGeometry, QT_TR_NOOP("块名称"), kAlways, blockName},
        {77, kGeometry, QT_TR_NOOP("位置"), kAlways,
         [](const BlockReferenceData& reference) { return planePointToWorld(reference.position, reference.normal); }},
        {78, kGeometry, QT_TR_NOOP("比例"), "Scale", &BlockReferenceData::scale},
        {79, kGeometry, QT_TR_NOOP("旋转"), "Rotation",
         [](const BlockReferenceData& reference) { return direction(reference.rotation); }},
        {84, kGeometry, QT_TR_NOOP("注释性"), "Annotative", isAnnotative},
        {80, kGeometry, QT_TR_NOOP("块单位"), "InsertUnits",
         ofUnit([](const BlockUnit& unit) { return Word{unit.name}; })},
        {81, kGeometry, QT_TR_NOOP("单位因子"), "Scaling",
         ofUnit([](const BlockUnit& unit) { return unit.millimetres; })},
        {kHiddenNormal, kGeometry, "", kAlways, &BlockReferenceData::normal, Hidden},
    });
    // The stored position lies in the plane of the normal, so both the row and the anchor convert
    // it to world coordinates. Any two references pass the match function.
    return {OdDbKind::BlockReference, "CmpBlk", allRows(commonRows(true, false), rows),
            [](const Subject& s) {
                const auto& reference = s.data<BlockReferenceData>();
                return planePointToWorld(reference.position, reference.normal).convert2d();
            },
            [](const Subject&, const Subject&) { return true; }};
}

} // namespace WfDiffTr

/*
 * Converts attributes with several lines between their MTextData and the form of older versions,
 * an ACAD_MLATT record in the extension dictionary. absorbLines() turns such a record into
 * `multiline` and erases it along with the attributes that held further lines.
 * odWriteAttributeLines() goes the other way, working on copies so that the database stays as it
 * is: it builds the record, or before vR13 has showLinesApart() add an attribute for each piece of
 * text. takeGroup() and groupsOf() are the two halves of the record's format and must agree on the
 * codes.
 */
#include "kit/db/exchange/attribute_lines.h"

#include "kit/db/database_p.h"
#include "kit/db/exchange/loader.h"
#include "kit/db/geometry/transform.h"
#include "kit/db/graphics_services.h"
#include "kit/db/records/all.h"
#include "kit/db/xdata.h"
#include "kit/ge/matrix.h"
#include "kit/text/paragraph_layout.h"

#include <algorithm>

using namespace OdDb;

namespace {

const char* const kKey = "ACAD_MLATT";
const char* const kTextBegin = "Embedded Object";
const char* const kFirstLineSuffix = "_001"; ///< Of the tag.

void takeGroup(MTextData& text, const OdResBuf& group, const OdDbDatabase& database) {
    switch (group.restype()) {
    // Both codes append, so a long text is put together again in the order of its groups.
    case 1:
    case 3: text.text += group.getString(); break;
    case 7:
        // An unknown style name leaves the style that absorbLines() took from the attribute.
        if (const OdDbObjectId style = database.findSymbol(OdDbTableType::TextStyle, group.getString());
            style.isValid())
            text.style = style;
        break;
    case 10: text.location = group.getPoint3d(); break;
    case 11: text.direction = group.getPoint3d().asVector(); break;
    case 210: text.normal = group.getPoint3d().asVector(); break;
    case 40: text.textHeight = group.getDouble(); break;
    case 41: text.width = group.getDouble(); break;
    case 46: text.height = group.getDouble(); break;
    case 42: text.actualWidth = group.getDouble(); break;
    case 43: text.actualHeight = group.getDouble(); break;
    case 44: text.lineSpacingFactor = group.getDouble(); break;
    case 71: text.attachment = group.getInt16(); break;
    case 72: text.flowDirection = group.getInt16(); break;
    case 73: text.lineSpacingStyle = group.getInt16(); break;
    default: break;
    }
}

// `multiline` must be set. The attribute must still have its plain tag, since group 2 is what
// absorbLines() restores the tag from.
OdResBufChain groupsOf(const TaggedTextData& attribute) {
    constexpr int kLongestPiece = 250;
    const MTextData& text = *attribute.multiline;
    // Reading starts behind the kTextBegin group, so the 40 and the 70s before it can't be taken
    // for properties of the text.
    OdResBufChain groups{{70, int64_t(attribute.is<AttributeData>() ? 2 : 4)},
                         {70, int64_t()},
                         {70, int64_t()}, // attributes for further lines
                         {40, 1.0},
                         {2, attribute.tag},
                         {1, kTextBegin},
                         {10, text.location},
                         {40, text.textHeight},
                         {41, text.width},
                         {46, text.height},
                         {71, int64_t(text.attachment)},
                         {72, int64_t(text.flowDirection)}};
    int written = 0;
    // 600 characters become two groups 3 of 250 and a group 1 of 100; 500 become one of each. An
    // empty text still gets its group 1.
    for (; text.text.size() - written > kLongestPiece; written += kLongestPiece)
        groups.emplace_back(3, text.text.mid(written, kLongestPiece));
    groups.emplace_back(1, text.text.mid(written));
    if (const auto* style = text.style.data<TextStyleData>())
        groups.emplace_back(7, style->name);
    // Adding the vectors to the origin makes points of them, the type in which takeGroup() reads
    // them back.
    groups.insert(groups.end(), {{210, OdGePoint3d() + text.normal},
                                 {11, OdGePoint3d() + text.direction},
                                 {42, text.actualWidth},
                                 {43, text.actualHeight},
                                 {73, int64_t(text.lineSpacingStyle)},
                                 {44, text.lineSpacingFactor}});
    return groups;
}

void eraseWithContents(OdDbObjectId first) {
    OdDbObjectIdArray ids{first};
    // Goes by index because the list grows while it is walked: what each record owns is added at
    // the end, until nothing new turns up.
    for (size_t next = 0; next < ids.size(); ++next) {
        if (!ids[next].isValid())
            continue;
        OdDbLoader::record(ids[next])->erased = true;
        const OdDbObjectIdArray owned = ownedBy(ids[next]);
        ids.insert(ids.end(), owned.begin(), owned.end());
    }
}

void takeFurtherLines(TaggedTextData& attribute, const OdResBufChain& items) {
    for (const OdResBuf& item : items) {
        const OdDbObjectId id = item.restype() == 340 ? item.getObjectId() : OdDbObjectId();
        const auto* line = id.data<TaggedTextData>();
        // Only another attribute of the same owner is taken. An id that leads back to this one or
        // to some other object must not be erased.
        if (!line || line == &attribute || line->owner != attribute.owner)
            continue;
        // "A" with the further lines "B" and "C" becomes "A B C", before the attributes of those
        // lines are erased.
        attribute.text += ' ' + line->text;
        eraseWithContents(id);
    }
}

/// With the dictionary, if it held nothing else.
void eraseRecord(TaggedTextData& attribute, OdDbObjectId id) {
    // Has to come before the entries are sorted out, since the record's own entry is dropped for
    // no longer being valid. Other entries without a valid object go with it.
    OdDbLoader::record(id)->erased = true;
    // Refers to the attribute's own field, so clearing it at the end also detaches the dictionary
    // from the attribute.
    OdDbObjectId& dictionary = attribute.extra.ensure().extensionDictionary;
    std::vector<DictionaryData::Entry>& entries = OdDbLoader::record<DictionaryData>(dictionary)->entries;
    entries.erase(std::remove_if(entries.begin(), entries.end(), [](auto& entry) { return !entry.object.isValid(); }),
                  entries.end());
    if (!entries.empty())
        return;
    OdDbLoader::record(dictionary)->erased = true;
    dictionary = {};
}

/// R12 has no such record. What the attribute looks like is shown by further ones, and it keeps the whole text unseen.
void showLinesApart(const OdDbDatabase& database, OdDbRecordCopies& copies) {
    const auto showsLines = [](const ObjectData& record) {
        const auto* attribute = record.as<AttributeData>();
        return attribute && attribute->multiline && !attribute->invisible &&
               !(attribute->flags & AttributeData::Invisible);
    };
    const auto explode = odDbGraphicsServices().explode;
    // Without an explode service the list is empty and the attributes are written as they are.
    for (const OdDbObjectId id : explode ? database.findObjects(showsLines) : OdDbObjectIdArray()) {
        const OdDbObjectId owner = id.ownerId();
        const auto& attribute = *id.data<AttributeData>();
        if (!owner.data() || owner.data()->kind != OdDbKind::BlockReference)
            continue;
        // The flag is set on the copy; `attribute` remains the record in the database.
        copies.copyOf<AttributeData>(id).flags |= AttributeData::Invisible;
        int number = 0;
        for (const RecordPtr& piece : explode(*attribute.multiline, &database)) {
            // Pieces that aren't text, or have no finite position, are left out and don't use up a
            // number.
            if (!piece->is<TextData>() || !piece->as<TextData>()->position.isFinite())
                continue;
            AttributeData line;
            static_cast<TextData&>(line) = *piece->as<TextData>();
            // The assignment above covers the whole TextData part, so the kind has to be set
            // again.
            line.kind = OdDbKind::Attribute;
            copyProperties(attribute, line);
            // The lines of NOTE are tagged NOTE_001, NOTE_002 and so on.
            line.tag = attribute.tag + QString("_%1").arg(++number, 3, 10, QChar('0'));
            copies.copyOf<BlockReferenceData>(owner).attributes.push_back(
                copies.add(makeRecord(std::move(line)), owner));
        }
    }
}

} // namespace

// Does nothing if the attribute is erased or has its `multiline` already, or if the record belongs
// to a dictionary other than the attribute's own.
void absorbLines(TaggedTextData& attribute, const OdDbDatabase& database) {
    const OdDbObjectId id = findExtension(attribute, {kKey});
    const auto* record = id.data<XrecordData>();
    if (!record || record->owner != attribute.extra->extensionDictionary || attribute.multiline || attribute.erased)
        return;
    // Without this mark there is no text to take, and the function leaves before anything was
    // changed.
    auto group = std::find(record->items.begin(), record->items.end(), OdResBuf(1, kTextBegin));
    if (group == record->items.end())
        return;
    // NOTE_001 becomes NOTE again if group 2 says NOTE; any other tag is kept.
    if (const OdResBuf* tag = findGroup(record->items, 2); tag && attribute.tag == tag->getString() + kFirstLineSuffix)
        attribute.tag = tag->getString();
    // Starts from the attribute's own properties, which hold wherever the record has no group for
    // them. A rotation of 90 degrees gives the direction (0,1,0) in the attribute's plane.
    MTextData& text = attribute.multiline.ensure();
    text.layer = attribute.layer;
    text.style = attribute.style;
    text.normal = attribute.normal;
    text.direction = OdGeMatrix3d::planeToWorld(attribute.normal) *
                     OdGeVector3d(std::cos(attribute.rotation), std::sin(attribute.rotation), 0);
    // The increment comes first and so steps over the mark, which is a group 1 itself and would
    // otherwise become part of the text.
    while (++group != record->items.end())
        takeGroup(text, *group, database);
    takeFurtherLines(attribute, record->items);
    eraseRecord(attribute, id);
}

void odWriteAttributeLines(const OdDbDatabase& database, DwgVersion version, OdDbRecordCopies& copies) {
    // From vR2018 on no copies are made, and the records stay as they are.
    if (version >= vR2018)
        return;
    if (version < vR13)
        return showLinesApart(database, copies);
    const auto hasLines = [](const ObjectData& record) {
        return record.is<TaggedTextData>() && record.as<TaggedTextData>()->multiline;
    };
    for (const OdDbObjectId id : database.findObjects(hasLines)) {
        auto& attribute = copies.copyOf<TaggedTextData>(id);
        // Built before the suffix is added, so that the record holds NOTE while the attribute goes
        // out as NOTE_001.
        OdResBufChain lines = groupsOf(attribute);
        attribute.tag += kFirstLineSuffix;
        // Only fills a gap: a text that the attribute has already is kept.
        if (attribute.text.isEmpty())
            attribute.text = odPlainText(attribute.multiline->text);

        // Refers to the field in the copy, so a new dictionary is attached to what is written and
        // not to the database's record.
        OdDbObjectId& dictionary = attribute.extra.ensure().extensionDictionary;
        if (!dictionary.data<DictionaryData>()) {
            DictionaryData own;
            own.hardOwner = true;
            dictionary = copies.add(makeRecord(std::move(own)), id);
        }
        copies.copyOf<XrecordData>(copies.entryOf<XrecordData>(dictionary, kKey)).items = std::move(lines);
    }
}

/*
 * Turns the groups of one record, from a text or a binary file, into typed values. start() sets
 * the record and the searched range from m_begin to m_end. A call that takes a group overwrites
 * its code with kTaken, so the next search passes over it, and what is left can be gathered at the
 * end by buffers() or proxy(), which therefore belong behind the calls for known fields. Symbol
 * names become ids of stubs in the piece, which stand in until the linker knows all symbols.
 * Ranges are narrowed for a while where one code has several meanings.
 */
#include "kit/dxf/reading/field_reader.h"

#include "kit/base/numbers.h"
#include "kit/db/geometry/body_reader.h"
#include "kit/dxf/fields/proxies.h"

#include <QtEndian>

#include <charconv>

namespace dxf {
namespace {

// Group 102 both opens and closes an application group; 1001 opens the extended data of one
// application.
constexpr int kApplicationGroup = 102, kApplicationName = 1001;

// The sizes are compared first because the views need not end in a zero, and so that a mere prefix
// doesn't match.
bool equalsNoCase(std::string_view a, std::string_view b) {
    return a.size() == b.size() && qstrnicmp(a.data(), b.data(), uint(a.size())) == 0;
}

/// Forgives blanks, a plus sign, a decimal comma, exponents marked with D, and those beyond all measure.
std::optional<double> parseSloppyReal(std::string_view text) {
    // The cut bounds the work on absurdly long text.
    std::string copy(trimmed(text).substr(0, 400));
    std::replace(copy.begin(), copy.end(), ',', '.');
    std::replace(copy.begin(), copy.end(), 'D', 'E');
    if (const auto value = odParseDouble(copy))
        return value;
    // Never read: from_chars leaves it alone when the number is out of range, so only the error
    // code counts.
    double ignored;
    // A minus behind the first character can only be that of the exponent, so the number is too
    // small: "1E-400" gives 0. Otherwise it is too large: "-1E400" gives -1e99 and "1E400" gives
    // 1e99.
    if (std::from_chars(copy.data(), copy.data() + copy.size(), ignored).ec == std::errc::result_out_of_range)
        return copy.find('-', 1) != copy.npos ? 0 : copy[0] == '-' ? -1e99 : 1e99;
    // A blank group counts as zero; any other text that gets here is no number.
    return copy.empty() ? std::optional(0.0) : std::nullopt;
}

// The size of the group decides, not its code. One byte is unsigned and the wider ones are signed:
// FF gives 255, but FF FF gives -1. A size that isn't listed gives 0.
int64_t binaryInteger(const Group& group) {
    switch (group.size) {
    case 1: return uint8_t(*group.data);
    case 2: return qFromLittleEndian<qint16>(group.data);
    case 4: return qFromLittleEndian<qint32>(group.data);
    case 8: return qFromLittleEndian<qint64>(group.data);
    default: return 0;
    }
}

/// Files of R12 may have y and z of a point twice, first as zeros. The last ones count.
void absorbRepeatedCoordinates(OdResBufChain& items) {
    // Compacts in place: the items before `kept` stay, and an absorbed one is simply not counted.
    size_t kept = 0;
    for (OdResBuf& item : items) {
        // The last kept item remains the point while its coordinates are absorbed. Behind a point
        // 1010, an item 1020 is 10 away and replaces y, then 1030 is 20 away and replaces z.
        auto* point = kept ? std::get_if<OdGePoint3d>(&items[kept - 1].value()) : nullptr;
        const int distance = point ? item.restype() - items[kept - 1].restype() : 0;
        if (distance == 10 || distance == 20)
            (distance == 10 ? point->y : point->z) = item.getDouble();
        else
            std::swap(items[kept++], item);
    }
    items.resize(kept);
}

} // namespace

FieldReader::FieldReader(const FileFacts& facts, OdDbLoader::Worker& worker, Piece& piece)
    : m_facts(facts), m_worker(worker), m_piece(piece) {}

// Has to come before any other read, since all of them search the range set here. The cache of
// names stays, because stubs are shared by all records of the piece.
void FieldReader::start(RawRecord& record) {
    m_record = &record;
    m_begin = record.groups.data();
    m_end = m_begin + record.groups.size();
    m_namesSymbols = false;
    m_elevation = 0;
    // Only records without subclass markers have their elevation in group 38 for points that lack
    // a z. LWPOLYLINE has a field of its own with that code, so the group must stay untaken there.
    if (!record.codes[kMarker] && record.type != "LWPOLYLINE")
        field(38, m_elevation);
}

// Values

double FieldReader::takeReal(Group& group) {
    // The old code is kept, since in a binary file it tells how the bytes are to be read.
    const int code = std::exchange(group.code, kTaken);
    double value = 0;
    if (m_facts.form != Form::Text) {
        // A real may be asked for where the code stands for an integer; then the bytes are read by
        // their width and converted.
        const bool isReal = OdDxfCode::isReal(OdDxfCode::type(code));
        value = isReal ? qFromLittleEndian<double>(group.data) : double(binaryInteger(group));
    } else if (group.bytes() == "0.0") {
        // A shortcut past the parser for one common spelling.
        return 0;
    } else if (const auto [stop, error] = std::from_chars(group.data, group.data + group.size, value);
               stop != group.data + group.size || error != std::errc()) {
        // The strict parser must use up the whole text; "1,5" stops at the comma and gets a second
        // chance here. NAN carries a failure on to the check below.
        value = parseSloppyReal(group.bytes()).value_or(NAN);
    }
    // Also catches infinities and NaNs that the file itself contains, so callers get finite
    // numbers only.
    if (std::isfinite(value))
        return value;
    note(OdDbNotices::Repaired, "number that can't be read");
    return 0;
}

int64_t FieldReader::takeInteger(Group& group) {
    // The group isn't marked yet: takeReal() below still needs its code to find the type.
    const bool isReal = OdDxfCode::isReal(OdDxfCode::type(group.code));
    if (const auto value = isReal                       ? std::nullopt
                           : m_facts.form != Form::Text ? binaryInteger(group)
                                                        : odParseInt(group.bytes())) {
        group.code = kTaken;
        return *value;
    }
    // Reached for codes of reals and for text such as "1.0" that is no integer. The clamp keeps
    // the cast defined, as int64_t ends near 9.22e18.
    return int64_t(std::clamp(takeReal(group), -9e18, 9e18));
}

// Handles are read as hexadecimal text in either form of file. The quick parser must use up all of
// it; blanks, for instance, lead to the second one, and what neither can read becomes 0, the null
// handle.
OdDbHandle FieldReader::takeHandle(Group& group) {
    group.code = kTaken;
    OdDbHandle value = 0;
    const char* end = group.data + group.size;
    const auto [stop, error] = std::from_chars(group.data, end, value, 16);
    return stop == end && error == std::errc() ? value : odParseHex(group.bytes()).value_or(0);
}

QByteArray FieldReader::takeBytes(Group& group) {
    group.code = kTaken;
    const QByteArray bytes(group.data, int(group.size));
    // Text files spell the bytes as hexadecimal digits, so "0AFF" gives two bytes; binary files
    // hold them as they are.
    return m_facts.form == Form::Text ? QByteArray::fromHex(bytes) : bytes;
}

// Empty both for a missing group and for a blank one, so callers can't tell these apart and use
// one fallback for both.
std::string_view FieldReader::takeWord(int code) {
    Group* group = find(code);
    if (!group)
        return {};
    group->code = kTaken;
    return trimmed(group->bytes());
}

double FieldReader::takeCoordinate(Group* expected, int code, double absent) {
    // Usually the coordinate stands right where it is expected, and no search is needed.
    Group* group = expected < m_end && expected->code == code ? expected : nullptr;
    // Some programs write all x first. Looking only a few groups ahead keeps lists of flat points cheap.
    for (Group* next = expected; !group && next < m_end && next < expected + 8 && next->code != code % 10 + 10; ++next)
        if (next->code == code)
            group = next;
    return group ? takeReal(*group) : absent;
}

void FieldReader::take(Group& group, OdGePoint2d& value) {
    // Has to be read before takeReal() overwrites it, as the codes of the other coordinates are
    // derived from it.
    const int code = group.code;
    value.x = takeReal(group);
    value.y = takeCoordinate(&group + 1, code + 10, 0);
}

void FieldReader::take(Group& group, OdGePoint3d& value) {
    const int code = group.code;
    value.x = takeReal(group);
    value.y = takeCoordinate(&group + 1, code + 10, 0);
    // If x is the last group of the range, two further on would lie beyond the end; std::min()
    // keeps the pointer within it. A missing z becomes the elevation from start(), a missing y
    // just 0.
    value.z = takeCoordinate(std::min(&group + 2, m_end), code + 20, m_elevation);
}

void FieldReader::take(Group& group, OdGeVector2d& value) {
    OdGePoint2d point;
    take(group, point);
    value = point.asVector();
}

void FieldReader::take(Group& group, OdGeVector3d& value) {
    OdGePoint3d point;
    take(group, point);
    value = point.asVector();
}

void FieldReader::take(Group& group, OdGeScale3d& value) {
    OdGePoint3d point;
    take(group, point);
    value = {point.x, point.y, point.z};
}

void FieldReader::take(Group& group, OdLineWeight& value) {
    const auto found = OdLineWeight(int16_t(takeInteger(group)));
    // Going to an index and back leaves a listed weight as it is and turns any other into a listed
    // one, which is how the change is noticed.
    value = odLineWeightFromIndex(odLineWeightIndex(found));
    if (value != found)
        note(OdDbNotices::Repaired, "line weight that isn't in the list");
}

void FieldReader::take(Group& group, OdString& value) {
    group.code = kTaken;
    value = m_facts.coding.decode(group.bytes());
}

void FieldReader::handle(int code, OdDbHandle& value) {
    if (Group* group = find(code))
        value = takeHandle(*group);
}

// Files cut in the middle of a character or an escape: join first.
void FieldReader::longText(OdString& text) {
    std::string joined;
    // All groups 3 come before the group 1, wherever they stand in the range.
    for (const int code : {3, 1})
        forEachRun(code, [&] {
            joined += m_begin->bytes();
            m_begin->code = kTaken;
        });
    // Assigns even when there were no groups, unlike field(), which then leaves its argument
    // alone.
    text = m_facts.coding.decode(joined);
}

void FieldReader::bytes(int code, QByteArray& value) {
    // Appends to what `value` already holds. Within a run m_begin is the group that was found, and
    // forEachRun() has looked up the next one before this one is marked.
    forEachRun(code, [&] { value += takeBytes(*m_begin); });
}

// A group 1 begins a line and a group 3 continues it: 1 "ab", 3 "cd", 1 "ef" give "abcd" and "ef"
// on two lines. The groups are read without being taken, and `text` stays as it was when there are
// none.
void FieldReader::bodyText(QByteArray& text) {
    QByteArray lines;
    for (Group* group = m_begin; group < m_end; ++group) {
        if (group->code == 1 && !lines.isEmpty())
            lines += '\n';
        if (group->code == 1 || group->code == 3)
            lines.append(group->data, int(group->size));
    }
    if (!lines.isEmpty())
        text = odMirrorBodyText(withoutCarets(QString::fromLatin1(lines)).toLatin1()) + '\n';
}

// References

OdDbObjectId FieldReader::idOfName(Table table, std::string_view name) {
    if (name.empty())
        return {};
    OdDbObjectId& id = m_names[size_t(table)][name];
    if (id.isNull()) {
        NameStub& stub = m_piece.names.emplace_back();
        stub.table = table;
        stub.name = m_facts.coding.decode(name);
        id = OdDbObjectId(&stub);
    }
    return id;
}

void FieldReader::name(int code, Table table, OdDbObjectId& id, std::string_view fallback) {
    const std::string_view found = takeWord(code);
    id = idOfName(table, found.empty() ? fallback : found);
    // Tells the linker to look through all ids of this record for stubs.
    m_namesSymbols = true;
}

// Leaves m_namesSymbols alone, because the linker replaces the layer of an entity in any case. An
// entity that names nothing but its layer is thus spared the full walk.
void FieldReader::layerName(OdDbObjectId& id) {
    const std::string_view found = takeWord(8);
    id = idOfName(Table::Layer, found.empty() ? "0" : found);
}

void FieldReader::linetypeName(OdDbObjectId& id) {
    const std::string_view found = takeWord(6);
    // Makes no stub and sets no flag, so the usual linetype costs the linker nothing.
    if (equalsNoCase(found, "ByLayer"))
        return;
    id = idOfName(Table::Linetype, found);
    m_namesSymbols = true;
}

void FieldReader::arrowName(int code, OdDbObjectId& id) {
    name(code, Table::Block, id, {});
    // An empty name has no stub to mark. As stubs are shared, the mark holds for every use of this
    // block name in the piece.
    if (NameStub* stub = NameStub::of(id))
        stub->isArrow = true;
}

// Searching

Group* FieldReader::findMarker(std::string_view name) {
    for (Group* group = find(kMarker); group; group = search(group + 1, kMarker))
        if (trimmed(group->bytes()) == name)
            return group;
    return nullptr;
}

size_t FieldReader::count(int code) {
    // find() first asks the record's table of codes, so a code that is absent costs no pass over
    // the groups. Taken groups don't count.
    return find(code) ? size_t(std::count_if(m_begin, m_end, [&](Group& group) { return group.code == code; })) : 0;
}

void FieldReader::skip(int code) {
    Group* group = find(code);
    if (!group)
        return;
    // The y and z have to go along with the x, or they would turn up later among the groups that
    // are left.
    if (OdGePoint3d ignored; OdDxfCode::type(code) == OdDxfCode::Point)
        take(*group, ignored);
    group->code = kTaken;
}

int64_t FieldReader::peek(int code) {
    const Group* group = find(code);
    if (!group)
        return 0;
    // takeInteger() marks what it reads, so it gets a copy and the group itself stays available.
    Group copy = *group;
    return takeInteger(copy);
}

int FieldReader::firstCode() {
    const Group* first = std::find_if(m_begin, m_end, [](Group& group) { return group.code != kTaken; });
    // An empty or used-up range gives kTaken, which no real group code equals.
    return first == m_end ? kTaken : first->code;
}

bool FieldReader::comesLast(int code, int rival) {
    Group* group = find(code);
    return group && !search(group, rival);
}

void FieldReader::skipPast(const char* marker) {
    // Moves the beginning of the current range for good; only the end of an enclosing narrowed()
    // brings it back.
    if (Group* group = findMarker(marker))
        m_begin = group + 1;
}

// What has no description

OdResBuf FieldReader::takeBuffer(Group& group, bool keepsFlatPoints) {
    const int code = group.code;
    const OdDxfCode::Type type = OdDxfCode::type(code);
    // The type of the argument picks the overload of take(); its value is just a place to read
    // into.
    const auto as = [&](auto value) {
        take(group, value);
        return OdResBuf(code, std::move(value));
    };
    // Looks at exact places only: y must be the next group and z the one after it.
    const auto follows = [&](int distance) {
        return m_end - &group > distance && (&group)[distance].code == code + 10 * distance;
    };
    // A layer is kept as a reference, not as text, so that it follows the symbol; the linker must
    // therefore visit this record.
    if (code == 1003) {
        group.code = kTaken;
        m_namesSymbols = true;
        return {code, idOfName(Table::Layer, trimmed(group.bytes()))};
    }
    if (OdDxfCode::isObjectId(type) || code == 1005)
        return as(OdDbObjectId());
    if (type == OdDxfCode::Handle)
        return {code, int64_t(takeHandle(group))};
    if (type == OdDxfCode::BinaryChunk)
        return {code, takeBytes(group)};
    if (OdDxfCode::isInteger(type))
        return {code, cutToWidth(takeInteger(group), type)};
    // With keepsFlatPoints, 10 and 20 without a 30 stay separate items, so that writing them again
    // adds no z that the file didn't have. Without it they become one point whose z is 0.
    if (type == OdDxfCode::Point && (!keepsFlatPoints || (follows(1) && follows(2)))) {
        const bool hasY = follows(1), hasZ = hasY && follows(2);
        return {code, OdGePoint3d{takeReal(group), hasY ? takeReal((&group)[1]) : 0, hasZ ? takeReal((&group)[2]) : 0}};
    }
    return OdDxfCode::isReal(type) ? as(0.0) : as(OdString());
}

void FieldReader::takeBuffers(Group* begin, Group* end, OdResBufChain& chain, bool keepsFlatPoints) {
    // takeBuffer() may look beyond `end`, as far as m_end, and marks the y and z it uses; the
    // check of the code then skips them here.
    for (Group* group = begin; group < end; ++group)
        if (group->code != kTaken && OdDxfCode::type(group->code) != OdDxfCode::Unknown)
            chain.push_back(takeBuffer(*group, keepsFlatPoints));
}

void FieldReader::buffers(OdResBufChain& chain) {
    takeBuffers(m_begin, m_end, chain, false);
}

void FieldReader::carried(const char* lastKnownMarker, OdResBufChain& groups) {
    // Without the known marker, or without another one behind it, nothing is carried. The other
    // marker itself is among the groups that are.
    Group* known = findMarker(lastKnownMarker);
    if (Group* first = known ? search(known + 1, kMarker) : nullptr)
        takeBuffers(first, m_end, groups, true);
}

void FieldReader::proxyContents(ClassData& originalClass, CarriedData& contents, bool isEntity, QByteArray& graphics) {
    OdResBufChain& groups = contents.groups;
    // The record's name is the first guess at the class; a class number in the shell, read below,
    // overrides it.
    originalClass.dxfName = m_facts.coding.decode(m_record->type);
    const auto named = m_facts.classesByName.find(originalClass.dxfName);
    size_t classIndex = named == m_facts.classesByName.end() ? SIZE_MAX : named->second;
    if (isShell(groups)) {
        // The number holds for this file only, and the picture has a field of its own.
        auto group = groups.begin();
        for (; group != groups.end() && isShellHead(group->restype()); ++group)
            if (group->restype() == kClassNumberCode)
                classIndex =
                    size_t(std::exchange(*group, {kClassNumberCode, int64_t(0)}).getInt64() - kFirstClassNumber);
        if (isEntity && group != groups.end() && (group->restype() == 92 || group->restype() == 160)) {
            auto end = group + 1;
            // The picture in the shell replaces whatever `graphics` held before. Its size group
            // and chunks are then erased, so that it isn't kept twice.
            for (graphics.clear(); end != groups.end() && end->restype() == 310; ++end)
                graphics += end->getBinaryChunk();
            groups.erase(group, end);
        }
    }
    if (classIndex < m_facts.classes.size())
        originalClass = m_facts.classes[classIndex];
    // Set afterwards, because the assignment above replaces the whole description.
    originalClass.isEntity = isEntity;
    note(OdDbNotices::Unknown, originalClass.dxfName);
    // Out of their shell, the bits can go back into a DWG file.
    if (const auto streams = isShell(groups) ? streamsInShell(groups, version()) : std::nullopt;
        streams && fitsInShell(originalClass, *streams, version())) {
        contents.streams.ensure() = *streams;
        groups = {};
    }
}

void FieldReader::proxy(ProxyEntityData& entity) {
    OdResBufChain& groups = entity.contents.groups;
    // The groups of the unknown subclasses go first, so that bytes() finds only the chunks 310
    // that are left in the common part.
    carried("AcDbEntity", groups);
    bytes(310, entity.graphics);
    entity.graphicsVersion = version();
    // A record without markers can't be divided, so all of it is carried except linetype, layer,
    // colour and the paper space flag, which every entity has as fields.
    if (!m_record->codes[kMarker]) {
        for (Group* group = m_begin; group < m_end; ++group)
            if (const int code = group->code; code != 6 && code != 8 && code != 62 && code != 67)
                takeBuffers(group, group + 1, groups, true);
    }
    proxyContents(entity.originalClass, entity.contents, true, entity.graphics);
    // Streams bring a version of their own, which may differ from that of the file.
    if (entity.contents.streams)
        entity.graphicsVersion = entity.contents.streams->version;
}

void FieldReader::proxy(ProxyObjectData& object) {
    takeBuffers(m_begin, m_end, object.contents.groups, true);
    QByteArray noGraphics;
    proxyContents(object.originalClass, object.contents, false, noGraphics);
}

// The frame of an object

void FieldReader::extendedData(ObjectData& record) {
    // Remembered before anything is taken, as the compaction below starts here.
    Group* const first = find(kApplicationName);
    if (!first)
        return;
    // A run reaches to the next 1001 or to the end, and may contain groups below 1000 that are no
    // extended data; the loop passes over those.
    forEachRun(kApplicationName, [&] {
        XData xdata;
        name(kApplicationName, Table::RegApp, xdata.application, "ACAD");
        for (Group* group = m_begin; group < m_end; ++group)
            if (group->code >= 1000)
                takeBuffers(group, group + 1, xdata.items, false);
        absorbRepeatedCoordinates(xdata.items);
        record.extra.ensure().xdata.push_back(std::move(xdata));
    });
    // What else stands among it belongs to the object.
    m_end = std::remove_if(first, m_end, [](const Group& group) { return group.code == kTaken; });
}

void FieldReader::applicationGroups(ObjectData& record) {
    for (Group* open = find(kApplicationGroup); open;) {
        Group* const close = search(open + 1, kApplicationGroup);
        // A group that is never closed stays untaken, since its extent is unknown.
        if (!close)
            return;
        const std::string_view name = trimmed(open->bytes());
        auto read = [&] {
            if (name == "{ACAD_XDICTIONARY")
                field(360, record.extra.ensure().extensionDictionary);
            else if (name == "{ACAD_REACTORS")
                each(330, record.extra.ensure().reactors);
            else if (name != "{BLKREFS") // the database knows the references of a block by itself
                buffers(record.extra.ensure().applicationGroups);
        };
        // Both braces lie in the range, so buffers() keeps them and the group can be written again
        // as it was.
        narrowed(open, close + 1, read);
        // Marks what the branches above didn't take, lest its codes be mistaken for fields of the
        // object.
        std::for_each(open, close + 1, [](Group& group) { group.code = kTaken; });
        open = search(close, kApplicationGroup);
    }
}

// Extended data goes first, because it cuts the range that all later calls search.
void FieldReader::objectFrame(ObjectData& record, Item& item) {
    extendedData(record);
    // Behind the first marker of an object, these codes mean other things.
    const bool isEntity = record.is<EntityData>();
    // In a DIMSTYLE, code 5 is not the handle, which has code 105 there.
    const int handleCode = record.is<DimStyleData>() ? 105 : 5;
    upTo(kMarker, [&] {
        // Must precede the owner: reactors have code 330 too, and the first of them would be taken
        // for it.
        applicationGroups(record);
        field(handleCode, item.id);
        field(330, item.owner);
    });
    // Block records may have such groups behind their markers as well.
    if (record.is<BlockRecordData>())
        applicationGroups(record);
    // A second look, now over the whole record, for a handle that didn't stand before the first
    // marker.
    if (item.id.isNull() && (isEntity || record.is<SymbolData>()))
        field(handleCode, item.id);
    m_piece.hasMarkers |= m_record->codes[kMarker];
}

} // namespace dxf

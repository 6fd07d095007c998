/*
 * Turns the framed bits of one DWG object into a record of the database and reports what the
 * linker needs. read() opens the frame, refuses what is damaged or out of place and calls
 * decode(), which tries the record of the known type first and may fall back to a proxy that
 * carries the contents. Both ways go through readStart(), then the fields, then checkEnd(). Work
 * that needs other objects gathers in m_io.later until finish() runs it. A failed attempt discards
 * its record and cuts that list back, so no waiting work touches a dead record.
 */
#include "kit/dwg/objects/object_reader.h"

#include "kit/db/exchange/older_forms.h"
#include "kit/dwg/objects/all_kinds.h"

namespace dwg {
namespace {

// Picks the creating function by the number of the kind, so the order of the RecordList must be
// that of OdDbKind; a type out of place would create the wrong record.
template <class... Data>
ObjectData* create(RecordList<Data...>, OdDbLoader::Worker& worker, OdDbKind kind, OdDbObjectId id) {
    using Create = ObjectData* (*)(OdDbLoader::Worker&, OdDbObjectId);
    static constexpr Create kTable[] = {
        [](OdDbLoader::Worker& in, OdDbObjectId with) -> ObjectData* { return in.create<Data>(with); }...};
    return kTable[size_t(kind)](worker, id);
}

ObjectData* create(OdDbLoader::Worker& worker, const ObjectType& type, OdDbObjectId id) {
    ObjectData* record = create(AllRecords(), worker, type.kind, id);
    if (!record)
        throw Damage("its handle is in use");
    if (type.variant)
        setVariant(*record, type.variant);
    return record;
}

void readStart(FieldReader& io, const ObjectFrame& frame, ObjectData& record) {
    // The streams are copied, so the frame keeps its place behind the handle and decode() can
    // start over from it for a proxy.
    io.in = frame.streams;
    io.own = frame.handle;
    BitReader& data = io.in.data;
    // A size of zero ends the list. An application's handle may be relative to that of the object,
    // which is why absolute() gets it.
    while (const size_t size = data.bs()) {
        const OdDbObjectId application = io.idOf(data.h().absolute(frame.handle));
        record.extra.ensure().xdata.push_back({application, readGroups(io, size, GroupForm::ExtendedData)});
    }

    auto* entity = record.as<EntityData>();
    if (entity && data.b()) {
        // A kind that we know is drawn from its fields, and has no use for this picture of it.
        const uint64_t size = io.since(vR2010) ? data.bll() : data.rl();
        data.need(size);
        if (auto* proxy = record.as<ProxyEntityData>()) {
            io.bytes(proxy->graphics, size);
            proxy->graphicsVersion = io.version();
        } else {
            data.skip(8 * size);
        }
    }
    // Here these files tell where the streams part, in bits from frame.start. It has to be read
    // behind the picture and before the common fields.
    if (io.until(vR14))
        io.in.split(frame.start + data.rl(), false);
    if (entity)
        entityStart(io, *entity);
    else
        ownership(io, record, true, false);
}

// Runs once after the fields, so a record that was filled from beyond its end is still thrown away
// by the caller's catch.
void checkEnd(const FieldReader& io) {
    if (io.in.overrun())
        throw Damage("its fields run past its end");
}

} // namespace

ClassIndex::Entry* ClassIndex::find(unsigned number) {
    if (number < kFirstClass)
        return nullptr;
    // An empty entry goes in before the search. If the file doesn't list the number it stays
    // empty, so the next object with that number gets null without another search.
    const auto [place, isNew] = m_entries.try_emplace(number);
    std::optional<Entry>& entry = place->second;
    if (isNew) {
        const auto listed =
            std::find_if(m_classes.begin(), m_classes.end(), [&](auto& one) { return one.number == number; });
        if (listed == m_classes.end())
            return nullptr;
        entry = {listed->data, typeOfClass(listed->data)};
        for (OdString* text : {&entry->data.dxfName, &entry->data.className, &entry->data.application})
            text->detach();
    }
    // Entries of an unordered_map stay where they are when others are added, so decode() may hold
    // this pointer while decodeProxy() looks up another class.
    return entry ? &*entry : nullptr;
}

void ClassIndex::reportUnknown(OdDbNotices& notices) const {
    for (const auto& [number, entry] : m_entries)
        if (entry && entry->unknownObjects)
            notices.add(OdDbNotices::Unknown, entry->data.dxfName, entry->unknownObjects);
}

// Keeps references to the class list and the loader, so both must outlive the reader.
ObjectReader::ObjectReader(const OpenFile& file, const std::vector<FileClass>& classes, const Roots& roots,
                           OdDbLoader& loader, unsigned worker)
    : m_section(file.sections[Section::Objects]), m_classes(classes), m_loader(loader), m_worker(loader.worker(worker)),
      m_io(file.start, m_worker, roots) {}

LinkEntry ObjectReader::read(const ObjectPlace& place) {
    const OdDbObjectId id = m_io.idOf(place.handle);
    // Marks how much waiting work belongs to earlier objects; the catch below cuts back to it.
    const size_t laterBefore = m_io.later.size();
    try {
        const ObjectFrame frame = openObject(m_section, place.offset, m_io.version());
        if (frame.handle != place.handle)
            throw Damage("another object stands in its place");
        if (!frame.intact && !m_loader.isRecovering())
            throw Damage("its checksum is wrong");
        // Viewports of old files have entries in a table that says nothing that they don't.
        if (frame.type == kViewportHeaderTable || frame.type == kViewportHeader || frame.type == kEmptyTable ||
            frame.type == kEmptyEntry)
            return {};
        const ObjectData* record = decode(frame, id);
        if (!frame.intact)
            m_loader.notices().add(OdDbNotices::Repaired, "object with a wrong checksum, read as it is");
        // The lists are filled after decoding has succeeded, so they name no discarded record.
        if (listsMembers(*record))
            m_owners.push_back(id);
        if (mayHaveOlderForm(*record))
            m_olderForms.push_back(id);
        return {id, record->owner, m_io.nextEntity, roleOf(*record)};
    } catch (const Damage& damage) {
        OdDbLoader::discard(id);
        m_io.later.resize(laterBefore);
        m_loader.damage(QStringLiteral("damaged object: ") + damage.what());
        return {};
    }
}

void ObjectReader::finish() {
    // The list is emptied before its work runs, so what that work adds waits for the next call.
    for (const auto& work : std::exchange(m_io.later, {}))
        work(m_loader.database());
}

// Chooses between a known record and a proxy. Code 19 is a line by its fixed type, 499 has no type
// and, with a right checksum, becomes a proxy, and a class number such as 500 needs an entry in
// the list or is refused.
ObjectData* ObjectReader::decode(const ObjectFrame& frame, OdDbObjectId id) {
    const ClassIndex::Entry* listed = m_classes.find(frame.type);
    if (frame.type >= kFirstClass && !listed)
        throw Damage("its class is not listed");
    if (const ObjectType* type = listed ? listed->type : typeOfCode(frame.type)) {
        const size_t laterBefore = m_io.later.size();
        try {
            return decodeKnown(frame, id, *type, listed ? &listed->data : nullptr);
        } catch (const Damage&) {
            // With a right checksum it is rather a form that we don't know, and worth keeping as it is.
            if (!frame.intact || (type->kind >= OdDbKind::SymbolTable && type->kind <= SymbolData::kLastKind))
                throw;
            // The proxy is created under the same id, so the half-read record must be gone first.
            OdDbLoader::discard(id);
            m_io.later.resize(laterBefore);
        }
    } else if (!frame.intact && !listed) {
        throw Damage("its type is unknown");
    }
    // Without a listed class the code itself supplies the name and decides between entity and
    // object.
    const ClassData entry = listed ? listed->data : classOfCode(frame.type);
    return entry.isEntity ? decodeProxy<ProxyEntityData>(frame, id, entry)
                          : decodeProxy<ProxyObjectData>(frame, id, entry);
}

ObjectData* ObjectReader::decodeKnown(const ObjectFrame& frame, OdDbObjectId id, const ObjectType& type,
                                      const ClassData* entry) {
    ObjectData* record = create(m_worker, type, id);
    readStart(m_io, frame, *record);
    exchangeKind(m_io, *record);
    if (entry && isViewportReference(*entry)) {
        ExtraData& extra = record->extra.ensure();
        extra.ownClass = *entry;
        viewportOfReference(m_io, extra);
        // Waits in the list so that a failure in checkEnd() takes it back too. WritePlan compares
        // this version with that of the file to write when it decides whether such references keep
        // their class.
        m_io.later.push_back([this](const OdDbDatabase&) { m_loader.fileInfo().viewReferences = m_io.version(); });
    }
    checkEnd(m_io);
    if (m_io.in.data.left() >= 8) // less may be padding
        m_loader.notices().add(OdDbNotices::Skipped, "unknown fields at the end of " + dxfName(*record));
    return record;
}

template <class Proxy>
ObjectData* ObjectReader::decodeProxy(const ObjectFrame& frame, OdDbObjectId id, const ClassData& entry) {
    auto& record = *static_cast<Proxy*>(create(m_worker, ObjectType{Proxy::kFirstKind}, id));
    record.originalClass = entry;
    readStart(m_io, frame, record);
    DwgStreamsData& streams = record.contents.streams.ensure();
    if (frame.type == kProxyEntity || frame.type == kProxyObject) {
        // A shell names its original class by number. If that isn't listed, the proxy keeps the
        // entry made from the shell's own code.
        if (const ClassIndex::Entry* original = m_classes.find(unsigned(proxyShell(m_io, 0, streams))))
            record.originalClass = original->data;
    } else {
        exchangeKind(m_io, record);
    }
    checkEnd(m_io);
    // Zero marks an object that went by class. A fixed code is kept, since
    // WritePlan::formOfProxy() can write the object under it again.
    streams.fixedType = frame.type < kFirstClass ? frame.type : 0;
    // Contents that came apart into groups or values don't count as unknown.
    if (!record.contents.groups.empty() || !streams.values.empty())
        return &record;
    // Objects of a listed class are counted and reported together by reportUnknown(); the others
    // give a notice each.
    if (ClassIndex::Entry* listed = m_classes.find(frame.type))
        ++listed->unknownObjects;
    else
        m_loader.notices().add(OdDbNotices::Unknown, record.originalClass.dxfName);
    return &record;
}

// Takes the same steps as decodeKnown() up to the fields of the kind, but the record has no id and
// belongs to the caller.
RecordPtr peekObject(FieldReader& io, const ObjectFrame& frame, const ObjectType& type) {
    RecordPtr record = makeRecord(type.kind);
    setVariant(*record, type.variant);
    readStart(io, frame, *record);
    exchangeKind(io, *record);
    return record;
}

} // namespace dwg

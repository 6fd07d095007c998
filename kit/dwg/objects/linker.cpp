/*
 * Makes member lists whole after reading. linkMembers() first runs link() for the given owners,
 * which cleans each list or follows its chain, and then adoptTheRest() hands out what remains.
 * Both steps share the entries, where a role of None means that the object has been taken or
 * belongs in no list. Places and entries run in parallel, and the places must be sorted by handle,
 * because unlisted() does a binary search in them.
 */
#include "kit/dwg/objects/linker.h"

#include "kit/db/records/all.h"

namespace dwg {
namespace {

struct MemberList {
    OdDbObjectIdArray* ids = nullptr;
    Role role = Role::None;
};

// The pointer leads into the record itself, so edits to the list change the record. A record
// without members gives null and Role::None.
MemberList memberListOf(ObjectData* record) {
    if (!record)
        return {};
    if (auto* block = record->as<BlockRecordData>())
        return {&block->entities, Role::InBlock};
    if (auto* polyline = record->as<VertexOwnerData>())
        return {&polyline->vertices, Role::Vertex};
    if (auto* reference = record->as<BlockReferenceData>())
        return {&reference->attributes, Role::Attribute};
    if (auto* table = record->as<SymbolTableData>())
        return {&table->records, Role::Symbol};
    return {};
}

// Takes symbol records only: the distance from the first symbol kind is the index, so kByKind must
// follow the order of the kinds.
OdDbTableType tableOf(const ObjectData& symbol) {
    using Table = OdDbTableType;
    constexpr Table kByKind[] = {Table::Block, Table::Layer,    Table::Linetype, Table::TextStyle, Table::DimStyle,
                                 Table::View,  Table::Viewport, Table::Ucs,      Table::RegApp};
    return kByKind[size_t(symbol.kind) - size_t(SymbolData::kFirstKind)];
}

class Linker {
public:
    Linker(OdDbLoader& loader, DwgVersion version, const ObjectPlaces& places, OdSpan<LinkEntry> entries)
        : m_loader(loader), m_chained(version <= vR2000), m_places(places), m_entries(entries) {}

    // The owner must have a record with a member list, as neither is checked here. Tables go
    // through keepSymbols() even in versions whose other lists are chained.
    void link(OdDbObjectId owner) {
        ObjectData* record = OdDbLoader::record(owner);
        const MemberList list = memberListOf(record);
        if (auto* table = record->as<SymbolTableData>())
            keepSymbols(owner, *table);
        else if (m_chained)
            followChain(owner, list);
        else
            keepPresent(owner, list);
    }

    // To be called once, after the last link(): it moves m_homeless out, and any earlier it would
    // append objects that a later list still names.
    IdSet adoptTheRest() {
        size_t adopted = 0;
        for (const LinkEntry& entry : m_entries) {
            if (entry.role == Role::None)
                continue;
            ObjectData* record = OdDbLoader::record(entry.id);
            const MemberList list = memberListOf(OdDbLoader::record(record->owner));
            // A symbol goes by its kind, not by the owner it names, which may be missing or a
            // table of another type.
            if (entry.role == Role::Symbol) {
                adoptSymbol(m_loader, entry.id);
                ++adopted;
            } else if (list.role == entry.role) {
                list.ids->push_back(entry.id);
                ++adopted;
            } else if (!record->owner.isValid()) { // else it may be one of the few entities that live in dictionaries
                m_homeless.insert(entry.id);
            }
        }
        if (adopted)
            m_loader.notices().add(OdDbNotices::Repaired, "object that its owner didn't list", adopted);
        return std::move(m_homeless);
    }

private:
    /// The entry of an object that no list has taken yet, if it has that role.
    LinkEntry* unlisted(OdDbHandle handle, Role role) {
        // Members mostly follow each other.
        if (++m_last >= m_places.size() || m_places[m_last].handle != handle) {
            const auto before = [](const ObjectPlace& place, OdDbHandle wanted) { return place.handle < wanted; };
            m_last = size_t(std::lower_bound(m_places.begin(), m_places.end(), handle, before) - m_places.begin());
            if (m_last == m_places.size() || m_places[m_last].handle != handle)
                return nullptr;
        }
        // A taken object has role None and is refused, which ends a chain that runs in a circle
        // and drops a second mention in a list.
        return m_entries[m_last].role == role ? &m_entries[m_last] : nullptr;
    }

    void followChain(OdDbObjectId owner, MemberList list) {
        // Only the first and last ids are used, as the ends of the chain. With ends A and D and B
        // missing, the list becomes A alone; C and D follow in adoptTheRest() if they name this
        // owner.
        const OdDbObjectIdArray ends = std::exchange(*list.ids, {});
        if (ends.empty())
            return;
        for (LinkEntry* entry = unlisted(ends.front().handle(), list.role); entry && entry->owner == owner;
             entry = unlisted(entry->next, list.role)) {
            entry->role = Role::None;
            list.ids->push_back(entry->id);
            if (entry->id == ends.back())
                break;
        }
    }

    bool take(OdDbObjectId id, OdDbObjectId owner, Role role) {
        // In an ordered list the next id matches the next entry, so the handle comes from m_places
        // and unlisted() finds it without a search.
        const bool isNext = m_last + 1 < m_entries.size() && !id.isNull() && m_entries[m_last + 1].id == id;
        LinkEntry* entry = unlisted(isNext ? m_places[m_last + 1].handle : id.handle(), role);
        if (!entry)
            return false;
        entry->role = Role::None;
        // The list outranks the owner that the object names, and the first list to take an object
        // keeps it.
        if (entry->owner != owner)
            OdDbLoader::record(id)->owner = owner;
        return true;
    }

    void keepPresent(OdDbObjectId owner, MemberList list) {
        const auto absent = [&](OdDbObjectId id) { return !take(id, owner, list.role); };
        list.ids->erase(std::remove_if(list.ids->begin(), list.ids->end(), absent), list.ids->end());
    }

    void keepSymbols(OdDbObjectId id, SymbolTableData& table) {
        // The first table of a type becomes the known one, unless the header already names one of
        // that type.
        OdDbObjectId& known = m_loader.header().tables[size_t(table.type)];
        const auto* other = known.data<SymbolTableData>();
        if (!other || other->type != table.type)
            known = id;
        const auto foreign = [&](OdDbObjectId symbol) {
            return !symbol.data<SymbolData>() || tableOf(*symbol.data()) != table.type || known != id;
        };
        // A second table of the same type loses all its symbols here. This must come before
        // keepPresent(), which would mark them as taken; with their entries untouched,
        // adoptTheRest() moves them into the known table.
        table.records.erase(std::remove_if(table.records.begin(), table.records.end(), foreign), table.records.end());
        keepPresent(id, {&table.records, Role::Symbol});
    }

    OdDbLoader& m_loader;
    bool m_chained;
    const ObjectPlaces& m_places;
    OdSpan<LinkEntry> m_entries;
    size_t m_last = 0;
    IdSet m_homeless;
};

} // namespace

// Sequence ends, block begins and block ends are entities that no member list holds, so they must
// be sorted out before the fallback to InBlock.
Role roleOf(const ObjectData& record) {
    if (!record.is<EntityData>())
        return record.is<SymbolData>() ? Role::Symbol : Role::None;
    if (record.is<VertexData>() || record.is<FaceRecordData>())
        return Role::Vertex;
    if (record.is<SequenceEndData>() || record.is<BlockBeginData>() || record.is<BlockEndData>())
        return Role::None;
    return record.is<AttributeData>() ? Role::Attribute : Role::InBlock;
}

// A reference without attributes needs no linking; attributes that name it as owner still reach it
// through adoptTheRest().
bool listsMembers(const ObjectData& record) {
    const auto* reference = record.as<BlockReferenceData>();
    return reference ? !reference->attributes.empty()
                     : record.is<VertexOwnerData>() || record.is<BlockRecordData>() || record.is<SymbolTableData>();
}

void adoptSymbol(OdDbLoader& loader, OdDbObjectId symbol) {
    const OdDbTableType type = tableOf(*symbol.data());
    OdDbObjectId& table = loader.header().tables[size_t(type)];
    // A header id that doesn't lead to a table of this type is replaced by a new table.
    if (const auto* known = table.data<SymbolTableData>(); !known || known->type != type) {
        table = loader.newId();
        loader.worker().create<SymbolTableData>(table)->type = type;
    }
    OdDbLoader::record<SymbolTableData>(table)->records.push_back(symbol);
    OdDbLoader::record(symbol)->owner = table;
}

IdSet linkMembers(OdDbLoader& loader, DwgVersion version, const OdDbObjectIdArray& owners, const ObjectPlaces& places,
                  OdSpan<LinkEntry> entries) {
    Linker linker(loader, version, places, entries);
    for (OdDbObjectId owner : owners)
        linker.link(owner);
    return linker.adoptTheRest();
}

} // namespace dwg

// Copying one drawing into another.

#include "kit/db/accessors/objects.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/database_p.h"
#include "kit/db/dependent_layers.h"
#include "kit/db/records/blocks.h"
#include "kit/db/xdata.h"
#include "kit/ge/matrix.h"

namespace {

/// Copies objects with all that they own or refer to. Of records and dictionary entries with one name, the target's
/// win.
class Copier {
public:
    /// With the name of an external reference, layers and line types come as its dependents.
    Copier(const OdDbDatabase& source, OdDbDatabase& target, const OdString& reference = {})
        : m_target(target), m_d(target.privateData()), m_reference(reference) {
        // These pairs are matched, never copied. They are where the climb from an object to its
        // owners ends, and they keep the source's model space from being refused as a block with a
        // layout.
        m_copies[source.getModelSpaceId()] = target.getModelSpaceId();
        m_copies[source.getNamedObjectsDictionaryId()] = target.getNamedObjectsDictionaryId();
        for (size_t table = 0; table < kSymbolTableCount; ++table)
            m_copies[source.header().tables[table]] = target.header().tables[table];
    }

    /// The id in the target; a new object still holds the source's ids until finish().
    OdDbObjectId map(OdDbObjectId original) {
        if (!original.isValid())
            return {};
        // Each original is decided once. A null answer is remembered too, so references to an
        // object that stays behind become null.
        const auto [known, isNew] = m_copies.try_emplace(original);
        OdDbObjectId& copy = known->second; // Null meanwhile, which ends a ring of owners.
        // find() comes back to map() and may grow the table; a reference to an element of an
        // unordered_map survives that, an iterator would not.
        if (isNew)
            copy = find(original);
        return copy;
    }

    void finish() {
        // Mapping an id can append to m_added, so the loop goes by index and runs until nothing
        // new turns up: an entity brings its layer, whose own references are then visited. It may
        // run only once, as a second pass would take target ids for the source's.
        for (size_t next = 0; next < m_added.size(); ++next)
            forEachId(*rawRecord(m_added[next]), [&](OdDbObjectId& id) { id = map(id); });
        m_d.dropIndexes();
        for (const OdDbObjectId id : m_added)
            m_d.changed({id});
    }

private:
    static constexpr int kDeepestOwner = 32;

    OdDbObjectId find(OdDbObjectId original) {
        if (const auto* symbol = original.data<SymbolData>())
            return findSymbol(original, *symbol);
        // Layouts stay behind. The depth limit bounds the recursion: if the 33rd owner up is still
        // undecided and no symbol, the whole chain gives null.
        if (original.data<LayoutData>() || m_depth > kDeepestOwner)
            return {};
        ++m_depth;
        const OdDbObjectId owner = map(original.ownerId());
        --m_depth;
        if (owner.isNull())
            return {};
        // Nothing in a new owner can clash with the target, so its parts are copied without
        // comparing names.
        if (m_isNew.count(owner))
            return add(original);
        if (owner == m_target.getModelSpaceId() && original.data<EntityData>()) {
            const bool isMark = original.data<BlockBeginData>() || original.data<BlockEndData>();
            return isMark ? OdDbObjectId() : add(original);
        }
        // The owner was in the target before. Only a dictionary accepts additions; the contents of
        // a block that lost to its namesake are dropped here.
        return owner.data<DictionaryData>() ? findEntry(original, owner) : OdDbObjectId();
    }

    OdDbObjectId findSymbol(OdDbObjectId original, const SymbolData& symbol) {
        const auto* block = symbol.as<BlockRecordData>();
        if (block && block->layout.isValid())
            return {};
        // Such names say nothing about the contents: "*D12" may be a different block in each
        // drawing. These symbols are always copied, and the block then gets an unused name
        // starting with "*D".
        const bool needsOwn = (block && block->anonymous) || symbol.name.isEmpty();
        const bool isDependent = becomesDependent(symbol);
        // With the reference "Site", the layer "Walls" becomes "Site|Walls".
        const OdString name = isDependent ? OdString(m_reference + '|' + symbol.name) : symbol.name;
        if (const OdDbObjectId same = m_target.findSymbol(tableOf(symbol), name); !same.isNull() && !needsOwn)
            return same;
        const OdDbObjectId copy =
            add(original, block && needsOwn ? unusedName(m_target, OdDbTableType::Block, symbol.name.left(2)) : name);
        if (isDependent)
            makeDependent(*rawRecord<SymbolData>(copy));
        // finish() visits new objects only, so a table that was there before must get the target's
        // id right away.
        rawRecord<SymbolTableData>(m_target.tableId(tableOf(symbol)))->records.push_back(copy);
        return copy;
    }

    bool becomesDependent(const SymbolData& symbol) const {
        // These names mean the same in every drawing, so they are matched with the target's own
        // records and get no prefix.
        static const QStringList kCommon{"0", "ByLayer", "ByBlock", "Continuous"};
        return !m_reference.isEmpty() && !symbol.dependent && (symbol.is<LayerData>() || symbol.is<LinetypeData>()) &&
               !kCommon.contains(symbol.name, Qt::CaseInsensitive);
    }

    void makeDependent(SymbolData& symbol) {
        symbol.dependent = true;
        symbol.xrefBlock = m_target.findSymbol(OdDbTableType::Block, m_reference);
        // finish() maps this id along with the rest; without the entry it would be looked up as
        // one of the source's.
        m_copies[symbol.xrefBlock] = symbol.xrefBlock; // It belongs to the target already.
    }

    /// In a dictionary that both drawings have. Of a dictionary that is new here, only the entries in use come along.
    OdDbObjectId findEntry(OdDbObjectId original, OdDbObjectId dictionary) {
        const OdString key = dictionaryKey(original);
        // A group gives null, so copies lose their link to it instead of joining the target's
        // group of that name.
        if (const OdDbObjectId same = findInDictionary(dictionary, {key}); !same.isNull() || key.isEmpty())
            return original.data<GroupData>() ? OdDbObjectId() : same;
        // The result is not in m_isNew, so its entries keep coming through here one at a time,
        // each compared by name.
        if (original.data<DictionaryData>())
            return ensureDictionary(dictionary, key);
        const OdDbObjectId copy = add(original);
        rawRecord<DictionaryData>(dictionary)->entries.push_back({key, copy});
        return copy;
    }

    OdDbObjectId add(OdDbObjectId original, const OdString& symbolName = {}) {
        const OdDbObjectId copy = m_d.newId();
        copy.stub()->data = moveRecord(std::move(*cloneRecord(*original.data())), m_d.arena);
        // Symbols arrive only from findSymbol(), which supplies the name. Indexing at once lets
        // the next lookup by name find the copy.
        if (auto* symbol = rawRecord<SymbolData>(copy)) {
            symbol->name = symbolName;
            m_d.index(copy, *symbol, +1);
        }
        m_added.push_back(copy);
        m_isNew.insert(copy);
        return copy;
    }

    OdDbDatabase& m_target;
    OdDbDatabase::Private& m_d;
    OdString m_reference;
    std::unordered_map<OdDbObjectId, OdDbObjectId> m_copies;
    OdDbObjectIdArray m_added;
    std::set<OdDbObjectId> m_isNew;
    int m_depth = 0;
};

void moveInPlace(OdDbObjectId id, const OdGeMatrix3d& transform) {
    const auto entity = id.open<OdDbEntity>();
    try {
        entity->transformBy(transform);
    } catch (const OdError& error) {
        // This error leaves the entity unchanged, so its replacement pieces can still be made from
        // it, as for a circle stretched in one direction. They join the same owner before the
        // original is erased.
        if (error.code() != eCannotScaleNonUniformly)
            throw;
        for (const OdDbEntityPtr& piece : entity->transformedCopies(transform))
            id.database()->appendEntity(id.ownerId(), std::move(*piece->edit()));
        (void)entity->erase();
    }
}

} // namespace

void OdDbDatabase::insert(const OdGeMatrix3d& transform, const OdDbDatabase& source) {
    if (&source == this || !source.getModelSpaceId().isValid() || !getModelSpaceId().isValid())
        throw OdError(eInvalidInput);
    const OdDbUndoBlock step(*this);
    Copier copier(source, *this);
    OdDbObjectIdArray copies;
    for (const OdDbObjectId original : source.getModelSpaceId().data<BlockRecordData>()->entities)
        if (const OdDbObjectId copy = copier.map(original); copy.data<EntityData>())
            copies.push_back(copy);
    // Copying an entity doesn't list it in its block, so the copies are entered here, in the order
    // of the source.
    OdDbObjectIdArray& entities = rawRecord<BlockRecordData>(getModelSpaceId())->entities;
    entities.insert(entities.end(), copies.begin(), copies.end());
    // Has to precede the move, which opens the copies and needs them to hold ids of the target.
    copier.finish();

    if (!transform.isIdentity())
        for (const OdDbObjectId copy : copies)
            moveInPlace(copy, transform);
}

void odAddDependentLayers(OdDbDatabase& host, const OdString& reference, const OdDbDatabase& source) {
    const OdDbChangeScope quiet(host, OdDbChangeMode::Quiet);
    Copier copier(source, host, reference);
    // Layers that the source itself got from a reference are left out. One the host already has
    // under its prefixed name is kept as it is, so a repeated call adds only what is new.
    for (const OdDbObjectId layer : source.symbols(OdDbTableType::Layer))
        if (!layer.data<LayerData>()->dependent)
            copier.map(layer);
    copier.finish();
}

/*
 * Takes changes of records through common steps: the lookup indexes are corrected, reactors are
 * told, and the undo log keeps what reverses the change, if the mode allows it. An edit copies its
 * record when it opens and compares the two when it dies. Undo and redo come back through the
 * function that the log is given at construction. The indexes of names and usage are built under a
 * mutex when first asked for, and corrected or dropped as records change.
 */
#include "kit/db/database_p.h"

#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/records/blocks.h"
#include "kit/db/records/dimensions.h"

#include <QVarLengthArray>

OdDbDatabase::Private::Private(OdDbDatabase& owner, OdDbHostAppServices* hostServices)
    : database(owner), services(hostServices), headerStub{0, &owner, &header}, log([this](UndoLog::Change& change) {
          if (change.swapOutside)
              return (*change.swapOutside)();
          ObjectData& record = *rawRecord(change.id);
          if (change.other) {
              // The index must lose the old values before the swap and gain the new ones after it.
              // The swap leaves the replaced values in the change, so running it again does the
              // reverse.
              index(change.id, record, -1);
              swapFields(record, *change.other->record, change.other->fields);
              index(change.id, record, +1);
          } else {
              toggle(change.id);
          }
          announce(change);
      }) {}

OdDbDatabase::Private::~Private() {
    stubs.forEach([](OdDbStub& stub) {
        if (stub.data)
            destroyRecord(*stub.data);
    });
}

OdDbObjectId OdDbDatabase::Private::newId() {
    if (++stubsAdded > stubs.capacity())
        stubs.reserve(2 * stubsAdded);
    // A handle that the file only refers to stays free: a new object would inherit those references.
    while (handseed == 0 || stubs.find(handseed))
        ++handseed;
    return OdDbObjectId(stubs.findOrAdd(handseed++, &database, arena));
}

void OdDbDatabase::Private::toggle(OdDbObjectId id) {
    ObjectData& record = *rawRecord(id);
    // index() ignores an erased record, so one of the two calls does nothing: erasing takes effect
    // in the first, bringing back in the second.
    index(id, record, -1);
    record.erased = !record.erased;
    index(id, record, +1);
}

void OdDbDatabase::Private::changed(UndoLog::Change change) {
    announce(change);
    change.isEdit = mode == OdDbChangeMode::Edit;
    // A copy is kept of a symbol that was made in this mode, and renewed when the mode changes it
    // again. Other symbols that it edits are not taken in.
    if (mode == OdDbChangeMode::Overlay && (overlaySymbols.count(change.id) || !change.other))
        if (const auto* symbol = change.id.data<SymbolData>())
            overlaySymbols[change.id] = cloneRecord(*symbol);
    // Relies on the order of the enumerators: Edit and Display are logged, Quiet and Overlay are
    // not.
    if (mode < OdDbChangeMode::Quiet)
        log.add(std::move(change));
}

void OdDbDatabase::Private::announce(const UndoLog::Change& change) {
    isChanged = true;
    // A reactor may add or remove reactors while it is called, so the loop runs over a copy and
    // skips those that have gone.
    const QVarLengthArray<OdDbDatabaseReactor*, 16> present(reactors.begin(), reactors.end());
    for (OdDbDatabaseReactor* reactor : present) {
        if (std::find(reactors.begin(), reactors.end(), reactor) == reactors.end())
            continue;
        if (change.id.stub() == &headerStub)
            reactor->headerModified(database);
        else if (change.other)
            reactor->objectModified(change.id);
        else if (change.id.isErased())
            reactor->objectErased(change.id);
        else
            reactor->objectAppended(change.id);
    }
}

void OdDbDatabase::Private::dropIndexes() {
    m_usage.reset();
    m_names = {};
}

void OdDbDatabase::Private::index(OdDbObjectId id, const ObjectData& record, int sign) {
    if (record.erased)
        return;
    if (const auto* symbol = record.as<SymbolData>()) {
        // Taking a name out drops the table's whole index, and findSymbol builds it afresh. After
        // a rename the -1 resets it, and the +1 finds nothing to update.
        auto& names = m_names[size_t(tableOf(*symbol))];
        if (names && sign > 0)
            names->insert(symbol->name.toCaseFolded(), id);
        // Several viewport records share a name, and the first one is meant.
        if (names && (sign < 0 || record.is<ViewportRecordData>()))
            names.reset();
    }
    const auto* entity = record.as<EntityData>();
    if (!m_usage || !entity || record.is<BlockBeginData>() || record.is<BlockEndData>())
        return;
    // Unsigned wrap-around does the subtraction: 3 plus size_t(-1) gives 2.
    m_usage->entitiesOnLayer[entity->layer] += size_t(sign);
    const auto update = [&](std::set<OdDbObjectId>& ids) { sign > 0 ? void(ids.insert(id)) : void(ids.erase(id)); };
    if (const auto* dimension = entity->as<DimensionData>()) {
        m_usage->dimensionsOfBlock[dimension->block] += size_t(sign);
        update(m_usage->dimensions);
    }
    if (const auto* reference = record.as<BlockReferenceData>())
        update(m_usage->referencesOfBlock[reference->block]);
}

const OdDbDatabase::Private::Usage& OdDbDatabase::Private::usage() {
    const std::lock_guard lock(m_indexMutex);
    if (!m_usage) {
        // Must exist before the loop, as index() leaves a missing one alone.
        m_usage.emplace();
        stubs.forEach([&](OdDbStub& stub) {
            if (stub.data && stub.data->is<EntityData>())
                index(OdDbObjectId(&stub), *stub.data, +1);
        });
    }
    return *m_usage;
}

OdDbObjectId OdDbDatabase::Private::findSymbol(OdDbTableType table, const OdString& name) {
    const std::lock_guard lock(m_indexMutex);
    auto& names = m_names[size_t(table)];
    if (!names) {
        names.emplace();
        const OdDbObjectIdArray records = database.symbols(table);
        // Going backwards lets the first record in table order overwrite later ones of the same
        // name.
        for (auto id = records.rbegin(); id != records.rend(); ++id)
            names->insert(symbolName(*id).toCaseFolded(), *id);
    }
    return names->value(name.toCaseFolded());
}

OdDbObjectIdArray ownedBy(OdDbObjectId id) {
    OdDbObjectIdArray owned;
    if (ObjectData* record = rawRecord(id))
        forEachId(*record, [&](OdDbObjectId other) {
            if (other != id && other.ownerId() == id)
                owned.push_back(other);
        });
    return owned;
}

OdDbChangeScope::OdDbChangeScope(OdDbDatabase& database, OdDbChangeMode mode)
    : m_database(database), m_outer(database.privateData().mode) {
    // Only Edit and Display can be replaced: Edit inside Display counts as Edit, but inside Quiet
    // it stays Quiet.
    if (m_outer < OdDbChangeMode::Quiet)
        database.privateData().mode = mode;
}

OdDbChangeScope::~OdDbChangeScope() {
    m_database.privateData().mode = m_outer;
}

OdDbEditBase::OdDbEditBase(OdDbObjectId id, OdDbKind first, OdDbKind last) : m_record(rawRecord(id)), m_id(id) {
    if (!id.isValid())
        throw OdError(id.isErased() ? eWasErased : eNullObjectId);
    if (m_record->kind < first || m_record->kind > last)
        throw OdError_NotThatKindOfClass();
    // Apart from the header, a record with handle 0 gets no copy, and without one the destructor
    // neither logs nor announces.
    const bool isPartOfClone = id.handle() == 0 && !m_record->is<HeaderData>();
    if (!isPartOfClone)
        m_before = cloneRecord(*m_record);
}

OdDbEditBase::~OdDbEditBase() {
    if (!m_before)
        return;
    const FieldSet fields = differingFields(*m_before, *m_record);
    if (fields.none())
        return;
    OdDbDatabase::Private& database = m_id.database()->privateData();
    // The record already has its new values, so the copy tells the index what to take out.
    database.index(m_id, *m_before, -1);
    database.index(m_id, *m_record, +1);
    database.changed({m_id, std::make_unique<UndoLog::Values>(UndoLog::Values{std::move(m_before), fields})});
}

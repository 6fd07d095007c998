#pragma once

#include "kit/db/accessors/object.h"
#include "kit/db/stub_table_p.h"
#include "kit/db/undo_log_p.h"

#include <QHash>

#include <set>
#include <unordered_map>

struct OdDbDatabase::Private {
    Private(OdDbDatabase& database, OdDbHostAppServices* services);
    ~Private();

    /// An id that has no record yet.
    OdDbObjectId newId();
    /// Takes account of a change that was just made: logs it as the mode says, and announces it.
    void changed(UndoLog::Change change);
    void announce(const UndoLog::Change& change);
    /// Turns the erased flag over.
    void toggle(OdDbObjectId id);
    /// Forgets the indexes, for changes that were made behind their back.
    void dropIndexes();
    /// Keeps the indexes right when a record comes (+1) or goes (-1).
    void index(OdDbObjectId id, const ObjectData& record, int sign);

    /// Who uses what; built when first asked for, and kept up from then on.
    struct Usage {
        std::unordered_map<OdDbObjectId, size_t> entitiesOnLayer, dimensionsOfBlock;
        std::unordered_map<OdDbObjectId, std::set<OdDbObjectId>> referencesOfBlock;
        std::set<OdDbObjectId> dimensions;
    };
    const Usage& usage();
    OdDbObjectId findSymbol(OdDbTableType table, const OdString& name);

    OdDbDatabase& database;
    OdDbHostAppServices* services;
    OdArena arena;
    StubTable stubs;
    size_t stubsAdded = 0;
    OdDbHandle handseed = 1;
    HeaderData header;
    OdDbStub headerStub;
    OdDbFileInfo file;
    OdDbObjectId currentLayerFilter; ///< Its record; for the built-in filters null, or the layer table.

    UndoLog log;
    OdDbChangeMode mode = OdDbChangeMode::Edit;
    std::optional<uint64_t> savedEditState = 0; ///< Nothing while no file holds what the log begins with.
    bool isChanged = false;
    std::unordered_map<OdDbObjectId, OdDbObjectIdArray> erasedWith; ///< An erased owner, and what went with it.
    std::map<OdDbObjectId, RecordPtr> overlaySymbols;               ///< As they were made.
    std::vector<OdDbDatabaseReactor*> reactors;

private:
    std::mutex m_indexMutex; ///< Many threads may read, and the first builds an index.
    std::optional<Usage> m_usage;
    std::array<std::optional<QHash<QString, OdDbObjectId>>, kSymbolTableCount> m_names;
};

/// An accessor of the record's class that is not bound yet.
OdDbObjectPtr makeAccessor(const ObjectData& record);

/// Write access that is neither logged nor announced; also to an erased record.
template <class Data = ObjectData> Data* rawRecord(OdDbObjectId id) {
    return id.stub() && id.stub()->data ? id.stub()->data->as<Data>() : nullptr;
}

/// The objects that name `id` as their owner and that it refers to.
OdDbObjectIdArray ownedBy(OdDbObjectId id);

/// Gives a paper space the viewport that stands for its sheet, unless it has viewports.
void addOverallViewport(OdDbObjectId block);

/// Gives a layer the line type, plot style and material of a new one, where it has none.
void completeLayer(LayerData& layer, const OdDbDatabase& database);

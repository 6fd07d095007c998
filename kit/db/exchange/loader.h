#pragma once

#include "kit/base/arena.h"
#include "kit/db/database.h"

class OdDbHostAppProgressMeter;

/// A reader's way into an empty database: no undo, no notices to reactors, and many threads at once.
///
/// A reader makes the records, sets their owners and the lists of their members (entities of blocks, records of tables,
/// vertices, attributes), and fills the header with its tables and named objects dictionary. The database then adds
/// whatever a drawing must have and the file lacked (see complete.h), and audits it if the read is a recovery.
class OdDbLoader {
public:
    /// What one thread allocates from.
    class alignas(64) Worker {
    public:
        /// The id of a handle, whether its object was read yet or not. Null for 0. Lock-free.
        OdDbObjectId idOf(OdDbHandle handle);
        /// Makes the record of a handle. Null when that has one already, which keeps it; of two threads one wins.
        template <class Data> Data* create(OdDbObjectId id) {
            Data* record = m_arena.create<Data>();
            return attach(id, record) ? record : nullptr;
        }
        /// Makes a record whose handle is decided later. It must be given to attach() or destroyRecord().
        template <class Data> Data* createDetached() { return m_arena.create<Data>(); }
        /// False, and the record is destroyed, when the id is null or has a record.
        bool attach(OdDbObjectId id, ObjectData* record);
        /// The same, but a refused record stays as it is.
        bool tryAttach(OdDbObjectId id, ObjectData* record);

    private:
        friend class OdDbLoader;
        OdDbDatabase* m_database = nullptr;
        OdArena m_arena;
        OdDbHandle m_highest = 0;
        OdDbObjectIdArray m_dictionaries;
    };

    OdDbLoader(OdDbDatabase& database, bool recovering, OdDbHostAppProgressMeter* meter);
    ~OdDbLoader();

    /// Sizes the table of handles. Call it before the threads start; too small a guess only costs time.
    void expectObjects(size_t count);
    /// `index` is the worker of odParallelFor; 0 outside it.
    Worker& worker(unsigned index = 0) { return m_workers[index]; }

    // One thread at a time:

    /// An id without a record, whose handle is above the seed and above all that have one.
    OdDbObjectId newId();
    /// Takes the record of an id away again, as when decoding it failed half way. Threads may discard different ids.
    static void discard(OdDbObjectId id);
    void setHandseed(OdDbHandle seed);
    /// Raises the seed above all handles that have a record.
    void settleHandles();
    /// Those that were read.
    OdDbObjectIdArray dictionaries() const;
    HeaderData& header();
    OdDbFileInfo& fileInfo();
    OdDbDatabase& database() { return m_database; }

    /// Write access while loading; null when there is no such record.
    template <class Data = ObjectData> static Data* record(OdDbObjectId id) {
        return const_cast<Data*>(id.data<Data>());
    }

    // Any thread:

    OdDbNotices& notices() { return fileInfo().notices; }
    bool isRecovering() const { return m_recovering; }
    /// Tells of damage that costs data. Raises eDamagedFile unless this is a recovery, where it is a Skipped notice.
    /// Sloppiness that loses nothing is no damage: add a Repaired notice and go on.
    void damage(const OdString& what, size_t count = 1);
    /// May be null.
    OdDbHostAppProgressMeter* meter() const { return m_meter; }

private:
    OdDbDatabase& m_database;
    bool m_recovering;
    OdDbHostAppProgressMeter* m_meter;
    std::vector<Worker> m_workers;
};

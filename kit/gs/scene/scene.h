#pragma once

#include "kit/db/database.h"
#include "kit/gs/scene/batch.h"
#include "kit/gs/scene/highlights.h"

#include <QDeadlineTimer>
#include <deque>
#include <unordered_map>
#include <unordered_set>

namespace gs {

/// The geometry of one block record, made once however often it is shown.
struct Block {
    OdDbObjectId id;
    std::vector<Batch> batches; ///< In drawing order. They move when the scene is refreshed.
    OdGeExtents3d extents;
    double pointSize = 0, linetypeScale = 0, weight = 0; ///< As of a batch.

    // The scene's notes.
    bool stale = true;
    std::unordered_set<OdDbObjectId> edited;
    OdGePoint3d basePoint;
    int level = 0; ///< Above that of all blocks that it shows.
    bool resized = false;
};

/// The blocks of any number of databases, which it keeps alive and listens to. Ids tell databases apart, so equal
/// handles mean nothing here. Notices only take notes; refresh() does the work, on all processors.
class Scene : private OdDbDatabaseReactor {
public:
    Scene() = default;
    Scene(const Scene&) = delete;
    ~Scene() override;

    /// Lives as long as the scene; filled by the next refresh().
    const Block& block(OdDbObjectId id) { return findOrAdd(id); }
    /// Begins no batch after the deadline, but for one. False when some are still pending, which show nothing, or lack
    /// an image: only without a deadline are image files waited for.
    bool refresh(QDeadlineTimer deadline = QDeadlineTimer::Forever);
    /// Indexes a batch that belongs to no block, after making the blocks that it shows.
    void complete(Batch& batch);
    void invalidateAll();
    /// Faces take memory, and are kept only while somebody shows them.
    void keepFacesFor(const void* viewer, bool shows);

    /// Grows with every change that may show.
    uint64_t revision() const { return m_revision; }
    size_t batchesBuilt() const { return m_batchesBuilt; }

    Highlights& highlights() { return m_highlights; }
    /// In all scenes that show the database of the path's first entity.
    static void highlightEverywhere(const OdDbObjectIdArray& path, bool on);

private:
    struct Watched {
        OdDbDatabasePtr database;
        std::vector<double> variables; ///< Those of the header that shape entities.
    };

    void objectAppended(OdDbObjectId id) override { noteChange(id, false); }
    void objectModified(OdDbObjectId id) override { noteChange(id, true); }
    void objectErased(OdDbObjectId id) override { noteChange(id, false); }
    void headerModified(const OdDbDatabase& database) override;
    void noteChange(OdDbObjectId id, bool modified);
    void noteEntity(OdDbObjectId id, bool modified);
    void noteBlock(OdDbObjectId block, OdDbObjectId entity = {});

    Block& findOrAdd(OdDbObjectId id);
    void watch(OdDbDatabase* database);
    bool isFinished() const { return m_stale.empty() && !m_hasPending; }
    /// False when there was nothing to do.
    bool vectorize(QDeadlineTimer deadline);
    void rank(Block& block, int depth);
    void indexAll();
    void index(Batch& batch, int level) const;

    std::deque<Block> m_blocks;
    std::unordered_map<OdDbObjectId, Block*> m_blockOf;
    std::vector<Block*> m_stale;
    bool m_hasPending = false;
    std::vector<Watched> m_databases;
    std::unordered_set<const void*> m_faceViewers;
    Highlights m_highlights;
    uint64_t m_revision = 0;
    size_t m_batchesBuilt = 0;
};

} // namespace gs

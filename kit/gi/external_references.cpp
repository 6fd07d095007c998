/*
 * Finds, reads and remembers the drawings that external references point to. A single References
 * object keeps them by outermost host, first by file path and then by block, so that blocks with
 * the same path share one database. A lookup starts from a block, resolves its path and reads the
 * file if the host hasn't met it yet. Walking all references repeats this lookup through every
 * drawing that it reaches. When a host closes, the reactor call drops all that was read for it.
 */
#include "kit/gi/external_references.h"

#include "kit/db/audit.h"
#include "kit/db/dependent_layers.h"
#include "kit/db/host_services.h"
#include "kit/db/records/blocks.h"
#include "kit/db/records/symbols.h"

#include <QFileInfo>

#include <shared_mutex>

namespace {

/// Reads without progress meters or questions, since it happens in the middle of a paint.
OdDbDatabasePtr readQuietly(const QString& path) {
    static auto& services = *new OdStaticRxObject<OdDbHostAppServices>;
    try {
        OdDbAuditInfo repairs;
        return services.readFile(path, &repairs);
    } catch (const OdError& error) {
        odTrace(path + ": " + error.description());
        return nullptr;
    }
}

QString pathOf(const BlockRecordData& block, const OdDbDatabase& drawing) {
    OdDbHostAppServices* host = drawing.appServices();
    // A path without a suffix is taken for a drawing: "plan" becomes "plan.dwg".
    const bool hasSuffix = !QFileInfo(block.xrefPath).suffix().isEmpty();
    const OdString name = hasSuffix ? block.xrefPath : OdString(block.xrefPath + ".dwg");
    // The canonical path is empty for a file that doesn't exist, so an empty answer covers both a
    // missing file and a database without host services.
    return host ? QFileInfo(host->findFile(name, &drawing, host->kXRefDrawing)).canonicalFilePath() : QString();
}

/// A host also has blocks for the references of its references, but shows none of them itself.
OdDbObjectIdArray usedExternalBlocks(const OdDbDatabase& drawing) {
    const auto isExternal = [](OdDbObjectId id) {
        const auto* block = id.data<BlockRecordData>();
        return block && block->isXref && block->entities.empty();
    };
    const OdDbObjectIdArray blocks = drawing.symbols(OdDbTableType::Block);
    OdDbObjectIdArray used;
    // Spares a walk through the entities of every block in a drawing that has no external
    // references.
    if (std::none_of(blocks.begin(), blocks.end(), isExternal))
        return used;
    for (const OdDbObjectId block : blocks) {
        for (const OdDbObjectId entity : block.data<BlockRecordData>()->entities) {
            const auto* reference = entity.data<BlockReferenceData>();
            if (reference && isExternal(reference->block) && !std::count(used.begin(), used.end(), reference->block))
                used.push_back(reference->block);
        }
    }
    return used;
}

class References : public OdDbDatabaseReactor {
public:
    static References& instance() {
        // Never deleted, so it is still there for databases that close while the program's statics
        // are being destroyed.
        static auto* references = new References;
        return *references;
    }

    const ExternalDrawing* drawingOf(OdDbObjectId block, const BlockRecordData& record) {
        // Held throughout the reading, so two threads that ask for the same file don't both read
        // it; the second waits and finds it listed.
        const std::lock_guard lock(m_reading);
        const OdDbDatabase* outermost = entryOf(block.database()).outermost;
        // An overlay counts in the drawing that refers to it directly. Here the block sits in a
        // drawing that was itself read as a reference, so its overlays are left out.
        if (outermost && record.isOverlay)
            return nullptr;
        if (!outermost)
            outermost = block.database();
        // Nested references are filed under the outermost host too, so the reactor is added once
        // for each host, and its goodbye releases everything.
        const auto [host, isNewHost] = m_hosts.try_emplace(outermost);
        if (isNewHost)
            outermost->addReactor(this);
        // A null result is remembered as well, so a missing file isn't looked for again at each
        // paint.
        const auto [known, isNewBlock] = host->second.byBlock.try_emplace(block);
        if (isNewBlock)
            known->second = read(pathOf(record, *block.database()), record.name, *outermost, host->second);
        return known->second;
    }

    void addMissingLayers(OdDbDatabase& outermost) {
        const std::lock_guard lock(m_reading);
        const auto host = m_hosts.find(&outermost);
        if (host == m_hosts.end())
            return;
        for (auto& [path, drawing] : host->second.byPath) {
            if (!drawing.database)
                continue;
            odAddDependentLayers(outermost, drawing.name, *drawing.database);
            // The layers just added have ids that the map from the first reading can't contain, so
            // it is matched again.
            findHostLayers(drawing, outermost);
        }
    }

    struct Entry {
        const ExternalDrawing* drawing = nullptr;
        const OdDbDatabase* outermost = nullptr;
    };

    Entry entryOf(const OdDbDatabase* database) {
        const std::shared_lock lock(m_listing);
        const auto found = m_entries.find(database);
        return found == m_entries.end() ? Entry() : found->second;
    }

    void goodbye(const OdDbDatabase& database) override {
        Host dying; // Its drawings say their own goodbyes when no lock is held any more.
        // Locals are destroyed in reverse order, so the lock opens before the drawings in `dying`
        // close. Declared the other way round, they would close under both locks.
        const std::scoped_lock lock(m_reading, m_listing);
        // A database that isn't listed gets an empty host here, which the next line removes again.
        dying = std::move(m_hosts[&database]);
        m_hosts.erase(&database);
        for (const auto& file : dying.byPath)
            m_entries.erase(file.second.database.get());
    }

private:
    struct Host {
        std::map<QString, ExternalDrawing> byPath;
        std::unordered_map<OdDbObjectId, const ExternalDrawing*> byBlock;
    };

    const ExternalDrawing* read(const QString& path, const QString& name, const OdDbDatabase& outermost, Host& host) {
        // A drawing that refers to its own host would otherwise be read a second time as its own
        // reference.
        if (path.isEmpty() || path == QFileInfo(outermost.getFilename()).canonicalFilePath())
            return nullptr;
        const auto [file, isNew] = host.byPath.try_emplace(path);
        ExternalDrawing& drawing = file->second;
        // A file that fails keeps its entry with a null database, so other blocks with this path
        // don't try it again.
        if (isNew && (drawing.database = readQuietly(path))) {
            drawing.name = name;
            findHostLayers(drawing, outermost);
            const std::lock_guard lock(m_listing);
            // The entry points into the map of the host. A std::map leaves its elements in place
            // when it grows, so the pointer stays good until the host goes.
            m_entries[drawing.database.get()] = {&drawing, &outermost};
        }
        return drawing.database ? &drawing : nullptr;
    }

    static void findHostLayers(ExternalDrawing& drawing, const OdDbDatabase& outermost) {
        for (const OdDbObjectId layer : drawing.database->symbols(OdDbTableType::Layer)) {
            // Layer "Walls" of the reference "plan" is looked up as "plan|Walls". Without a match
            // it gets no entry, and layerInHost answers the layer itself.
            const QString nameInHost = drawing.name + '|' + layer.data<LayerData>()->name;
            if (const OdDbObjectId inHost = outermost.findSymbol(OdDbTableType::Layer, nameInHost); inHost.isValid())
                drawing.hostLayers[layer] = inHost;
        }
    }

    std::mutex m_reading; ///< Guards m_hosts, and is held while a file is read.
    // Guards m_entries. It is taken apart from m_reading, so that looking up an entry needn't wait
    // for a file being read.
    std::shared_mutex m_listing;
    std::map<const OdDbDatabase*, Host> m_hosts;
    std::map<const OdDbDatabase*, Entry> m_entries;
};

/// Calls `use` with the block of each reference that is shown, at any depth, and the space that it stands for. Answers
/// all drawings, the outermost first.
template <class Use> std::vector<const OdDbDatabase*> walkExternalDrawings(const OdDbDatabase& database, Use use) {
    std::vector<const OdDbDatabase*> drawings{&database};
    // The list grows during the loop, so it is walked by index. Each database enters once, which
    // ends the walk even if drawings refer to each other in a circle.
    for (size_t next = 0; next < drawings.size(); ++next) {
        for (const OdDbObjectId block : usedExternalBlocks(*drawings[next])) {
            const OdDbObjectId space = odgiExternalModelSpace(block);
            // Called for a null space too, which is how the search for missing drawings learns of
            // them.
            use(block, space);
            if (!space.isNull() && !std::count(drawings.begin(), drawings.end(), space.database()))
                drawings.push_back(space.database());
        }
    }
    return drawings;
}

} // namespace

OdDbObjectId odgiExternalModelSpace(OdDbObjectId block) {
    const auto* record = block.data<BlockRecordData>();
    if (!record || !record->isXref || record->xrefUnloaded)
        return {};
    const ExternalDrawing* drawing = References::instance().drawingOf(block, *record);
    return drawing ? drawing->database->getModelSpaceId() : OdDbObjectId();
}

std::vector<const OdDbDatabase*> odgiReadExternalDrawings(const OdDbDatabase& database) {
    const OdDbScopedMeter meter(database.appServices());
    return walkExternalDrawings(database, [&](OdDbObjectId, OdDbObjectId) {
        // Asked after each lookup. What has been read by then stays listed, so a later call takes
        // it from there.
        if (meter.get() && meter.get()->isCancelled())
            throw OdEdCancel();
    });
}

void odgiAddExternalLayers(OdDbDatabase& database) {
    References::instance().addMissingLayers(database);
}

std::vector<OdString> odgiMissingExternalDrawings(const OdDbDatabase& database) {
    std::vector<OdString> missing;
    const QString ownPath = QFileInfo(database.getFilename()).canonicalFilePath();
    walkExternalDrawings(database, [&](OdDbObjectId block, OdDbObjectId space) {
        const auto& record = *block.data<BlockRecordData>();
        // Repeats the rules by which the lookup answers null on purpose, so that unloaded
        // references and nested overlays aren't reported as missing.
        const bool isWanted = !record.xrefUnloaded && (block.database() == &database || !record.isOverlay);
        const QString path = pathOf(record, *block.database());
        // A reference to the drawing itself isn't missing either. The empty path is tested first
        // because an unsaved drawing has an empty path as well, and the two would seem equal.
        if (space.isNull() && isWanted && (path.isEmpty() || path != ownPath))
            missing.push_back(record.xrefPath);
    });
    return missing;
}

const ExternalDrawing* findExternalDrawing(const OdDbDatabase* database) {
    return References::instance().entryOf(database).drawing;
}

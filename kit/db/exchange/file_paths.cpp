#include "kit/db/exchange/file_paths.h"

#include "kit/base/file_search.h"
#include "kit/db/database.h"
#include "kit/db/records/objects.h"
#include "kit/db/records/symbols.h"

#include <QFileInfo>

OdString* odFilePathOf(ObjectData& record) {
    if (auto* image = record.as<ImageDefinitionData>())
        return &image->path;
    if (auto* underlay = record.as<UnderlayDefinitionData>())
        return &underlay->path;
    auto* block = record.as<BlockRecordData>();
    return block && block->isXref ? &block->xrefPath : nullptr;
}

std::vector<std::pair<OdDbObjectId, OdString>> odMovedFilePaths(const OdDbDatabase& database, const OdString& newFile) {
    std::vector<std::pair<OdDbObjectId, OdString>> moved;
    if (database.getFilename().isEmpty() || newFile.isEmpty())
        return moved;
    const QString from = QFileInfo(database.getFilename()).absolutePath(), to = QFileInfo(newFile).absolutePath();
    const auto refers = [](const ObjectData& record) { return odFilePathOf(const_cast<ObjectData&>(record)); };
    for (const OdDbObjectId id : database.findObjects(refers)) {
        const OdString& path = *refers(*id.data());
        if (OdString seen = odMovedPath(path, from, to); seen != path)
            moved.emplace_back(id, std::move(seen));
    }
    return moved;
}

void odMoveFilePaths(const OdDbDatabase& database, const OdString& newFile, OdDbRecordCopies& copies) {
    for (const auto& [id, path] : odMovedFilePaths(database, newFile))
        *odFilePathOf(copies.copyOf<ObjectData>(id)) = path;
}

#pragma once

#include "core/compare/engine/comparer.h"
#include "kit/db/extra_values.h"
#include "kit/db/host_services.h"
#include "kit/db/records/all.h"
#include "kit/runtime/runtime.h"

#include <gtest/gtest.h>

/// Two drawings that are filled alike, so that their entities have the same handles, and then told apart.
class DrawingPairTest : public testing::Test {
protected:
    DrawingPairTest() {
        odInitialize();
        old = makeDrawing();
        revised = makeDrawing();
    }

    OdDbDatabasePtr makeDrawing() { return services.createDatabase(true, OdDbHostAppServices::kMetric); }

    /// A drawing in which everything that follows gets other handles than in `old`.
    OdDbDatabasePtr makeRenumberedDrawing() {
        const OdDbDatabasePtr drawing = makeDrawing();
        for (int i = 0; i < 1000; ++i)
            drawing->addObject(PlaceholderData(), drawing->getNamedObjectsDictionaryId());
        return drawing;
    }

    /// "modified", "deleted added", ...: what the lists of differences say, in their order; one word for each.
    QString differences() const {
        QStringList words;
        const WfDiffResult result = compare();
        for (const WfDiffItem& item : result.modelSpace.items())
            words << std::array{
                "same", "added", "deleted", "modified", "not selected", "hidden", "unsupported"}[size_t(item.kind)];
        return words.join(' ');
    }

    WfDiffResult compare() const { return WfDrawingComparer(*old, *revised, options).run(); }

    OdStaticRxObject<OdDbHostAppServices> services;
    OdDbDatabasePtr old, revised;
    WfDiffOptions options;
};

template <class Entity> OdDbObjectId append(OdDbDatabase& drawing, Entity entity, OdDbObjectId block = {}) {
    return drawing.appendEntity(block.isNull() ? drawing.getModelSpaceId() : block, std::move(entity));
}

inline LineData lineFrom(const OdGePoint3d& start, const OdGePoint3d& end) {
    LineData line;
    line.start = start;
    line.end = end;
    return line;
}

inline OdDbObjectId addBlock(OdDbDatabase& drawing, const OdString& name) {
    BlockRecordData block;
    block.name = name;
    block.anonymous = name.startsWith('*');
    return drawing.addSymbol(std::move(block));
}

inline OdDbObjectId insert(OdDbDatabase& drawing, OdDbObjectId block, const OdGePoint3d& position = {},
                           OdDbObjectId space = {}) {
    BlockReferenceData reference;
    reference.block = block;
    reference.position = position;
    return append(drawing, std::move(reference), space);
}

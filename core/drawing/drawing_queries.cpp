/*
 * Walks the database of a drawing to answer questions about it as a whole, and changes what
 * concerns all of it: the current layout, the UCS and the place of model space. The queries ask an
 * id for data of one kind and take a null result to mean that the object is of another kind. The
 * switches pick a layout and fall back on the model. The translation moves entities and the
 * cameras that look at them by the same vector, so both have to stay in step.
 */
#include "core/drawing/drawing_queries.h"

#include "kit/db/accessors/layout.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/records/symbols.h"

#include <unordered_set>

bool hasTangentObjects(const OdDbDatabase& database) {
    // In a damaged file a dictionary may contain itself.
    std::unordered_set<OdDbObjectId> visited;
    // A stack instead of recursion, so the depth of nesting does not matter. Only what hangs on
    // the named objects dictionary is reached.
    OdDbObjectIdArray toVisit{database.getNamedObjectsDictionaryId()};
    while (!toVisit.empty()) {
        const OdDbObjectId id = toVisit.back();
        toVisit.pop_back();
        const auto* proxy = id.data<ProxyObjectData>();
        if (proxy && proxy->originalClass.dxfName.startsWith("TCH_DBCONFIG", Qt::CaseInsensitive))
            return true;
        const auto* dictionary = id.data<DictionaryData>();
        // The entries of a dictionary are pushed on the first visit only, which is what ends the
        // loop when dictionaries contain each other.
        if (!dictionary || !visited.insert(id).second)
            continue;
        for (const DictionaryData::Entry& entry : dictionary->entries)
            toVisit.push_back(entry.object);
    }
    return false;
}

QRectF computeDrawingExtents(const OdDbDatabase& database) {
    constexpr double kMargin = 10000;
    const OdGeExtents3d box = extentsOfBlock(database.getModelSpaceId());
    // The negative size makes the rectangle invalid for Qt, so callers can tell it from a drawing
    // of size zero.
    if (!box.isValidExtents())
        return {0, 0, -1, -1};
    // A box from (0, 0) to (500, 300) gives (-10000, -10000) with a size of 20500 by 20300. The
    // top of the rectangle holds the smallest y, which is the lower edge of the drawing.
    return {QPointF(box.minPoint().x - kMargin, box.minPoint().y - kMargin),
            QPointF(box.maxPoint().x + kMargin, box.maxPoint().y + kMargin)};
}

QString layoutNameOfBlock(const OdDbDatabase& database, OdDbHandle block) {
    const OdDbObjectId id = block == 0 ? database.getModelSpaceId() : database.getOdDbObjectId(block);
    const auto* record = id.data<BlockRecordData>();
    const auto* layout = record ? record->layout.data<LayoutData>() : nullptr;
    return layout ? layout->name : OdString();
}

void switchToModelLayout(OdDbDatabase& database) {
    const OdDbObjectId layout = database.getModelSpaceId().data<BlockRecordData>()->layout;
    if (layout.isValid())
        database.setCurrentLayout(layout);
}

void switchToLayoutWithContent(OdDbDatabase& database) {
    // A sheet with nothing but viewports counts as empty, and so does one whose entities are
    // hidden or belong to a single viewport.
    const auto isSeen = [](OdDbObjectId id) {
        const auto* entity = id.data<EntityData>();
        return entity && !entity->is<ViewportData>() && entity->extra->onlyInViewport.isNull() && isShown(*entity);
    };
    // The model is the first.
    for (const OdDbObjectId layout : database.layouts()) {
        const OdDbObjectIdArray& entities = layout.data<LayoutData>()->block.data<BlockRecordData>()->entities;
        if (std::any_of(entities.begin(), entities.end(), isSeen))
            return database.setCurrentLayout(layout);
    }
    switchToModelLayout(database);
}

void resetUcsToWorld(OdDbDatabase& database) {
    // Declared before the objects that edit, so it is still in force when they are destroyed.
    const OdDbChangeScope quiet(database, OdDbChangeMode::Quiet);
    const CoordinateSystemData world;
    if (const OdDbObjectIdArray viewports = activeViewportRecords(database); !viewports.empty()) {
        const auto viewport = database.edit<ViewportRecordData>(viewports.front());
        viewport->ucs.origin = world.origin;
        viewport->ucs.xAxis = world.xAxis;
        viewport->ucs.yAxis = world.yAxis;
    }
    const auto header = database.editHeader();
    header->model.ucsorg = world.origin;
    header->model.ucsxdir = world.xAxis;
    header->model.ucsydir = world.yAxis;
}

int translateModelSpace(OdDbDatabase& database, const OdGeVector3d& displacement) {
    const OdDbUndoBlock step(database);
    for (const OdDbObjectId layout : database.layouts()) {
        for (const OdDbObjectId viewport : layout.open<OdDbLayout>()->viewportIds())
            database.edit<ViewportData>(viewport)->camera.target += displacement;
    }
    for (const OdDbObjectId viewport : activeViewportRecords(database))
        database.edit<ViewportRecordData>(viewport)->camera.target += displacement;
    for (const OdDbObjectId view : database.symbols(OdDbTableType::View)) {
        // Views of paper space look at a sheet, which stays where it is.
        if (!view.data<ViewData>()->isPaperSpace)
            database.edit<ViewData>(view)->camera.target += displacement;
    }
    const OdGeMatrix3d matrix = OdGeMatrix3d::translation(displacement);
    int refused = 0;
    for (const OdDbObjectId id : database.getModelSpaceId().data<BlockRecordData>()->entities) {
        // Caught for each entity, so one that refuses does not keep the rest from moving. Those
        // that cannot be opened are passed over and not counted.
        try {
            if (const OdDbEntityPtr entity = id.open<OdDbEntity>())
                entity->transformBy(matrix);
        } catch (const OdError&) {
            ++refused;
        }
    }
    return refused;
}

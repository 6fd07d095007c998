/*
 * Gives each test a fresh drawing and builds its contents in memory, without a file. The
 * constructor starts the library before it asks the host services for a database. The static
 * helpers only fill in data records, which a test may still change. The add functions then put
 * such a record into the database and return its id, by which later records can refer to it.
 */
#pragma once

#include "kit/db/database.h"
#include "kit/db/host_services.h"
#include "kit/db/records/all.h"
#include "kit/runtime/runtime.h"

#include <gtest/gtest.h>

/// A new drawing, and short ways to put things into it.
class DrawingFixture : public testing::Test {
protected:
    DrawingFixture() {
        odInitialize();
        database = services.createDatabase();
    }

    // Takes the record by value, so a test can change its own copy and add it again as another
    // entity. A null block means model space.
    template <class Data> OdDbObjectId add(Data entity, OdDbObjectId block = {}) {
        return database->appendEntity(block.isNull() ? database->getModelSpaceId() : block, std::move(entity));
    }

    template <class Data> OdDbObjectId addSymbol(const OdString& name, Data record = {}) {
        record.name = name;
        return database->addSymbol(std::move(record));
    }

    OdDbObjectId addBlock(const OdString& name) { return addSymbol<BlockRecordData>(name); }

    OdDbObjectId addLayer(const OdString& name, int color) {
        LayerData layer;
        layer.color = OdCmEntityColor::fromIndex(color);
        return addSymbol(name, layer);
    }

    // The handle seed serves as the name, so several styles in one drawing don't clash.
    OdDbObjectId addDimStyle(const std::function<void(DimVars&)>& change) {
        DimStyleData style;
        change(style.vars);
        return addSymbol(QString::number(database->handseed()), style);
    }

    static LineData line(const OdGePoint2d& from, const OdGePoint2d& to) {
        LineData line;
        line.start = OdGePoint3d(from);
        line.end = OdGePoint3d(to);
        return line;
    }

    static PolylineData polyline(const OdGePoint2dArray& points, bool closed = false) {
        PolylineData polyline;
        polyline.points = points;
        polyline.closed = closed;
        return polyline;
    }

    static BlockReferenceData reference(OdDbObjectId block, const OdGePoint2d& position = {}) {
        BlockReferenceData reference;
        reference.block = block;
        reference.position = OdGePoint3d(position);
        return reference;
    }

    // Half is half a side: square({0, 0}, 2) runs from (-2, -2) to (2, 2) and has an area of 16.
    static HatchLoopData square(const OdGePoint2d& center, double half) {
        HatchLoopData loop{HatchLoopData::Polyline};
        for (const OdGeVector2d corner : {OdGeVector2d(-1, -1), {1, -1}, {1, 1}, {-1, 1}})
            loop.points.push_back(center + corner * half);
        return loop;
    }

    // Declared before the database, because members are destroyed in reverse order and the
    // services must outlive what they created.
    OdStaticRxObject<OdDbHostAppServices> services;
    OdDbDatabasePtr database;
};

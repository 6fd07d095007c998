#pragma once

#include "kit/db/host_services.h"
#include "kit/db/records/all.h"
#include "kit/runtime/runtime.h"

#include <gtest/gtest.h>

/// A started kit and a new metric drawing.
class DrawingTest : public testing::Test {
protected:
    DrawingTest() {
        odInitialize();
        db = services.createDatabase(true, OdDbHostAppServices::kMetric);
    }

    OdDbObjectId add(EntityData&& entity, OdDbObjectId block = {}) {
        return db->appendEntity(block.isNull() ? db->getModelSpaceId() : block, std::move(entity));
    }

    template <class Data> OdDbObjectId addSymbol(const OdString& name, Data data = {}) {
        data.name = name;
        return db->addSymbol(std::move(data));
    }

    static LineData line(const OdGePoint3d& start, const OdGePoint3d& end) {
        LineData data;
        data.start = start;
        data.end = end;
        return data;
    }

    static BlockReferenceData referenceTo(OdDbObjectId block) {
        BlockReferenceData data;
        data.block = block;
        return data;
    }

    OdStaticRxObject<OdDbHostAppServices> services;
    OdDbDatabasePtr db;
};

/// The code of the error that `work` raises, else eOk.
template <class Work> OdResult errorOf(Work work) {
    try {
        work();
    } catch (const OdError& error) {
        return error.code();
    }
    return eOk;
}

#pragma once

#include "kit/db/host_services.h"
#include "kit/db/records/all.h"

#include <QJsonObject>
#include <gtest/gtest.h>

inline constexpr OdDb::DwgVersion kAllVersions[] = {OdDb::vR9,    OdDb::vR10,   OdDb::vR12,   OdDb::vR13,
                                                    OdDb::vR14,   OdDb::vR2000, OdDb::vR2004, OdDb::vR2007,
                                                    OdDb::vR2010, OdDb::vR2013, OdDb::vR2018};

/// Of a running kit.
OdDbHostAppServices& services();

OdDbDatabasePtr readBytes(const QByteArray& bytes);
OdDbDatabasePtr recoverBytes(const QByteArray& bytes);
QByteArray written(const OdDbDatabase& drawing, OdDb::DwgVersion version, OdDb::SaveType type = OdDb::kDxf,
                   OdDbNotices* notices = nullptr);

/// Lines of a text file from "0|LINE|8|walls|".
QByteArray groups(const QByteArray& withBars);
QByteArray section(const QByteArray& name, const QByteArray& withBars);
/// A file of these entities, with a header if there are variables.
QByteArray fileOf(const QByteArray& entities, const QByteArray& variables = {});

template <class Data = EntityData> std::vector<const Data*> inModel(const OdDbDatabase& drawing) {
    std::vector<const Data*> found;
    for (const OdDbObjectId id : drawing.getModelSpaceId().data<BlockRecordData>()->entities)
        if (const Data* entity = id.data<Data>())
            found.push_back(entity);
    return found;
}

size_t countOf(const OdDbNotices& notices, OdDbNotices::Type type, const QString& textStart);
/// Names the first line in which the dumps differ.
testing::AssertionResult haveSameDump(const OdDbDatabase& a, const OdDbDatabase& b);

/// Runs a script of this folder with the system's Python, and returns its lines of output.
QByteArrayList runPython(const QString& script, const QStringList& arguments);

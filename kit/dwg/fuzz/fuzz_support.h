#pragma once

#include "kit/db/audit.h"
#include "kit/db/host_services.h"
#include "kit/dwg/container/container.h"
#include "kit/runtime/runtime.h"

/// Recovers a drawing from the bytes, and writes what comes of it. An OdError is a fine answer to any input.
inline void recoverAndWrite(dwg::ByteSpan file) {
    static OdStaticRxObject<OdDbHostAppServices> services;
    odInitialize();
    try {
        const OdDbDatabasePtr drawing = services.createDatabase(false);
        OdDbAuditInfo audit;
        drawing->readFile(odMemoryStream(file).get(), &audit);
        OdDbWriteOptions options;
        options.version = OdDb::DwgVersion(OdDb::vR13 + 2 * int(file.size() % 8));
        drawing->writeCopy(odMemoryStream().get(), options);
    } catch (const OdError&) {
    }
}

/// Keeps a fuzz program with one kind of container, whatever becomes of the first bytes.
inline int fuzzContainer(const uint8_t* data, size_t size, std::initializer_list<OdDb::DwgVersion> versions) {
    const auto start = dwg::readFileStart({data, size});
    if (!start || std::find(versions.begin(), versions.end(), start->version) == versions.end())
        return -1;
    recoverAndWrite({data, size});
    return 0;
}

#pragma once

#include "kit/db/audit.h"
#include "kit/db/host_services.h"
#include "kit/runtime/runtime.h"

/// Recovers a drawing from the bytes and writes it, in a version and form that their number picks. What was written
/// must be readable without recovery.
inline int fuzzDrawing(const QByteArray& bytes) {
    using namespace OdDb;
    static OdStaticRxObject<OdDbHostAppServices> services;
    odInitialize();
    constexpr DwgVersion kVersions[] = {vR9, vR12, vR14, vR2000, vR2007, vR2018, vR2018};
    OdDbWriteOptions options;
    options.type = bytes.size() % 2 ? kDxf : kDxb;
    options.version = kVersions[size_t(bytes.size()) % std::size(kVersions)];
    const OdStreamBufPtr written = odMemoryStream();
    try {
        const OdDbDatabasePtr drawing = services.createDatabase(false);
        OdDbAuditInfo audit;
        drawing->readFile(odMemoryStream(bytes).get(), &audit);
        drawing->writeCopy(written.get(), options);
    } catch (const OdError&) {
        return 0;
    }
    services.createDatabase(false)->readFile(written.get());
    return 0;
}

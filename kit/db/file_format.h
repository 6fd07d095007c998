#pragma once

#include "kit/db/database.h"

class OdDbHostAppProgressMeter;
class OdDbLoader;

/// One write of a drawing.
struct OdDbWriteJob {
    const OdDbDatabase& database;
    OdStreamBuf& stream; ///< The database commits it, once the losses are accepted.
    const OdDbWriteOptions& options;
    OdDbObjectIdArray leftOut; ///< Symbols that are not for files, and that nothing refers to.
    OdDbNotices& notices;
    OdDbHostAppProgressMeter* meter; ///< May be null.
};

/// A codec. The database finds it here, since codecs lie above it.
struct OdDbFileFormat {
    /// By content. Formats are asked in the order of their registration.
    bool (*recognises)(OdSpan<const uint8_t> contents);
    /// Also sets type, version and code page of the loader's file info.
    void (*read)(OdStreamBuf& stream, OdDbLoader& loader);
    bool (*writesType)(OdDb::SaveType type);
    /// Leaves the drawing as it is. Raises eNotImplementedYet for a version that it can't write.
    void (*write)(const OdDbWriteJob& job);
};

/// Called by odInitialize(), before any thread reads.
void odDbSetFileFormats(std::vector<OdDbFileFormat> formats);

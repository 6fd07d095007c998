#pragma once

#include "kit/db/file_format.h"
#include "kit/dwg/container/container.h"

namespace dwg {

/// Its key in OdDbFileInfo::carriedSections.
constexpr const char* kVbaProject = "DWG VBA project";

/// Objects are read and written in batches of this size, on all cores.
constexpr size_t kObjectsPerBatch = 1024;

void readDrawing(OdStreamBuf& stream, OdDbLoader& loader);
void writeDrawing(const OdDbWriteJob& job);

} // namespace dwg

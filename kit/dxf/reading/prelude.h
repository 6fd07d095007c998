#pragma once

#include "kit/db/exchange/loader.h"
#include "kit/dxf/groups/scanner.h"
#include "kit/dxf/reading/piece.h"

namespace dxf {

/// Reads HEADER and CLASSES, on which the meaning of all else depends, into `facts` and the loader's header. The names
/// that the header holds go into `piece`. Returns where the rest of the file begins.
const char* readPrelude(const Source& source, OdDbLoader& loader, FileFacts& facts, Piece& piece);

} // namespace dxf

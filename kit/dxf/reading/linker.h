#pragma once

#include "kit/db/exchange/loader.h"
#include "kit/dxf/reading/piece.h"

namespace dxf {

/// Makes a drawing of the pieces of a file: gives handles to the records that lack one, finds each record's owner by
/// its place, and turns names into ids. The result doesn't depend on how the file was cut or which thread was faster.
void linkPieces(OdDbLoader& loader, const FileFacts& facts, OdSpan<Piece> pieces);

} // namespace dxf

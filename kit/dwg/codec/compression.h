#pragma once

#include "kit/dwg/codec/bytes.h"

// The two LZ77 dialects of DWG: one for 2007, one for 2004 and all from 2010 on.
// Decompression fills `out` from its start, stops when it is full, and returns the number of bytes made.

namespace dwg {

size_t decompress2004(ByteSpan packed, OdSpan<uint8_t> out);
size_t decompress2007(ByteSpan packed, OdSpan<uint8_t> out);

/// `data` has at least four bytes.
Bytes compress2004(ByteSpan data);
Bytes compress2007(ByteSpan data);

} // namespace dwg

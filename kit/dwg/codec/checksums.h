#pragma once

#include "kit/dwg/codec/bytes.h"

namespace dwg {

/// Guards objects, the object map, the header variables and the classes.
uint16_t crc16(ByteSpan bytes);

/// Guards the hidden file header of 2004 and later.
uint32_t crc32(ByteSpan bytes);

/// Guards the pages of 2004, and of 2010 and later.
uint32_t pageSum(ByteSpan bytes, uint32_t seed = 0);

/// The checksums of 2007, which take the 16-bit words of each eight bytes backwards.
uint32_t pageSum2007(ByteSpan bytes);
uint64_t crc64Normal(ByteSpan bytes, uint64_t start);
uint64_t crc64Mirrored(ByteSpan bytes, uint64_t start);

/// The two ways to get the start value of a 64-bit CRC from the size of the data.
uint64_t crc64PageStart(size_t size);
uint64_t crc64HeaderStart(size_t size);

/// One step of the generator behind all filler bytes and seeds of the format.
template <class T> constexpr T nextRandom(T state) {
    return state * 0x343FD + 0x269EC3;
}

} // namespace dwg

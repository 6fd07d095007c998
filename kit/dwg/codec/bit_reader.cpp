/*
 * Decodes variable-length numbers and copies raw bytes on top of the inline bit fields. The number
 * loops end at a clear continuation bit or throw Damage after a fixed count of groups. Single
 * reads aren't checked against the end, so raw() calls need() first, and peekAtEnd() supplies
 * zeros behind the buffer.
 */
#include "kit/dwg/codec/bit_reader.h"

namespace dwg {

uint64_t BitReader::mc() {
    uint64_t value = 0;
    for (unsigned shift = 0; shift < 64; shift += 7) {
        const uint8_t byte = rc();
        value |= uint64_t(byte & 0x7F) << shift;
        if (!(byte & 0x80))
            return value;
    }
    invalidCode();
}

int64_t BitReader::signedMc() {
    uint64_t value = 0;
    for (unsigned shift = 0; shift < 63; shift += 7) {
        const uint8_t byte = rc();
        if (!(byte & 0x80)) {
            // The last byte gives six bits and the sign 0x40: C1 02 is 65 + (2 << 7) = 321, and C1
            // 42 is -321.
            value |= uint64_t(byte & 0x3F) << shift;
            return byte & 0x40 ? -int64_t(value) : int64_t(value);
        }
        value |= uint64_t(byte & 0x7F) << shift;
    }
    invalidCode();
}

uint64_t BitReader::ms() {
    uint64_t value = 0;
    for (unsigned shift = 0; shift < 45; shift += 15) {
        const uint16_t word = rs();
        value |= uint64_t(word & 0x7FFF) << shift;
        if (!(word & 0x8000))
            return value;
    }
    invalidCode();
}

uint16_t BitReader::ot() {
    switch (bb()) {
    case 0: return rc();
    case 1: return uint16_t(rc() + 0x1F0);
    default: return rs();
    }
}

void BitReader::need(uint64_t bytes) const {
    if (bytes > left() / 8)
        throw Damage("a size is larger than the data");
}

void BitReader::raw(void* out, size_t size) {
    need(size);
    auto* next = static_cast<uint8_t*>(out);
    for (; size >= 8; size -= 8, next += 8)
        store(next, rll());
    while (size--)
        *next++ = rc();
}

void BitReader::invalidCode() {
    throw Damage("invalid bit code");
}

uint64_t BitReader::peekAtEnd(ByteSpan buffer, size_t position) {
    // A 64-bit value that starts inside a byte touches nine bytes.
    uint8_t nine[9] = {};
    const ByteSpan rest = buffer.subspan(position >> 3, 9);
    std::copy(rest.begin(), rest.end(), nine);
    return gather(nine, position & 7);
}

} // namespace dwg

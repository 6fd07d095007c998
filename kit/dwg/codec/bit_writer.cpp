/*
 * Encodes the longer bit codes, bulk copies and byte-aligned modular numbers in the layouts
 * BitReader takes apart. The members build on bits(), which keeps the unfinished byte in m_pending
 * as well as in the buffer; whatever changes the buffer directly must keep the two in step.
 */
#include "kit/dwg/codec/bit_writer.h"

namespace dwg {

void BitWriter::bll(uint64_t value) {
    const unsigned size = std::min(sizeOf(value), 7u);
    bits(size, 3);
    for (unsigned i = 0; i < size; ++i)
        rc(uint8_t(value >> 8 * i));
}

void BitWriter::dd(double value, double near) {
    const auto pattern = load<uint64_t>(&value);
    // Equal upper bits cancel in the XOR, so the shifts below tell how many low bytes must be
    // written. Comparing patterns also keeps 0 and minus zero apart.
    const uint64_t difference = pattern ^ load<uint64_t>(&near);
    if (difference == 0) {
        bb(0);
    } else if (difference >> 32 == 0) {
        bb(1);
        rl(uint32_t(pattern));
    } else if (difference >> 48 == 0) {
        bb(2);
        rs(uint16_t(pattern >> 32));
        rl(uint32_t(pattern));
    } else {
        bb(3);
        rll(pattern);
    }
}

void BitWriter::ot(uint16_t type) {
    if (type < 0x100) {
        bits(type, 10);
    } else if (type >= 0x1F0 && type < 0x2F0) {
        // The 0x100 sets the two-bit code to 1: 0x1F4 becomes 01 and the byte 0x04.
        bits(0x100u | (type - 0x1F0u), 10);
    } else {
        bb(2);
        rs(type);
    }
}

void BitWriter::raw(ByteSpan bytes, size_t bitCount) {
    const uint8_t* next = bytes.data();
    bitCount = std::min(bitCount, bytes.size() * 8);
    for (; bitCount >= 32; bitCount -= 32, next += 4)
        rl(load<uint32_t>(next));
    for (; bitCount >= 8; bitCount -= 8)
        rc(*next++);
    if (bitCount)
        bits(*next >> (8 - bitCount), unsigned(bitCount));
}

void BitWriter::patchRl(size_t position, uint32_t value) {
    // The field may begin inside a byte and so touch five; OR leaves its neighbours alone and
    // works because the field holds zeros.
    const uint64_t spread = uint64_t(__builtin_bswap32(value)) << (8 - (position & 7));
    for (size_t i = 0; i < 5; ++i)
        m_buffer[position / 8 + i] |= uint8_t(spread >> (32 - 8 * i));
    // The next bits() stores m_pending over the unfinished byte and would wipe patched bits there.
    if (m_position & 7)
        m_pending = uint64_t(m_buffer[m_position / 8]) << 56;
}

void BitWriter::grow() {
    m_buffer.resize(2 * m_buffer.size() + 256);
}

void putMc(Bytes& out, uint64_t value) {
    for (; value >= 0x80; value >>= 7)
        out.push_back(uint8_t(value | 0x80));
    out.push_back(uint8_t(value));
}

void putSignedMc(Bytes& out, int64_t value) {
    uint64_t size = value < 0 ? 0 - uint64_t(value) : uint64_t(value);
    // The last byte has six value bits beside the sign, so -100 needs two bytes: E4 40.
    for (; size >= 0x40; size >>= 7)
        out.push_back(uint8_t(size | 0x80));
    out.push_back(uint8_t(size | (value < 0 ? 0x40 : 0)));
}

void putMs(Bytes& out, uint64_t value) {
    for (; value >= 0x8000; value >>= 15)
        put<uint16_t>(out, value | 0x8000);
    put<uint16_t>(out, value);
}

} // namespace dwg

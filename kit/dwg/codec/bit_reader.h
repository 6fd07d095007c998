#pragma once

#include "kit/dwg/codec/bytes.h"

namespace dwg {

/// A handle as it is stored: the code says what kind of reference it is, or how it relates to the object's own handle.
struct StoredHandle {
    uint8_t code = 0;
    uint64_t value = 0;

    uint64_t absolute(uint64_t own) const {
        switch (code) {
        case 0x6: return own + 1;
        case 0x8: return own - 1;
        case 0xA: return own + value;
        case 0xC: return own - value;
        default: return value;
        }
    }
};

/// Reads the bit codes of DWG; the methods carry the codes' customary names.
///
/// Nearly all the time of reading a drawing is spent here, so single fields are not checked against the end of the
/// stream: behind the end of the buffer they read zeros. Check overrun() when done, and every count with left().
class BitReader {
public:
    BitReader() = default;
    explicit BitReader(ByteSpan buffer) : BitReader(buffer, 0, buffer.size() * 8) {}
    /// The bits from `begin` to `end`; the more of its surroundings `buffer` holds, the rarer the slow path.
    BitReader(ByteSpan buffer, size_t begin, size_t end) : m_buffer(buffer), m_position(begin), m_end(end) {}

    size_t position() const { return m_position; }
    size_t end() const { return m_end; }
    size_t left() const { return m_position < m_end ? m_end - m_position : 0; }
    bool overrun() const { return m_position > m_end; }
    void skip(size_t bits) { m_position += bits; }
    void setEnd(size_t end) { m_end = end; }
    /// Another stream in the same buffer.
    BitReader range(size_t begin, size_t end) const { return {m_buffer, begin, end}; }

    /// 1 to 64 bits, the first one highest.
    [[gnu::always_inline]] uint64_t bits(unsigned count) {
        const uint64_t value = peek() >> (64 - count);
        m_position += count;
        return value;
    }

    bool b() { return bits(1); }
    uint8_t bb() { return uint8_t(bits(2)); }
    uint8_t rc() { return uint8_t(bits(8)); }
    uint16_t rs() { return __builtin_bswap16(uint16_t(bits(16))); }
    uint32_t rl() { return __builtin_bswap32(uint32_t(bits(32))); }
    uint64_t rll() { return __builtin_bswap64(bits(64)); }
    double rd() { return asDouble(rll()); }

    uint16_t bs() {
        const uint64_t next = peek();
        switch (next >> 62) {
        case 0: m_position += 18; return __builtin_bswap16(uint16_t(next >> 46));
        case 1: m_position += 10; return uint8_t(next >> 54);
        case 2: m_position += 2; return 0;
        default: m_position += 2; return 256;
        }
    }

    uint32_t bl() {
        const uint64_t next = peek();
        switch (next >> 62) {
        case 0: m_position += 34; return __builtin_bswap32(uint32_t(next >> 30));
        case 1: m_position += 10; return uint8_t(next >> 54);
        case 2: m_position += 2; return 0;
        default: invalidCode();
        }
    }

    uint64_t bll() {
        const unsigned size = unsigned(bits(3));
        return size ? __builtin_bswap64(bits(8 * size) << (64 - 8 * size)) : 0;
    }

    double bd() {
        switch (bb()) {
        case 0: return rd();
        case 1: return 1;
        case 2: return 0;
        default: invalidCode();
        }
    }

    /// A double that shares its upper bytes with `near`.
    double dd(double near) {
        const auto known = load<uint64_t>(&near);
        switch (bb()) {
        case 0: return near;
        case 1: return asDouble((known & 0xFFFFFFFF00000000) | rl());
        case 2: {
            const uint64_t middle = rs();
            return asDouble((known & 0xFFFF000000000000) | middle << 32 | rl());
        }
        default: return rd();
        }
    }

    StoredHandle h() {
        const uint8_t head = rc();
        const unsigned size = head & 15;
        if (size > 8)
            invalidCode();
        return {uint8_t(head >> 4), size ? bits(8 * size) : 0};
    }

    uint64_t mc();
    int64_t signedMc();
    uint64_t ms();
    /// The object type of 2010 and later.
    uint16_t ot();

    /// Throws Damage unless so many bytes are left.
    void need(uint64_t bytes) const;
    void raw(void* out, size_t size);

private:
    static double asDouble(uint64_t bits) { return load<double>(&bits); }
    [[noreturn]] static void invalidCode();

    static uint64_t gather(const uint8_t* nine, unsigned shift) {
        return __builtin_bswap64(load<uint64_t>(nine)) << shift | unsigned(nine[8]) >> (8 - shift);
    }

    [[gnu::always_inline]] uint64_t peek() const {
        const size_t byte = m_position >> 3;
        if (__builtin_expect(byte + 9 > m_buffer.size(), false))
            return peekAtEnd(m_buffer, m_position);
        return gather(m_buffer.data() + byte, m_position & 7);
    }
    static uint64_t peekAtEnd(ByteSpan buffer, size_t position);

    ByteSpan m_buffer;
    size_t m_position = 0;
    size_t m_end = 0;
};

} // namespace dwg

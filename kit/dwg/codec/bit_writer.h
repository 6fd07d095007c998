#pragma once

#include "kit/dwg/codec/bytes.h"

namespace dwg {

/// Writes the bit codes of DWG, always in their shortest form, as strict readers expect. The counterpart of BitReader.
class BitWriter {
public:
    size_t position() const { return m_position; }
    /// All that was written, filled up with zero bits. Valid until the next write.
    ByteSpan bytes() const { return {m_buffer.data(), divideUp(m_position, 8)}; }
    /// Starts again and keeps the memory.
    void clear() {
        m_position = 0;
        m_pending = 0;
    }

    /// 1 to 56 bits, the first one highest. `value` has no others set.
    [[gnu::always_inline]] void bits(uint64_t value, unsigned count) {
        const size_t byte = m_position >> 3;
        if (__builtin_expect(byte + 8 > m_buffer.size(), false))
            grow();
        const unsigned used = unsigned(m_position & 7) + count;
        const uint64_t word = m_pending | value << (64 - used);
        store(m_buffer.data() + byte, __builtin_bswap64(word));
        m_pending = word << (used & ~7u);
        m_position += count;
    }

    void b(bool value) { bits(value, 1); }
    void bb(uint8_t value) { bits(value & 3, 2); }
    void rc(uint8_t value) { bits(value, 8); }
    void rs(uint16_t value) { bits(__builtin_bswap16(value), 16); }
    void rl(uint32_t value) { bits(__builtin_bswap32(value), 32); }
    void rll(uint64_t value) {
        rl(uint32_t(value));
        rl(uint32_t(value >> 32));
    }
    void rd(double value) { rll(load<uint64_t>(&value)); }

    void bs(uint16_t value) {
        if (value == 0 || value == 256)
            bits(value ? 3 : 2, 2);
        else if (value < 256)
            bits(0x100u | value, 10);
        else
            bits(__builtin_bswap16(value), 18);
    }

    void bl(uint32_t value) {
        if (value == 0)
            bits(2, 2);
        else if (value < 256)
            bits(0x100u | value, 10);
        else
            bits(__builtin_bswap32(value), 34);
    }

    void bd(double value) {
        const unsigned code = load<uint64_t>(&value) == 0 ? 2 : value == 1 ? 1 : 0; // minus zero takes the long form
        bits(code, 2);
        if (code == 0)
            rd(value);
    }

    void h(uint8_t code, uint64_t handle) {
        const unsigned size = sizeOf(handle);
        rc(uint8_t(code << 4 | size));
        if (size == 8)
            rll(__builtin_bswap64(handle));
        else if (size)
            bits(handle, 8 * size);
    }

    void bll(uint64_t value);
    void dd(double value, double near);
    void ot(uint16_t type);
    void raw(ByteSpan bytes) { raw(bytes, bytes.size() * 8); }
    void raw(ByteSpan bytes, size_t bitCount);
    void append(const BitWriter& other) { raw(other.bytes(), other.position()); }
    /// Fills in an RL that was written as 0 at `position`.
    void patchRl(size_t position, uint32_t value);

    /// The number of bytes without leading zeros.
    static unsigned sizeOf(uint64_t value) { return value ? 8 - unsigned(__builtin_clzll(value)) / 8 : 0; }

private:
    void grow();

    Bytes m_buffer;
    size_t m_position = 0;
    uint64_t m_pending = 0; ///< the bits of the unfinished byte, at the top
};

/// The modular numbers always start at a byte.
void putMc(Bytes& out, uint64_t value);
void putSignedMc(Bytes& out, int64_t value);
void putMs(Bytes& out, uint64_t value);

} // namespace dwg

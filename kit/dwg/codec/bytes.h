#pragma once

#include "kit/base/span.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <stdexcept>
#include <string_view>
#include <vector>

namespace dwg {

using Bytes = std::vector<uint8_t>;
using ByteSpan = OdSpan<const uint8_t>;

/// Bytes that can't be what the format says. Caught inside the codec, where it costs an object, a section or the file.
class Damage : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

static_assert(__BYTE_ORDER__ == __ORDER_LITTLE_ENDIAN__, "numbers are copied to and from files as they lie in memory");

template <class T> inline T load(const void* place) {
    T value;
    std::memcpy(&value, place, sizeof value);
    return value;
}

template <class T> inline void store(void* place, T value) {
    std::memcpy(place, &value, sizeof value);
}

constexpr size_t roundUp(size_t size, size_t unit) {
    return (size + unit - 1) / unit * unit;
}

constexpr size_t divideUp(size_t size, size_t unit) {
    return (size + unit - 1) / unit;
}

/// The part of `bytes` that a file speaks of; Damage if it isn't all there.
inline ByteSpan slice(ByteSpan bytes, uint64_t offset, uint64_t size) {
    if (offset > bytes.size() || size > bytes.size() - offset)
        throw Damage("data is cut off");
    return {bytes.data() + offset, size_t(size)};
}

inline ByteSpan bytesOf(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

inline bool startsWith(ByteSpan bytes, ByteSpan start) {
    return bytes.size() >= start.size() && std::equal(start.begin(), start.end(), bytes.begin());
}

/// The offset of `wanted` at or behind `from`; the size of `bytes` if there is none.
inline size_t find(ByteSpan bytes, ByteSpan wanted, size_t from = 0) {
    const uint8_t* start = bytes.begin() + std::min(from, bytes.size());
    return size_t(std::search(start, bytes.end(), wanted.begin(), wanted.end()) - bytes.begin());
}

/// Sixteen bytes that open a section; their inverse closes it.
using Sentinel = std::array<uint8_t, 16>;

constexpr Sentinel inverted(Sentinel sentinel) {
    for (uint8_t& byte : sentinel)
        byte = uint8_t(~byte);
    return sentinel;
}

/// Little-endian numbers out of bytes that belong to somebody else. Reading past the end throws Damage.
class ByteReader {
public:
    explicit ByteReader(ByteSpan bytes, uint64_t offset = 0) : m_bytes(bytes) { skip(offset); }

    template <class T> T get() { return load<T>(take(sizeof(T)).data()); }
    uint8_t u8() { return get<uint8_t>(); }
    uint16_t u16() { return get<uint16_t>(); }
    uint32_t u32() { return get<uint32_t>(); }
    uint64_t u64() { return get<uint64_t>(); }

    ByteSpan take(uint64_t size) {
        const ByteSpan part = slice(m_bytes, m_position, size);
        m_position += part.size();
        return part;
    }
    void skip(uint64_t size) { take(size); }

    size_t position() const { return m_position; }
    size_t left() const { return m_bytes.size() - m_position; }

private:
    ByteSpan m_bytes;
    size_t m_position = 0;
};

inline void append(Bytes& out, ByteSpan bytes) {
    out.insert(out.end(), bytes.begin(), bytes.end());
}

/// Appends each of the values as a little-endian `T`.
template <class T, class... Values> void put(Bytes& out, Values... values) {
    const T numbers[] = {T(values)...};
    append(out, {reinterpret_cast<const uint8_t*>(numbers), sizeof numbers});
}

} // namespace dwg

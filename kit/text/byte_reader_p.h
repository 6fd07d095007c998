#pragma once

#include <QtEndian>

#include <string_view>

/// Reads little-endian values from font files. Behind the end it gives zeros and is no longer good.
class ByteReader {
public:
    explicit ByteReader(std::string_view bytes) : m_rest(bytes) {}

    bool good() const { return m_good; }
    bool atEnd() const { return m_rest.empty(); }

    std::string_view take(size_t count) {
        if (count > m_rest.size()) {
            m_good = false;
            return m_rest = {};
        }
        const std::string_view taken = m_rest.substr(0, count);
        m_rest.remove_prefix(count);
        return taken;
    }

    template <class T> T read() {
        const std::string_view bytes = take(sizeof(T));
        return bytes.empty() ? T() : qFromLittleEndian<T>(bytes.data());
    }

    uint16_t readBigEndian16() { return qbswap(read<uint16_t>()); }

private:
    std::string_view m_rest;
    bool m_good = true;
};

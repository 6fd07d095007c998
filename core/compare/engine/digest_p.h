#pragma once

#include <QStringView>

#include <cstdint>
#include <cstring>
#include <utility>

namespace WfDiffTr {

/// A hash of 128 bits, of values and never of addresses: it means the same in both drawings, and what has equal ones
/// counts as equal.
class Digest {
public:
    void add(uint64_t word) {
        m_low = mixed(m_low ^ word, 0x9E3779B97F4A7C15) + 1;
        m_high = mixed(m_high ^ word, 0xD6E8FEB86659FD93) + 1;
    }
    void add(double number) {
        number += 0.0; // -0 is 0.
        uint64_t bits;
        memcpy(&bits, &number, sizeof bits);
        add(bits);
    }
    void add(QStringView text) { addBytes(text.utf16(), size_t(text.size()) * 2); }
    /// Texts that differ only in letter case add the same.
    void addName(QStringView name) {
        uint64_t word = uint64_t(name.size());
        for (qsizetype i = 0; i < name.size(); ++i) {
            const uint unit = name[i].unicode();
            const uint folded = unit < 0x80 ? unit + (unit - 'A' < 26 ? 'a' - 'A' : 0) : QChar::toCaseFolded(unit);
            word = word << 16 | folded;
            if (i % 4 == 3)
                add(std::exchange(word, 0));
        }
        add(word);
    }
    void addBytes(const void* data, size_t size) {
        add(uint64_t(size));
        for (const char* at = static_cast<const char*>(data); size > 0;) {
            uint64_t word = 0;
            const size_t part = size < 8 ? size : 8;
            memcpy(&word, at, part);
            add(word);
            at += part;
            size -= part;
        }
    }
    void add(const Digest& other) {
        add(other.m_low);
        add(other.m_high);
    }
    /// Adds a member of a set, whose order doesn't matter.
    Digest& operator+=(const Digest& member) {
        m_low += member.m_low;
        m_high += member.m_high;
        return *this;
    }

    uint64_t word() const { return m_low; }
    bool operator==(const Digest& other) const { return m_low == other.m_low && m_high == other.m_high; }
    bool operator!=(const Digest& other) const { return !(*this == other); }
    bool operator<(const Digest& other) const {
        return m_low != other.m_low ? m_low < other.m_low : m_high < other.m_high;
    }

private:
    static uint64_t mixed(uint64_t a, uint64_t b) {
        const auto product = static_cast<unsigned __int128>(a) * b;
        return uint64_t(product) ^ uint64_t(product >> 64);
    }

    uint64_t m_low = 0x243F6A8885A308D3, m_high = 0x13198A2E03707344;
};

/// The digest of an entity's selected values, and that of those among them that equal entities share to the last bit.
struct EntityHash {
    Digest all, exact;
    bool isBlank = false; ///< Nothing is known of it.

    template <class T> void addExact(const T& value) {
        all.add(value);
        exact.add(value);
    }
};

} // namespace WfDiffTr

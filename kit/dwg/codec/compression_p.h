#pragma once

#include "kit/dwg/codec/bytes.h"

namespace dwg {

/// The output of a decompressor. What doesn't fit is dropped.
class Window {
public:
    explicit Window(OdSpan<uint8_t> out) : m_begin(out.begin()), m_next(out.begin()), m_end(out.end()) {}

    size_t size() const { return size_t(m_next - m_begin); }
    size_t room() const { return size_t(m_end - m_next); }

    void literals(ByteSpan bytes) { m_next = std::copy_n(bytes.data(), std::min(bytes.size(), room()), m_next); }

    void copy(size_t distance, size_t length) {
        if (distance == 0 || distance > size())
            throw Damage("compressed data refers to bytes before its start");
        length = std::min(length, room());
        const uint8_t* from = m_next - distance;
        if (distance >= 8 && room() >= length + 8) {
            for (size_t i = 0; i < length; i += 8)
                std::memcpy(m_next + i, from + i, 8);
            std::memset(m_next + length, 0, 8); // what a page leaves out counts as zeros
        } else {
            for (size_t i = 0; i < length; ++i)
                m_next[i] = from[i];
        }
        m_next += length;
    }

private:
    uint8_t* m_begin;
    uint8_t* m_next;
    uint8_t* m_end;
};

/// A copy of earlier bytes, and the literals behind it. The first step of a page has no copy.
struct Step {
    size_t distance = 0;
    size_t length = 0;
    ByteSpan literals;
};

struct MatchLimits {
    size_t farthest;
    size_t literalsAtStart;
    size_t literalsAtEnd;
};

/// Cuts `data` into steps with a greedy search for the last place of the next four bytes.
template <class Take> void findMatches(ByteSpan data, MatchLimits limits, Take take) {
    constexpr size_t kLongest = 0x10000;
    constexpr unsigned kHashBits = 13;
    std::array<uint32_t, 1 << kHashBits> lastPlace{};
    const size_t end = data.size() - std::min(data.size(), limits.literalsAtEnd);

    Step step;
    size_t start = 0;
    for (size_t position = limits.literalsAtStart; position + 4 <= end;) {
        const auto four = load<uint32_t>(&data[position]);
        uint32_t& slot = lastPlace[four * 2654435761u >> (32 - kHashBits)];
        const size_t place = slot;
        slot = uint32_t(position);
        if (position - place > limits.farthest || load<uint32_t>(&data[place]) != four) {
            ++position;
            continue;
        }
        const size_t limit = std::min(end - position, kLongest);
        size_t length = 4;
        while (length + 8 <= limit && load<uint64_t>(&data[place + length]) == load<uint64_t>(&data[position + length]))
            length += 8;
        while (length < limit && data[place + length] == data[position + length])
            ++length;
        step.literals = data.subspan(start, position - start);
        take(step);
        step = {position - place, length, {}};
        start = position += length;
    }
    step.literals = data.subspan(start);
    take(step);
}

} // namespace dwg

/*
 * Computes the format's checksums, from tables built at compile time and through zlib. The 2007
 * page sum and both 64-bit CRCs share inOrder2007, which sets the order in which bytes are fed in.
 * Two functions turn a data size into a 64-bit start value; pageSum2007 derives its own seed.
 */
#include "kit/dwg/codec/checksums.h"

#include <zlib.h>

namespace dwg {
namespace {

template <class T> using Table = std::array<T, 256>;

template <class T> constexpr Table<T> reflectedTable(T polynomial) {
    Table<T> table{};
    for (unsigned byte = 0; byte < 256; ++byte) {
        T value = T(byte);
        // Works from the lowest bit, so the polynomial is given bit-reversed; normalTable works
        // from the highest.
        for (int bit = 0; bit < 8; ++bit)
            value = T(value >> 1 ^ (value & 1 ? polynomial : 0));
        table[byte] = value;
    }
    return table;
}

constexpr Table<uint64_t> normalTable(uint64_t polynomial) {
    Table<uint64_t> table{};
    for (uint64_t byte = 0; byte < 256; ++byte) {
        uint64_t value = byte << 56;
        for (int bit = 0; bit < 8; ++bit)
            value = value << 1 ^ (value >> 63 ? polynomial : 0);
        table[byte] = value;
    }
    return table;
}

// Table n tells what a byte adds when n more follow it, so that eight bytes are taken in one step.
constexpr std::array<Table<uint16_t>, 8> crc16Tables() {
    std::array<Table<uint16_t>, 8> tables{reflectedTable<uint16_t>(0xA001)};
    for (size_t n = 1; n < 8; ++n)
        for (size_t byte = 0; byte < 256; ++byte)
            tables[n][byte] = uint16_t(tables[n - 1][byte] >> 8 ^ tables[0][tables[n - 1][byte] & 0xFF]);
    return tables;
}

constexpr auto kCrc16 = crc16Tables();
constexpr auto kCrc64Normal = normalTable(0x42F0E1EBA9EA3693);
constexpr auto kCrc64Mirrored = reflectedTable<uint64_t>(0x95AC9329AC4BC9B5);

// 5552 bytes keep the 32-bit sums in pageSum2007 from overflowing even when both halves start at
// 65535 and all bytes are 255: the peak is 4294773495. As a multiple of eight, the block also
// leaves the order of inOrder2007 unaffected.
constexpr size_t kSumBlock = 0x15B0;
constexpr uint32_t kSumModulus = 0xFFF1;

template <class Take> void inOrder2007(ByteSpan bytes, Take take) {
    const uint8_t* next = bytes.begin();
    // For 13 bytes the order is 6 7 4 5 2 3 0 1, then 10 11 8 9, then 12.
    for (; bytes.end() - next >= 8; next += 8)
        for (int place : {6, 7, 4, 5, 2, 3, 0, 1})
            take(next[place]);
    if (bytes.end() - next >= 4) {
        for (int place : {2, 3, 0, 1})
            take(next[place]);
        next += 4;
    }
    while (next != bytes.end())
        take(*next++);
}

} // namespace

uint16_t crc16(ByteSpan bytes) {
    unsigned crc = 0xC0C1;
    const uint8_t* next = bytes.begin();
    for (; bytes.end() - next >= 8; next += 8)
        crc = kCrc16[7][(next[0] ^ crc) & 0xFF] ^ kCrc16[6][next[1] ^ crc >> 8] ^ kCrc16[5][next[2]] ^
              kCrc16[4][next[3]] ^ kCrc16[3][next[4]] ^ kCrc16[2][next[5]] ^ kCrc16[1][next[6]] ^ kCrc16[0][next[7]];
    while (next != bytes.end())
        crc = crc >> 8 ^ kCrc16[0][(crc ^ *next++) & 0xFF];
    return uint16_t(crc);
}

uint32_t crc32(ByteSpan bytes) {
    return uint32_t(crc32_z(0, bytes.data(), bytes.size()));
}

uint32_t pageSum(ByteSpan bytes, uint32_t seed) {
    // zlib's adler32_z returns 1 for a null buffer, whatever the seed, so an empty span is
    // answered here.
    return bytes.empty() ? seed : uint32_t(adler32_z(seed, bytes.data(), bytes.size()));
}

uint32_t pageSum2007(ByteSpan bytes) {
    const auto seed = nextRandom(uint32_t(bytes.size()));
    uint32_t low = seed & 0xFFFF;
    uint32_t high = seed >> 16;
    for (size_t start = 0; start < bytes.size(); start += kSumBlock) {
        inOrder2007(bytes.subspan(start, kSumBlock), [&](uint8_t byte) { high += low += byte; });
        low %= kSumModulus;
        high %= kSumModulus;
    }
    return high << 16 | low;
}

uint64_t crc64Normal(ByteSpan bytes, uint64_t crc) {
    // The high byte of the CRC picks the entry, and the result is complemented; crc64Mirrored uses
    // the low byte and returns the value as it is.
    inOrder2007(bytes, [&](uint8_t byte) { crc = kCrc64Normal[byte ^ crc >> 56] ^ crc << 8; });
    return ~crc;
}

uint64_t crc64Mirrored(ByteSpan bytes, uint64_t crc) {
    inOrder2007(bytes, [&](uint8_t byte) { crc = kCrc64Mirrored[(crc ^ byte) & 0xFF] ^ crc >> 8; });
    return crc;
}

uint64_t crc64PageStart(size_t size) {
    // Computed in 64 bits, so unlike the seed in pageSum2007 it doesn't wrap at 32.
    const auto seed = nextRandom<uint64_t>(size);
    return ~(seed | nextRandom(seed) << 32);
}

uint64_t crc64HeaderStart(size_t size) {
    const auto seed = nextRandom<uint64_t>(size);
    return ~(nextRandom(seed) + (seed << 32) + size);
}

} // namespace dwg

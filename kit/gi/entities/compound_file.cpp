/*
 * Gathers the bytes of named streams by following chains of sectors through a table. The
 * constructor has to load the table before the directory, because the directory is itself a chain;
 * stream() and largeStreams() then search the entries it gave. Streams below 4096 bytes lie in
 * 64-byte pieces inside the stream of the first entry, linked by a second table.
 */
#include "kit/gi/entities/compound_file_p.h"

using dwg::ByteReader;

namespace {

constexpr uint32_t kSmallestLargeStream = 4096, kEntrySize = 128, kTableSectorsInHeader = 109, kSmallSector = 64;

} // namespace

CompoundFile::CompoundFile(dwg::ByteSpan file)
    : m_file(file), m_sectorSize(ByteReader(file, 30).u16() == 12 ? 4096 : 512) {
    readTable();
    readDirectory();
}

void CompoundFile::readTable() {
    const auto sector = [&](uint32_t number) {
        // Sector 0 begins one sector size into the file, so with 512 bytes sector 2 begins at
        // 1536.
        return dwg::slice(m_file, (number + 1ull) * m_sectorSize, m_sectorSize);
    };
    ByteReader list(dwg::slice(m_file, 76, 4 * kTableSectorsInHeader));
    uint32_t nextList = ByteReader(m_file, 68).u32();
    // The header lists the first 109 table sectors. After that each list sector brings its numbers
    // and, in its last four bytes, the next list sector: 127 numbers with 512-byte sectors. The
    // size check keeps a false count from growing the table far beyond the file.
    for (uint32_t left = ByteReader(m_file, 44).u32(); left > 0 && m_table.size() < m_file.size(); --left) {
        if (list.left() == 0) {
            list = ByteReader(sector(nextList).subspan(0, m_sectorSize - 4));
            nextList = ByteReader(sector(nextList), m_sectorSize - 4).u32();
        }
        dwg::append(m_table, sector(list.u32()));
    }
}

dwg::Bytes CompoundFile::chain(uint32_t sector) const {
    // Only sectors that begin in the file count: each adds bytes, so that a ring ends too.
    const uint64_t sectors = std::min<uint64_t>(m_table.size() / 4, (m_file.size() - 1) / m_sectorSize);
    dwg::Bytes bytes;
    for (; sector < sectors && bytes.size() < m_file.size(); sector = ByteReader(m_table, 4ull * sector).u32())
        dwg::append(bytes, m_file.subspan((sector + 1ull) * m_sectorSize, m_sectorSize));
    return bytes;
}

void CompoundFile::readDirectory() {
    constexpr size_t kLongestName = 31;
    const dwg::Bytes directory = chain(ByteReader(m_file, 48).u32());
    for (size_t at = 0; at + kEntrySize <= directory.size(); at += kEntrySize) {
        const uint8_t* entry = &directory[at];
        QString name;
        for (size_t i = 0; i < kLongestName && dwg::load<char16_t>(entry + 2 * i); ++i)
            name += QChar(dwg::load<char16_t>(entry + 2 * i));
        m_entries.push_back({name, entry[66], dwg::load<uint32_t>(entry + 116), dwg::load<uint32_t>(entry + 120)});
    }
}

dwg::Bytes CompoundFile::stream(const QString& name) const {
    const auto isWanted = [&](const Entry& entry) { return entry.type == kStream && entry.name == name; };
    const auto found = std::find_if(m_entries.begin(), m_entries.end(), isWanted);
    if (found == m_entries.end())
        return {};
    dwg::Bytes bytes;
    if (found->size >= kSmallestLargeStream) {
        bytes = chain(found->firstSector);
    } else if (!m_entries.empty() && m_entries.front().type == kRoot) {
        // The small ones share a stream of their own, with a table of its own.
        const dwg::Bytes shared = chain(m_entries.front().firstSector), table = chain(ByteReader(m_file, 60).u32());
        // Each pass adds 64 bytes, so that a ring ends too, once the entry's size is reached.
        for (uint32_t sector = found->firstSector;
             (sector + 1ull) * kSmallSector <= shared.size() && bytes.size() < found->size;
             sector = ByteReader(table, 4ull * sector).u32())
            dwg::append(bytes, dwg::ByteSpan(shared).subspan(size_t(sector) * kSmallSector, kSmallSector));
    }
    // Cuts off the filler in the last sector. A chain that ended early leaves the result shorter
    // than the entry's size.
    bytes.resize(std::min<size_t>(bytes.size(), found->size));
    return bytes;
}

dwg::Bytes CompoundFile::largeStreams() const {
    dwg::Bytes bytes;
    for (const Entry& entry : m_entries) {
        // Entries may name the same chain; the size check stops their copies from piling up.
        if (entry.type == kStream && entry.size >= kSmallestLargeStream && bytes.size() < m_file.size())
            dwg::append(bytes, chain(entry.firstSector));
    }
    return bytes;
}

#pragma once

#include "kit/dwg/codec/bytes.h"

#include <QString>

/// The streams of a compound file, as embedded objects are stored. What it reads is checked against the bytes that
/// there are; beyond them Damage is thrown.
class CompoundFile {
public:
    /// The bytes must outlive it.
    explicit CompoundFile(dwg::ByteSpan file);

    /// Of the first stream with that name, in whichever folder; empty when there is none.
    dwg::Bytes stream(const QString& name) const;
    /// All streams but the smallest, one after the other.
    dwg::Bytes largeStreams() const;

private:
    struct Entry {
        QString name;
        uint8_t type = 0;
        uint32_t firstSector = 0, size = 0;
    };
    enum EntryType { kStream = 2, kRoot = 5 };

    dwg::Bytes chain(uint32_t sector) const;
    void readTable();
    void readDirectory();

    dwg::ByteSpan m_file;
    uint64_t m_sectorSize;
    dwg::Bytes m_table;
    std::vector<Entry> m_entries;
};

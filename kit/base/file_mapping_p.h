#pragma once

#include "kit/base/span.h"

#include <cstdint>

/// A file mapped for reading. Where another program cuts the file meanwhile, or its disk goes away, the lost part reads
/// as zeros instead of ending the process. For that the kit handles SIGBUS while any mapping lives, and passes on what
/// isn't its own.
class FileMapping {
public:
    /// Has no bytes if the file can't be mapped.
    FileMapping(int descriptor, size_t size);
    ~FileMapping();
    FileMapping(const FileMapping&) = delete;

    OdSpan<const uint8_t> bytes() const { return m_bytes; }
    bool hasLostPages() const;
    /// Frees the memory of the pages that lie wholly within `part`; they are read again when touched.
    void dropPages(OdSpan<const uint8_t> part) const;

    struct Slot;

private:
    OdSpan<const uint8_t> m_bytes;
    Slot* m_slot = nullptr;
};

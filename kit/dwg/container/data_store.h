#pragma once

#include "kit/dwg/codec/bytes.h"

// From 2013 on, the bodies of solids and the pictures of layouts lie in a small database of their own.

namespace dwg {

struct StoredRecord {
    enum Schema { Thumbnail, Body };
    uint64_t handle;
    Schema schema;
    Bytes data;
};

/// Appends to `records`, so that those before a Damage are kept.
void readDataStore(ByteSpan section, std::vector<StoredRecord>& records);

Bytes makeDataStore(const std::vector<StoredRecord>& records);

} // namespace dwg

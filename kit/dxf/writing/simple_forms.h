#pragma once

// R12 and older know few kinds of entities.

#include "kit/db/database.h"

namespace dxf {

bool knowsKind(OdDb::DwgVersion version, OdDbKind kind);

/// Entities of the version that look like `entity`; none when there is no such thing. A polyline is followed by its
/// vertices and the end of their sequence.
std::vector<RecordPtr> simpleFormOf(const EntityData& entity, const OdDbDatabase& database, OdDb::DwgVersion version);

} // namespace dxf

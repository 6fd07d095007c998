#pragma once

// The contents of the sections that are no lists of objects.

namespace dxf {

class FieldWriter;

void writeHeader(FieldWriter& io);
void writeClasses(FieldWriter& io);
/// The bodies of solids and the previews of layouts, since 2013.
void writeDataStore(FieldWriter& io);

} // namespace dxf

#pragma once

#include "kit/dwg/objects/field_io.h"

// Classes without a record of their own reach other versions and DXF as groups. These functions turn the classes that
// have a description in this folder from bits into groups and back.

namespace dwg {

class FieldReader;
class FieldWriter;

/// Empty when the class has no description, or the object doesn't follow it.
OdResBufChain groupsFromBits(FieldReader& io, const OdString& dxfName);

bool canMakeBits(const OdString& dxfName, const OdResBufChain& groups, DwgVersion version);
/// For what canMakeBits() allows.
void bitsFromGroups(FieldWriter& io, const OdString& dxfName, const OdResBufChain& groups);

} // namespace dwg

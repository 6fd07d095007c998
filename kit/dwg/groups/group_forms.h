#pragma once

#include "kit/dwg/io/field_io.h"

// Classes without a record of their own reach other versions and DXF as groups. These functions turn the classes that
// have a description in this folder from bits into groups and back.

namespace dwg {

class FieldReader;
class FieldWriter;

/// Fills the groups, or the values of the streams, from what `io` has left, which stays unread. Does nothing when the
/// class has no description or the object doesn't follow it.
void describeBits(FieldReader& io, const OdString& dxfName, CarriedData& contents);

bool canMakeBits(const OdString& dxfName, const CarriedData& contents, DwgVersion version);
/// For what canMakeBits() allows.
void makeBits(FieldWriter& io, const OdString& dxfName, const CarriedData& contents);

} // namespace dwg

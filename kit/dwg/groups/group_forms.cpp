#include "kit/dwg/groups/group_forms.h"

namespace dwg {

OdResBufChain groupsFromBits(FieldReader&, const OdString&) {
    return {};
}

bool canMakeBits(const OdString&, const OdResBufChain&, DwgVersion) {
    return false;
}

void bitsFromGroups(FieldWriter&, const OdString&, const OdResBufChain&) {}

} // namespace dwg

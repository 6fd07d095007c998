#pragma once

#include "kit/dwg/groups/group_io.h"

namespace dwg {

struct Description {
    /// Where we know a class's bits but not its groups in DXF, the values serve between versions of DWG only.
    enum Use { Groups, Values };
    const char* dxfName;
    void (*describe)(GroupIo&);
    Use use = Groups;
    DwgVersion since = vR13, until = kDHL_CURRENT;
};

OdSpan<const Description> smallClasses();
OdSpan<const Description> dynamicBlockClasses();
OdSpan<const Description> tableClasses();

/// The value of a field or of a table's cell.
void variantValue(GroupIo& g);

} // namespace dwg

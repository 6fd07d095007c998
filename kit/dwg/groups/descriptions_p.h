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

/// For a description that keeps its values in a struct.
template <auto describe, class Scratch> void withScratch(GroupIo& g) {
    Scratch scratch;
    describe(g, scratch);
}

OdSpan<const Description> smallClasses();
OdSpan<const Description> renderingClasses();
OdSpan<const Description> scaleContextClasses();
OdSpan<const Description> dynamicBlockClasses();
OdSpan<const Description> tableStyleClasses();
OdSpan<const Description> tableClasses();

/// The value of a field or of a table's cell.
struct Value {
    enum Type {
        Unknown = 0,
        Long = 1,
        Real = 2,
        Text = 4,
        Date = 8,
        Point = 16,
        Point3d = 32,
        Object = 64,
        General = 512
    };
    static constexpr int kEmpty = 1;
    int flags = 0, type = Unknown, unit = 0;
    OdResBuf data;
    OdString format, shown;
};

void variantValue(GroupIo& g, Value& value);

inline void variantValue(GroupIo& g) {
    Value value;
    variantValue(g, value);
}

} // namespace dwg

#pragma once

// An object whose class its program didn't know is written in a shell: a record ACAD_PROXY_ENTITY or ACAD_PROXY_OBJECT
// with the number of the class, a picture, and the bits that the object had in a DWG file.

#include "kit/dxf/fields/field_io.h"

namespace dxf {

inline constexpr int kClassNumberCode = 91, kFirstClassNumber = 500;

inline bool isShell(const OdResBufChain& groups) {
    const OdString marker = groups.empty() ? OdString() : groups.front().getString();
    return marker.startsWith("AcDbProxy") || marker.startsWith("AcDbZombie");
}

/// The groups of a shell that stand before its picture.
inline bool isShellHead(int code) {
    return code == 100 || code == 90 || code == kClassNumberCode || code == 95 || code == 70 || code == 71 ||
           code == 97;
}

/// The shell of an entity of which nothing but the picture is left.
inline OdResBufChain emptyShell(DwgVersion version) {
    const auto whole = [](int code, int64_t value) { return OdResBuf(code, value); };
    return {{100, "AcDbProxyEntity"},
            whole(90, 498),
            whole(kClassNumberCode, 0),
            whole(95, version),
            whole(70, 0),
            whole(version >= vR2010 ? 161 : 93, 0),
            whole(94, 0)};
}

template <class Io> void classEntry(Io& io, Of<Io, ClassData>& d, size_t instances) {
    fields(io, 1, d.dxfName, d.className, d.application);
    io.field(90, d.proxyFlags);
    if (io.knows(vR2004))
        io.constant(91, instances);
    fields(io, 280, d.wasProxy, d.isEntity);
}

} // namespace dxf

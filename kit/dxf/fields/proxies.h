#pragma once

// An object whose class its program didn't know is written in a shell: a record ACAD_PROXY_ENTITY or ACAD_PROXY_OBJECT
// with the number of the class, a picture, and the bits that the object had in a DWG file.

#include "kit/dxf/fields/field_io.h"

#include <optional>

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

/// Whether a file of that version can hold the bits of an object in a shell.
bool fitsInShell(const ClassData& originalClass, const DwgStreamsData& streams, DwgVersion version);
/// The groups of a shell, without its picture and with 0 for the number of the class.
OdResBufChain shellOf(const DwgStreamsData& streams, bool isEntity, DwgVersion version);
/// The reverse. Nothing for a shell that is empty, or holds groups or anything else than whole bits.
std::optional<DwgStreamsData> streamsInShell(const OdResBufChain& groups, DwgVersion version);

template <class Io> void classEntry(Io& io, Of<Io, ClassData>& d, size_t instances) {
    fields(io, 1, d.dxfName, d.className, d.application);
    io.field(90, d.proxyFlags);
    if (io.knows(vR2004))
        io.constant(91, instances);
    fields(io, 280, d.wasProxy, d.isEntity);
}

} // namespace dxf

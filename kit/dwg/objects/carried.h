#pragma once

// Records whose contents travel as bits or as DXF groups.

#include "kit/dwg/fields/blocks.h"
#include "kit/dwg/groups/group_forms.h"
#include "kit/dwg/objects/object_types.h"
#include "kit/dwg/objects/write_plan.h"

namespace dwg {

/// Keeps the bits, which go back unchanged into a file of this version, and makes groups for all other files.
inline void carried(FieldReader& io, CarriedData& d, const OdString& dxfName) {
    describeBits(io, dxfName, d);
    io.rest(d.streams.ensure());
}

inline void carried(FieldWriter& io, const CarriedData& d, const OdString& dxfName) {
    if (d.streams->version == io.version())
        io.rest(*d.streams);
    else
        makeBits(io, dxfName, d);
}

template <class Io> void exchange(Io& io, Of<Io, TableData>& d) {
    parent(io, d);
    if constexpr (!Io::kReading)
        if (io.typeCode < kFirstClass)
            return;
    carried(io, d.cells, "ACAD_TABLE");
}

/// The shell that a program puts around an object whose class it doesn't know.
template <class Io> int proxyShell(Io& io, int classNumber, Of<Io, DwgStreamsData>& d) {
    io.bl(classNumber);
    uint32_t release = d.proxyFormat & 0xFFFF, maintenance = d.proxyFormat >> 16;
    if (io.since(vR2018)) {
        eachBl(io, release, maintenance);
        io.set(d.proxyFormat, release | maintenance << 16);
    } else {
        io.bl(d.proxyFormat);
    }
    if (io.since(vR2000))
        io.b(d.proxyFromDxf);
    io.rest(d);
    return classNumber;
}

/// The reader comes here for objects without a shell only.
template <class Io, class Proxy> void proxy(Io& io, Proxy& d) {
    if constexpr (!Io::kReading) {
        if (io.typeCode == kProxyEntity || io.typeCode == kProxyObject) {
            DwgStreamsData nothing;
            nothing.proxyFormat = io.version();
            const bool whole = shellFits(*d.contents.streams, io.version());
            proxyShell(io, io.plan.classNumber(d.originalClass), whole ? *d.contents.streams : nothing);
            return;
        }
    }
    carried(io, d.contents, d.originalClass.dxfName);
}

template <class Io> void exchange(Io& io, Of<Io, ProxyEntityData>& d) {
    proxy(io, d);
}

template <class Io> void exchange(Io& io, Of<Io, ProxyObjectData>& d) {
    proxy(io, d);
}

} // namespace dwg

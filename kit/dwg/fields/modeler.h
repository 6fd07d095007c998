/*
 * Passes the fields of solids and surfaces between records and a DWG stream. Each template serves
 * reading and writing alike, as io hands back the value that went through, so the order of calls
 * is the stored layout. The body comes first, then its wireframe, materials and revision guid;
 * solids and surfaces go through parent and add their own fields behind it.
 */
#pragma once

#include "kit/dwg/fields/common.h"
#include "kit/dwg/fields/solid_body.h"

namespace dwg {

template <class Io> void wire(Io& io, Of<Io, ModelerData::Wire>& d) {
    io.rc(d.type);
    io.bl(d.marker);
    io.bs(d.color);
    io.bl(-1);
    bds(io, d.points, io.bl(d.points.size()));
    // The writer stores no placement and stops here. A wire read with one has it worked into its
    // points: (1, 0, 0) with an x axis of (0, 1, 0), scale 2 and origin (5, 5, 5) becomes (5, 7,
    // 5).
    if (!io.b(false))
        return;
    OdGeVector3d xAxis, yAxis, zAxis;
    OdGePoint3d origin;
    double scale = 1;
    eachBd(io, xAxis, yAxis, zAxis, origin, scale);
    io.b(false);
    io.bb(0);
    for (auto& point : d.points)
        io.set(point, origin + (xAxis * point.x + yAxis * point.y + zAxis * point.z) * scale);
}

template <class Io, class Wires> void wires(Io& io, Wires& list) {
    if (io.b(!list.empty()))
        io.list(list, io.bl(list.size()), [&](auto& one) { wire(io, one); });
}

template <class Io> void wireframe(Io& io, Of<Io, ModelerData>& d) {
    if (io.b(false))
        io.bd(OdGePoint3d());
    io.bl(d.isolines);
    wires(io, d.wires);
    // Silhouettes hold for one view only, and the second body is a leftover: neither is kept.
    std::vector<std::vector<ModelerData::Wire>> silhouettes;
    // The writer passes a count of zero, so the lambda runs only on reading, where it has to
    // consume each field to reach the second body.
    io.list(silhouettes, io.bl(size_t()), [&](auto& silhouette) {
        io.bl(0);
        for (int i = 0; i < 3; ++i)
            io.bd(OdGePoint3d());
        io.b(false);
        wires(io, silhouette);
    });
    RegionData second;
    body(io, second);
}

template <class Io> void revisionGuid(Io& io, Of<Io, QByteArray>& guid) {
    const bool present = io.b(guid.size() == 16);
    // Padding or cutting to 16 bytes keeps the fixed offsets below in bounds. The 16 bytes are
    // stored even if the flag says there is no guid.
    QByteArray bytes = guid.leftJustified(16, 0, true);
    char* data = bytes.data();
    // The leading bytes are kept in reading order but stored as numbers: on a little-endian
    // machine 12 34 56 78 goes out as 0x12345678.
    store(data, __builtin_bswap32(io.bl(__builtin_bswap32(load<uint32_t>(data)))));
    for (int offset : {4, 6})
        store(data + offset, __builtin_bswap16(io.bs(__builtin_bswap16(load<uint16_t>(data + offset)))));
    for (int offset = 8; offset < 16; ++offset)
        io.rc(data[offset]);
    io.bl(0);
    if (present)
        io.set(guid, bytes);
}

template <class Io> void exchange(Io& io, Of<Io, ModelerData>& d) {
    if constexpr (!Io::kReading)
        noteBodyLosses(io, d);
    if (io.until(vR2010))
        body(io, d); // later it is in the data store
    if (io.b(true))
        wireframe(io, d);
    if (io.since(vR2007)) {
        std::vector<int> materials;
        io.list(materials, io.bl(size_t()), [&](auto& number) {
            eachBl(io, number, number);
            io.handle(HardPointer, 0);
        });
    }
    if (io.since(vR2013))
        revisionGuid(io, d.revisionGuid);
}

template <class Io> void exchange(Io& io, Of<Io, Solid3dData>& d) {
    parent(io, d);
    if (io.since(vR2007))
        io.id(HardOwner, d.history);
}

template <class Io> void exchange(Io& io, Of<Io, SurfaceData>& d) {
    parent(io, d);
    eachBs(io, d.uIsolines, d.vIsolines);
    // How a surface was made is stored alike in all versions.
    if (d.type != d.Plain && d.type != d.Plane)
        io.rest(io.part(d.construction.streams));
}

} // namespace dwg

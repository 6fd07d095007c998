/*
 * Reads and writes the list of classes through one shared routine, fileClass(), so that both
 * directions keep the same order of fields.
 */
#include "kit/dwg/objects/class_list.h"

#include "kit/dwg/fields/common.h"
#include "kit/dwg/objects/object_types.h"

namespace dwg {
namespace {

template <class Io> void fileClass(Io& io, Of<Io, FileClass>& entry) {
    auto& d = entry.data;
    eachBs(io, entry.number, d.proxyFlags);
    eachText(io, d.application, d.className, d.dxfName);
    io.b(d.wasProxy);
    // The flag is stored as a type number; on reading, anything other than kProxyEntity means an
    // object.
    io.set(d.isEntity, io.bs(int(d.isEntity ? kProxyEntity : kProxyObject)) == kProxyEntity);
    if (io.until(vR2000))
        return;
    eachBl(io, entry.instances, entry.release, entry.maintenance);
    io.bl(0);
    io.bl(0);
}

} // namespace

void readClasses(FieldReader& io, std::vector<FileClass>& classes) {
    if (io.since(vR2004)) {
        io.bl(0);
        io.b(true);
    }
    constexpr size_t kShortestEntry = 39; // less is padding
    while (io.in.data.left() >= kShortestEntry) {
        FileClass entry;
        fileClass(io, entry);
        // Checked before the append, so that a half-read entry never gets into `classes`.
        if (io.in.overrun())
            throw Damage("an entry is cut off");
        classes.push_back(std::move(entry));
    }
}

void writeClasses(FieldWriter& io, const std::vector<FileClass>& classes) {
    if (io.since(vR2004)) {
        // The highest class number, provided that the entries are numbered from kFirstClass
        // without gaps: three of them give kFirstClass + 2.
        io.bl(kFirstClass - 1 + classes.size());
        io.b(true);
    }
    for (const FileClass& entry : classes)
        fileClass(io, entry);
}

} // namespace dwg

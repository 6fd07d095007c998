/*
 * Passes the fields of objects that have no shape of their own, such as dictionaries, extended
 * records, multiline styles and draw orders, between records and a DWG stream. The same template
 * reads and writes, so its calls must stay in stored order. Lists whose objects may be left out of
 * the file are filtered before their count is written. Line types of multiline styles need the
 * finished symbol table and are resolved after the record has been read.
 */
#pragma once

#include "kit/base/dxf_code.h"
#include "kit/dwg/fields/common.h"

namespace dwg {

template <class Io> void exchange(Io& io, Of<Io, DictionaryData>& d) {
    // For the writer this holds just the entries whose object gets written, so that the count
    // matches the list: of five entries with two objects left out, three are stored. For the
    // reader it starts empty and is moved into the record at the end.
    std::vector<DictionaryData::Entry> entries;
    if constexpr (!Io::kReading)
        std::copy_if(d.entries.begin(), d.entries.end(), std::back_inserter(entries),
                     [&](auto& entry) { return io.plan.isWritten(entry.object); });
    const size_t count = io.bl(entries.size());
    // A plain dictionary has the cloning word from 2000 on and the owner flag from R14 on; one
    // with a default entry has both in every version.
    const bool full = io.since(vR2000) || d.kind == OdDbKind::DictionaryWithDefault;
    if (full)
        io.bs(d.cloning);
    if (full || io.since(vR14))
        io.rc(d.hardOwner);
    io.list(entries, count, [&](auto& entry) {
        io.text(entry.name);
        io.id(SoftOwner, entry.object);
    });
    io.set(d.entries, std::move(entries));
}

template <class Io> void exchange(Io& io, Of<Io, DictionaryWithDefaultData>& d) {
    parent(io, d);
    io.id(HardPointer, d.defaultEntry);
}

template <class Io> void exchange(Io& io, Of<Io, DictionaryVarData>& d) {
    io.rc(d.schema);
    io.text(d.value);
}

/// The references of the groups are repeated at the end, where a program that doesn't know the groups finds them.
inline void repeatReferences(FieldWriter& io, const OdResBufChain& groups) {
    for (const OdResBuf& group : groups) {
        switch (OdDxfCode::type(group.restype())) {
        case OdDxfCode::SoftPointerId: io.id(SoftPointer, group.getObjectId()); break;
        case OdDxfCode::HardPointerId: io.id(HardPointer, group.getObjectId()); break;
        case OdDxfCode::SoftOwnershipId: io.id(SoftOwner, group.getObjectId()); break;
        case OdDxfCode::HardOwnershipId: io.id(HardOwner, group.getObjectId()); break;
        // Groups with other codes hold no reference that could be repeated.
        default: break;
        }
    }
}

template <class Io> void exchange(Io& io, Of<Io, XrecordData>& d) {
    if constexpr (Io::kReading) {
        d.items = readGroups(io, io.bl(size_t()), GroupForm::Xrecord);
    } else {
        // The size in bytes stands in front of the groups, so they are encoded completely before
        // anything is written.
        const Bytes bytes = encodeGroups(io, d.items, GroupForm::Xrecord);
        io.bl(bytes.size());
        io.out.data.raw(bytes);
        repeatReferences(io, d.items);
    }
    if (io.since(vR2000))
        io.bs(d.cloning);
}

template <class Io> void exchange(Io& io, Of<Io, GroupData>& d) {
    io.text(d.description);
    eachBs(io, d.unnamed, d.selectable);
    // The count must come from the filtered list; that of d.members would promise more handles
    // than follow when some members aren't written.
    auto&& entities = io.written(d.members);
    ids(io, HardPointer, entities, io.bl(entities.size()));
}

template <class Io> void exchange(Io& io, Of<Io, ScaleData>& d) {
    io.bs(0);
    io.text(d.name);
    eachBd(io, d.paperUnits, d.drawingUnits);
    io.b(d.isUnitScale);
}

template <class Io> void exchange(Io& io, Of<Io, ColorData>& d) {
    io.color(d.color);
}

/// The flags of a multiline style in DWG from those of the record, and back: three pairs of bits trade places.
constexpr int swappedMlineFlags(int flags) {
    // Each bit here has its partner one place higher, and times 3 covers both. 81 (1, 16 and 64)
    // becomes 50 (2, 16 and 32), and 50 becomes 81 again, so one function serves both directions.
    constexpr int kLower = 1 | 32 | 512;
    return (flags & ~(kLower * 3)) | (flags & kLower) << 1 | (flags >> 1 & kLower);
}

/// Before 2018 a line of a multiline style has the place of its line type in the table.
template <class Io> void linetypeByIndex(Io& io, Of<Io, MlineStyleData>& style, size_t element) {
    constexpr size_t kByLayer = 32767, kByBlock = 32766;
    constexpr OdDbTableType kTable = OdDbTableType::Linetype;
    // ByLayer and ByBlock have no place in the numbering: a table of ByLayer, ByBlock, Dashed,
    // Hidden gives Dashed 0 and Hidden 1. Reader and writer must both count this way.
    const auto numbered = [roots = io.roots](OdDbObjectIdArray list) {
        const auto isApart = [&](OdDbObjectId id) { return id == roots.byLayer || id == roots.byBlock; };
        list.erase(std::remove_if(list.begin(), list.end(), isApart), list.end());
        return list;
    };
    if constexpr (Io::kReading) {
        const size_t index = io.bs(size_t());
        if (index == kByBlock)
            style.elements[element].linetype = io.roots.byBlock;
        // ByBlock is already set by now. For ByLayer the field stays untouched, as a null line
        // type is written as ByLayer too.
        if (index >= kByBlock)
            return;
        // The place can only be looked up once the database has its table, so this waits in
        // io.later. The style is captured by reference and must outlive the wait; the element is
        // kept as an index, which stays good even if the vector moves its elements. A place beyond
        // the table changes nothing.
        io.later.push_back([=, &style](const OdDbDatabase& database) {
            if (const OdDbObjectIdArray list = numbered(database.symbols(kTable)); index < list.size())
                style.elements[element].linetype = list[index];
        });
    } else {
        const OdDbObjectId linetype = style.elements[element].linetype;
        // Line types that aren't written are dropped before counting, so the places are those of
        // the table as the file will have it.
        const OdDbObjectIdArray list = numbered(io.written(io.plan.database().symbols(kTable)));
        const auto index = size_t(std::find(list.begin(), list.end(), linetype) - list.begin());
        // A line type that isn't in the list, null included, ends up as ByLayer unless it is
        // ByBlock.
        io.bs(index < list.size() ? index : linetype == io.roots.byBlock ? kByBlock : kByLayer);
    }
}

template <class Io> void exchange(Io& io, Of<Io, MlineStyleData>& d) {
    eachText(io, d.name, d.description);
    // The stream holds the swapped flags; on reading the outer call swaps them back.
    io.set(d.flags, swappedMlineFlags(io.bs(swappedMlineFlags(d.flags))));
    io.color(d.fillColor);
    eachBd(io, d.startAngle, d.endAngle);
    size_t index = 0;
    io.list(d.elements, byteCount(io, d.elements.size()), [&](auto& element) {
        io.bd(element.offset);
        io.color(element.color);
        if (io.until(vR2013))
            return linetypeByIndex(io, d, index++);
        // Null is written as ByLayer, and ByLayer is not stored on reading, so an unset line type
        // is still unset after a round trip.
        const OdDbObjectId linetype =
            io.id(HardPointer, OdDbObjectId(element.linetype.isNull() ? io.roots.byLayer : element.linetype));
        if (linetype != io.roots.byLayer)
            io.set(element.linetype, linetype);
    });
}

template <class Io> void exchange(Io& io, Of<Io, ImageDefinitionData>& d) {
    io.bl(0);
    io.rd(d.size);
    io.text(d.path);
    io.b(d.loaded);
    io.rc(d.units);
    io.rd(d.pixelSize);
}

template <class Io> void exchange(Io& io, Of<Io, UnderlayDefinitionData>& d) {
    eachText(io, d.path, d.item);
}

template <class Io> void exchange(Io& io, Of<Io, SortentsTableData>& d) {
    // Filtered like the entries of a dictionary: the entity alone decides whether an entry is
    // written, and its sort handle goes along as it is.
    std::vector<SortentsTableData::Entry> entries;
    if constexpr (!Io::kReading)
        std::copy_if(d.entries.begin(), d.entries.end(), std::back_inserter(entries),
                     [&](auto& entry) { return io.plan.isWritten(entry.entity); });
    io.id(SoftPointer, d.block);
    io.list(entries, io.bl(entries.size()), [&](auto& entry) {
        io.plainHandle(entry.sortHandle);
        io.id(SoftPointer, entry.entity);
    });
    io.set(d.entries, std::move(entries));
}

template <class Io> void exchange(Io& io, Of<Io, SpatialFilterData>& d) {
    rds(io, d.points, shortCount(io, d.points.size()));
    eachBd(io, d.normal, d.origin);
    io.bs(d.enabled);
    // Each clip distance is present only if the flag before it is nonzero, so the test uses the
    // value that has just passed through io.
    if (io.bs(d.frontClipOn))
        io.bd(d.frontClip);
    if (io.bs(d.backClipOn))
        io.bd(d.backClip);
    matrix(io, d.inverseInsert);
    matrix(io, d.toBoundary);
}

} // namespace dwg

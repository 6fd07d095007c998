/*
 * Lists the fields of block records, block references and what belongs to them, once for reading
 * and writing: the same call stores a field or fetches it, depending on Io. The order of calls is
 * therefore the file format. What depends on other records is put into io.later while reading.
 */
#pragma once

#include "kit/db/accessors/symbol_tables.h"
#include "kit/dwg/fields/common.h"

namespace dwg {

/// The record of an anonymous block or a paper space has only the start of its name; all of it stands here.
template <class Io> void exchange(Io& io, Of<Io, BlockBeginData>& d) {
    if constexpr (Io::kReading) {
        // The text is read at once to keep the stream in step, but applied later, when the owner's
        // record can be found. `d` is held by reference and must stay in place until then.
        io.later.push_back([&d, name = io.text(OdString())](const OdDbDatabase&) {
            auto* block = OdDbLoader::record<BlockRecordData>(d.owner);
            // A record named *D takes the name *D12, but not one that begins otherwise.
            if (block && name.startsWith(block->name, Qt::CaseInsensitive))
                block->name = name;
        });
    } else {
        io.text(io.plan.nameOf(d.owner));
    }
}

template <class Io> void blockScale(Io& io, Of<Io, OdGeScale3d>& scale) {
    enum Form { Any, XIsOne, Uniform, AllOne };
    if (io.until(vR14))
        return void(io.bd(scale));
    const bool uniform = scale.x == scale.y && scale.x == scale.z;
    // Scale (2, 2, 2) stores x alone, (1, 3, 1) stores y and z, and (1, 1, 1) nothing, so a
    // reader's scale has to start out as 1.
    const Form form = Form(io.bb(int(uniform ? (scale.x == 1 ? AllOne : Uniform) : (scale.x == 1 ? XIsOne : Any))));
    if (form == Any || form == Uniform)
        io.rd(scale.x);
    if (form == Uniform)
        io.set(scale, scale.x);
    if (form == Any || form == XIsOne) {
        io.dd(scale.y, scale.x);
        io.dd(scale.z, scale.x);
    }
}

template <class Io> void exchange(Io& io, Of<Io, BlockReferenceData>& d) {
    io.bd(d.position);
    blockScale(io, d.scale);
    io.bd(d.rotation);
    io.bd(d.normal);
    io.id(HardPointer, d.block);
    auto&& attributes = io.written(d.attributes);
    if (!io.b(!attributes.empty()))
        return;
    members(io, attributes, io.since(vR2004) ? io.bl(attributes.size()) : 0);
    io.id(HardOwner, d.sequenceEnd);
}

/// What follows the fields of a block reference in the class of isViewportReference().
template <class Io> void viewportOfReference(Io& io, Of<Io, ExtraData>& d) {
    io.id(SoftPointer, d.onlyInViewport);
}

template <class Io> void exchange(Io& io, Of<Io, MInsertBlockData>& d) {
    parent(io, d);
    io.bs(d.columns);
    io.bs(d.rows);
    io.bd(d.columnSpacing);
    io.bd(d.rowSpacing);
}

inline OdString nameInRecord(const BlockRecordData& block) {
    OdString name = block.name;
    // Turns *D12 into *D, and keeps at least two characters.
    while (name.startsWith('*') && name.size() > 2 && name.back().isDigit())
        name.chop(1);
    return name;
}

/// What all symbol records begin with, behind their name.
template <class Io> void symbolOrigin(Io& io, Of<Io, SymbolData>& d) {
    if (io.until(vR2004)) {
        io.b(true);
        io.bs(int(d.dependent));
        io.b(d.dependent);
    } else {
        io.set(d.dependent, io.bs(d.dependent ? 0x100 : 0) & 0x100);
    }
    io.id(HardPointer, d.xrefBlock);
}

template <class Io> void exchange(Io& io, Of<Io, BlockRecordData>& d) {
    constexpr int kHasAttributes = 2;
    io.set(d.name, io.text(nameInRecord(d)));
    symbolOrigin(io, d);
    io.b(d.anonymous);
    // Computed for the writer alone; a reader consumes the bit and drops it.
    io.b(!Io::kReading && d.layout.isNull() && blockFlags(d) & kHasAttributes);
    io.b(d.isXref);
    io.b(d.isOverlay);
    if (io.since(vR2000))
        io.b(d.xrefUnloaded);
    const bool external = d.isXref || d.isOverlay;
    auto&& entities = io.written(d.entities);
    // The count stands far ahead of the entities it belongs to, so it is kept until members()
    // below.
    const size_t count = io.since(vR2004) && !external ? io.bl(entities.size()) : 0;
    io.bd(d.basePoint);
    io.text(d.xrefPath);
    size_t references = 0; // the database finds the references to a block by itself
    if (io.since(vR2000)) {
        // A reader counts the bytes before the zero; a writer puts out one zero and stops at once.
        while (io.rc(0) != 0)
            ++references;
        io.text(d.description);
        io.bytes(d.preview, io.bl(size_t(d.preview.size())));
    }
    if (io.since(vR2007)) {
        io.bs(d.units);
        io.b(d.explodable);
        io.rc(d.scaleUniformly);
    }
    io.id(HardOwner, d.begin);
    if (!external)
        members(io, entities, count);
    io.id(HardOwner, d.end);
    // Skips one handle for each byte counted above, or the layout would be read from the wrong
    // place.
    for (; references > 0; --references)
        io.handle(SoftPointer, 0);
    if (io.since(vR2000))
        io.id(HardPointer, d.layout);
}

} // namespace dwg

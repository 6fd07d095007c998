#pragma once

// The descriptions in this folder list the fields of each record in the order of the file, for FieldReader and
// FieldWriter alike (see io/field_io.h). Numbers, texts and references go to streams of their own, so only the
// order within each of the three counts. This file has the small codes and what all objects begin with.

#include "kit/db/exchange/older_forms.h"
#include "kit/db/records/all.h"
#include "kit/dwg/io/field_reader.h"
#include "kit/dwg/io/field_writer.h"
#include "kit/dwg/io/group_bytes.h"

namespace dwg {

template <class Io> void thickness(Io& io, Of<Io, double>& value) {
    if (io.until(vR14) || !io.b(value == 0))
        io.bd(value);
}

template <class Io> void normal(Io& io, Of<Io, OdGeVector3d>& value) {
    if (io.until(vR14) || !io.b(value == OdGeVector3d::kZAxis))
        io.bd(value);
}

/// A point whose coordinates are likely to share their upper bytes with those of `near`.
template <class Io, class Point, class Near> void nearPoint(Io& io, Point& point, const Near& near) {
    io.dd(point.x, near.x);
    io.dd(point.y, near.y);
    if constexpr (kCoordinates<Near> == 3)
        io.dd(point.z, near.z);
}

/// Several fields of one code in a row.
template <class Io, class... Fields> void eachB(Io& io, Fields&... fields) {
    (io.b(fields), ...);
}
template <class Io, class... Fields> void eachRc(Io& io, Fields&... fields) {
    (io.rc(fields), ...);
}
template <class Io, class... Fields> void eachBs(Io& io, Fields&... fields) {
    (io.bs(fields), ...);
}
template <class Io, class... Fields> void eachBl(Io& io, Fields&... fields) {
    (io.bl(fields), ...);
}
template <class Io, class... Fields> void eachBd(Io& io, Fields&... fields) {
    (io.bd(fields), ...);
}
template <class Io, class... Fields> void eachText(Io& io, Fields&... fields) {
    (io.text(fields), ...);
}
template <class Io, class... Fields> void eachPointer(Io& io, Fields&... fields) {
    (io.id(HardPointer, fields), ...);
}

/// Lists, whose count stands somewhere before them.
template <class Io, class List> void bds(Io& io, List& list, size_t count) {
    io.list(list, count, [&](auto& value) { io.bd(value); });
}

template <class Io, class List> void rds(Io& io, List& list, size_t count) {
    io.list(list, count, [&](auto& value) { io.rd(value); });
}

template <class Io, class List> void bls(Io& io, List& list, size_t count) {
    io.list(list, count, [&](auto& value) { io.bl(value); });
}

template <class Io, class List> void ids(Io& io, Reference code, List& list, size_t count) {
    io.list(list, count, [&](auto& id) { io.id(code, id); });
}

template <class Io, class Array> void matrix(Io& io, Array& values) {
    for (auto& value : values)
        io.bd(value);
}

/// The fields of the record that `Data` derives from.
template <class Io, class Data> void parent(Io& io, Data& d) {
    exchange(io, static_cast<Of<Io, typename Data::Parent>&>(d));
}

/// A weight or bulge, which files store with its point and records in a list beside the points.
template <class Io> void besideValue(Io& io, Of<Io, std::vector<double>>& list, [[maybe_unused]] size_t index) {
    if constexpr (Io::kReading)
        io.bd(list.emplace_back());
    else
        io.bd(index < list.size() ? list[index] : 1);
}

template <class Io> size_t limitedCount(Io& io, size_t count, size_t most) {
    if constexpr (!Io::kReading)
        if (count > most)
            io.note(OdDbNotices::Lost, "the end of a list that is too long for DWG");
    return std::min(count, most);
}

/// Counts of 8 and 16 bits.
template <class Io> size_t byteCount(Io& io, size_t count) {
    return io.rc(limitedCount(io, count, UINT8_MAX));
}

template <class Io> size_t shortCount(Io& io, size_t count) {
    return io.bs(limitedCount(io, count, UINT16_MAX));
}

/// The entities that an object owns. Up to 2000 only the first and the last are named, and the reader leaves these two
/// in the list for the linker, which follows the chain between them.
template <class Io, class List> void members(Io& io, List& list, size_t count) {
    if (io.since(vR2004))
        return ids(io, HardOwner, list, count);
    const OdDbObjectId first = io.id(SoftPointer, list.empty() ? OdDbObjectId() : OdDbObjectId(list.front()));
    const OdDbObjectId last = io.id(SoftPointer, list.empty() ? OdDbObjectId() : OdDbObjectId(list.back()));
    if constexpr (Io::kReading)
        list = {first, last};
}

/// A word made of switches, for a record that holds each by itself.
struct Switch {
    uint32_t bit;
    bool on;
};

inline uint32_t packed(std::initializer_list<Switch> switches) {
    uint32_t word = 0;
    for (const Switch& one : switches)
        word |= one.on ? one.bit : 0;
    return word;
}

/// A value that hardly any object has, and that the reader must not make room for unless it is there.
template <class Io, class Record, class T> void setExtra(Io&, Record& record, T ExtraData::*field, const T& value) {
    if constexpr (Io::kReading)
        if (value != T())
            record.extra.ensure().*field = value;
}

template <class Io, class Record> void extraId(Io& io, Reference code, Record& record, OdDbObjectId ExtraData::*field) {
    setExtra(io, record, field, io.id(code, OdDbObjectId((*record.extra).*field)));
}

/// The owner, unless it is implied, the reactors and the extension dictionary. Returns whether the data store has a
/// record for the object.
template <class Io> bool ownership(Io& io, Of<Io, ObjectData>& d, bool withOwner, bool hasStoredData) {
    if (withOwner)
        io.id(SoftPointer, d.owner);
    if constexpr (Io::kReading) {
        if (const size_t count = io.bl(size_t()))
            ids(io, SoftPointer, d.extra.ensure().reactors, count);
    } else {
        const OdDbObjectIdArray reactors = d.extra ? io.written(d.extra->reactors) : OdDbObjectIdArray();
        ids(io, SoftPointer, reactors, io.bl(reactors.size()));
    }
    if (io.until(vR2000) || !io.b(!d.extra->extensionDictionary.isValid()))
        extraId(io, HardOwner, d, &ExtraData::extensionDictionary);
    return io.since(vR2013) && io.b(hasStoredData);
}

/// Returns whether a reference to an entry of a colour book follows.
template <class Io> bool entityColor(Io& io, Of<Io, EntityData>& d) {
    enum { IndexMask = 0x1FF, Transparent = 0x2000, FromBook = 0x4000, TrueColor = 0x8000 };
    int word = 0;
    if constexpr (!Io::kReading) {
        word = io.since(vR2004) ? d.color.colorIndex() : olderColorIndex(d);
        if (io.since(vR2004)) {
            word |= (d.color.isByColor() ? TrueColor : 0) | (d.transparency.isByLayer() ? 0 : Transparent);
            word |= d.extra->colorObject.template data<ColorData>() ? TrueColor | FromBook : 0;
            if (!(word & FromBook) && !d.extra->colorName.isEmpty())
                io.note(OdDbNotices::Converted, "colour of a book to a plain colour");
        } else {
            if (d.color.isByColor())
                io.note(OdDbNotices::Converted, "true colour to the nearest index");
            if (d.transparency.alpha() < 255)
                io.note(OdDbNotices::Lost, "transparency");
        }
    }
    io.bs(word);
    io.set(d.color, OdCmEntityColor::fromIndex(word & IndexMask));
    if (word <= IndexMask || io.until(vR2000))
        return false;
    if (word & TrueColor && !(word & FromBook))
        io.set(d.color, colorOfWord(io.bl(d.color.color()), word & IndexMask));
    if (word & Transparent)
        io.set(d.transparency, OdCmTransparency::fromWord(io.bl(d.transparency.word())));
    return word & FromBook;
}

template <class Io> void bookColor(Io& io, Of<Io, EntityData>& d) {
    extraId(io, HardPointer, d, &ExtraData::colorObject);
    if constexpr (Io::kReading) {
        io.later.push_back([&d](const OdDbDatabase&) {
            if (const auto* entry = d.extra->colorObject.template data<ColorData>()) {
                d.color = entry->color;
                d.extra.ensure().colorName = entry->color.bookName() + '$' + entry->color.colorName();
            }
        });
    }
}

/// Up to 2000 the entities of an owner form a chain.
inline void chainLinks(FieldReader& io) {
    io.nextEntity = io.own + 1;
    if (io.b(true))
        return;
    io.handle();
    io.nextEntity = io.handle();
}

inline void chainLinks(FieldWriter& io) {
    const ChainLinks* links = io.plan.unusualLinks(io.own);
    if (io.b(!links))
        return;
    io.handle(SoftPointer, links->previous);
    io.handle(SoftPointer, links->next);
}

enum class ByWhat { Layer, Block, Default, Reference };

template <class Io> void entityLinetype(Io& io, Of<Io, EntityData>& d) {
    ByWhat by = ByWhat::Layer;
    if (d.linetype.isValid() && d.linetype != io.roots.byLayer)
        by = d.linetype == io.roots.byBlock      ? ByWhat::Block
             : d.linetype == io.roots.continuous ? ByWhat::Default
                                                 : ByWhat::Reference;
    switch (io.bb(by)) {
    case ByWhat::Layer: return;
    case ByWhat::Block: io.set(d.linetype, io.roots.byBlock); return;
    case ByWhat::Default: io.set(d.linetype, io.roots.continuous); return;
    case ByWhat::Reference: io.id(HardPointer, d.linetype);
    }
}

template <class Io> void entityMaterial(Io& io, Of<Io, EntityData>& d) {
    const ByWhat by = io.bb(d.extra->material.isValid() ? ByWhat::Reference : ByWhat::Layer);
    if (by == ByWhat::Reference)
        extraId(io, HardPointer, d, &ExtraData::material);
    if constexpr (Io::kReading) {
        if (by == ByWhat::Block || by == ByWhat::Default) {
            io.later.push_back([&d, by](const OdDbDatabase& database) {
                if (const auto* materials = database.namedObject("ACAD_MATERIAL").data<DictionaryData>())
                    d.extra.ensure().material = materials->find(by == ByWhat::Block ? "ByBlock" : "Global");
            });
        }
    }
}

template <class Io> void entityLook(Io& io, Of<Io, EntityData>& d) {
    io.id(HardPointer, d.layer);
    entityLinetype(io, d);
    if (io.since(vR2007)) {
        entityMaterial(io, d);
        setExtra(io, d, &ExtraData::shadowFlags, io.rc(uint8_t(d.extra->shadowFlags)));
    }
    const uint8_t plotStyleType = io.bb(uint8_t(d.extra->plotStyleType));
    setExtra(io, d, &ExtraData::plotStyleType, plotStyleType);
    if (ByWhat(plotStyleType) == ByWhat::Reference)
        extraId(io, HardPointer, d, &ExtraData::plotStyle);
    if (io.since(vR2010))
        for (auto field : {&ExtraData::visualStyle, &ExtraData::faceVisualStyle, &ExtraData::edgeVisualStyle})
            if (io.b(((*d.extra).*field).isValid()))
                extraId(io, HardPointer, d, field);
}

/// What every entity begins with. Returns as ownership() does.
template <class Io> bool entityStart(Io& io, Of<Io, EntityData>& d, bool hasStoredData = false) {
    enum Place { WithOwner, InPaperSpace, InModelSpace };
    const int place = io.bb(d.owner == io.roots.modelSpace   ? int(InModelSpace)
                            : d.owner == io.roots.paperSpace ? int(InPaperSpace)
                                                             : int(WithOwner));
    if (place != WithOwner)
        io.set(d.owner, place == InPaperSpace ? io.roots.paperSpace : io.roots.modelSpace);
    hasStoredData = ownership(io, d, place == WithOwner, hasStoredData);
    if (io.until(vR14)) {
        io.id(HardPointer, d.layer);
        if (!io.b(d.linetype.isNull()))
            io.id(HardPointer, d.linetype);
    }
    if (io.until(vR2000))
        chainLinks(io);
    if (entityColor(io, d))
        bookColor(io, d);
    io.bd(d.linetypeScale);
    if (io.since(vR2000))
        entityLook(io, d);
    if (d.linetype == io.roots.byLayer)
        io.set(d.linetype, OdDbObjectId());
    io.set(d.invisible, io.bs(int(d.invisible)) & 1);
    if (io.since(vR2000)) {
        constexpr int kByLayer = 29, kAlsoByLayer = 28;
        const int index = io.rc(d.lineWeight == kLnWtByLayer ? kByLayer : odLineWeightIndex(d.lineWeight));
        io.set(d.lineWeight, index == kAlsoByLayer ? kLnWtByLayer : odLineWeightFromIndex(index));
    }
    return hasStoredData;
}

/// Records that add no field to those that all objects or entities have.
template <class Io> void exchange(Io&, Of<Io, BlockEndData>&) {}
template <class Io> void exchange(Io&, Of<Io, SequenceEndData>&) {}
template <class Io> void exchange(Io&, Of<Io, PlaceholderData>&) {}

} // namespace dwg

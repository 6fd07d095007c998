/*
 * Passes the records of symbol tables through one set of templates that serve both directions: Io
 * is a reader or a writer, and the order of the calls is the order of the fields in the file.
 * Branches on io.since and io.until follow the version, and Io::kReading picks the few steps that
 * differ by direction. Line types need the most care, because the offsets of their texts come
 * before the area that holds the texts.
 */
#pragma once

#include "kit/dwg/fields/blocks.h"
#include "kit/dwg/fields/dim_vars.h"

namespace dwg {

template <class Io> void exchange(Io& io, Of<Io, SymbolTableData>& d) {
    // Two tables name two of their records apart from the list.
    OdDbObjectIdArray apart;
    if (d.type == OdDbTableType::Block)
        apart = {io.roots.modelSpace, io.roots.paperSpace};
    if (d.type == OdDbTableType::Linetype)
        apart = {io.roots.byBlock, io.roots.byLayer};
    OdDbObjectIdArray listed = io.written(d.records);
    // The count must cover only the records that stay in the list, since the two others follow it
    // as hard owners. A table of ByLayer, Continuous and ByBlock is written with a count of 1, and
    // is read back as ByBlock, ByLayer, Continuous.
    for (OdDbObjectId id : apart)
        listed.erase(std::remove(listed.begin(), listed.end(), id), listed.end());

    const size_t count = io.bl(listed.size());
    if (d.type == OdDbTableType::DimStyle && io.since(vR2000))
        io.rc(0); // counts references at the end, which repeat the list
    ids(io, SoftOwner, listed, count);
    for (OdDbObjectId& id : apart)
        io.id(HardOwner, id);
    listed.insert(listed.begin(), apart.begin(), apart.end());
    io.set(d.records, std::move(listed));
}

template <class Io> void exchange(Io& io, Of<Io, SymbolData>& d) {
    io.text(d.name);
    symbolOrigin(io, d);
}

template <class Io> void exchange(Io& io, Of<Io, RegAppData>& d) {
    parent(io, d);
    io.rc(0);
}

template <class Io> void exchange(Io& io, Of<Io, LayerData>& d) {
    enum { Frozen = 1, Off = 2, FrozenInNew = 4, Locked = 8, Plottable = 16, WeightShift = 5 };
    parent(io, d);
    if (io.until(vR14)) {
        eachB(io, d.frozen, d.off, d.frozenInNewViewports, d.locked);
    } else {
        // The five marks take bits 0 to 4 and the index of the line weight the five bits above
        // them. A frozen, plottable layer with index 3 gives 3 << 5 | 16 | 1 = 113, and 113 >> 5 &
        // 31 gives the 3 back.
        const uint32_t flags = io.bs(uint32_t(odLineWeightIndex(d.lineWeight)) << WeightShift |
                                     packed({{Frozen, d.frozen},
                                             {Off, d.off},
                                             {FrozenInNew, d.frozenInNewViewports},
                                             {Locked, d.locked},
                                             {Plottable, d.plottable}}));
        io.set(d.frozen, flags & Frozen);
        io.set(d.off, flags & Off);
        io.set(d.frozenInNewViewports, flags & FrozenInNew);
        io.set(d.locked, flags & Locked);
        io.set(d.plottable, flags & Plottable);
        io.set(d.lineWeight, odLineWeightFromIndex(flags >> WeightShift & 31));
        io.id(HardPointer, d.plotStyle);
    }
    io.color(d.color);
    // ByLayer and ByBlock mean nothing for a layer, which is itself what objects take their color
    // from, so the foreground color stands in.
    if (d.color.isByLayer() || d.color.isByBlock())
        io.set(d.color, OdCmEntityColor::fromIndex(OdCmEntityColor::kACIforeground));
    if (io.since(vR2007))
        io.id(HardPointer, d.material);
    io.id(HardPointer, d.linetype);
    if (io.since(vR2013))
        io.handle(HardPointer, 0);
}

template <class Io> void exchange(Io& io, Of<Io, TextStyleData>& d) {
    parent(io, d);
    eachB(io, d.isShapeFile, d.vertical);
    eachBd(io, d.height, d.widthFactor, d.oblique);
    io.rc(d.generation);
    io.bd(d.lastHeight);
    eachText(io, d.font, d.bigFont);
}

/// The texts of a line type's dashes share an area of 256 characters, and each dash has its offset.
class DashTexts {
public:
    explicit DashTexts(const Dialect& dialect) : m_dialect(dialect), m_unit(dialect.since(vR2007) ? 2 : 1) {}

    QByteArray bytes;

    size_t size() const { return 256 * m_unit; }

    // Appends the text with a closing zero and returns where it starts, counted in characters and
    // not in bytes. With two bytes to a character, "GAS" fills 8 bytes, so the text after it gets
    // offset 4.
    int add(FieldWriter& io, const OdString& text) {
        const QByteArray more = m_unit == 2 ? toByteArray(wideBytesOf(text)) : odEncodeText(text, m_dialect.codePage());
        // The limit keeps the offset within the area even when that is full: 255 at most. A text
        // that doesn't fit is left out with a note, but its dash still gets an offset.
        const size_t offset = std::min(size_t(bytes.size()), size() - m_unit);
        if (offset + size_t(more.size()) + m_unit <= size())
            bytes += more + QByteArray(int(m_unit), 0);
        else
            io.note(OdDbNotices::Lost, "text of a line type, beyond 256 characters");
        return int(offset / m_unit);
    }

    OdString at(size_t offset) const {
        const ByteSpan text = bytesOf(bytes).subspan(offset * m_unit);
        return m_unit == 2 ? decodeWide(text) : decodeNarrow(text, m_dialect.codePage());
    }

private:
    const Dialect& m_dialect;
    size_t m_unit;
};

template <class Io> void exchange(Io& io, Of<Io, LinetypeData>& d) {
    parent(io, d);
    io.text(d.description);
    io.bd(d.patternLength);
    io.rc(d.alignment);
    DashTexts texts(io);
    bool hasText = false;
    io.list(d.dashes, byteCount(io, d.dashes.size()), [&](auto& dash) {
        io.bd(dash.length);
        // The area of texts comes after all dashes, so on reading the shape number keeps the
        // offset of a text until the last loop.
        if constexpr (Io::kReading)
            io.bs(dash.shapeNumber);
        else
            io.bs(dash.flags & d.HasText ? texts.add(io, dash.text) : dash.shapeNumber);
        io.rd(dash.offset);
        eachBd(io, dash.scale, dash.rotation);
        hasText |= bool(io.bs(dash.flags) & d.HasText);
        io.id(HardPointer, dash.style);
    });
    // Up to 2004 the area is there even if no dash has a text; later files have it only for a line
    // type with texts.
    if (hasText || io.until(vR2004))
        io.bytes(texts.bytes, texts.size());
    // Now that the area is read, each offset is exchanged for its text and the shape number goes
    // back to 0. The cast turns an offset that was read as a negative short into its unsigned
    // value.
    if constexpr (Io::kReading)
        for (LinetypeData::Dash& dash : d.dashes)
            if (dash.flags & d.HasText)
                dash.text = texts.at(uint16_t(std::exchange(dash.shapeNumber, 0)));
}

template <class Io> void exchange(Io& io, Of<Io, DimStyleData>& d) {
    parent(io, d);
    dimVars(io, d.vars);
    io.b(false);
}

} // namespace dwg

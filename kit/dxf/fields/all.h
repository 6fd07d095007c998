#pragma once

#include "kit/db/exchange/older_forms.h"
#include "kit/dxf/fields/curves.h"
#include "kit/dxf/fields/dimensions.h"
#include "kit/dxf/fields/objects.h"
#include "kit/dxf/fields/rendering.h"
#include "kit/dxf/fields/shapes.h"
#include "kit/dxf/fields/symbols.h"
#include "kit/dxf/fields/texts.h"

namespace dxf {

template <class Io> void exchange(Io& io, Of<Io, ProxyEntityData>& d) {
    io.proxy(d);
}

template <class Io> void exchange(Io& io, Of<Io, ProxyObjectData>& d) {
    io.proxy(d);
}

/// The header is a section, not an object: see header.h.
template <class Io> void exchange(Io&, Of<Io, HeaderData>&) {}

/// A group of the extra data, which the reader makes only when the group is there.
template <class Io, class T> void extraField(Io& io, int code, Of<Io, ObjectData>& d, T ExtraData::*member) {
    if (io.present(code, d.extra && (*d.extra).*member != T()))
        io.field(code, io.part(d.extra).*member);
}

/// What all entities have, but for their space.
template <class Io> void appearance(Io& io, Of<Io, EntityData>& d) {
    io.layerName(d.layer);
    if constexpr (Io::kReading) {
        if (io.present(6, true))
            io.linetypeName(d.linetype);
    } else if (const OdDbObjectId linetype = io.linetypeOf(d); !linetype.isNull()) {
        io.linetypeName(linetype);
    }
    if (io.knows(vR2007))
        extraField(io, 347, d, &ExtraData::material);
    int index = OdCmEntityColor::kACIbyLayer;
    if constexpr (!Io::kReading)
        index = io.knows(vR2004) ? d.color.colorIndex() : olderColorIndex(d);
    if (io.present(62, index != OdCmEntityColor::kACIbyLayer))
        io.set(d.color, OdCmEntityColor::fromIndex(std::abs(io.value(62, int16_t(index)))));
    if (!io.knows(vR2004))
        noteNearestIndex(io, d.color);
    if (!io.knows(vR13))
        return;
    io.optional(48, d.linetypeScale, 1);
    io.optional(60, d.invisible, false);
    if (!io.knows(vR2000))
        return;
    io.optional(370, d.lineWeight, kLnWtByLayer);
    if (io.present(390, !d.extra->plotStyle.isNull())) {
        io.field(390, io.part(d.extra).plotStyle);
        io.set(io.part(d.extra).plotStyleType, 3);
    } else {
        extraField(io, 380, d, &ExtraData::plotStyleType);
    }
    if (!io.knows(vR2004))
        return;
    if (io.present(420, d.color.isByColor()))
        io.set(d.color, OdCmEntityColor::fromRgb(io.value(420, d.color.rgb())));
    extraField(io, 430, d, &ExtraData::colorName);
    if (io.present(440, d.transparency.word() != 0))
        io.set(d.transparency, OdCmTransparency::fromWord(io.value(440, d.transparency.word())));
    if (!io.knows(vR2007))
        return;
    extraField(io, 284, d, &ExtraData::shadowFlags);
    extraField(io, 348, d, &ExtraData::visualStyle);
}

} // namespace dxf

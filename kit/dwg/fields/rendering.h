/*
 * Passes visual styles and materials between records and a DWG stream, with one template for both
 * directions. A visual style takes one of two layouts: up to 2007 a fixed run of bare fields,
 * later a run of properties that each carry a word of their own. After 2010 that run goes on with
 * a list whose types come from a table of defaults. A material is a fixed run of colors and
 * texture maps, in which a method or source decides whether a further field follows.
 */
#pragma once

#include "kit/dwg/fields/common.h"

namespace dwg {

// The order differs from that of the later layout, where for example the face modifiers stand
// before the opacity, so a field added to one can't simply be copied to the same place in the
// other.
template <class Io> void oldVisualStyle(Io& io, Of<Io, VisualStyleData>& d) {
    eachBl(io, d.lightingModel, d.lightingQuality, d.faceColorMode);
    eachBd(io, d.opacity, d.specular);
    io.color(d.monoColor);
    eachBl(io, d.faceModifiers, d.edgeModel, d.edgeStyle);
    io.color(d.intersectionColor);
    io.color(d.obscuredColor);
    io.bl(d.obscuredLinetype);
    io.bd(d.creaseAngle);
    io.bl(d.edgeModifiers);
    io.color(d.edgeColor);
    io.bd(d.edgeOpacity);
    eachBl(io, d.edgeWidth, d.overhang, d.jitter);
    io.color(d.silhouetteColor);
    io.bl(d.silhouetteWidth);
    io.rc(d.haloGap);
    io.bs(d.isolines);
    io.b(d.hidePrecision);
    io.bs(0);
    io.bs(d.intersectionLinetype);
    io.bl(d.displaySettings);
    // This layout has a whole number here. The limits keep the double within the range of int32_t,
    // outside of which the conversion would be undefined: 12.7 is stored as 12, and 3e9 as
    // 1000000000.
    io.set(d.brightness, io.bl(int32_t(std::clamp(d.brightness, -1e9, 1e9))));
    io.bl(d.shadowType);
    if (io.since(vR2007))
        io.bd(0.0);
    io.b(d.internal);
}

/// From 2010 on each property of a visual style is followed by a word that says whether it counts.
template <class Io> class StyleProperties {
public:
    StyleProperties(Io& io, Of<Io, std::vector<int16_t>>& operations) : m_io(io), m_operations(operations) {}

    // The comma fold runs from left to right, which gives value, word, value, word in the order of
    // the arguments.
    template <class... Fields> void operator()(Fields&... fields) { ((value(fields), operation()), ...); }

    void group(OdResBuf& group) {
        // Takes a copy of the group's value in the type its code calls for, passes it through io
        // and puts the result back. On writing, the group just gets its own value again.
        const auto as = [&](auto field, auto toValue) {
            (*this)(field);
            group.value() = toValue(field);
        };
        const auto whole = [](auto field) { return int64_t(field); };
        const auto same = [](auto field) { return field; };
        switch (group.restype()) {
        case 1: return as(group.getString(), same);
        case 40: return as(group.getDouble(), same);
        case 62:
            // The group holds a color as a number, but the stream wants a color, hence the
            // conversion there and back.
            return as(OdCmColor(colorOfWord(uint32_t(group.getInt64()))), [](auto& c) { return int64_t(c.color()); });
        case 290: return as(group.getBool(), whole);
        default: return as(group.getInt32(), whole);
        }
    }

private:
    void value(Of<Io, int32_t>& field) { m_io.bl(field); }
    void value(Of<Io, bool>& field) { m_io.b(field); }
    void value(Of<Io, double>& field) { m_io.bd(field); }
    void value(Of<Io, OdCmColor>& field) { m_io.color(field); }
    void value(Of<Io, OdString>& field) { m_io.text(field); }

    void operation() {
        constexpr int16_t kSet = 1;
        // Past the end of the list a property counts as set, so a list may be shorter than the
        // number of properties.
        [[maybe_unused]] const int16_t word =
            m_io.bs(m_index < m_operations.size() ? int16_t(m_operations[m_index]) : int16_t(kSet));
        ++m_index;
        if constexpr (Io::kReading) {
            // Only words other than kSet make the list grow, with the gap filled up. The words 1,
            // 1, 3, 1 leave {1, 1, 3}, and writing that gives the same four words.
            if (word != kSet) {
                m_operations.resize(m_index, kSet);
                m_operations.back() = word;
            }
        }
    }

    Io& m_io;
    Of<Io, std::vector<int16_t>>& m_operations;
    size_t m_index = 0;
};

template <class Io> void exchange(Io& io, Of<Io, VisualStyleData>& d) {
    io.text(d.name);
    io.bl(d.type);
    if (io.until(vR2007))
        return oldVisualStyle(io, d);
    io.bs(2);
    io.b(d.internal);
    StyleProperties<Io> properties(io, d.operations);
    properties(d.lightingModel, d.lightingQuality, d.faceColorMode, d.faceModifiers, d.opacity, d.specular, d.monoColor,
               d.edgeModel, d.edgeStyle, d.intersectionColor, d.obscuredColor, d.obscuredLinetype,
               d.intersectionLinetype, d.creaseAngle, d.edgeModifiers, d.edgeColor, d.edgeOpacity, d.edgeWidth,
               d.overhang, d.jitter, d.silhouetteColor, d.silhouetteWidth, d.haloGap, d.isolines, d.hidePrecision,
               d.displaySettings, d.brightness, d.shadowType);
    if (io.until(vR2010))
        return;
    // The defaults supply the codes and the full length of the list; the record contributes values
    // only, and may have fewer of them.
    OdResBufChain later = defaultLaterProperties();
    for (size_t i = 0; i < later.size(); ++i) {
        if (i < d.laterProperties.size())
            later[i].value() = d.laterProperties[i].value();
        properties.group(later[i]);
    }
    // A list equal to the defaults is not kept, so the record stays without later properties
    // unless one of them differs.
    if (later != defaultLaterProperties())
        io.set(d.laterProperties, std::move(later));
}

template <class Io> void materialColor(Io& io, Of<Io, MaterialData::Color>& d) {
    io.rc(d.method);
    io.bd(d.factor);
    // The method has already passed at this point, so on reading this tests the stored one. A
    // value follows only method 1.
    if (d.method == 1)
        io.bl(d.value);
}

template <class Io> void materialMap(Io& io, Of<Io, MaterialData::Map>& d) {
    enum Source : uint8_t { Scene, File, Procedural };
    io.bd(d.blend);
    eachRc(io, d.projection, d.tiling, d.autoTransform);
    matrix(io, d.matrix);
    if constexpr (Io::kReading) {
        // The fields of a procedural texture can't be passed over here, so everything behind it
        // would be misread; reading gives up instead.
        if (io.rc(d.source) == Procedural)
            throw Damage("a material has a procedural texture");
    } else if (io.rc(d.source == File ? File : Scene) != d.source) {
        // Anything but a file is written as Scene. For a procedural source 0 goes out instead of
        // 2, and the difference leads here.
        io.note(OdDbNotices::Lost, "procedural texture of a material");
    }
    if (d.source == File)
        io.text(d.file);
}

template <class Io> void exchange(Io& io, Of<Io, MaterialData>& d) {
    eachText(io, d.name, d.description);
    materialColor(io, d.ambient);
    materialColor(io, d.diffuse);
    materialMap(io, d.diffuseMap);
    materialColor(io, d.specular);
    materialMap(io, d.specularMap);
    io.bd(d.gloss);
    materialMap(io, d.reflectionMap);
    io.bd(d.opacity);
    materialMap(io, d.opacityMap);
    materialMap(io, d.bumpMap);
    io.bd(d.refractionIndex);
    materialMap(io, d.refractionMap);
    if (io.since(vR2007)) {
        eachBd(io, d.translucence, d.selfIllumination, d.reflectivity);
        eachBl(io, d.illuminationModel, d.channelFlags, d.mode);
    }
}

} // namespace dwg

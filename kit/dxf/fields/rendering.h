/*
 * Exchanges visual styles and materials with DXF groups, using one template body for both reading
 * and writing. A visual style has three layouts: plain properties with codes of their own, the
 * same properties each followed by an operation, and since 2013 a longer list whose codes tell
 * only the type. forEachStyleProperty fixes the order for all three, and styleProperty sends each
 * value on by its type. Materials are simpler: each colour and map is the same small set of values
 * under different codes.
 */
#pragma once

#include "kit/dxf/fields/field_io.h"

namespace dxf {

/// Calls use(code, field) for the properties that all versions have.
template <class Style, class Use> void forEachStyleProperty(Style& d, Use use) {
    // Hands out consecutive codes from left to right, so 71 with three fields gives 71, 72 and 73.
    // The order of all these calls matters too: where codes tell only the type, a property is
    // known by its place alone.
    const auto from = [&](int code, auto&... each) { (use(code++, each), ...); };
    from(71, d.lightingModel, d.lightingQuality, d.faceColorMode);
    use(90, d.faceModifiers);
    from(40, d.opacity, d.specular);
    use(63, d.monoColor);
    use(74, d.edgeModel);
    use(91, d.edgeStyle);
    from(64, d.intersectionColor, d.obscuredColor);
    use(75, d.obscuredLinetype);
    use(175, d.intersectionLinetype);
    use(42, d.creaseAngle);
    use(92, d.edgeModifiers);
    use(66, d.edgeColor);
    use(43, d.edgeOpacity);
    from(76, d.edgeWidth, d.overhang, d.jitter);
    use(67, d.silhouetteColor);
    use(79, d.silhouetteWidth);
    from(170, d.haloGap, d.isolines);
    use(290, d.hidePrecision);
    use(93, d.displaySettings);
    use(44, d.brightness);
    use(173, d.shadowType);
}

/// The code of a property since 2013, where it only tells the type.
template <class T> constexpr int codeOfType(const T&) {
    // T is deduced without const, so constant data gives the same codes. Whatever isn't a bool, a
    // double or a colour, such as an integer, goes under 90.
    return std::is_same_v<T, bool> ? 290 : std::is_same_v<T, double> ? 40 : std::is_same_v<T, OdCmColor> ? 62 : 90;
}

/// Files up to 2000 hold indexes only. So the usual white is left out of them, and 7 stays what it is.
template <class Io> void styleColor(Io& io, int code, Of<Io, OdCmColor>& value) {
    const bool isUsual = value.isByColor() && value.rgb() == 0xFFFFFF;
    // The true colour has the code as far above 420 as the index is above 62: 63 goes with 421,
    // and 67 with 425.
    if (io.version() >= vR2004 || io.present(code, !isUsual))
        color(io, code, code - 62 + 420, value);
}

// Without remove_const a colour in constant data would miss the first branch and be handled as a
// plain field.
template <class Io, class T> void styleProperty(Io& io, int code, T& value) {
    if constexpr (std::is_same_v<std::remove_const_t<T>, OdCmColor>)
        styleColor(io, code, value);
    else
        io.field(code, value);
}

// The property is both input and result: its code tells which group to expect, so a reader must
// start from a filled list. If that group is missing, the value that was there stays.
template <class Io> void laterStyleProperty(Io& io, OdResBuf& property) {
    const int code = property.restype();
    if (code == 62) {
        // The chain holds a colour as one packed word. It is unpacked so that it goes through
        // styleColor like the other colours, and packed again below. A word that can't be unpacked
        // gives the default colour.
        OdCmColor value = OdCmEntityColor::fromWord(uint32_t(property.getInt64())).value_or(OdCmEntityColor());
        styleProperty(io, code, value);
        property = {code, int64_t(value.color())};
    } else if constexpr (Io::kReading) {
        if (io.present(code))
            property = io.takeBuffer(code);
    } else {
        io.buffer(property);
    }
}

template <class Io> void exchange(Io& io, Of<Io, VisualStyleData>& d) {
    constexpr int kOperation = 176, kPropertyCount = 58;
    io.marker("AcDbVisualStyle");
    io.field(2, d.name);
    io.field(70, d.type);
    // The form without operations has the internal flag behind the properties, the later ones have
    // it before them.
    if (!io.present(kOperation, io.knows(vR2010))) {
        forEachStyleProperty(d, [&](int code, auto& value) { styleProperty(io, code, value); });
        return io.field(291, d.internal);
    }
    io.constant(177, io.knows(vR2013) ? 3 : 2);
    io.field(291, d.internal);
    // The first 70 was the type of the style. A second one holds the number of properties and
    // marks the list with codes by type.
    const bool byType = io.present(70, io.knows(vR2013));
    if (byType)
        io.constant(70, kPropertyCount);

    std::vector<int16_t> operations;
    // Many properties share a code such as 90 when codes tell only the type, so the 176 behind
    // each one is what parts it from the next. The size of the growing list is the index of the
    // current property, and places beyond the stored operations count as 1.
    const auto withOperation = [&](auto property) {
        io.upTo(kOperation, property);
        const size_t i = operations.size();
        operations.push_back(io.value(kOperation, i < d.operations.size() ? d.operations[i] : int16_t(1)));
    };
    forEachStyleProperty(d, [&](int code, auto& value) {
        withOperation([&] { styleProperty(io, byType ? codeOfType(value) : code, value); });
    });
    if (byType) {
        // An empty chain stands for the defaults. forEachStyleProperty has 28 properties and the
        // written count is fixed at 58, so this list has to supply the other 30.
        OdResBufChain later = d.laterProperties.empty() ? defaultLaterProperties() : d.laterProperties;
        for (OdResBuf& property : later)
            withOperation([&] { laterStyleProperty(io, property); });
        io.set(d.laterProperties, later == defaultLaterProperties() ? OdResBufChain() : later);
    }
    // Trailing ones are implied, so 1, 3, 1, 1 is kept as 1, 3 and a style with nothing but ones
    // keeps an empty list.
    while (!operations.empty() && operations.back() == 1)
        operations.pop_back();
    io.set(d.operations, operations);
}

template <class Io> void materialColor(Io& io, Of<Io, MaterialData::Color>& d, int method, int factor, int value) {
    io.optional(method, d.method, 0);
    io.optional(factor, d.factor, 1);
    io.optional(value, d.value, 0);
}

// Filled by position at the calls: {42, 72, 3, 73, 74, 75, 43} has the blend in 42, the file in 3
// and the matrix in 43.
struct MapCodes {
    int blend, source, file, projection, tiling, autoTransform, matrix;
};

template <class Io> void materialMap(Io& io, Of<Io, MaterialData::Map>& d, MapCodes codes, int usualSource = 1) {
    constexpr int kBoxProjection = 2;
    io.optional(codes.blend, d.blend, 1);
    io.optional(codes.source, d.source, usualSource);
    io.optional(codes.file, d.file, {});
    io.optional(codes.projection, d.projection, kBoxProjection);
    io.optional(codes.tiling, d.tiling, 1);
    io.optional(codes.autoTransform, d.autoTransform, 1);
    // All elements of the matrix share one code, so it is written whole or, when it equals that of
    // a new map, not at all.
    if (io.present(codes.matrix, d.matrix != MaterialData::Map().matrix))
        io.each(codes.matrix, d.matrix);
}

// Apart from the elements of a matrix no code occurs twice. Where a range of codes is used up the
// next one of the same type goes on: 49 is followed by 140, 79 by 170 and 179 by 270.
template <class Io> void exchange(Io& io, Of<Io, MaterialData>& d) {
    io.marker("AcDbMaterial");
    io.field(1, d.name);
    io.optional(2, d.description, {});
    materialColor(io, d.ambient, 70, 40, 90);
    materialColor(io, d.diffuse, 71, 41, 91);
    materialMap(io, d.diffuseMap, {42, 72, 3, 73, 74, 75, 43});
    io.optional(44, d.gloss, 0.5);
    materialColor(io, d.specular, 76, 45, 92);
    materialMap(io, d.specularMap, {46, 77, 4, 78, 79, 170, 47});
    materialMap(io, d.reflectionMap, {48, 171, 6, 172, 173, 174, 49});
    io.optional(140, d.opacity, 1);
    materialMap(io, d.opacityMap, {141, 175, 7, 176, 177, 178, 142});
    materialMap(io, d.bumpMap, {143, 179, 8, 270, 271, 272, 144});
    io.optional(145, d.refractionIndex, 1);
    // The refraction map alone has 0 as its usual source, so the default argument doesn't fit.
    materialMap(io, d.refractionMap, {146, 273, 9, 274, 275, 276, 147}, 0);
    if (!io.knows(vR2007))
        return;
    io.optional(148, d.translucence, 0);
    io.optional(149, d.selfIllumination, 0);
    io.optional(468, d.reflectivity, 0);
    io.optional(93, d.illuminationModel, 0);
    io.field(94, d.channelFlags);
    io.optional(282, d.mode, 0);
}

} // namespace dxf

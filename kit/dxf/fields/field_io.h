#pragma once

// The groups of each record are described once, by a function `exchange(io, record)` that is compiled for the
// FieldReader and for the FieldWriter. Both offer the same calls; field_reader.h tells what they mean.

#include "kit/db/notices.h"
#include "kit/db/records/all.h"

#include <algorithm>

namespace dxf {

using namespace OdDb;
using Table = OdDbTableType;

/// A record as `Io` needs it: constant for the writer.
template <class Io, class Data> using Of = std::conditional_t<Io::kReading, Data, const Data>;

/// One truth value within a word of flags.
template <class Bool> struct Bit {
    int mask;
    Bool& value;
};
template <class Bool> Bit<Bool> bit(int mask, Bool& value) {
    return {mask, value};
}

/// Returns the whole word. `others` are the bits that no truth value stands for.
template <class Io, class... Bits> int flags(Io& io, int code, int others, Bits... bits) {
    const int word = io.value(code, (others | ... | (bits.value ? bits.mask : 0)));
    (io.set(bits.value, (word & bits.mask) != 0), ...);
    return word;
}

/// Fields under consecutive codes.
template <class Io, class... Fields> void fields(Io& io, int firstCode, Fields&... each) {
    (io.field(firstCode++, each), ...);
}

template <class Io> void angle(Io& io, int code, Of<Io, double>& radians) {
    if constexpr (Io::kReading) {
        if (io.present(code))
            radians = odToRadians(io.value(code, 0.0));
    } else {
        io.field(code, io.degrees(radians));
    }
}

template <class Io> void optionalAngle(Io& io, int code, Of<Io, double>& radians) {
    if (io.present(code, radians != 0))
        angle(io, code, radians);
}

template <class Io> void normal(Io& io, Of<Io, OdGeVector3d>& direction) {
    constexpr OdGeVector3d kUp{0, 0, 1};
    if (!io.knows(vR10) || !io.present(210, direction != kUp))
        return;
    io.field(210, direction);
    if (direction == OdGeVector3d())
        io.set(direction, kUp);
}

template <class Io> void thickness(Io& io, Of<Io, double>& value) {
    io.optional(39, value, 0);
}

template <class Io> void planePoint(Io& io, int code, Of<Io, OdGePoint2d>& point, Of<Io, double>& elevation) {
    const OdGePoint3d whole = io.value(code, OdGePoint3d(point, elevation));
    io.set(point, whole.convert2d());
    io.set(elevation, whole.z);
}

/// A further point of a plane whose elevation is told by another one.
template <class Io> void pointAt(Io& io, int code, Of<Io, OdGePoint2d>& point, double elevation) {
    planePoint(io, code, point, elevation);
}

/// An elevation in the guise of a point.
template <class Io> void elevationPoint(Io& io, Of<Io, double>& elevation) {
    OdGePoint2d origin;
    planePoint(io, 10, origin, elevation);
}

template <class Io> void scale(Io& io, int firstCode, Of<Io, OdGeScale3d>& factors) {
    for (auto* factor : {&factors.x, &factors.y, &factors.z}) {
        io.optional(firstCode++, *factor, 1);
        if constexpr (Io::kReading)
            *factor = *factor == 0 ? 1 : *factor; // Nobody inserts nothing.
    }
}

template <class Io, class List> void counted(Io& io, int countCode, int code, List& list) {
    io.constant(countCode, list.size());
    io.each(code, list);
}

/// A list that is empty while all its values are 0, beside a list that is being read or written.
template <class Io, class List, class Use> void beside(Io&, List& list, size_t index, bool isPresent, Use use) {
    if (!isPresent)
        return;
    if constexpr (Io::kReading)
        list.resize(index + 1);
    use(list[index]);
}

/// When a reader is through with the main list, those beside it get its length, or none.
template <class T> void settleBeside(std::vector<T>& list, size_t size, T nothing = {}) {
    list.resize(std::count(list.begin(), list.end(), nothing) == ptrdiff_t(list.size()) ? 0 : size, nothing);
}

/// For a colour that is written as its index alone.
template <class Io> void noteNearestIndex(Io& io, OdCmEntityColor value) {
    if constexpr (!Io::kReading)
        if (value.isByColor())
            io.note(OdDbNotices::Converted, "true colour to the nearest index");
}

/// Where the version knows them, a true colour and its name in a book.
template <class Io> void trueColor(Io& io, int rgbCode, Of<Io, OdCmColor>& value) {
    if (!io.knows(vR2004))
        return noteNearestIndex(io, value);
    if (!io.present(rgbCode, value.isByColor()))
        return;
    const auto rgb = OdCmEntityColor::fromRgb(io.value(rgbCode, value.rgb()));
    const OdString name =
        value.bookName().isEmpty() ? value.colorName() : OdString(value.bookName() + '$' + value.colorName());
    const OdString found = io.present(rgbCode + 10, !name.isEmpty()) ? io.value(rgbCode + 10, name) : OdString();
    const int cut = found.indexOf('$');
    io.set(value, OdCmColor(rgb, found.mid(cut + 1), found.left(std::max(cut, 0))));
}

template <class Io> void colorIndex(Io& io, int code, Of<Io, OdCmEntityColor>& value) {
    if (io.present(code, true))
        io.set(value, OdCmEntityColor::fromIndex(std::abs(io.value(code, int16_t(value.colorIndex())))));
}

template <class Io> void color(Io& io, int indexCode, int rgbCode, Of<Io, OdCmColor>& value) {
    colorIndex(io, indexCode, value);
    trueColor(io, rgbCode, value);
}

/// A colour as the whole number that DWG files have.
template <class Io> void colorWord(Io& io, int code, Of<Io, OdCmColor>& value) {
    const int32_t word = io.value(code, int32_t(value.color()));
    io.set(value, OdCmEntityColor::fromWord(uint32_t(word)).value_or(OdCmEntityColor::fromIndex(word)));
}

} // namespace dxf

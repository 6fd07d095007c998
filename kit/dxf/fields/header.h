/*
 * Lists the variables of the section HEADER and exchanges their values. headerFields ties the name
 * of a variable to a pointer into the header data, and headerValue picks the way to read or write
 * it from the type of that pointer. The pointers refer to the header passed in, so it must outlive
 * the map.
 */
#pragma once

#include "kit/dxf/fields/field_io.h"

#include <map>
#include <string>

namespace dxf {

/// A variable of the section HEADER that a drawing stores.
struct Variable {
    std::string name; ///< With its "$".
    int code;
    DwgVersion since;
};

/// In the order in which they are written.
const std::vector<Variable>& headerVariables();

using HeaderField =
    std::variant<std::monostate, bool*, uint8_t*, int16_t*, int32_t*, int64_t*, double*, OdLineWeight*, OdString*,
                 OdGePoint2d*, OdGePoint3d*, OdGeVector3d*, OdCmColor*, DateData*, OdDbObjectId*>;

/// The fields of `header` by the names of their variables.
std::map<std::string, HeaderField, std::less<>> headerFields(HeaderData& header);

// The variable's own code decides how the object is named; under code 2, $DIMSTYLE means a
// dimension style and other names a UCS.
template <class Io> void headerReference(Io& io, const Variable& variable, OdDbObjectId& id) {
    const int code = variable.code;
    if (code == 1)
        io.arrowName(code, id);
    else if (code == 6 || code == 7)
        io.name(code, code == 6 ? Table::Linetype : Table::TextStyle, id, "");
    else if (code == 8)
        io.name(code, Table::Layer, id, "0");
    else if (code == 2)
        io.name(code, variable.name == "$DIMSTYLE" ? Table::DimStyle : Table::Ucs, id, "");
    else
        io.field(code, id);
}

template <class Io> void date(Io& io, int code, DateData& d) {
    constexpr double kDay = 86'400'000;
    // Days and milliseconds form one number: 10 days and 43,200,000 ms give 10.5, and .5 turns
    // back into 43,200,000. The limits keep the whole days within an int32_t. The result is
    // assigned when writing too, so the data cannot be constant.
    const double days = std::clamp(io.value(code, d.days + d.milliseconds / kDay), 0.0, 2e9);
    d = {int32_t(days), int32_t(std::lround((days - std::floor(days)) * kDay))};
}

// Writing a true colour this way leaves a notice that it was reduced to its nearest index.
template <class Io> void indexAlone(Io& io, int code, OdCmColor& value) {
    noteNearestIndex(io, value);
    colorIndex(io, code, value);
}

/// `code` may differ from the variable's own: some have changed theirs.
template <class Io> void headerValue(Io& io, const Variable& variable, int code, const HeaderField& field) {
    std::visit(
        [&](auto value) {
            using Type = std::remove_pointer_t<decltype(value)>;
            // A variable without a field holds std::monostate, matches no branch and is passed
            // over. Doubles under code 50 are angles and change between radians and degrees.
            if constexpr (std::is_same_v<Type, OdDbObjectId>)
                headerReference(io, variable, *value);
            else if constexpr (std::is_same_v<Type, OdCmColor>)
                indexAlone(io, code, *value);
            else if constexpr (std::is_same_v<Type, DateData>)
                date(io, code, *value);
            else if constexpr (std::is_same_v<Type, double>)
                code == 50 ? angle(io, code, *value) : io.field(code, *value);
            else if constexpr (!std::is_same_v<Type, std::monostate>)
                io.field(code, *value);
        },
        field);
}

} // namespace dxf

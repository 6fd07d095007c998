#pragma once

#include <array>
#include <cstdint>

/// What kind of value a group code carries.
namespace OdDxfCode {

/// `Point` is the x of a point, whose y and z follow as `Double` under the code plus 10 and 20.
/// `Integer8` takes two bytes in a binary DXF file, like `Integer16`; `Bool` takes one.
enum Type : uint8_t {
    Unknown,
    Name,
    String,
    LayerName,
    Bool,
    Integer8,
    Integer16,
    Integer32,
    Integer64,
    Double,
    Angle,
    Point,
    BinaryChunk,
    Handle,
    ObjectId,
    SoftPointerId,
    HardPointerId,
    SoftOwnershipId,
    HardOwnershipId
};

inline constexpr auto kTypes = [] {
    struct Range {
        int first, last;
        Type type;
    };
    // A later range overrides an earlier one.
    constexpr Range kRanges[] = {{0, 9, String},
                                 {2, 2, Name},
                                 {5, 5, Handle},
                                 {8, 8, LayerName},
                                 {10, 18, Point},
                                 {19, 49, Double},
                                 {50, 58, Angle},
                                 {59, 59, Double},
                                 {60, 79, Integer16},
                                 {90, 99, Integer32},
                                 {100, 109, String},
                                 {105, 105, Handle},
                                 {110, 112, Point},
                                 {113, 149, Double},
                                 {160, 169, Integer64},
                                 {170, 179, Integer16},
                                 {210, 213, Point},
                                 {214, 239, Double},
                                 {270, 279, Integer16},
                                 {280, 289, Integer8},
                                 {290, 299, Bool},
                                 {300, 309, String},
                                 {310, 319, BinaryChunk},
                                 {320, 329, Handle},
                                 {330, 339, SoftPointerId},
                                 {340, 349, HardPointerId},
                                 {350, 359, SoftOwnershipId},
                                 {360, 369, HardOwnershipId},
                                 {370, 389, Integer16},
                                 {390, 399, HardPointerId},
                                 {400, 409, Integer16},
                                 {410, 419, String},
                                 {420, 429, Integer32},
                                 {430, 439, String},
                                 {440, 459, Integer32},
                                 {460, 469, Double},
                                 {470, 479, String},
                                 {480, 481, HardPointerId},
                                 {999, 1009, String},
                                 {1001, 1001, Name},
                                 {1003, 1003, LayerName},
                                 {1004, 1004, BinaryChunk},
                                 {1005, 1005, Handle},
                                 {1010, 1013, Point},
                                 {1014, 1059, Double},
                                 {1060, 1070, Integer16},
                                 {1071, 1071, Integer32}};
    std::array<Type, 1072> types{};
    for (const Range& range : kRanges)
        for (int code = range.first; code <= range.last; ++code)
            types[code] = range.type;
    return types;
}();

/// Also knows the codes from 5001 on, which never stand in a file.
constexpr Type type(int code) {
    if (unsigned(code) < kTypes.size())
        return kTypes[code];
    switch (code) {
    case -1:
    case -2: return ObjectId;
    case 5001: return Double;
    case 5002:
    case 5009: return Point;
    case 5003: return Integer16;
    case 5004:
    case 5008: return Angle;
    case 5005: return String;
    case 5010: return Integer32;
    default: return Unknown;
    }
}

constexpr bool isText(Type type) {
    return type >= Name && type <= LayerName;
}
constexpr bool isInteger(Type type) {
    return type >= Bool && type <= Integer64;
}
constexpr bool isReal(Type type) {
    return type >= Double && type <= Point;
}
constexpr bool isObjectId(Type type) {
    return type >= ObjectId;
}

} // namespace OdDxfCode

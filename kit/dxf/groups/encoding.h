#pragma once

// How groups and their texts are laid down in a file.

#include "kit/base/code_page.h"
#include "kit/base/dxf_code.h"

#include <string_view>

namespace dxf {

enum class Form : uint8_t {
    Text,
    Binary,
    ShortCodeBinary, ///< Up to R12 a code takes one byte.
};

inline constexpr std::string_view kBinarySentinel{"AutoCAD Binary DXF\r\n\x1A", 22};
/// Announces a code of two bytes among the short ones.
inline constexpr uint8_t kLongCodeMark = 255;
inline constexpr int kCodeCount = int(OdDxfCode::kTypes.size());

/// The bytes of a number in a binary file; 0 for what is no number.
constexpr unsigned binaryWidth(OdDxfCode::Type type) {
    switch (type) {
    case OdDxfCode::Bool: return 1;
    case OdDxfCode::Integer8:
    case OdDxfCode::Integer16: return 2;
    case OdDxfCode::Integer32: return 4;
    case OdDxfCode::Integer64: return 8;
    default: return OdDxfCode::isReal(type) ? 8 : 0;
    }
}

constexpr int64_t cutToWidth(int64_t value, OdDxfCode::Type type) {
    switch (binaryWidth(type)) {
    case 1: return uint8_t(value);
    case 2: return int16_t(value);
    case 4: return int32_t(value);
    default: return value;
    }
}

/// Turns texts into the bytes of a group and back. Control characters travel as a caret and a letter.
struct TextCoding {
    OdCodePageId codePage = CP_ANSI_1252;
    bool utf8 = false;

    OdString decode(std::string_view bytes) const;
    QByteArray encode(const QString& text) const;
};

/// Whether a file holds characters beyond ASCII, all of them in UTF-8, and can hardly be meant in that code page.
bool isUtf8(std::string_view file, OdCodePageId codePage);

/// "^J" to a line feed, "^ " to a caret. Other carets stay.
QString withoutCarets(QString text);

/// The inverse of withoutCarets().
QString withCarets(const QString& text);

} // namespace dxf

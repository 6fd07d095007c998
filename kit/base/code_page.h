#pragma once

#include "kit/base/string.h"

#include <cstdint>
#include <optional>
#include <string_view>

// Everything here is safe to call from any thread. An undefined or unknown code page counts as ANSI 1252.

/// The numbers are those of DWG files.
enum OdCodePageId : uint8_t {
    CP_UNDEFINED,
    CP_ASCII,
    CP_8859_1,
    CP_8859_2,
    CP_8859_3,
    CP_8859_4,
    CP_8859_5,
    CP_8859_6,
    CP_8859_7,
    CP_8859_8,
    CP_8859_9,
    CP_DOS437,
    CP_DOS850,
    CP_DOS852,
    CP_DOS855,
    CP_DOS857,
    CP_DOS860,
    CP_DOS861,
    CP_DOS863,
    CP_DOS864,
    CP_DOS865,
    CP_DOS869,
    CP_DOS932,
    CP_MACINTOSH,
    CP_BIG5,
    CP_KSC5601,
    CP_JOHAB,
    CP_DOS866,
    CP_ANSI_1250,
    CP_ANSI_1251,
    CP_ANSI_1252,
    CP_GB2312,
    CP_ANSI_1253,
    CP_ANSI_1254,
    CP_ANSI_1255,
    CP_ANSI_1256,
    CP_ANSI_1257,
    CP_ANSI_874,
    CP_ANSI_932,
    CP_ANSI_936,
    CP_ANSI_949,
    CP_ANSI_950,
    CP_ANSI_1361,
    CP_ANSI_1200,
    CP_ANSI_1258,
    CP_CNT
};

/// CP_UNDEFINED for a number that names no code page.
constexpr OdCodePageId odCodePageFromNumber(int number) {
    return number > 0 && number < CP_CNT ? OdCodePageId(number) : CP_UNDEFINED;
}
/// The name in $DWGCODEPAGE, such as "ANSI_1252".
OdString odCodePageName(OdCodePageId codePage);
/// Any case; CP_UNDEFINED for an unknown name.
OdCodePageId odCodePageFromName(const QString& name);
OdCodePageId odCodePageOfLocale();

/// 8-bit text of a file, with its \U+XXXX and \M+nXXXX escapes resolved.
OdString odDecodeText(std::string_view bytes, OdCodePageId codePage);
/// The same for UTF-8; a text that is no valid UTF-8 is read in `fallback`.
OdString odDecodeUtf8Text(std::string_view bytes, OdCodePageId fallback);
/// Resolves the escapes of a text that is Unicode already.
OdString odDecodeEscapes(const QString& text);
/// What the code page lacks is written as \U+XXXX.
QByteArray odEncodeText(const QString& text, OdCodePageId codePage);

bool odIsDoubleByte(OdCodePageId codePage);
/// `code` is one byte, or lead byte * 256 + trail byte.
std::optional<char16_t> odCharFromCodePage(uint16_t code, OdCodePageId codePage);
std::optional<uint16_t> odCharToCodePage(char32_t character, OdCodePageId codePage);

#pragma once

#include "kit/base/string.h"

#include <cstdint>
#include <optional>
#include <string_view>

// Numbers to and from text, never by the locale. The parsers allow blanks around the number and a plus sign, and
// refuse anything else that is left over, as well as what is out of range or not finite.

std::optional<double> odParseDouble(std::string_view text);
std::optional<double> odParseDouble(QStringView text);
std::optional<int64_t> odParseInt(std::string_view text);
std::optional<uint64_t> odParseHex(std::string_view text);

/// The room that odFormatDouble() may need.
inline constexpr int kOdMaxDoubleChars = 32;

/// Writes the shortest text that reads back as exactly `value` and returns its end. Only very large and very small
/// numbers get an exponent; whole numbers get no point.
char* odFormatDouble(char* out, double value);
OdString odFormatDouble(double value);

#include "kit/base/numbers.h"

#include <QtEndian>

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstring>

namespace {

bool isBlank(char c) {
    return c == ' ' || c == '\t' || c == '\r' || c == '\n';
}

template <class Number, class... Base> std::optional<Number> parse(std::string_view text, Base... base) {
    while (!text.empty() && isBlank(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && isBlank(text.back()))
        text.remove_suffix(1);
    if (text.size() > 1 && text[0] == '+' && text[1] != '-')
        text.remove_prefix(1);

    Number value;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, base...);
    if (error != std::errc() || end != text.data() + text.size())
        return std::nullopt;
    return value;
}

constexpr auto kPowersOfTen = [] {
    std::array<uint64_t, 17> powers{1};
    for (size_t i = 1; i < powers.size(); ++i)
        powers[i] = 10 * powers[i - 1];
    return powers;
}();

/// Halves the number three times, all parts side by side in one word; the factors divide by 100 and by 10.
void putEightDigits(char* out, uint64_t number) {
    const uint64_t fours = number / 10000 | number % 10000 << 32;
    const uint64_t hundreds = fours * 10486 >> 20 & 0x0000007F0000007F;
    const uint64_t pairs = hundreds | (fours - 100 * hundreds) << 16;
    const uint64_t tens = pairs * 103 >> 10 & 0x000F000F000F000F;
    qToLittleEndian(quint64(tens | (pairs - 10 * tens) << 8 | 0x3030303030303030), out);
}

/// The point and the fewest decimals that tell `fraction` / 2^bits from its neighbours; `bits` is at most 52.
char* formatFraction(char* out, uint64_t fraction, int bits) {
    __extension__ using Wide = unsigned __int128;
    // So many decimals always do. With one less, at most one number lies near enough, and any shorter one is that one.
    int decimals = (bits * 1233 >> 12) + 1; // 1233 / 4096 is the logarithm of 2
    const uint64_t unit = uint64_t(1) << bits, half = unit / 2;
    Wide scaled = Wide(fraction) * kPowersOfTen[decimals - 1];
    uint64_t rest = uint64_t(scaled) & (unit - 1);
    if (2 * std::min(rest, unit - rest) < kPowersOfTen[decimals - 1]) {
        --decimals;
    } else {
        scaled *= 10;
        rest = uint64_t(scaled) & (unit - 1);
    }
    auto digits = uint64_t(scaled >> bits);
    digits += rest + (digits & 1) > half;
    digits *= kPowersOfTen[16 - decimals];
    *out++ = '.';
    putEightDigits(out, digits / kPowersOfTen[8]);
    if (decimals > 8)
        putEightDigits(out + 8, digits % kPowersOfTen[8]);
    char* end = out + decimals;
    while (end[-1] == '0')
        --end;
    return end;
}

/// For sizes from 1 to 2^52, which nearly all coordinates have: in integers, this is faster than the general way.
char* formatModest(char* out, double value) {
    constexpr int kMantissaBits = 52, kBias = 1023;
    uint64_t word;
    std::memcpy(&word, &value, sizeof word);
    const int bits = kMantissaBits + kBias - int(word >> kMantissaBits & 0x7FF);
    const uint64_t fraction = word & ((uint64_t(1) << bits) - 1);
    out = std::to_chars(out, out + kOdMaxDoubleChars, int64_t(value)).ptr;
    return fraction ? formatFraction(out, fraction, bits) : out;
}

} // namespace

std::optional<double> odParseDouble(std::string_view text) {
    const std::optional<double> value = parse<double>(text);
    return value && std::isfinite(*value) ? value : std::nullopt;
}

std::optional<double> odParseDouble(QStringView text) {
    const QByteArray bytes = text.toLatin1();
    return odParseDouble(std::string_view(bytes.constData(), size_t(bytes.size())));
}

std::optional<int64_t> odParseInt(std::string_view text) {
    return parse<int64_t>(text);
}

std::optional<uint64_t> odParseHex(std::string_view text) {
    return parse<uint64_t>(text, 16);
}

char* odFormatDouble(char* out, double value) {
    const double size = std::abs(value);
    if (size >= 1 && size < 0x1p52)
        return formatModest(out, value);
    const bool isPlain = size == 0 || (size >= 1e-5 && size < 1e16);
    const auto format = isPlain ? std::chars_format::fixed : std::chars_format::scientific;
    return std::to_chars(out, out + kOdMaxDoubleChars, value, format).ptr;
}

OdString odFormatDouble(double value) {
    char text[kOdMaxDoubleChars];
    return QString::fromLatin1(text, int(odFormatDouble(text, value) - text));
}

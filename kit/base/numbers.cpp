#include "kit/base/numbers.h"

#include <charconv>
#include <cmath>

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
    const bool isPlain = size == 0 || (size >= 1e-5 && size < 1e16);
    const auto format = isPlain ? std::chars_format::fixed : std::chars_format::scientific;
    return std::to_chars(out, out + kOdMaxDoubleChars, value, format).ptr;
}

OdString odFormatDouble(double value) {
    char text[kOdMaxDoubleChars];
    return QString::fromLatin1(text, int(odFormatDouble(text, value) - text));
}

#include "core/quantity/model/cell_values.h"

#include "core/quantity/model/item_types.h"
#include "kit/base/numbers.h"

#include <charconv>
#include <cmath>

bool isEmptyValue(const QVariant& value) {
    return !value.isValid() || (value.userType() == QMetaType::QString && value.toString().isEmpty());
}

bool isSameValue(const QVariant& a, const QVariant& b) {
    if (a.userType() != b.userType())
        return isEmptyValue(a) && isEmptyValue(b);
    if (isNumber(a))
        return a.toDouble() == b.toDouble() || (!std::isfinite(a.toDouble()) && !std::isfinite(b.toDouble()));
    return isFormulaError(a) || a == b;
}

std::optional<double> numberOf(const QVariant& value) {
    if (value.userType() == QMetaType::QString)
        return odParseDouble(QStringView(value.toString()));
    bool converts = false;
    const double number = value.toDouble(&converts);
    return converts && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

double roundLikeSpreadsheet(double value, int digits) {
    constexpr int kSignificant = 15;
    if (!std::isfinite(value))
        return value;
    char text[32] = {};
    std::to_chars(text, std::end(text), std::abs(value), std::chars_format::scientific, kSignificant - 1);
    const int exponent = std::atoi(text + kSignificant + 2);
    const int kept = std::min(exponent + 1 + std::clamp(digits, -400, 400), kSignificant);
    if (kept < 0)
        return 0;

    const auto digit = [&](int place) { return text[place == 0 ? 0 : place + 1] - '0'; };
    qint64 whole = 0;
    for (int place = 0; place < kept; ++place)
        whole = whole * 10 + digit(place);
    whole += kept < kSignificant && digit(kept) >= 5;
    const double rounded =
        odParseDouble(std::to_string(whole) + 'e' + std::to_string(exponent + 1 - kept)).value_or(std::abs(value));
    return value < 0 && whole > 0 ? -rounded : rounded;
}

QVariant formatColumnNumber(int mode, double value, int decimals, const QString& unit) {
    if (!std::isfinite(value))
        return WfTableTr::tr("除零错误！");
    if (mode == kExportValue)
        return value;
    const int shown = mode == kEditValue ? 6 : decimals;
    return QString::number(roundLikeSpreadsheet(value, shown), 'f', shown) + (mode == kEditValue ? QString() : unit);
}

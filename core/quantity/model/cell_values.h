#pragma once

// A cell's value is a QVariant: invalid when empty, a double, a text, or a WfFormulaError. A double that isn't finite
// stands for a division by zero.

#include <QVariant>

#include <optional>

struct WfFormulaError {};
Q_DECLARE_METATYPE(WfFormulaError)

enum WfValueMode {
    kDisplayValue = 0, ///< With the column's decimals and unit.
    kEditValue = 1,    ///< Six decimals, no unit.
    kExportValue = 2,  ///< The double itself.
};

inline bool isNumber(const QVariant& value) {
    return value.userType() == QMetaType::Double;
}
inline bool isFormulaError(const QVariant& value) {
    return value.userType() == qMetaTypeId<WfFormulaError>();
}
bool isEmptyValue(const QVariant& value);
/// Exact, and errors equal their like.
bool isSameValue(const QVariant& a, const QVariant& b);
/// A finite number, or a text that reads as one.
std::optional<double> numberOf(const QVariant& value);

/// As a spreadsheet rounds: half away from zero, on the first 15 digits, so that 2.675 gives 2.68.
double roundLikeSpreadsheet(double value, int digits);
/// A text, but for a finite number in kExportValue.
QVariant formatColumnNumber(int mode, double value, int decimals, const QString& unit);

#include "core/widgets/height_inputs.h"

#include <cmath>

namespace {

double withDigits(int digits, double number) {
    return QString::number(number, 'g', digits).toDouble();
}

/// Without an exponent, which nobody could type back.
QString heightText(double height) {
    constexpr int kDigits = 3;
    const double shown = height < 100 ? withDigits(kDigits, height) : std::round(height);
    return QString::number(shown, 'f', QLocale::FloatingPointShortest);
}

/// Never reaches 0.
double steppedHeight(double height, int steps) {
    return withDigits(2, height * std::pow(1.1, steps));
}

} // namespace

WfHeightSpinBox::WfHeightSpinBox(QWidget* parent) : WfDoubleSpinBox(parent) {
    constexpr int kDecimals = 9;
    setDecimals(kDecimals);
    setRange(std::pow(10, -kDecimals), 1e12);
}

void WfHeightSpinBox::stepBy(int steps) {
    setSingleStep((steppedHeight(value(), steps) - value()) / steps);
    WfDoubleSpinBox::stepBy(steps);
}

QString WfHeightSpinBox::textFromValue(double height) const {
    return heightText(height);
}

QString WfHeightEdit::numberForm(double height) const {
    return heightText(height);
}

QVariant WfHeightEdit::accepted(double height) const {
    return height > 0 ? height : QVariant();
}

double WfHeightEdit::stepped(double height, int steps) const {
    return steppedHeight(height, steps);
}

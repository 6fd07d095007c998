#include "core/widgets/height_inputs.h"

#include <cmath>

namespace {

/// Far beyond what anybody needs; a spin box must have ends, and keeps as many decimals as its lowest number.
constexpr int kDecimals = 9;
constexpr double kLowest = 1e-9, kHighest = 1e12;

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
    setDecimals(kDecimals);
    setRange(kLowest, kHighest);
}

void WfHeightSpinBox::stepBy(int steps) {
    setSingleStep((steppedHeight(value(), steps) - value()) / steps);
    WfDoubleSpinBox::stepBy(steps);
}

QString WfHeightSpinBox::textFromValue(double height) const {
    return heightText(height);
}

/// Enter has the text read even when nobody has changed it, which must not round the height.
double WfHeightSpinBox::valueFromText(const QString& text) const {
    return text == heightText(value()) ? value() : WfDoubleSpinBox::valueFromText(text);
}

QString WfHeightEdit::numberForm(double height) const {
    return heightText(height);
}

QVariant WfHeightEdit::accepted(double height) const {
    return height >= kLowest && height <= kHighest ? height : QVariant();
}

double WfHeightEdit::stepped(double height, int steps) const {
    return steppedHeight(height, steps);
}

#pragma once

#include <QWidget>

/// The ribbon's sizes at 96 dots per inch. Heights are least values: larger fonts make the ribbon grow.
namespace RibbonMetrics {

inline constexpr int titleHeight = 30;
inline constexpr int windowButtonHeight = 28;
inline constexpr int windowButtonWidth = 40;
inline constexpr int closeButtonWidth = 48;
inline constexpr int pageHeight = 90;
inline constexpr int largeIcon = 32;
inline constexpr int smallIcon = 16;
inline constexpr int padding = 4;
inline constexpr int largeButtonWidth = 44;
/// A longer caption of a large button is broken into two lines.
inline constexpr int oneLineCaption = 56;
inline constexpr int toolTipTextWidth = 320;

} // namespace RibbonMetrics

/// `pixels` on the widget's screen. Always from the base value, so that rounding never adds up.
inline int scaledRibbonPixels(const QWidget* widget, int pixels) {
    return qRound(pixels * widget->logicalDpiY() / 96.0);
}

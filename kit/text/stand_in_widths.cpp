#include "kit/text/stand_in_widths_p.h"

namespace {

using Widths = uint8_t[95]; // From the blank to the tilde.

constexpr Widths kTxt = {6, 2, 4, 6, 6, 6, 6, 3, 4, 4, 6, 6, 3, 6, 2, 6, 5, 4, 6, 6, 6, 6, 6, 6, 6, 6, 2, 3, 5, 6, 5, 5,
                         6, 6, 6, 6, 6, 6, 6, 6, 6, 4, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 8, 8, 6, 6, 6, 4, 6, 4, 6, 6,
                         3, 6, 6, 6, 6, 6, 6, 6, 6, 2, 5, 6, 3, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 4, 2, 4, 6};
constexpr Widths kIso = {16, 12, 24, 36, 28, 44, 36, 14, 16, 16, 28, 28, 14, 28, 12, 28, 28, 20, 28, 28, 32, 28, 28, 28,
                         28, 28, 12, 14, 28, 28, 28, 28, 44, 36, 32, 28, 32, 28, 28, 32, 32, 12, 24, 32, 28, 36, 32, 32,
                         32, 36, 32, 32, 32, 32, 36, 44, 36, 36, 32, 16, 28, 16, 24, 44, 20, 28, 28, 24, 28, 28, 24, 28,
                         28, 12, 20, 28, 16, 36, 28, 28, 28, 28, 24, 28, 24, 28, 28, 36, 28, 28, 28, 20, 12, 20, 28};
constexpr Widths kSansSerif = {39, 39,  50,  78, 78, 124, 93, 27,  47,  47,  54, 82,  39,  47,  39, 39,  78,  78,  78,
                               78, 78,  78,  78, 78, 78,  78, 39,  39,  82,  82, 82,  78,  142, 93, 93,  101, 101, 93,
                               85, 109, 101, 39, 70, 93,  78, 116, 101, 109, 93, 109, 101, 93,  85, 101, 93,  132, 93,
                               93, 85,  39,  39, 39, 66,  78, 47,  78,  78,  70, 78,  78,  39,  78, 78,  31,  31,  70,
                               31, 116, 78,  78, 78, 78,  47, 70,  39,  78,  70, 101, 70,  70,  70, 47,  36,  47,  82};

} // namespace

double standInAdvance(const QString& stem, bool trueType, char character) {
    const int index = character - ' ';
    if (stem.startsWith("mono") || stem.startsWith("cour"))
        return trueType ? 0.95 : 1;
    if (trueType)
        return kSansSerif[index] / 100.0 * (stem == "arialn" || stem.contains("narrow") ? 0.82 : 1);
    if (stem == "txt")
        return kTxt[index] / 6.0;
    if (stem.startsWith("isocp"))
        return kIso[index] / 40.0;
    if (stem.startsWith("isoct"))
        return 1.1;
    if (stem == "gbenor" || stem == "gbeitc")
        return kIso[index] / 48.0;
    return 0;
}

double standInWideAdvance(const QString& stem) {
    return stem == "gbcbig" ? 0.728 : 1;
}

bool isItalicFont(const QString& stem) {
    return stem.startsWith("italic") || stem == "gbeitc" || stem == "ariali" || stem == "isocpeui";
}

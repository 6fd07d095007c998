#include "kit/text/stand_in_widths_p.h"

#include <algorithm>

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

/// A TrueType face, against the widths of kSansSerif.
struct Face {
    const char* part;     ///< Of its name or file.
    double letters = 1;   ///< A factor.
    double others = 0.88; ///< The same for letters beyond ASCII, on our own widths.
    bool isFixed = false; ///< All characters are equally wide: both are in heights.
    double capitals = 1;  ///< A further factor on those of ASCII.
    double wide = 1.4;    ///< The advance of East Asian characters in heights.
    double stroke = 0.1;  ///< How wide the strokes are, in heights.
};

/// Its letters are half as wide as its other characters.
constexpr Face eastAsian(const char* part, double wide, double stroke = 0.06) {
    return {part, wide / 2, wide, true, 1, wide, stroke};
}

/// The first one counts. The others are taken for a common sans serif.
constexpr Face kFaces[] = {
    {"mono", 0.95, 0.95, true},
    {"cour", 0.95, 0.95, true},
    {"inconsolata", 0.85, 0.85, true},
    {"consol", 0.86, 0.86, true},
    {"source code", 0.91, 0.91, true},
    eastAsian("simfang", 1.46),
    eastAsian("fangsong", 1.46),
    eastAsian("仿宋", 1.46),
    eastAsian("simsun", 1.42),
    eastAsian("宋", 1.42),
    eastAsian("simkai", 1.37),
    eastAsian("kaiti", 1.37),
    eastAsian("楷", 1.37),
    eastAsian("mingliu", 1.42),
    eastAsian("細明", 1.42),
    eastAsian("simhei", 1.42, 0.1),
    eastAsian("黑", 1.42, 0.1),
    {"gulim", 1, 0.88, false, 1, 1.2},
    {"굴림", 1, 0.88, false, 1, 1.2},
    {"gost type a", 0.8, 0.71},
    {"gost_a", 0.8, 0.71},
    {"gost", 0.9, 0.86},
    {"isocpeu", 0.9, 0.9},
    {"arialn", 0.82, 0.8},
    {"narrow", 0.82, 0.8},
    {"swissc", 0.84, 0.74, false, 0.89},
    {" cn", 0.84, 0.74, false, 0.89},
    {"condensed", 0.84, 0.74, false, 0.89},
    {"swisse", 1.35, 1.19, false, 0.87},
    {" ex bt", 1.35, 1.19, false, 0.87},
    {"extended", 1.35, 1.19, false, 0.87},
    {"arial black", 1.12, 1},
    {"ariblk", 1.12, 1},
    {"lucida sans", 1.18, 1.04},
    {"verdana", 1.2, 1.06},
    {"times", 0.95, 0.88, false, 1.1},
    {"cambria", 1.04, 0.9, false, 0.92},
    {"", 1, 0.88},
};

const Face& faceOf(const QString& stem) {
    return *std::find_if(std::begin(kFaces), std::end(kFaces),
                         [&](const Face& face) { return stem.contains(face.part); });
}

bool isIso(const QString& stem) {
    return stem == "iso" || stem.contains("isocp") || stem.startsWith("iso3098");
}

/// Made to stand beside the characters of "gbcbig", which are smaller than the text height, too.
bool isGb(const QString& stem) {
    return stem == "gbenor" || stem == "gbeitc";
}

/// A stroke font, against the widths of the one that stands in.
struct StrokeFont {
    const char* part; ///< Of its name.
    double letters = 1;
    double others = 1; ///< Letters beyond ASCII.
};

/// The first one counts.
constexpr StrokeFont kStrokeFonts[] = {
    {"geniso", 0.72, 0.88}, {"gost", 0.78, 0.78}, {"standard", 0.89, 0.89}, {"", 1, 1}};

const StrokeFont& strokeFontOf(const QString& stem) {
    return *std::find_if(std::begin(kStrokeFonts), std::end(kStrokeFonts),
                         [&](const StrokeFont& font) { return stem.contains(font.part); });
}

} // namespace

double standInAdvance(const QString& stem, bool trueType, char character, double ownAdvance) {
    const int index = character - ' ';
    if (trueType) {
        const Face& face = faceOf(stem);
        const double letters = face.letters * (character >= 'A' && character <= 'Z' ? face.capitals : 1);
        return face.isFixed ? letters : letters * kSansSerif[index] / 100;
    }
    if (stem.startsWith("mono") || stem.startsWith("cour"))
        return 1;
    if (stem == "txt")
        return kTxt[index] / 6.0;
    if (isIso(stem))
        return kIso[index] / 40.0;
    if (stem.startsWith("isoct"))
        return 1.1;
    if (isGb(stem))
        return (stem == "gbenor" && character == ' ' ? 22 : kIso[index]) / 48.0;
    return ownAdvance * strokeFontOf(stem).letters;
}

LetterWidth standInLetterWidth(const QString& stem, bool trueType) {
    if (trueType)
        return {faceOf(stem).others, faceOf(stem).isFixed};
    return {isGb(stem) ? 0.6 : isIso(stem) ? 0.75 : strokeFontOf(stem).others};
}

double standInLetterHeight(const QString& stem) {
    return isGb(stem) ? 38.0 / 48 : 1;
}

double standInWideAdvance(const QString& stem, bool trueType) {
    if (trueType)
        return faceOf(stem).wide;
    return stem == "gbcbig" ? 0.728 : 0;
}

double standInStrokeWidth(const QString& stem, bool isBold) {
    return faceOf(stem).stroke + (isBold ? 0.07 : 0);
}

bool isBoldFont(const QString& stem) {
    constexpr const char* kParts[] = {"bold", "black", "arialbd", "arialbi", "ariblk", "timesbd", "timesbi"};
    return std::any_of(std::begin(kParts), std::end(kParts), [&](const char* part) { return stem.contains(part); });
}

bool isItalicFont(const QString& stem) {
    return stem.startsWith("italic") || stem == "gbeitc" || stem == "ariali" || stem == "isocpeui";
}

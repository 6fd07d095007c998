#pragma once

#include "kit/base/string.h"

#include <array>
#include <cstdint>
#include <optional>

/// 0xRRGGBB.
using OdRgb = uint32_t;
/// The colour of each index; entry 0 (by block) repeats entry 7, the foreground.
using OdPalette = std::array<OdRgb, 256>;

constexpr OdRgb odRgb(uint8_t red, uint8_t green, uint8_t blue) {
    return OdRgb(red << 16 | green << 8 | blue);
}

/// What the indexes stand for where no ground is known: in files, and as values that people read.
const OdPalette& odStandardPalette();
/// How they show on a ground. Paper is a light one. On a dark one, colours that would vanish are brighter.
const OdPalette& odPaletteFor(OdRgb background);
/// Whether a line of that colour disappears on the ground.
bool odIsBarelySeen(OdRgb color, OdRgb ground);
/// `share` of the way from one to the other.
OdRgb odMixed(OdRgb from, OdRgb to, double share);
/// From black at 0 over the colour itself to white at 1.
OdRgb odTinted(OdRgb color, double tint);
/// The index from 1 to 255 whose standard colour looks nearest. Never 7, which is black on one ground and white on the
/// other.
int odNearestColorIndex(OdRgb color);

/// A colour as entities store it: the method in the top byte, then RGB or an index.
class OdCmEntityColor {
public:
    enum ColorMethod : uint8_t {
        kByLayer = 0xC0,
        kByBlock,
        kByColor,
        kByACI,
        kByPen,
        kForeground,
        kByDgnIndex = 0xC7,
        kNone
    };
    enum ACIcolorMethod {
        kACIbyBlock,
        kACIRed,
        kACIYellow,
        kACIGreen,
        kACICyan,
        kACIBlue,
        kACIMagenta,
        kACIforeground,
        kACIbyLayer = 256,
        kACInone
    };

    constexpr OdCmEntityColor() = default;
    constexpr OdCmEntityColor(ColorMethod method) : m_word(uint32_t(method) << 24) {}
    constexpr OdCmEntityColor(uint8_t red, uint8_t green, uint8_t blue)
        : OdCmEntityColor(kByColor, odRgb(red, green, blue)) {}

    static constexpr OdCmEntityColor fromRgb(OdRgb rgb) { return {kByColor, rgb & 0xFFFFFF}; }
    /// 0 is by block, 257 none, and all else outside 1 to 255 by layer.
    static constexpr OdCmEntityColor fromIndex(int index) {
        if (index >= 1 && index <= 255)
            return {kByACI, uint32_t(index)};
        return index == kACIbyBlock ? kByBlock : index == kACInone ? kNone : kByLayer;
    }
    /// Nothing when the top byte names no method.
    static std::optional<OdCmEntityColor> fromWord(uint32_t word);

    constexpr uint32_t color() const { return m_word; }
    constexpr ColorMethod colorMethod() const { return ColorMethod(m_word >> 24); }
    constexpr bool isByLayer() const { return colorMethod() == kByLayer; }
    constexpr bool isByBlock() const { return colorMethod() == kByBlock; }
    constexpr bool isByColor() const { return colorMethod() == kByColor; }
    constexpr bool isByACI() const { return colorMethod() == kByACI; }
    constexpr bool isNone() const { return colorMethod() == kNone; }

    /// The inverse of fromIndex(). For an RGB colour the nearest index for lines: true black and white are mostly meant
    /// to be seen, so they give the foreground.
    int colorIndex() const;
    /// An index is looked up; what has no colour of its own gives the foreground.
    OdRgb rgb(const OdPalette& palette = odStandardPalette()) const;
    uint8_t red() const { return uint8_t(rgb() >> 16); }
    uint8_t green() const { return uint8_t(rgb() >> 8); }
    uint8_t blue() const { return uint8_t(rgb()); }

    friend constexpr bool operator==(OdCmEntityColor a, OdCmEntityColor b) { return a.m_word == b.m_word; }
    friend constexpr bool operator!=(OdCmEntityColor a, OdCmEntityColor b) { return a.m_word != b.m_word; }

private:
    constexpr OdCmEntityColor(ColorMethod method, uint32_t value) : m_word(uint32_t(method) << 24 | value) {}

    uint32_t m_word = uint32_t(kByLayer) << 24;
};

/// A colour that may also have a name in a colour book.
class OdCmColor : public OdCmEntityColor {
public:
    using OdCmEntityColor::OdCmEntityColor;
    OdCmColor() = default;
    OdCmColor(OdCmEntityColor color, OdString colorName = {}, OdString bookName = {})
        : OdCmEntityColor(color), m_colorName(std::move(colorName)), m_bookName(std::move(bookName)) {}

    OdCmEntityColor entityColor() const { return *this; }
    const OdString& colorName() const { return m_colorName; }
    const OdString& bookName() const { return m_bookName; }
    void setNames(const OdString& colorName, const OdString& bookName) { *this = {*this, colorName, bookName}; }

    /// These two drop the names, which belonged to the old colour.
    void setColorIndex(int index) { *this = fromIndex(index); }
    void setRGB(uint8_t red, uint8_t green, uint8_t blue) { *this = OdCmEntityColor(red, green, blue); }

    /// Only between two of this class: against an entity colour the names don't count.
    template <class Color, class = std::enable_if_t<std::is_same_v<Color, OdCmColor>>>
    bool operator==(const Color& other) const {
        return color() == other.color() && m_colorName == other.m_colorName && m_bookName == other.m_bookName;
    }
    template <class Color, class = std::enable_if_t<std::is_same_v<Color, OdCmColor>>>
    bool operator!=(const Color& other) const {
        return !(*this == other);
    }

private:
    OdString m_colorName;
    OdString m_bookName;
};

/// The method in the top byte, the alpha (255 is opaque) in the lowest.
class OdCmTransparency {
public:
    enum Method : uint8_t { kByLayer, kByBlock, kByAlpha, kErrorValue };

    constexpr OdCmTransparency() = default;
    constexpr OdCmTransparency(Method method) : m_word(uint32_t(method) << 24 | (method == kByAlpha ? 255 : 0)) {}
    static constexpr OdCmTransparency fromAlpha(uint8_t alpha) { return fromWord(kByAlpha << 24 | alpha); }
    static constexpr OdCmTransparency fromWord(uint32_t word) {
        OdCmTransparency result;
        result.m_word = word;
        return result;
    }

    constexpr uint32_t word() const { return m_word; }
    constexpr Method method() const { return m_word >> 24 < kErrorValue ? Method(m_word >> 24) : kErrorValue; }
    constexpr bool isByLayer() const { return method() == kByLayer; }
    constexpr bool isByBlock() const { return method() == kByBlock; }
    constexpr bool isByAlpha() const { return method() == kByAlpha; }
    /// Opaque unless it is by alpha.
    constexpr uint8_t alpha() const { return isByAlpha() ? uint8_t(m_word) : 255; }

    constexpr bool operator==(OdCmTransparency other) const { return m_word == other.m_word; }
    constexpr bool operator!=(OdCmTransparency other) const { return m_word != other.m_word; }

private:
    uint32_t m_word = 0;
};

/// Hundredths of a millimetre; any value of kOdLineWeights may be cast to it.
enum OdLineWeight : int16_t {
    kLnWtByLwDefault = -3,
    kLnWtByBlock = -2,
    kLnWtByLayer = -1,
    kLnWt000 = 0,
    kLnWt025 = 25
};

inline constexpr std::array<int16_t, 24> kOdLineWeights = {0,  5,  9,  13, 15, 18,  20,  25,  30,  35,  40,  50,
                                                           53, 60, 70, 80, 90, 100, 106, 120, 140, 158, 200, 211};

/// Indexes as in DWG files: the place in kOdLineWeights, 29 by layer, 30 by block, 31 (and all others) default.
constexpr OdLineWeight odLineWeightFromIndex(int index) {
    if (unsigned(index) < kOdLineWeights.size())
        return OdLineWeight(kOdLineWeights[index]);
    return index == 29 ? kLnWtByLayer : index == 30 ? kLnWtByBlock : kLnWtByLwDefault;
}
/// A weight that is not in the list gives the nearest one.
int odLineWeightIndex(OdLineWeight weight);

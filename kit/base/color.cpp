/*
 * Computes the 256 indexed colours and translates between indexes, RGB values and the packed words
 * of entities. Three palettes are built at compile time: a standard one, one for light grounds,
 * and one for dark grounds that raises some dim entries of the standard one. Looking up an index
 * reads a palette; the way back searches for the nearest entry. Line weights get a similar search
 * at the end.
 */
#include "kit/base/color.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace {

/// Indexes 10 to 249 are 24 hues in five brightnesses, each at full and at half saturation.
constexpr uint8_t wheelComponent(int index, int component) {
    // Red peaks at hue 0, green at 8 and blue at 16 on a circle of 24. A component is full up to 4
    // hues from its peak and gone at 8; odd shades lift it halfway to full. Index 30 is hue 2: red
    // is 2 away and gives 255, green is 6 away and gives 127, blue is 10 away and gives 0. Index
    // 31 gives 255, 191, 127.
    constexpr int kBrightness[] = {100, 65, 50, 30, 15};
    const int shade = index % 10;
    // Adding 36 keeps the left side of % positive and, with the 12 taken off, gives the signed
    // distance from -12 to 11.
    const int offset = (index / 10 - 1 - 8 * component + 36) % 24 - 12;
    const int eighths = 2 * std::clamp(8 - std::max(offset, -offset), 0, 4);
    return uint8_t(255 * kBrightness[shade / 2] * (shade % 2 ? eighths / 2 + 4 : eighths) / 800);
}

constexpr OdPalette makePalette(OdRgb foreground, const std::array<uint8_t, 6>& greys) {
    OdPalette palette{foreground, 0xFF0000, 0xFFFF00,   0x00FF00, 0x00FFFF,
                      0x0000FF,   0xFF00FF, foreground, 0x808080, 0xC0C0C0};
    for (int index = 10; index < 250; ++index)
        palette[index] = odRgb(wheelComponent(index, 0), wheelComponent(index, 1), wheelComponent(index, 2));
    for (size_t i = 0; i < greys.size(); ++i)
        palette[250 + i] = odRgb(greys[i], greys[i], greys[i]);
    return palette;
}

constexpr OdPalette kStandardPalette = makePalette(0xFFFFFF, {51, 91, 132, 173, 214, 255});
constexpr OdPalette kLightPalette = makePalette(0x000000, {0, 45, 91, 137, 183, 255});

/// Some colours would hardly be seen on the usual dark ground.
constexpr OdPalette makeDarkPalette() {
    // These are half-saturated shades of the two lowest brightnesses. Index 159, for example, goes
    // from (19, 28, 38) to (19, 28, 88).
    constexpr std::pair<int, OdRgb> kRaised[] = {
        {109, odRgb(19, 88, 23)},  {119, odRgb(19, 88, 28)}, {129, odRgb(19, 88, 88)},  {139, odRgb(19, 88, 88)},
        {147, odRgb(38, 66, 126)}, {149, odRgb(19, 88, 88)}, {157, odRgb(38, 57, 126)}, {159, odRgb(19, 28, 88)},
        {167, odRgb(38, 47, 126)}, {169, odRgb(19, 23, 88)}, {177, odRgb(38, 38, 126)}, {179, odRgb(19, 19, 88)},
        {187, odRgb(47, 38, 126)}, {189, odRgb(23, 19, 88)}, {197, odRgb(57, 38, 126)}, {199, odRgb(28, 19, 88)},
        {209, odRgb(88, 19, 88)},  {219, odRgb(88, 19, 88)}, {229, odRgb(88, 19, 88)},  {239, odRgb(88, 19, 28)},
        {249, odRgb(88, 19, 23)}};
    OdPalette palette = kStandardPalette;
    for (const auto& [index, color] : kRaised)
        palette[index] = color;
    return palette;
}

constexpr OdPalette kDarkPalette = makeDarkPalette();

// The channels may differ by up to 11, so (20, 25, 31) is still a grey.
bool isGrey(OdRgb color) {
    constexpr int kVisibleTint = 12;
    const auto [least, greatest] = std::minmax({uint8_t(color >> 16), uint8_t(color >> 8), uint8_t(color)});
    return greatest - least < kVisibleTint;
}

int squaredDistance(OdRgb a, OdRgb b) {
    int sum = 0;
    for (const int shift : {0, 8, 16}) {
        const int difference = uint8_t(a >> shift) - uint8_t(b >> shift);
        sum += difference * difference;
    }
    return sum;
}

} // namespace

const OdPalette& odStandardPalette() {
    return kStandardPalette;
}

const OdPalette& odPaletteFor(OdRgb background) {
    const double luminance =
        0.299 * uint8_t(background >> 16) + 0.587 * uint8_t(background >> 8) + 0.114 * uint8_t(background);
    // 0x808080 counts as light, 0x7F7F7F as dark.
    return luminance > 127.5 ? kLightPalette : kDarkPalette;
}

bool odIsBarelySeen(OdRgb color, OdRgb ground) {
    constexpr int kLeastDifference = 12;
    const auto differs = [&](int shift) {
        return std::abs(int(color >> shift & 255) - int(ground >> shift & 255)) >= kLeastDifference;
    };
    // One channel that differs by 12 or more is enough to be seen.
    return !differs(16) && !differs(8) && !differs(0);
}

// `share` has to lie between 0 and 1, or a channel could leave the range of a byte. Fractions are
// cut off: halfway from 0 to 255 is 127.
OdRgb odMixed(OdRgb from, OdRgb to, double share) {
    const auto channel = [&](int shift) {
        return uint8_t((from >> shift & 255) * (1 - share) + (to >> shift & 255) * share);
    };
    return odRgb(channel(16), channel(8), channel(0));
}

OdRgb odTinted(OdRgb color, double tint) {
    // A tint of 0.25 goes half the way to black, 0.75 half the way to white, and 0.5 leaves the
    // colour alone. Values outside 0 to 1 end at pure black or white.
    return odMixed(color, tint < 0.5 ? 0x000000 : 0xFFFFFF, std::min(1.0, std::abs(2 * tint - 1)));
}

int odNearestColorIndex(OdRgb color) {
    // By distance alone, black would be a dark red.
    const bool onlyGreys = isGrey(color);
    int nearest = 0, least = INT_MAX;
    for (int index = 1; index < 256; ++index) {
        if (onlyGreys && !isGrey(kStandardPalette[index]))
            continue;
        // The foreground and some greys depend on the ground.
        const int distance =
            squaredDistance(color, kStandardPalette[index]) + squaredDistance(color, kLightPalette[index]);
        // The first of equals wins, so pure red gives 1 and not 10, which has the same colour.
        if (distance < least) {
            least = distance;
            nearest = index;
        }
    }
    return nearest;
}

std::optional<OdCmEntityColor> OdCmEntityColor::fromWord(uint32_t word) {
    const auto method = ColorMethod(word >> 24);
    switch (method) {
    // Files leave an index or rubbish in the low bytes of these, which would make equal colours differ.
    case kByLayer:
    case kByBlock:
    case kForeground:
    case kNone: return OdCmEntityColor(method);
    // Nine bits let 256 and 257 through, which fromIndex() turns into by layer and none, so that
    // one meaning has one word.
    case kByACI: return fromIndex(word & 0x1FF);
    case kByColor:
    case kByPen:
    case kByDgnIndex: return OdCmEntityColor(method, word & 0xFFFFFF);
    }
    return std::nullopt;
}

int OdCmEntityColor::colorIndex() const {
    switch (colorMethod()) {
    case kByLayer: return kACIbyLayer;
    case kByBlock: return kACIbyBlock;
    case kForeground: return kACIforeground;
    case kNone: return kACInone;
    case kByColor:
        // The method in the top byte does no harm here, since these functions look only at the
        // lower three.
        return odIsBarelySeen(m_word, 0x000000) || odIsBarelySeen(m_word, 0xFFFFFF) ? int(kACIforeground)
                                                                                    : odNearestColorIndex(m_word);
    default: return uint8_t(m_word);
    }
}

OdRgb OdCmEntityColor::rgb(const OdPalette& palette) const {
    // By layer (256) and none (257) lie outside the palette and take the foreground. By block is
    // 0, an entry that holds the foreground anyway.
    return isByColor() ? m_word & 0xFFFFFF : palette[colorIndex() < 256 ? colorIndex() : int(kACIforeground)];
}

int odLineWeightIndex(OdLineWeight weight) {
    if (weight < 0)
        return weight == kLnWtByLayer ? 29 : weight == kLnWtByBlock ? 30 : 31;
    const auto isNearer = [weight](int a, int b) { return std::abs(a - weight) < std::abs(b - weight); };
    // The first of equals wins, so a tie goes to the thinner line: 7 lies between 5 and 9 and
    // gives index 1, the place of 5.
    return int(std::min_element(kOdLineWeights.begin(), kOdLineWeights.end(), isNearer) - kOdLineWeights.begin());
}

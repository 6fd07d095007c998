/*
 * Checks the conversions between colour indexes, RGB values, stored words and line weights. An
 * index has a standard RGB value, and a palette made for a background may show it differently so
 * that it stays visible. The tests compare these two views and look up the nearest index in the
 * other direction. Names attached to a colour and the snapping of odd line weights are covered as
 * well.
 */
#include "kit/base/color.h"

#include <gtest/gtest.h>

TEST(Color, KnownIndexes) {
    const std::pair<int, OdRgb> cases[] = {{1, 0xFF0000},
                                           {12, odRgb(165, 0, 0)},
                                           {21, odRgb(255, 159, 127)},
                                           {142, odRgb(0, 124, 165)},
                                           {213, odRgb(165, 82, 165)},
                                           {249, odRgb(38, 19, 23)}};
    for (const auto& [index, rgb] : cases) {
        EXPECT_EQ(OdCmEntityColor::fromIndex(index).rgb(), rgb);
        // Flipping the lowest bit of blue leaves no exact match, so the index has to come from a
        // search for the nearest colour.
        EXPECT_EQ(OdCmEntityColor::fromRgb(rgb ^ 1).colorIndex(), index);
    }
    // Index 7 turns black on a white ground and white on a dark one.
    EXPECT_EQ(OdCmEntityColor::fromIndex(7).rgb(odPaletteFor(0xFFFFFF)), 0u);
    EXPECT_EQ(OdCmEntityColor::fromIndex(7).rgb(odPaletteFor(0x212830)), 0xFFFFFFu);
}

TEST(Color, OnADarkGroundNoIndexedColourVanishes) {
    constexpr OdRgb kDark = 0x212830, kLight = 0xFFFFFF;
    // The distance is the largest gap in a single channel: black against 0x212830 gives 33, 40 and
    // 48, hence 48.
    const auto difference = [](OdRgb a, OdRgb b) {
        int greatest = 0;
        for (const int shift : {0, 8, 16})
            greatest = std::max(greatest, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
        return greatest;
    };
    for (int index = 1; index < 250; ++index) {
        const OdRgb standard = OdCmEntityColor::fromIndex(index).rgb(), shown = odPaletteFor(kDark)[index];
        EXPECT_GE(difference(shown, kDark), 29) << index;
        // A colour is replaced exactly when it is too close to the ground. Index 249 is (38, 19,
        // 23), whose gaps to (33, 40, 48) are 5, 21 and 25, so it must change.
        EXPECT_EQ(shown == standard, difference(standard, kDark) >= 29) << index;
        EXPECT_TRUE(odPaletteFor(kLight)[index] == standard || index == 7) << index;
    }
}

TEST(Color, GreysStayGreyAndKeepTheirSideOnEveryGround) {
    for (const auto& [grey, index] :
         {std::pair(0x000000u, 250), {0x050403u, 250}, {0x808080u, 8}, {0x939598u, 253}, {0xFFFFFFu, 255}}) {
        EXPECT_EQ(odNearestColorIndex(grey), index);
        // Ground colours may shift a grey by up to 51 steps, compared here in the blue channel.
        for (const OdRgb ground : {0x000000u, 0xFFFFFFu})
            EXPECT_NEAR(int(odPaletteFor(ground)[index] & 0xFF), int(grey & 0xFF), 51);
    }
    // Near-black and white turn into index 7 here, though the plain nearest search above gives 250
    // and 255 for them.
    for (const OdRgb line : {0x000000u, 0x050403u, 0xFFFFFFu})
        EXPECT_EQ(OdCmEntityColor::fromRgb(line).colorIndex(), 7) << "to be seen on every ground";
}

TEST(Color, WordsOfOneMeaningAreEqual) {
    // These two words differ in the top byte but both carry 256 below it, and both equal the
    // default colour.
    EXPECT_TRUE(OdCmEntityColor::fromWord(0xC0000100) == OdCmEntityColor());
    EXPECT_TRUE(OdCmEntityColor::fromWord(0xC3000100) == OdCmEntityColor());
    EXPECT_FALSE(OdCmEntityColor::fromWord(0xC6000000));
    for (int index = 0; index <= 257; ++index)
        EXPECT_EQ(OdCmEntityColor::fromWord(OdCmEntityColor::fromIndex(index).color())->colorIndex(), index);
}

TEST(Color, NamesCountAndGoWithTheColour) {
    OdCmColor named(OdCmEntityColor(1, 2, 3), "Sky", "Book");
    EXPECT_TRUE(named != OdCmColor(1, 2, 3));
    // Setting the components drops the names, even though the RGB value stays the same.
    named.setRGB(1, 2, 3);
    EXPECT_TRUE(named == OdCmColor(1, 2, 3));
}

TEST(LineWeight, IndexesRoundTrip) {
    for (const int index : {0, 7, 23, 29, 30, 31})
        EXPECT_EQ(odLineWeightIndex(odLineWeightFromIndex(index)), index);
    // 26 is not a standard weight, so its index leads to the neighbouring 25.
    EXPECT_EQ(odLineWeightFromIndex(odLineWeightIndex(OdLineWeight(26))), 25);
}

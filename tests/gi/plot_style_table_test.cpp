/*
 * Checks how plot style tables are read from packed bytes and how their styles change a plotting
 * pen. The tests pack the text in kStyles, read it back, look a style up by colour or by name, and
 * compare the pen before and after. The last test needs a database instead, since it asks which
 * styles the plot settings of a drawing lead to.
 */
#include "kit/gi/plot_style_table.h"

#include "kit/db/host_services.h"
#include "kit/db/records/objects.h"
#include "kit/runtime/runtime.h"
#include "tests/support/packed_table.h"

#include <gtest/gtest.h>

namespace {

// A string starts with a quote and runs to the end of its line, so the braces in the description
// must not open or close a group. The third style has no name, and its lineweight lies beyond the
// three entries of the table below.
const char kStyles[] = R"(description="braces } and { belong to the text
plot_style{
 0{
  name="Color_1
  color=-1006632961
  color_policy=1
  screen=100
  lineweight=0
 }
 1{
  name="Color_2
  color=255
  mode_color=-1023410176
  color_policy=3
  screen=50
  lineweight=3
 }
 2{
  color=65280
  lineweight=99
 }
}
custom_lineweight_table{
 0=0.0
 1=0.05
 2=0.35
}
)";

std::optional<OdPlotStyleTable> read(const QByteArray& bytes) {
    return OdPlotStyleTable::read({reinterpret_cast<const uint8_t*>(bytes.constData()), size_t(bytes.size())});
}

// Without a style the pen comes back as it was, just as with a style that changes nothing. Tests
// that care about the difference compare the pointer with nullptr.
OdGiPlotPen plotted(const OdPlotStyle* style) {
    OdGiPlotPen pen{0x804020, 25};
    if (style)
        style->apply(pen);
    return pen;
}

} // namespace

// Colour index n finds style n - 1. Lineweight 0 keeps the pen's 25, and 3 means the third entry,
// 0.35, hence 35. The 99 has no entry and keeps 25 too.
TEST(PlotStyleTable, ChangesTheColoursThatItNames) {
    const auto table = read(packedTable(kStyles));
    ASSERT_TRUE(table);
    EXPECT_FALSE(table->isNamed());
    EXPECT_EQ(plotted(table->styleOf(OdCmEntityColor::fromIndex(1))).color, 0x804020u);
    EXPECT_EQ(plotted(table->styleOf(OdCmEntityColor::fromIndex(1))).lineWeight, 25);
    // 0xC3000000 & 0xFFFFFF is black, and half its ink is grey.
    EXPECT_EQ(plotted(table->styleOf(OdCmEntityColor::fromIndex(2))).color, 0x808080u);
    EXPECT_EQ(plotted(table->styleOf(OdCmEntityColor::fromIndex(2))).lineWeight, 35);
    EXPECT_EQ(plotted(table->styleOf(OdCmEntityColor::fromIndex(3))).color, 0x00FF00u);
    EXPECT_EQ(plotted(table->styleOf(OdCmEntityColor::fromIndex(3))).lineWeight, 25);
    EXPECT_EQ(table->styleOf(OdCmEntityColor::fromIndex(4)), nullptr);
    EXPECT_EQ(table->styleOf(OdCmEntityColor(255, 0, 0)), nullptr);
    EXPECT_EQ(table->styleNamed("Color_2"), nullptr);
}

// The same text becomes a table of named styles through its type alone. A null byte after the text
// does no harm, names ignore case, and colours find nothing.
TEST(PlotStyleTable, NamedStylesGoByName) {
    const auto table = read(packedTable(QByteArray(kStyles) + '\0', "STB"));
    ASSERT_TRUE(table);
    EXPECT_TRUE(table->isNamed());
    EXPECT_EQ(plotted(table->styleNamed("color_2")).lineWeight, 35);
    EXPECT_EQ(table->styleOf(OdCmEntityColor::fromIndex(2)), nullptr);
}

// Cut at several places, with one bit changed, without styles, or with 5 MiB of blanks in front,
// the table must be refused as a whole and not read in part.
TEST(PlotStyleTable, ADamagedTableIsNone) {
    const QByteArray good = packedTable(kStyles);
    for (const int size : {0, 10, 47, 60, 61, good.size() / 2, good.size() - 1})
        EXPECT_FALSE(read(good.left(size))) << size;
    QByteArray flipped = good;
    flipped[good.size() - 20] = char(flipped[good.size() - 20] ^ 4);
    EXPECT_FALSE(read(flipped));
    EXPECT_FALSE(read(packedTable("nothing=here\n")));
    EXPECT_FALSE(read(packedTable(QByteArray(5 << 20, ' ') + kStyles)));
}

TEST(PlotStyleTable, TheBlackOneIsKnownByItsName) {
    odInitialize();
    OdStaticRxObject<OdDbHostAppServices> services;
    const OdDbDatabasePtr drawing = services.createDatabase();
    const OdDbObjectId named =
        drawing->addToDictionary(drawing->getPlotStyleNameDictionaryId(), "Black", PlaceholderData());
    // Returns the pen's colour after the styles of this sheet, if there are any. 0x804020
    // therefore means that nothing was changed.
    const auto colorOf = [&](const char* table, const OdCmEntityColor& color, OdDbObjectId style = {}) {
        PlotSettingsData settings;
        settings.styleSheet = table;
        OdGiPlotPen pen{0x804020, 25};
        if (const OdGiPlotStyles styles = odgiPlotStylesOf(settings, *drawing))
            styles(color, style, pen);
        return pen.color;
    };
    const OdCmEntityColor index = OdCmEntityColor::fromIndex(3), trueColor(1, 2, 3);
    // Only the file name counts, in either case and after any folders. The colour table blackens
    // indexed colours but not true colours. The named table blackens only what has the style
    // "Black".
    EXPECT_EQ(colorOf("X:\\\\Plotters\\monochrome.CTB", index), 0u);
    EXPECT_EQ(colorOf("monochrome.ctb", trueColor), 0x804020u);
    EXPECT_EQ(colorOf("monochrome.stb", index), 0x804020u);
    EXPECT_EQ(colorOf("monochrome.stb", index, named), 0u);
    EXPECT_EQ(colorOf("not monochrome.ctb", index), 0x804020u);
}

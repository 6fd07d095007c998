/*
 * Tests the text layer: code pages with their escape sequences, number parsing and formatting,
 * format strings and wildcard patterns. Most tests are tables of inputs and results, and
 * conversions that have an inverse are run both ways. Numbers are also checked on random values
 * from a fixed seed, so that a failure repeats on the next run.
 */
#include "kit/base/code_page.h"
#include "kit/base/numbers.h"
#include "kit/base/wildcard.h"

#include <gtest/gtest.h>

#include <charconv>
#include <cstring>
#include <random>

namespace {

TEST(CodePage, DecodesAndEncodes) {
    const struct {
        OdCodePageId page;
        const char *bytes, *text;
    } cases[] = {{CP_ANSI_1252, "\x80 \xE4", "€ ä"},
                 {CP_UNDEFINED, "\xE4", "ä"},
                 {CP_ANSI_1251, "\xC4\xEE\xEC", "Дом"},
                 {CP_DOS866, "\x84", "Д"},
                 {CP_DOS850, "\x84", "ä"},
                 {CP_ANSI_936, "\xD6\xD0\xCE\xC4", "中文"},
                 {CP_ANSI_950, "\xA4\xA4", "中"},
                 {CP_ANSI_932, "\x95\x5CU+0041\xB1", "表U+0041ｱ"},
                 {CP_ANSI_949, "\xC7\xD1", "한"},
                 {CP_JOHAB, "\xD0\x65", "한"},
                 {CP_ANSI_1255, "\xE0\xE1", "אב"},
                 {CP_ANSI_1252, "\\U+4E2D\\P\\U+D83D\\U+DE00", "中\\P😀"},
                 {CP_ANSI_1252, "\\\\U+4E2D", "\\中"},
                 {CP_ANSI_1252, "\\U+005CU+0041", "\\U+0041"},
                 {CP_ANSI_1252, "\\U+12 \\M+9ABCD \\U+", "\\U+12 \\M+9ABCD \\U+"}};
    // Both directions use the same row, so the bytes must be the very form the encoder picks. In
    // page 932 the byte 5C after 95 belongs to the letter and starts no escape. A decoded
    // backslash is not scanned again, so the encoder has to write one as \U+005C where an escape
    // would otherwise arise. Two surrogate escapes join into one character, and malformed escapes
    // stay as text.
    for (const auto& [page, bytes, text] : cases) {
        EXPECT_EQ(odDecodeText(bytes, page).toStdString(), text);
        EXPECT_EQ(odEncodeText(text, page).toStdString(), bytes);
    }
}

TEST(CodePage, ForeignAndBrokenText) {
    // The digit after \M+ selects the page for the two bytes that follow, whatever the page of the
    // text: D6D0 and A4A4 are the same letter in pages 936 and 950.
    EXPECT_EQ(odDecodeText("\\M+5D6D0\\M+2a4a4", CP_ANSI_1252).toStdString(), "中中");
    // A lead byte without a valid second byte is replaced alone, and the blank after it is kept.
    EXPECT_EQ(odDecodeText("\xD6 x\xD6", CP_ANSI_936).toStdString(), "\uFFFD x\uFFFD");
    EXPECT_EQ(odDecodeUtf8Text("中\uFFFD\\U+00E4", CP_ANSI_1251).toStdString(), "中\uFFFDä");
    // Bytes that are not valid UTF-8 are read in the given code page instead.
    EXPECT_EQ(odDecodeUtf8Text("\xC4\xEE\xEC", CP_ANSI_1251).toStdString(), "Дом");
    EXPECT_EQ(odDecodeUtf8Text("Caf\xE9", CP_ANSI_1252).toStdString(), "Café");
}

TEST(CodePage, EveryPageHasANameAndATable) {
    for (int id = CP_8859_2; id < CP_CNT; ++id) {
        const auto page = OdCodePageId(id);
        EXPECT_EQ(odCodePageFromName(odCodePageName(page).toLower()), page);
        int beyondLatin1 = 0;
        // Runs over single bytes and byte pairs alike. A page without its own table would give no
        // letters beyond Latin-1 and fail the count below.
        for (unsigned code = 128; code < 0x10000; ++code)
            beyondLatin1 += odCharFromCodePage(code, page).value_or(0) > 255;
        EXPECT_GT(beyondLatin1, odIsDoubleByte(page) ? 5000 : 0) << id;
    }
}

TEST(Numbers, ParsingIsStrict) {
    // Leading blanks, a plus sign and a trailing carriage return are accepted.
    EXPECT_EQ(odParseDouble(" +1.5E2\r"), 150);
    EXPECT_EQ(odParseDouble(QString("-.5")), -0.5);
    EXPECT_EQ(odParseInt("   -70"), -70);
    EXPECT_EQ(odParseHex("FFFFFFFFFFFFFFFf"), UINT64_MAX);
    // Every entry must fail as a real and as an integer, including 1e999, which is too large for a
    // double.
    for (const char* bad : {"", " ", "+", "+-1", "1,5", "1 2", "nan", "inf", "1e999", "0x10"}) {
        EXPECT_FALSE(odParseDouble(bad)) << bad;
        EXPECT_FALSE(odParseInt(bad)) << bad;
    }
}

TEST(Numbers, FormattingIsShortAndExact) {
    EXPECT_EQ(odFormatDouble(0.1).toStdString(), "0.1");
    EXPECT_EQ(odFormatDouble(1e7).toStdString(), "10000000");
    EXPECT_EQ(odFormatDouble(1e20).toStdString(), "1e+20");
    std::mt19937_64 random(1);
    for (int i = 0; i < 20000; ++i) {
        // The remainder is made an int before 200 is taken off, since the subtraction would wrap
        // in unsigned arithmetic. Exponents run from -200 to 99.
        const double value = std::ldexp(double(int64_t(random())), int(random() % 300) - 200);
        ASSERT_EQ(odParseDouble(odFormatDouble(value)), value);
    }
}

TEST(Numbers, CoordinatesGetTheDigitsOfTheStandardLibrary) {
    std::mt19937_64 random(1);
    for (int i = 0; i < 300000; ++i) {
        // Shifting by 0 to 61 bits spreads the values over many magnitudes. Odd rounds then get
        // binary fractions and even rounds decimal ones with up to 15 places.
        const auto whole = double(int64_t(random()) >> random() % 62);
        const double value = i % 2 ? std::ldexp(whole, -int(random() % 60)) : whole / std::pow(10, random() % 16);
        // Only values from 0.5 up to 1e16 are compared with the library's fixed notation.
        if (std::abs(value) < 0.5 || std::abs(value) >= 1e16)
            continue;
        char ours[kOdMaxDoubleChars], theirs[kOdMaxDoubleChars];
        ASSERT_EQ(std::string(ours, odFormatDouble(ours, value)),
                  std::string(theirs, std::to_chars(theirs, std::end(theirs), value, std::chars_format::fixed).ptr));
    }
}

TEST(String, ArgumentsOfAFormatAreNotScanned) {
    // The inserted "%ls%%" is not read as a format again, the doubled sign in the format gives
    // one, and the last %ls has no argument and yields nothing.
    EXPECT_EQ(OdString::format("%ls, 5%% %ls%ls", {"%ls%%", "b"}).toStdString(), "%ls%%, 5% b");
}

TEST(Wildcard, Matches) {
    // Letters match in either case, and a tilde after the bracket negates the set. A hyphen at the
    // end of a set and a bracket that is not closed stand for themselves, and an emoji of two
    // UTF-16 units counts as one character.
    const struct {
        const char *text, *pattern;
        bool matches;
    } cases[] = {{"", "*", true},          {"", "?", false},       {"Wall", "w*L", true}, {"Walls", "w*l", false},
                 {"abcabd", "*ab?", true}, {"Ä1", "ä[0-9]", true}, {"B", "[a-c]", true},  {"A", "[~a]", false},
                 {"b", "[~a]", true},      {"-", "[a-]", true},    {"[x", "[x", true},    {"😀", "?", true}};
    for (const auto& [text, pattern, matches] : cases)
        EXPECT_EQ(odWildcardMatch(text, pattern), matches) << text << " " << pattern;
    // Trying every way to spread 200 stars over 2000 letters would practically not end, so the
    // matcher must avoid such backtracking.
    EXPECT_FALSE(odWildcardMatch(QString(2000, 'a'), QString("*a").repeated(200) + 'b'));
}

TEST(Wildcard, AnEscapedNameMatchesOnlyItself) {
    EXPECT_TRUE(odWildcardMatch("*[~a]?", odWildcardEscape("*[~a]?")));
    EXPECT_FALSE(odWildcardMatch("xbc", odWildcardEscape("*[~a]?")));
}

} // namespace

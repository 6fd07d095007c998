/*
 * Checks how typed text is cut into words and how a word is matched with a list of keywords. The
 * stream tests read until the stream is empty, under differing options, and one feeds ready-made
 * words that must come out unaltered. The keyword tests expect an index, or -1 for no match.
 */
#include "kit/ed/keywords.h"
#include "kit/ed/string_io.h"

#include <gtest/gtest.h>

namespace {

// An empty word shows as two bars in a row, so "a ^J b" would give a||b.
std::string split(const QString& text, OdEd::Options options = 0) {
    QStringList words;
    for (const ExStringIOPtr stream = ExStringIO::create(text); !stream->isEmpty();)
        words.append(stream->nextWord(options));
    return words.join(u'|').toStdString();
}

TEST(TextStream, SplitsWords) {
    // Quotes and parentheses hold blanks together, and a parenthesis inside quotes doesn't count.
    // One that is never closed reaches to the end of its line only. Outer braces go, with the
    // blanks beside them, but the brace within a}b stays.
    const std::pair<const char*, const char*> cases[] = {
        {" zoom \t 0.75at\r\n10.5,20 ", "zoom|0.75at|10.5,20"},
        {R"(open "/a b.dwg" "" x)", R"(open|"/a b.dwg"|""|x)"},
        {R"x(select (handent "1A) (" (b c)) ^J next)x", R"x(select|(handent "1A) (" (b c))||next)x"},
        {"{insert } { a}b }", "insert|a}b"},
        {"open \"never closed\nquit", "open|\"never closed|quit"},
        {"(never closed\nquit", "(never closed|quit"},
        {"打开　图纸", "打开|图纸"},
    };
    for (const auto& [text, words] : cases)
        EXPECT_EQ(split(text), words) << text;
}

TEST(TextStream, AnAnswerWithBlanksEndsWithItsLine) {
    EXPECT_EQ(split("first  name \n\n^J\n\"second\" name", OdEd::kGstAllowSpaces), "first  name||\"second\" name");
    // With kGstMayBeQuoted the closing quote ends the answer too, so "zoom e" is left for the next
    // one.
    EXPECT_EQ(split("my plan.dwg\n\"my plan.dwg\" zoom e", OdEd::kGstAllowSpaces | OdEd::kGstMayBeQuoted),
              "my plan.dwg|\"my plan.dwg\"|zoom e");
}

TEST(TextStream, FinishedWordsAreHandedOutAsTheyAre) {
    const QStringList words = {"a\" quit", "$(getvar,x)", "b;^C^Cclose", "{", "\\", "^J", "", " x\ny "};
    const ExStringIOPtr stream = ExStringIO::createFromWords(words);
    for (const QString& word : words) {
        // skip must not take the word that is a backslash itself, since finished words aren't
        // parsed again.
        EXPECT_FALSE(stream->skip("\\"));
        EXPECT_EQ(stream->nextWord(), word);
        EXPECT_TRUE(stream->lastAnswerWasFinished());
    }
    EXPECT_TRUE(stream->isEmpty());
}

TEST(Keywords, TakeTheirAbbreviations) {
    // The capitals mark the shortest abbreviation: ALl needs "al", which leaves "a" to Add.
    // Without capitals, as in true, the whole word is needed.
    const OdEdKeywords keywords = "ALl Add sEttings BAck true ? Window WPolygon EXit E";
    const std::pair<const char*, int> cases[] = {
        {"al", 0},  {"ALL", 0},  {"a", 1}, {"ad", 1}, {"se", 2}, {"sett", 2}, {"s", -1},       {"ba", 3}, {"b", -1},
        {"tr", -1}, {"TRUE", 4}, {"?", 5}, {"w", 6},  {"wp", 7}, {"ex", 8},   {"windows", -1}, {"e", 9},  {"", -1},
    };
    for (const auto& [text, index] : cases)
        EXPECT_EQ(keywords.match(text), index) << text;
    // The capital may also stand alone: "e" finds sEttings when no other keyword claims it.
    EXPECT_EQ(OdEdKeywords("sEttings").match("e"), 0);
    EXPECT_EQ(OdEdKeywords(QStringList{"first floor", "second floor"}).match("Second Floor"), 1);
}

} // namespace

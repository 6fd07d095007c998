#include "core/services/command_line_arguments.h"

#include <QDir>
#include <gtest/gtest.h>

namespace {

CommandLineArguments parse(const QStringList& arguments) {
    return CommandLineArguments::parse(QStringList("program") + arguments);
}

TEST(CommandLineArguments, BecomeCommandsOfFinishedWords) {
    const QString here = QDir::currentPath() + '/';
    const struct {
        QStringList arguments;
        QList<QStringList> commands;
    } cases[] = {
        {{}, {}},
        {{"/a.dwg", "b c.dwg"}, {{"open", here + "b c.dwg"}}},
        {{"/x/a\" quit\n$(getvar,x);^C^C.dwg"}, {{"open", "/x/a\" quit\n$(getvar,x);^C^C.dwg"}}},
        {{"-B", "\"1.scr;;2 b.scr\"", "/a.dwg"}, {{"script", "1.scr"}, {"script", "2 b.scr"}, {"open", "/a.dwg"}}},
        {{"/a.dwg", "-b", "1.scr;2.scr"}, {{"open", "/a.dwg"}, {"script", "1.scr"}, {"script", "2.scr"}}},
        {{"/a.dwg", "/b.dwg"}, {{"open", "/b.dwg"}}},
        {{"/a.dwg", "-b", "1.scr", "/c.dwg", "-v", "Plan"},
         {{"open", "/a.dwg"}, {"script", "1.scr"}, {"open", "/c.dwg"}, {"view", "restore", "Plan"}}},
        {{"/a.dwg", "-v", "Plan", "-b", "1.scr"},
         {{"open", "/a.dwg"}, {"view", "restore", "Plan"}, {"script", "1.scr"}}},
        {{"/a.dwg", "/v", "First floor"}, {{"open", "/a.dwg"}, {"view", "restore", "First floor"}}},
        {{"/v", "Plan", "/a.dwg"}, {{"open", "/a.dwg"}}},
        {{"/S", "/fonts", "-ld", "module", "/a.dwg", "/b"}, {{"open", "/a.dwg"}}},
        {{"corbelund://check/%E5%9B%BE纸/"}, {{"locate", "check/图纸"}}},
        {{"file:///x/a%20%23%E5%9B%BE.dwg"}, {{"open", "/x/a #图.dwg"}}},
        {{"corbelund:///x/a%22%20quit.dwg"}, {{"open", "/x/a\" quit.dwg"}}},
        {{"check/1/"}, {{"locate", "check/1/"}}},
        {{"/EXCEL=Out.xlsx", "/a.dwg"}, {{"extract_table_vardellorm_cmd", "/a.dwg", "Out.xlsx"}}},
    };
    for (const auto& test : cases)
        EXPECT_EQ(parse(test.arguments).commands(), test.commands) << qPrintable(test.arguments.join('|'));
}

TEST(CommandLineArguments, WithAMistakeNothingRuns) {
    const std::pair<QStringList, const char*> cases[] = {
        {{"--bogus", "/a.dwg"}, "there is no switch --bogus"},
        {{"/a.dwg", "-x"}, "there is no switch -x"},
        {{"/a.dwg", "-b"}, "-b needs a value"},
        {{"/B", ";", "/a.dwg"}, "/B needs a value"},
        {{"/a.dwg", "-v"}, "-v needs a value"},
        {{"-ld", "", "-s", "/fonts"}, "-ld needs a value"},
        {{"/excel=a.xlsx"}, "/excel= needs a drawing"},
        {{"/excel=a.xlsx", "/a.dwg", "/b.dwg"}, "/excel= takes one drawing"},
        {{"/a.dwg", "-b", "1.scr", "/b.dwg", "/EXCEL=a.xlsx"}, "/excel= takes one drawing"},
        {{"/a.dwg", "/b.dwg", "-b", "1.scr"}, "-b runs in one drawing, not in several"},
        {{"-b", "1.scr", "/a.dwg", "/b.dwg"}, "-b runs in one drawing, not in several"},
        {{"./-x.dwg", "-b", "-x.scr"}, ""},
    };
    for (const auto& [arguments, fault] : cases)
        EXPECT_EQ(parse(arguments).fault, fault);
}

TEST(CommandLineArguments, ListsLoseTheirQuotes) {
    for (const char* list : {"a;b c", "\"a;b c\"", "\"a\";\"b c\"", "\"\"a\";\"b c\"\""})
        EXPECT_EQ(parse({"/s", list, "-s", "d"}).searchFolders, QStringList({"a", "b c", "d"})) << list;
}

} // namespace

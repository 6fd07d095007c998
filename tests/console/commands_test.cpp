/*
 * Runs built-in commands through the console and checks variables, options, transcript and loaded
 * modules afterwards. Most tests put several commands and their answers into one line: words are
 * consumed from left to right, and ^J stands for an empty answer. The tests use the ConsoleTest
 * fixture under another name, with its open drawing and current tab. Exact transcripts are
 * compared, so wording and column widths are part of what is fixed here.
 */
#include "core/console/appload.h"
#include "core/host/host_services.h"
#include "core/services/command.h"
#include "core/services/options.h"
#include "core/services/settings.h"
#include "kit/base/module.h"
#include "kit/db/records/curves.h"
#include "tests/core_support/console_test.h"

namespace {

using Commands = ConsoleTest;

TEST_F(Commands, VariablesAreSetByNameOrWithSetvar) {
    // The empty answer to the second setvar takes the variable used last, so 7 replaces the 6 in
    // LUPREC.
    console().executeCommand("'ltscale 2.5 setvar LUPREC 6 _setvar ^J 7 setvar nonsense");
    EXPECT_EQ(drawing->header().vars.ltscale, 2.5);
    EXPECT_EQ(drawing->header().vars.luprec, 7);
    EXPECT_EQ(tab().transcript(), "Unknown variable name. Type SETVAR ? for a list of variables.");
}

TEST_F(Commands, TheHostsVariablesNeedNoDrawing) {
    // With the drawing closed, aperture has to be found among the host's variables.
    ASSERT_TRUE(console().closeDatabase(drawing));
    console().executeCommand("setvar aperture 7");
    EXPECT_EQ(getHostServices()->variable("APERTURE").getInt64(), 7);
}

TEST_F(Commands, SetvarListsInColumns) {
    console().executeCommand("'setvar ? lu* setvar ? lu setvar ? filename");
    const QStringList lines = tab().transcript().split(u'\n');
    ASSERT_EQ(lines.size(), 3);
    EXPECT_TRUE(lines.contains("  LUPREC                  4"));
    EXPECT_TRUE(lines[2].startsWith("  FILENAME                \"")) << lines[2].toStdString();
    // Two spaces and a name field of 24 put the value at 26; another 40 places for the value put
    // the read-only mark at 66.
    EXPECT_EQ(lines[2].indexOf("(只读)"), 66);
}

TEST_F(Commands, ResetvarsNamesWhatItRestored) {
    console().executeCommand("'filedia 0 aperture 3 pickbox 9 gripsize 9 resetvars ^J resetvars dwg");
    EXPECT_TRUE(getHostServices()->variable("FILEDIA").getBool());
    const QStringList lines = tab().transcript().split(u'\n');
    ASSERT_EQ(lines.size(), 4) << tab().transcript().toStdString();
    // The last space at 45 means that the last word of this line starts at 46.
    EXPECT_EQ(lines[1].lastIndexOf(u' '), 45);
    EXPECT_EQ(lines[3], "已完成。");
}

TEST_F(Commands, OsnapSwitchesOneMode) {
    WfOptions::instance()->setValue("SnapMode", 0x84);
    console().executeCommand("osnap p y osnap ^J n osnap nea ^J");
    // Of the starting bits 0x80 and 0x04, the first is still set, the second is gone, and 0x200
    // has been added. Storing a single mode instead of changing one bit would lose 0x80.
    EXPECT_EQ(WfOptions::instance()->value("SnapMode"), 0x280);
}

TEST_F(Commands, HandlePrintsThePickfirstSetUnlessThatIsOff) {
    const OdDbObjectId line = drawing->appendEntity(drawing->getModelSpaceId(), LineData());
    console().workingSelectionSet()->append(line);
    console().executeCommand("'handle");
    const QString printed = tab().transcript();
    EXPECT_TRUE(printed.endsWith("  select (handent \"" + QString::number(line.handle(), 16).toUpper() + "\") ^J\n"));

    getHostServices()->setVariable("PICKFIRST", OdResBuf(OdResBuf::kDxfBool, OdResBuf::Value(int64_t(0))));
    // With PICKFIRST off the command asks for objects although one is selected. The ^J answers
    // with nothing, so the transcript doesn't grow.
    console().executeCommand("'handle ^J");
    EXPECT_EQ(tab().transcript(), printed);
}

TEST_F(Commands, DieselKnowsTheDrawingAndPointsAtErrors) {
    drawing->editHeader()->summary.custom = {{"site", "North"}};
    // Text before $M= is kept and the call behind it evaluated, while a leading m= is dropped. The
    // fourth case joins two results, 1 for a command that exists and 0 for one that doesn't.
    const std::pair<const char*, const char*> cases[] = {
        {"no $M= expression", "no $M= expression"},
        {"^C^C$M=$(getvar,fillmode)", "^C^C1"},
        {"m=$(docprop,%site)", "North"},
        {"$(getvar,IsCmd(Diesel))$(getvar,iscmd(nonsense))", "10"},
        {"x$m=1234$(oops)", ""},
    };
    for (const auto& [expression, value] : cases)
        EXPECT_EQ(console().evaluateDiesel(expression), value);
    // Columns count from 1 over the whole text, prefix included: in x$m=1234$(oops) the failing $
    // is the ninth character, and eight spaces put the v above it.
    EXPECT_EQ(tab().transcript(), "*** Diesel error at colunm 9 in next expression ***:\n        v\nx$m=1234$(oops)");
}

TEST_F(Commands, TheStartupSuiteStopsAtTheFirstModuleThatFails) {
    const QString broken = writeScript("broken.tx", "no library");
    // Third.tx is registered like First.tx and could be loaded, so its absence at the end shows
    // that the suite stopped at the broken one.
    for (const char* name : {"First.tx", "Third.tx"})
        odrxDynamicLinker()->addStaticModule<OdRxModule>(name);
    {
        // The block ends the settings object before the startup suite reads the values.
        WfSettings settings("Options/startup");
        settings.setValue("count", 3);
        settings.setValue("path_0", "First.tx");
        settings.setValue("path_1", broken);
        settings.setValue("path_2", "Third.tx");
    }
    runAppLoad("loadstartupsuite");
    // Passed as a word of its own, the name keeps its space without quotes.
    console().executeWords({"appload", "a b.tx"}, false);
    EXPECT_EQ(tab().transcript().split(u'\n', Qt::SkipEmptyParts).join(u'|'),
              "Loading Startup Suite :|  First.tx was loaded.|提示: Loading of \"" + broken +
                  "\" was failed.|提示: Application file \"a b.tx\" was not found");
    EXPECT_FALSE(odrxDynamicLinker()->getModule("Third.tx"));
}

TEST_F(Commands, NamesLastAsLongAsSomeGroupDefinesThem) {
    struct Nothing : WfBaseCommand {
        void run(OdDbCommandContext&) override {}
    };
    {
        // The group's names exist as long as the group object does. A second definition of diesel
        // shows that the end of one group leaves a name alone that another still defines.
        const CommandGroup group("Extra", nullptr, {command<Nothing>("Extra"), command<Nothing>("diesel")});
        EXPECT_TRUE(console().commandNames().contains("extra"));
    }
    EXPECT_FALSE(console().commandNames().contains("extra"));
    EXPECT_TRUE(console().commandNames().contains("diesel"));
}

} // namespace

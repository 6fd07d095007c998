/*
 * Checks how menu files become ribbon buttons, and how those buttons follow the open drawing, the
 * registered commands, loaded modules and recent files. The fixture loads the application's own
 * menu before each test body, so a test starts with a full ribbon and finds its buttons by
 * caption. Triggering a button only queues its command; recorded commands leave their text in
 * `ran`, so a test waits for them before it compares. The last test needs no ribbon and queries a
 * small XML document directly.
 */
#include "core/customization/customization.h"
#include "core/customization/default_table.h"
#include "core/customization/menu_macro.h"
#include "core/customization/xml_query.h"
#include "core/services/iq_app_props.h"
#include "core/services/refresh_events.h"
#include "core/services/settings.h"
#include "kit/base/module.h"
#include "ribbon/bar.h"
#include "ribbon/category.h"
#include "ribbon/pannel.h"
#include "tests/window/window_test.h"

#include <QStatusBar>
#include <QToolButton>

namespace {

class Customization : public WindowTest {
protected:
    Customization() { buildRibbon(); }

    static void buildRibbon() { console().executeCommand("menu \"qrc:/cui/wrenfel_toolbar.cui\""); }
    static void remember(const QString& path) {
        getIqApplication()->refresh(RefreshEvent::drawingHistoryChanged, path);
    }

    // Walks pages, panels and tool buttons and adds one entry per button, so an action shown on
    // two buttons counts twice. An empty caption matches every button.
    QList<QAction*> actions(const QString& caption = {}) const {
        QList<QAction*> found;
        for (const SARibbonCategory* page : mainWindow().ribbonBar()->categoryPages()) {
            for (const SARibbonPannel* panel : page->pannels()) {
                for (const QToolButton* button : panel->findChildren<QToolButton*>()) {
                    if (caption.isEmpty() || button->text() == caption)
                        found << button->defaultAction();
                }
            }
        }
        return found;
    }

    // Needs at least one button with this caption, because at(0) on an empty list is out of range.
    // If several share it, the first is taken; tests that want the button of a file loaded later
    // use actions(caption).last() instead.
    QAction& action(const QString& caption) const { return *actions(caption).at(0); }

    // Gives each button a line of its own with parent name, text and enabled state, so comparing
    // two of these strings shows at once whether a button was added, lost, moved or switched off.
    QString describeRibbon() const {
        QString text;
        for (const QAction* action : actions())
            text += action->parent()->objectName() + u'/' + action->text() + (action->isEnabled() ? "\n" : " off\n");
        return text;
    }

    // Only ID_Help is expected to become a button. The others are there to be passed over:
    // ID_About has an empty command, "nowhere" is no known place, and ID_Open stands outside the
    // "User" macro group. The MenuGroup without a name must be skipped too.
    QString writeCui(const QString& group, const QString& command) const {
        return home.write("extra.cui", QString(R"(<CustSection><MenuGroup/><MenuGroup Name="%1"><MacroGroup Name="User">
            <MenuMacro UID="ID_Help"><Macro><Command>%2</Command></Macro></MenuMacro>
            <MenuMacro UID="ID_About"><Macro><Command/></Macro></MenuMacro>
            <MenuMacro UID="nowhere"><Macro><Command>x</Command></Macro></MenuMacro></MacroGroup>
            <MacroGroup Name="Other"><MenuMacro UID="ID_Open"><Macro><Command>x</Command></Macro></MenuMacro></MacroGroup>
            </MenuGroup></CustSection>)")
                                           .arg(group, command)
                                           .toUtf8());
    }
};

TEST_F(Customization, EveryPlaceHasAButtonWhoseCommandIsRegistered) {
    EXPECT_EQ(mainWindow().ribbonBar()->categoryPages().size(), 6);
    EXPECT_EQ(actions().size(), 52);
    for (const QAction* action : actions()) {
        EXPECT_GT(action->toolTip().size(), action->text().size()) << qPrintable(action->text());
        EXPECT_FALSE(action->icon().pixmap(32).isNull()) << qPrintable(action->text());
    }

    // Macros are evaluated first and then cut at the first space, so "zoom .5x" would be looked up
    // as "zoom".
    QHash<QString, QString> commands;
    for (const DefaultMacroRow& row : defaultMacroRows())
        commands[row.id] = evaluatedText(row.command).section(u' ', 0, 0);
    for (const RibbonPanelRow& panel : ribbonPanelRows()) {
        for (const WfRibbonButtonRow& row : panel.buttons) {
            const QString name = commands.value(row.macroId);
            // A row without a macro has nothing to look up, and the two mode names are accepted
            // without a registered command.
            const bool needsNone = !row.macroId || name == u"select" || name == u"viewmode";
            EXPECT_TRUE(needsNone || odedRegCmds()->lookupCmd(name)) << qPrintable(name);
        }
    }
}

TEST_F(Customization, ButtonsFollowTheDrawing) {
    const auto commands = recording({"open", "zoom", "translate_drawing"});
    // The buttons learn of newly registered commands with a delay. "open" works without a drawing,
    // so its button shows when the registration has arrived.
    ASSERT_TRUE(waitFor([this] { return action("打开").isEnabled(); }));
    // Covers the state before the first drawing, with one open, and after it was closed again.
    for (const bool hasDrawing : {false, true, false}) {
        if (hasDrawing)
            addDrawing();
        else
            console().closeDatabase(console().currentDatabase());
        EXPECT_EQ(action("放大").isEnabled(), hasDrawing);
        EXPECT_EQ(action("平移图纸").isEnabled(), hasDrawing);
    }
}

TEST_F(Customization, ClicksRunAfterwardsAndInOrder) {
    const auto commands = recording({"zoom", "measure_line"});
    addDrawing();
    action("缩小").trigger();
    action("长度").trigger();
    // Between the click and the run, the button stays checked and nothing has been executed yet.
    // The check mark goes once the command has ended.
    EXPECT_TRUE(action("长度").isChecked());
    EXPECT_TRUE(ran.isEmpty());
    ASSERT_TRUE(waitForCommands(2));
    EXPECT_EQ(ran, QStringList({"zoom .5x", "measure_line"}));
    EXPECT_FALSE(action("长度").isChecked());
}

TEST_F(Customization, ExactlyOneModeIsCheckedAlsoAfterASecondClick) {
    addDrawing();
    // Each mode is clicked twice in a row, because a second click on a checkable action normally
    // unchecks it, which would leave neither mode checked.
    for (const bool viewing : {true, true, false, false}) {
        action(viewing ? "浏览" : "选择").trigger();
        EXPECT_EQ(console().viewMode(), viewing);
        EXPECT_EQ(action("浏览").isChecked(), viewing);
        EXPECT_EQ(action("选择").isChecked(), !viewing);
    }
}

// The command itself changes the current drawing. The first drawing is set to selecting while the
// one opened by the command starts in viewing, so the buttons must show the mode of the new
// drawing after the command, not that of the drawing it started in.
TEST_F(Customization, TheModeIsThatOfTheDrawingToWhichACommandHasLed) {
    struct Opener : WfBaseCommand {
        void run(OdDbCommandContext&) override { addDrawing("/plans/other.dwg"); }
    };
    const CommandGroup commands("WindowTest", {command<Opener>("open_other")});
    addDrawing();
    action("选择").trigger();
    console().executeCommand("open_other");
    EXPECT_TRUE(action("浏览").isChecked());
    EXPECT_FALSE(action("选择").isChecked());
}

TEST_F(Customization, AFileAddsItsButtonsAndLeavesNoTrace) {
    const auto commands = recording({"first", "the_second"});
    buildRibbon();
    const QString before = describeRibbon();
    // The second macro is an expression: its condition is 0, so it yields "the_second". It must be
    // evaluated before it is run.
    for (const char* command : {"first", "$(if,0,first,the_second)"}) {
        console().executeWords({"cuiload", writeCui("My tools", command)});
        EXPECT_EQ(customization().customGroups(), QStringList({"Default", "My tools"}));
        // The 52 buttons of the application's own menu plus the single one from the file.
        ASSERT_EQ(actions().size(), 53);
        actions("帮助").last()->trigger();
        ASSERT_TRUE(waitForCommands(ran.size() + 1));
        // Groups are unloaded by pattern and regardless of case, so "my t*" matches "My tools".
        console().executeWords({"cuiunload", "my t*"});
        EXPECT_EQ(describeRibbon(), before);
    }
    EXPECT_EQ(ran, QStringList({"first", "the_second"}));
    // The file is matched by its base name: "extra.so" leads to the group read from "extra.cui",
    // even though that group is unloaded by now.
    EXPECT_EQ(customization().customGroupForFile("/modules/extra.so"), "My tools");

    console().executeCommand("cuiunload *");
    EXPECT_TRUE(actions().isEmpty());
    buildRibbon();
    EXPECT_EQ(describeRibbon(), before);
}

TEST_F(Customization, AModuleBringsAndTakesItsMenus) {
    writeCui("Tools", "first");
    // The folders are separated by semicolons. One that does not exist and a space before the next
    // must not keep the menu from being found.
    getIqAppProps()->setValue("Vars/tdcuipaths", "/nowhere; " + home.path());
    // Both names must lead to "extra.cui": the suffix is dropped, and for the second one the "lib"
    // prefix as well.
    for (const char* name : {"extra.tx", "libextra.so"}) {
        const QString module = home.path(name);
        ASSERT_TRUE(QFile::copy(QCoreApplication::applicationDirPath() + "/libexit_module.so", module));
        ASSERT_TRUE(odrxDynamicLinker()->loadApp(module));
        EXPECT_TRUE(waitFor([] { return customization().customGroups().contains("Tools"); })) << name;
        EXPECT_TRUE(odrxDynamicLinker()->unloadModule(module));
        EXPECT_TRUE(waitFor([] { return !customization().customGroups().contains("Tools"); })) << name;
    }
}

// The command removes the very group whose button started it. This works because the click only
// queues the command, so the action is not destroyed in the middle of its own trigger.
TEST_F(Customization, AButtonMayUnloadItsOwnGroup) {
    console().executeWords({"menu", writeCui("Extra", "cuiunload Extra")});
    actions("帮助").last()->trigger();
    EXPECT_TRUE(waitFor([this] { return actions().size() == 52; }));
}

TEST_F(Customization, BadFilesLoadNothing) {
    const std::pair<QString, QString> filesAndWarnings[] = {
        {home.write("other.cui", "<Other><MenuGroup Name='A'/></Other>"), ""},
        {home.write("a.cuix", "<CustSection><MenuGroup Name='A'/></CustSection>"), ""},
        {home.write("cut %2.cui", "<CustSection><MenuGroup Name='A'/>\n<"), "cut %2.cui\" 第2行"},
        {home.path("missing.cui"), "找不到CUI文件"},
    };
    for (const auto& [file, warning] : filesAndWarnings) {
        console().executeWords({"menu", file});
        EXPECT_EQ(customization().customGroups(), QStringList("Default")) << qPrintable(file);
        EXPECT_TRUE(mainWindow().statusBar()->currentMessage().contains(warning)) << qPrintable(file);
    }
}

TEST_F(Customization, RecentDrawingsOpenAfterARestartWhateverTheyAreCalled) {
    EXPECT_FALSE(action("最近列表").isEnabled());
    QStringList expected;
    for (const QString& name : awkwardNames) {
        remember(home.write(name));
        // The menu lists the newest drawing first, so the expected commands are built from the
        // front.
        expected.prepend("open " + home.path(name));
    }
    // No such file is ever written, so it is missing from the expected commands: the menu must
    // leave it out.
    remember(home.path("deleted.dwg"));
    EXPECT_TRUE(action("最近列表").isEnabled());

    // The list has to survive in the stored settings, since the entries are triggered only after
    // the restart.
    restart();
    buildRibbon();
    const auto commands = recording({"open"});
    for (QAction* entry : action("最近列表").menu()->actions())
        entry->trigger();
    ASSERT_TRUE(waitForCommands(expected.size()));
    EXPECT_EQ(ran, expected);
}

TEST_F(Customization, TheRecentListKeepsTheNewestOnce) {
    // The limit is written during the restart, so that it is in place when the list is next read.
    restart([] { WfSettings("Ui").setValue("history/max", 3); });
    customization();
    // After the second "/a" the list is /a, /c, /b: a repeated path moves to the front. The empty
    // path is ignored, and "/d" pushes out "/b", the oldest of four.
    for (const char* path : {"/a", "/b", "/c", "/a", "", "/d"})
        remember(path);
    EXPECT_EQ(customization().recentDrawings(), QStringList({"/d", "/a", "/c"}));
}

TEST_F(Customization, PathsSelectElements) {
    QDomDocument document;
    document.setContent(QString("<R><M n='1' A='x' B='0'/><MG n='2' A='y'><M n='3'/></MG><M n='4' B='FALSE'/></R>"));
    // The second value joins the "n" attributes of the elements found, so "14" means the first and
    // the fourth. A bare attribute counts as false when it is absent, "0" or "FALSE": hence "@A or
    // @B" misses 4, while "@A and not @B" keeps 1. Malformed paths and conditions find nothing at
    // all.
    const std::pair<const char*, const char*> pathsAndFinds[] = {
        {"R/M", "14"},          {" R / M* ", "124"},
        {"R/*/M", "3"},         {"/R", ""},
        {"R//M", ""},           {"R/[@A]", ""},
        {"R/*[@A!='']", "12"},  {"R/*[@A or @B]", "12"},
        {"R/*[not @A]", "4"},   {"R/*[@A and not @B]", "12"},
        {"R/*[@A=\"y\"]", "2"}, {"R/*[A='x']", ""},
        {"R/*[@A or]", ""},     {"R/*[not]", ""},
        {"R/*[!= @A]", ""},     {"R/*[@A @n]", ""},
    };
    for (const auto& [path, expected] : pathsAndFinds) {
        QString found;
        for (const QDomElement& element : selectNodes(document, path))
            found += element.attribute("n");
        EXPECT_EQ(found, expected) << path;
    }
}

} // namespace

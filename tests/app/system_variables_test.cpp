#include "core/host/host_services.h"
#include "core/host/sys_var_pe.h"
#include "core/services/iq_app_props.h"
#include "core/services/iq_console.h"
#include "kit/ed/command_context.h"
#include "tests/core_support/application_test.h"

namespace {

struct SystemVariables : ApplicationTest {
    static OdDbCommandContext& context() { return *getIqConsole()->commandContext(); }
    static OdSmartPtr<OdSysVarPE> variables() { return OdSysVarPE::cast(&context()); }

    static QString valueOf(const QString& name) {
        const auto value = variables()->valueToString(context(), name);
        return value ? value->text : "unknown";
    }
    static QString afterTyping(const QString& name, const QString& answers) {
        getIqConsole()->executeCommand("setvar " + name + ' ' + answers);
        return valueOf(name);
    }
    void openDrawing() const { addDrawing(home.path("a b.dwg")); }
};

TEST_F(SystemVariables, TellTheStateOfTheProgram) {
    EXPECT_EQ(valueOf("FileName"), "");
    EXPECT_EQ(valueOf("ismodelspace"), "0");
    EXPECT_EQ(valueOf("layerstate"), "0");
    EXPECT_EQ(valueOf("ltscale"), "unknown");
    openDrawing();
    EXPECT_EQ(valueOf("DWGNAME"), "a b.dwg");
    EXPECT_EQ(valueOf("dwgprefix"), home.path() + '/');
    EXPECT_EQ(valueOf("dwgtitled"), "false");
    EXPECT_EQ(valueOf("ismodelspace"), "1");
    EXPECT_EQ(valueOf("ltscale"), "1");
    EXPECT_FALSE(variables()->isWritable(context(), "clistate"));
    EXPECT_TRUE(variables()->isWritable(context(), "usevs"));
}

TEST_F(SystemVariables, AreListedOnce) {
    const QStringList visible = variables()->getNames(context(), true);
    EXPECT_TRUE(visible.contains("USEVS") && visible.contains("CMDNAMES"));
    EXPECT_FALSE(visible.contains("OSMODE") || visible.contains("TILEMODE") || visible.contains("DGNNAME"));
    openDrawing();
    EXPECT_TRUE(variables()->getNames(context(), true).contains("DGNNAME"));
    EXPECT_EQ(variables()->getNames(context(), false).count("OSMODE"), 1);
}

TEST_F(SystemVariables, TakeWhatIsTyped) {
    openDrawing();
    const struct {
        const char *name, *answers, *value;
    } cases[] = {
        {"usevs", "invert", "false"},
        {"usevs", "invert", "true"},
        {"usevs", "^J", "true"},
        {"background", "red", "0x0000ff"},
        {"background", "0x00FF00", "0x00ff00"},
        {"osmode", "12", "12"},
        {"osmode", "none", "12"},
        {"qnewfilename", "my plan.dwt", "my plan.dwt"},
        {"ltscale", "2.5", "2.5"},
        {"ltscale", "2.5", "2.5"},
        {"ltscale", "^J", "2.5"},
        {"fillmode", "maybe OFF", "false"},
        {"pickbox", "9", "9"},
        {"pickbox", "99999999", "9"},
        {"limmax", "10,20", "10,20"},
        {"clayer", "no such layer", "0"},
        {"cmdactive", "", "0"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(afterTyping(test.name, test.answers), test.value) << test.name << ' ' << test.answers;
    EXPECT_EQ(getIqAppProps()->getUInt("Options/Display/ModelBackground"), 0xFF00u);
}

} // namespace

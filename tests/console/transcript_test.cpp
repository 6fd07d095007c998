/*
 * Runs a console script through the real program in batch mode, once with a display and once
 * without, and compares the whole transcript with one expected text. The script and a second one
 * that it calls are written into a fresh home for each pass, so nothing carries over.
 */
#include "tests/core_support/program_process.h"
#include "tests/core_support/temporary_home.h"
#include "tests/support/virtual_display.h"

#include <gtest/gtest.h>

#include <optional>

namespace {

constexpr char kStart[] = R"(; sets and lists variables
setvar propobjlimit 7
dwfrasterres 12
setvar ? propo*
diesel
^J
the sum is $(+,$(getvar,propobjlimit),$(getvar,dwfrasterres))
$(oops)
^C^C
; a command inside another, with arguments
script inner Tangent Yes
; cancelled halfway
osnap Nearest ^C^C
diesel $(getvar,osmode)
^C^C
nonsense
quit
never
)";

// The caller's arguments replace %1 and %2, so "script inner Tangent Yes" runs "osnap Tangent
// Yes".
constexpr char kInner[] = "osmode 0\nosnap %1 %2\n";

constexpr char kTranscript[] = R"(  PROPOBJLIMIT            7
12
the sum is 19
*** 以下 DIESEL 表达式的第 1 列有错误 ***：
$(oops)

1024
未知命令"nonsense"。)";

TEST(Transcript, OfAScriptThroughTheRealProgramWithAndWithoutADisplay) {
    for (const bool hasDisplay : {true, false}) {
        // Declared before the process so that it is destroyed after it.
        std::optional<VirtualDisplay> display;
        if (hasDisplay)
            display.emplace();
        const TemporaryHome home;
        home.write("scripts/start.scr", kStart);
        home.write("scripts/inner.scr", kInner);
        ProgramProcess program({"-b", "start.scr"}, home.path("scripts"));
        EXPECT_EQ(program.waitForExitCode(), 1) << "one of its commands is unknown\n" << qPrintable(program.log());

        QStringList lines = program.transcript();
        ASSERT_FALSE(lines.isEmpty());
        EXPECT_TRUE(lines.takeFirst().startsWith("命令: script "));
        // "never" follows "quit" in the script and leaves no line here.
        EXPECT_EQ(lines.join(u'\n').toStdString(), kTranscript);
    }
}

} // namespace

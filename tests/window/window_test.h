#pragma once

#include "core/host/host_services.h"
#include "core/mainwindow/main_window.h"
#include "core/services/command.h"
#include "core/services/iq_console.h"
#include "kit/db/database.h"
#include "kit/ed/user_io.h"
#include "tests/core_support/application_test.h"

/// The program, with a way to see which commands the window starts.
class WindowTest : public ApplicationTest {
protected:
    WindowTest() { ran.clear(); }

    /// While the group lives, these commands do nothing but add their name, and the word after it, to `ran`.
    [[nodiscard]] static CommandGroup recording(std::initializer_list<const char*> names) {
        std::vector<CommandEntry> entries;
        for (const char* name : names)
            entries.push_back(command<Recorder>(name));
        return {"WindowTest", entries};
    }

    [[nodiscard]] static bool waitForCommands(int count) {
        return waitFor([count] { return ran.size() >= count; });
    }

    static inline QStringList ran;

private:
    class Recorder : public WfBaseCommand {
        void run(OdDbCommandContext& context) override {
            const bool hasWord = console().hasPendingInput(context);
            ran << console().runningCommandName() + (hasWord ? u' ' + context.userIO().getString("?") : QString());
        }
    };
};

/// File names that a command line, DIESEL, a menu or the settings file could take for something else.
inline const QStringList awkwardNames{"a\" b;^C.dwg", "$(+,1,1).DWG", "R&D, 图纸.dxf", "back\\slash%1#.dwg",
                                      "two\nlines.dwg"};

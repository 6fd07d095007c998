/*
 * Closes a drawing in the middle of a running tool and expects the tool to end with it. A case
 * names the command and the moment. The handlers are queued first, then run() starts the tool, and
 * the queued close happens inside it, either in its dialog or after the given clicks.
 */
#include "tests/core_support/measure_test.h"

#include <QAbstractButton>

/// A drawing may close at any moment of a tool, under its prompts and under its dialogs.
struct ClosingCase {
    const char* command;
    int clicks; ///< Before it closes; -1 closes it under the dialog.
};

class Closing : public MeasureTest, public testing::WithParamInterface<ClosingCase> {};

TEST_P(Closing, EndsTheToolWithItsDrawing) {
    const auto close = [this] {
        const AtNextDialog noSaving([](QDialog& question) { button(question, "&No")->click(); });
        EXPECT_TRUE(console().closeDatabase(plan.database));
    };
    const auto [command, clicks] = GetParam();
    // With -1 the click loop below runs zero times; with 0 the drawing closes at the first prompt,
    // before a click.
    if (clicks < 0)
        atDialog([=](QDialog&) { close(); });
    for (int index = 0; index < clicks; ++index)
        clickAt({{60.0 + 20 * index, -30.0 + 5 * index}});
    if (clicks >= 0)
        atWait([=] {
            // The pointer moves first, so that a tool with points can have its preview up when the
            // drawing goes.
            point({130, -10});
            close();
        });
    run(command);
    EXPECT_TRUE(console().isTabClosed(plan.database));
    EXPECT_TRUE(waitFor([] { return !console().isCommandRunning(); }));
}

INSTANTIATE_TEST_SUITE_P(Tools, Closing,
                         testing::Values(ClosingCase{"measure_area", 2}, ClosingCase{"measure_angle", 2},
                                         ClosingCase{"measure_count", -1}, ClosingCase{"delete_measure", 1},
                                         ClosingCase{"linear_dim", 2}, ClosingCase{"text_dim", -1},
                                         ClosingCase{"text_index_dim", -1}, ClosingCase{"custom_dim", 0},
                                         ClosingCase{"edit_entity", 1}, ClosingCase{"translate_drawing", 1},
                                         ClosingCase{"explode_drawing", 1}, ClosingCase{"export_to_drawing", -1}),
                         [](const auto& info) { return std::string(info.param.command); });

/*
 * Runs two commands that count symbols, from the first pick to the result panel. The first
 * alternates between picks in the drawing and a modal dialog until that dialog asks for
 * recognition. The second keeps its frame open while it waits for points, and the frame's signals
 * break that wait with a keyword that says what comes next. Both begin by dropping earlier results
 * and the table's selection.
 */
#include "core/measure/find/legend_commands.h"

#include "core/console/console.h"
#include "core/console/console_tab.h"
#include "core/measure/find/find_range.h"
#include "core/measure/find/legend_result_panel.h"
#include "core/measure/find/smart_recognition.h"
#include "core/measure/find/symbol_recognizer.h"
#include "core/measure/legend_tracker.h"
#include "core/measure/tool_input.h"
#include "core/quantity/model/detail_table.h"
#include "core/services/analytics.h"
#include "core/services/command_tr.h"

namespace {

// Travels as a keyword index just like the row numbers, so it must differ from each of them; the
// frame has rows 0 to 4.
constexpr int kNextStep = 1000;

void prepare(WfToolInput& input, const char* usageAction) {
    trackUsage("Measure", usageAction);
    if (!input.table().selectedItems().isEmpty()) {
        input.table().setSelectedItems({});
        consoleTabOf(input.view().getDatabase())->deselectAll();
    }
    WfLegendResultPanel::closePanel();
}

/// Until a right click. Nothing when the user gives up.
std::optional<WfPickRecords> pickSampleEntities(WfToolInput& input, bool wholeBlocks) {
    const QString prompt =
        WfCommandTr::tr("点击左键逐个选择或按住左键拉框选择要统计的图形，右键完成选择。如果图纸每次选择都是整体大块，导"
                        "致无法单独选择，可使用打散功能（快捷键Ctrl+E）进行打散。");
    OdStaticRxObject<WfMeasureLegendTracker> tracker(input);
    tracker.setWholeBlockPick(wholeBlocks);
    try {
        // Only an exception leaves this loop. A right click keeps what was picked, any other error
        // code gives it up.
        for (;;)
            tracker.askPoint(prompt);
    } catch (const OdError& error) {
        input.clearHint();
        if (error.code() != eRightClick)
            return {};
    }
    // Empty after a right click without a pick, which callers tell apart from giving up.
    return tracker.pickedRecords();
}

/// False when the user gives up.
bool pickFor(WfMeasureLegendDialog& dialog, WfToolInput& input) {
    if (dialog.choice() == WfMeasureLegendDialog::PickArea) {
        OdGePoint3d first, second;
        // With another outcome than eOk the former area stays, and the dialog still comes back.
        if (outcomeOf({eRightClick}, [&] { pickSearchRectangle(input, first, second); }) == eOk) {
            dialog.setSearchArea(input.view(), first, second);
            trackUsage("Measure", "SelectRange_FindLegend");
        }
        input.clearHint();
        return true;
    }
    const std::optional<WfPickRecords> sample = pickSampleEntities(input, true);
    if (sample && !sample->empty())
        dialog.setSampleEntities(entitiesOf(*sample));
    // An empty sample also gives true, so the dialog opens again with the sample it had.
    return sample.has_value();
}

/// Leads through the picks until the user wants the search to begin.
bool runLegendWizard(WfMeasureLegendDialog& dialog, WfToolInput& input) {
    // The choice is None at first, so a sample is picked before the dialog is ever shown.
    while (pickFor(dialog, input)) {
        const QPoint place = dialog.pos();
        if (!place.isNull())
            dialog.move(place);
        if (execDialog(dialog) != QDialog::Accepted)
            return false;
        if (dialog.choice() == WfMeasureLegendDialog::Recognize)
            return true;
    }
    return false;
}

} // namespace

void WfMeasureLegendCommand::run(OdDbCommandContext& context) {
    WfToolInput input(context, IqView::kHintWithNavigation);
    prepare(input, "MeasureLegend");
    WfMeasureLegendDialog dialog;
    if (!runLegendWizard(dialog, input))
        return;
    IqView& view = input.view();
    WfSymbolRecognizer recognizer(dialog.sampleEntities());
    recognizer.run(dialog.searchArea(), WfSymbolRecognizer::Wide);
    showLegendResults(view, recognizer.hits());
}

void WfMeasureLegendExCommand::run(OdDbCommandContext& context) {
    WfToolInput input(context, IqView::kHintWithNavigation);
    prepare(input, "MeasureLegendEx");
    WfMeasureLegendExDialog frame;
    // Clicks arrive while run() waits in getPoint(). The exception is handed to the console to end
    // that wait, and the catch below reads the index from it.
    const auto answer = [&](int index) {
        getIqConsole()->interruptInput(std::make_exception_ptr(OdEdKeyword(index, {})), context.database());
    };
    QObject::connect(&frame, &WfMeasureLegendExDialog::sigSampleWanted, answer);
    QObject::connect(&frame, &WfMeasureLegendExDialog::sigNext, [&] { answer(kNextStep); });
    QObject::connect(&frame, &WfMeasureLegendExDialog::sigClosed, [&] { input.cancel(); });
    getIqConsole()->attachToDrawToolbar(&frame);

    // A plain point only repeats the wait. A row index asks for a sample of that row, and
    // kNextStep skips the pick and ends the loop.
    for (int row = 0; row != kNextStep;) {
        try {
            input.getPoint({}, nullptr, OdEd::kGptNoOSnap);
            continue;
        } catch (const OdEdKeyword& keyword) {
            row = keyword.keywordIndex();
        }
        const std::optional<WfPickRecords> sample = row == kNextStep ? std::nullopt : pickSampleEntities(input, true);
        if (sample && !sample->empty())
            frame.addSample(row, *sample);
    }
    // Closing it instead would emit sigClosed and cancel the input that the selection still needs.
    frame.hide();
    if (const std::optional<WfPickRecords> selection = pickSampleEntities(input, false))
        showLegendResults(input.view(), recognizeSymbolKinds(frame.kinds(), *selection));
}

#include "core/measure/scale_commands.h"

#include "core/console/console.h"
#include "core/measure/scale_dialogs.h"
#include "core/measure/stated_scale.h"
#include "core/measure/tool_input.h"
#include "core/quantity/model/detail_table.h"
#include "core/services/analytics.h"
#include "core/services/command_tr.h"
#include "core/services/options.h"
#include "core/services/refresh_events.h"
#include "core/widgets/message_boxes.h"

namespace {

double pickLength(WfToolInput& input, const QString& startPrompt, const QString& endPrompt) {
    input.measureInPlan();
    const OdGePoint3d start = input.getPoint(startPrompt, nullptr);
    const OdGePoint3d end = input.getPoint(endPrompt, nullptr, OdEd::kGptRubberBand);
    input.clearHint();
    return start.distanceTo(end);
}

struct HeightOptions {
    const char *height, *isAutomatic;
};

void pickHeight(OdDbCommandContext& context, const char* usageAction, const HeightOptions& options,
                const QString& endPrompt) {
    constexpr double kLowest = 0.1;
    WfToolInput input(context, IqView::kPlainHint);
    trackUsage("Measure", usageAction);
    const double height = pickLength(input, WfCommandTr::tr("点击左键指定一条线段的起点。"), endPrompt);
    if (height <= kLowest)
        return;
    input.table().options()->setValue(options.height, height);
    input.table().options()->setValue(options.isAutomatic, false);
}

/// Has the user pick a segment and type its real length, for which `proposed` makes the first offer.
std::optional<double> measureFactor(WfToolInput& input, double proposed) {
    const double drawn = pickLength(input, WfCommandTr::tr("点击左键指定一条已知长度的线段的起点。"),
                                    WfCommandTr::tr("点击左键指定线段终点。"));
    if (drawn <= WfScaleDistanceDialog::kShortest) {
        showInformationMessage(
            WfCommandTr::tr("设置比例失败，所选线段图纸长度过小接近于0，无法换算，请重新选择更长的线段。"));
        return {};
    }
    WfScaleDistanceDialog dialog(drawn, proposed, callingWindow());
    if (execDialog(dialog) != QDialog::Accepted || dialog.realDistance() <= WfScaleDistanceDialog::kShortest)
        return {};
    return dialog.realDistance() / drawn;
}

/// Adds or resets a scale, as the dialog says, and makes it the current one.
void applyScale(WfToolInput& input, const WfScaleDrawingDialog& dialog) {
    const bool isNew = dialog.resultCode() == WfScaleDrawingDialog::AddScale;
    int id = dialog.selectedScaleId();
    const std::optional<double> factor =
        dialog.isManualInput() ? dialog.scaleValue() : measureFactor(input, dialog.scaleValue());
    if (!factor)
        return;
    if (!WfQuantityScaleManager::isValidFactor(*factor))
        return showFailureMessage(WfCommandTr::tr("设置比例失败，比例值过小接近于0，请重新输入。"));

    WfQuantityScaleManager& scales = *input.table().scaleManager();
    if (isNew)
        id = scales.addScale(dialog.newScaleName(), input.layout(), *factor);
    else
        scales.setScaleFactor(id, *factor);
    scales.setCurrentScale(input.layout(), id);
    scales.markScaleSetForLayout(input.layout());
    getIqApplication()->refresh(RefreshEvent::unitChanged);
}

} // namespace

void WfScaleDrawingCommand::run(OdDbCommandContext& context) {
    WfToolInput input(context, IqView::kPlainHint);
    const QString question = tr("模型和每一个布局需要分别设置测量比例，当前尚未设置，可能导致测量结果不准确，是否进行设"
                                "置？\n点击是进行设置，点击否继续测量。");
    const std::optional<WfStatedScale> stated = statedScale(input.view(), *input.table().scaleManager());
    const QString hint = stated ? '\n' + stated->proposal() : QString();
    if (context.userIO().getString({}, OdEd::kGstNeverWait) == u"NotSet" &&
        askQuestion(question + hint) != QMessageBox::Yes)
        return input.table().scaleManager()->markScaleSetForLayout(input.layout());
    trackUsage("Measure", input.view().isModelLayoutShown() ? "ScaleDrawingModel" : "ScaleDrawingLayout");
    WfScaleDrawingDialog dialog(input.table(), input.view(), stated, callingWindow());
    if (execDialog(dialog) == QDialog::Accepted)
        applyScale(input, dialog);
}

void WfPickLegendHeightCommand::run(OdDbCommandContext& context) {
    pickHeight(context, "PickLegendHeight", {"_lgheight_", "_autolh_"},
               tr("点击左键指定线段终点，线段长度作为图形高度。"));
}

void WfPickTextHeightCommand::run(OdDbCommandContext& context) {
    pickHeight(context, "PickTextHeight", {"_theight_", "_autoth_"},
               tr("点击左键指定线段终点，线段长度作为文本高度。"));
}

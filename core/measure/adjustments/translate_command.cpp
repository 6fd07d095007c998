/*
 * Shifts model space by the vector between two points that the user gives. run() turns paper
 * layouts away, then translate() asks for the base point and has askTarget() fetch the target,
 * either picked in the view or typed in a dialog. Nothing is moved before both points are known,
 * so leaving early by an exception keeps the drawing as it was.
 */
#include "core/measure/adjustments/translate_command.h"

#include "core/drawing/drawing_queries.h"
#include "core/drawing/navigation.h"
#include "core/filecmds/edited_drawing.h"
#include "core/measure/adjustments/translate_dialogs.h"
#include "core/measure/tool_input.h"
#include "core/measure/trackers.h"
#include "core/selection/snap_manager.h"
#include "core/services/analytics.h"
#include "core/services/command_tr.h"
#include "core/services/iq_console.h"
#include "core/widgets/message_boxes.h"

#include <QScopeGuard>

namespace {

// A dialog that isn't confirmed leaves by exception, so askTarget() can't mistake an unset point
// for an answer.
OdGePoint3d typeTarget(WfToolInput& input) {
    WfInputCoordDialog dialog(input.view().getDatabase());
    if (!input.showBeside(dialog, WfCommandTr::tr("输入目标点坐标。")))
        throw OdEdCancel();
    return dialog.point();
}

/// Picked or typed, as the options say at the end.
OdGePoint3d askTarget(WfToolInput& input, WfMeasureLineTracker& tracker) {
    WfTranslateDrawingOptionDialog options;
    QObject::connect(&options, &WfTranslateDrawingOptionDialog::sigModeChanged, [&] { input.announceModeChange(); });
    QObject::connect(&options, &WfTranslateDrawingOptionDialog::sigClosed, [&] { input.cancel(); });
    getIqConsole()->attachToDrawToolbar(&options);

    OdGePoint3d target;
    const auto ask = [&] {
        target = options.isManualInput()
                     ? typeTarget(input)
                     : input.getSpatialPoint(WfCommandTr::tr("点击左键指定目标点。按ESC可取消操作。"), &tracker);
    };
    // Switching the option ends the pending request with eModeChanged, and the next round reads
    // isManualInput() afresh. The first point that arrives ends the loop.
    while (outcomeOf({eModeChanged}, ask) != eOk) {
    }
    return target;
}

void translate(WfToolInput& input) {
    OdStaticRxObject<WfMeasureLineTracker> tracker(input, WfInputMode::Line);
    const OdGePoint3d base = input.getSpatialPoint(WfCommandTr::tr("点击左键指定基准点。按ESC可取消操作。"), &tracker);
    // Only the tracker's copy is put at height 0. The displacement uses the base as picked: from
    // (10, 20, 5) to (110, 50, 5) it is (100, 30, 0).
    tracker.addPoint({base.x, base.y, 0});
    const OdGeVector3d displacement = askTarget(input, tracker) - base;
    input.clearHint();

    OdDbDatabase* database = input.view().getDatabase();
    if (const int refused = translateModelSpace(*database, displacement); refused > 0)
        showInformationMessage(WfCommandTr::tr("有%1个图形无法平移，仍在原处。").arg(refused));
    keepDrawingInSight(input.view());
    input.view().callCallback();
    input.view().requestPaint();
    saveEditedDrawingAs(database);
}

} // namespace

void WfTranslateDrawingCommand::run(OdDbCommandContext& context) {
    // Declared first, so that it runs on each way out: the refusal below, a cancel, and the normal
    // end.
    const auto forgetPoints = qScopeGuard([] { clearPickedSnapPoints(); });
    WfToolInput input(context, IqView::kHintWithNavigation);
    // There a length is one of the paper, and the plan may be shown at several scales.
    if (!input.view().isModelLayoutShown())
        return showFailureMessage(tr("布局中不能平移图纸，请先切换到模型。"));
    trackUsage("Label", "TranslateDrawing");
    ignoring({eRightClick}, [&] { translate(input); });
}

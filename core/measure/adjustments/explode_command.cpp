#include "core/measure/adjustments/explode_command.h"

#include "core/console/console.h"
#include "core/console/console_tab.h"
#include "core/filecmds/edited_drawing.h"
#include "core/measure/adjustments/explode_helper.h"
#include "core/measure/legend_tracker.h"
#include "core/measure/tool_input.h"
#include "core/services/analytics.h"
#include "core/widgets/message_boxes.h"
#include "kit/db/records/blocks.h"

namespace {

/// What is selected already, and no longer afterwards.
OdDbObjectIdArray takeSelectedEntities(OdDbCommandContext& context) {
    const OdDbSelectionSetPtr selected = context.userIO().pickfirst();
    const OdDbObjectIdArray entities = selected ? selected->objectIdArray() : OdDbObjectIdArray();
    if (!entities.empty())
        consoleTabOf(context.database())->deselectAll();
    return entities;
}

/// Only what lies in a space itself: the contents of a block belong to all of its references.
OdDbObjectIdArray pickEntitiesToExplode(WfToolInput& input, const QString& prompt) {
    OdStaticRxObject<WfMeasureLegendTracker> tracker(input);
    tracker.setPaperFirst(true);
    tracker.setHoverHighlight(true);
    const auto pickNext = [&] { tracker.askPoint(prompt); };
    while (outcomeOf({eRightClick}, pickNext) == eOk) {
    }
    input.clearHint();
    OdDbObjectIdArray entities;
    for (const WfPickRecord& record : tracker.pickedRecords()) {
        const auto* space = record.entityId().ownerId().data<BlockRecordData>();
        if (space && space->layout.isValid())
            entities.push_back(record.entityId());
    }
    return entities;
}

} // namespace

void WfExplodeDrawingCommand::run(OdDbCommandContext& context) {
    WfToolInput input(context, IqView::kPlainHint);
    trackUsage("Drawing", "ExplodeDrawing");
    OdDbObjectIdArray entities = takeSelectedEntities(context);
    if (entities.empty())
        entities = pickEntitiesToExplode(input, tr("请用鼠标左键点击或者拉框选择要打散的对象，点击鼠标右键确认。"));
    OdDbDatabase* database = input.view().getDatabase();
    // The picks are no longer lit. Left to the progress meter, that would have the half exploded drawing painted.
    input.view().repaintNow();
    WfExplodeHelper helper(*database);
    helper.explodeEntities(entities);
    input.view().requestPaint();
    if (helper.explodedCount() == 0) {
        showMessage(QMessageBox::Information, tr("打散失败"),
                    tr("打散失败！\n本次打散0个图形。\n选中的图形中未发现可以继续打散的图形。"));
        return;
    }
    showMessage(QMessageBox::Information, tr("打散成功"),
                tr("打散成功！\n本次打散%1个图形。\n如有需要，可继续打散。").arg(helper.explodedCount()));
    saveEditedDrawingAs(database);
}

#include "core/measure/find/find_range.h"

#include "core/measure/tool_input.h"
#include "core/services/analytics.h"
#include "core/services/command_tr.h"
#include "kit/ed/graph_tracker.h"

WfFindRange& WfFindRange::instance() {
    static WfFindRange range;
    return range;
}

void pickSearchRectangle(WfToolInput& input, OdGePoint3d& firstCorner, OdGePoint3d& secondCorner) {
    firstCorner = input.getPoint(WfCommandTr::tr("点击左键指定一个点。"), nullptr);
    OdStaticRxObject<RectFrameTracker> frame(firstCorner, input.view().getGsModel(true));
    secondCorner = input.getPoint(WfCommandTr::tr("移动鼠标到另一个点，点击左键确认。"), &frame, OdEd::kGptRectFrame);
    input.clearHint();
    input.view().requestPaint();
}

void WfSelectRangeCommand::run(OdDbCommandContext& context) {
    WfFindRange& range = WfFindRange::instance();
    range.isSelected = false;
    const std::function<void()> whenSelected = std::exchange(range.whenSelected, {});
    WfToolInput input(context, IqView::kHintWithNavigation);
    trackUsage("Measure", range.purpose == WfFindRange::FindText ? "SelectRange_FindText" : "SelectRange_FindLegend");
    pickSearchRectangle(input, range.firstCorner, range.secondCorner);
    range.isSelected = true;
    if (whenSelected)
        whenSelected();
}

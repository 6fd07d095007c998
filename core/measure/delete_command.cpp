#include "core/measure/delete_command.h"

#include "core/console/console.h"
#include "core/console/console_tab.h"
#include "core/measure/tool_input.h"
#include "core/quantity/marks/mark_manager.h"
#include "core/quantity/model/model.h"
#include "core/selection/view_cursor.h"
#include "core/selection/visual_selection.h"
#include "core/services/analytics.h"
#include "core/services/iq_quantity_table_system.h"
#include "kit/gs/view.h"

namespace {

using Parts = QList<WfQuantityDetailSubItem*>;

Parts marksIn(const WfToolInput& input, const OdGePoint3dArray& points, OdDbVisualSelection::Mode mode) {
    return visualSelect(input.view(), points, mode)->selectedMarks();
}

/// The lit one of several that lie there. Touches and typed points light up nothing, and what is lit may be elsewhere.
Parts markUnder(const WfToolInput& input, WfQuantityDetailSubItem* lit, const OdGePoint3d& point) {
    const OdGsView& gsView = *input.view().getActiveGsView();
    const double reach = apertureOf(input.view()) / gsView.getNumPixelsInUnitSquare(point).x;
    const OdGeVector3d corner(reach, reach, 0);
    if (lit && marksIn(input, {point - corner, point + corner}, OdDbVisualSelection::kCrossing).contains(lit))
        return {lit};
    return marksIn(input, {point}, OdDbVisualSelection::kPoint);
}

/// All at once: one by one, thousands would take long.
void removeParts(WfQuantityDetailTable& table, const Parts& parts) {
    QHash<WfQuantityDetailItem*, Parts> partsOf;
    for (WfQuantityDetailSubItem* part : parts)
        partsOf[part->item()] << part;
    WfQuantityItemList emptied;
    const WfQuantityChangeScope oneChange(table);
    for (auto entry = partsOf.begin(); entry != partsOf.end(); ++entry) {
        if (entry->size() == entry.key()->subItems().size())
            emptied << entry.key();
        else
            std::for_each(entry->begin(), entry->end(), [&](auto* part) { entry.key()->removeSubItem(part); });
    }
    table.removeItems(emptied);
}

} // namespace

void WfDeleteMeasureCommand::run(OdDbCommandContext& context) {
    constexpr OdEd::Options kMarks = OdEd::kGptMarksOnly;
    const QString prompt = tr("点击左键选择或按住左键拉框选择要删除的图形。可以连续操作，右键或ESC退出命令。");
    WfToolInput input(context, IqView::kHintWithNavigation, Qt::PointingHandCursor);
    trackUsage("Measure", "DeleteMeasure");
    input.table().setSelectedItems({});
    consoleTabOf(context.database())->deselectAll();

    const auto removeNext = [&] {
        const OdGePoint3d point = input.getPoint(prompt, nullptr, kMarks);
        WfQuantityMarkManager& marks = *marksOf(input.table().model());
        Parts parts = markUnder(input, marks.highlightedSubItem(), point);
        if (parts.isEmpty()) {
            const OdGePoint3d corner =
                input.getPoint(prompt, nullptr, kMarks | OdEd::kGptRectFrame | OdEd::kGptNoOSnap);
            // Where a drag ends is a corner, but who clicks at a mark means that.
            if (consoleTabOf(context.database())->commandState().pointSource == PointSource::Clicked)
                parts = marksIn(input, {corner}, OdDbVisualSelection::kPoint);
            if (parts.isEmpty() && isInSight(input.view(), point))
                parts = marksIn(input, {point, corner}, OdDbVisualSelection::kWindow);
        }
        removeParts(input.table(), parts);
        input.view().requestPaint();
    };
    while (outcomeOf({eRightClick}, removeNext) == eOk) {
    }
}

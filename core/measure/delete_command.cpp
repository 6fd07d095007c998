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

/// The lit one of several that lie there. Touches and typed points light up nothing, and what is lit may be elsewhere.
WfSelectionSetPtr markUnder(const IqView& view, const WfQuantityDetailSubItem* lit, const OdGePoint3d& point) {
    const double reach = apertureOf(view) / view.getActiveGsView()->getNumPixelsInUnitSquare(point).x;
    const OdGeVector3d corner(reach, reach, 0);
    WfSelectionSetPtr mark = visualSelect(view, {point}, OdDbVisualSelection::kPoint);
    if (lit &&
        visualSelect(view, {point - corner, point + corner}, OdDbVisualSelection::kCrossing)->containsMark(lit)) {
        mark = createSelectionSet(view.getDatabase());
        mark->addMark(lit);
    }
    return mark;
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

    const OdqConsoleTab& tab = *consoleTabOf(context.database());
    const auto ask = [&](OdEd::Options options) { return input.getPoint(prompt, nullptr, kMarks | options); };
    const auto removeNext = [&] {
        OdGePoint3d first = ask(0);
        const WfQuantityMarkManager& marks = *marksOf(input.table().model());
        WfSelectionSetPtr picked = markUnder(input.view(), marks.highlightedSubItem(), first);
        std::optional<OdGePoint3d> second;
        if (picked->isEmpty()) {
            second = ask(OdEd::kGptRectFrame | OdEd::kGptNoOSnap);
            // Where a drag ends is a corner, but who clicks at a mark means that.
            if (tab.commandState().pointSource == PointSource::Clicked)
                picked = visualSelect(input.view(), {*second}, OdDbVisualSelection::kPoint);
        }
        if (!picked->isEmpty()) {
            first = second.value_or(first);
            second = tab.frameFrom(first, ask);
        }
        if (second && !isInSight(input.view(), first))
            return;
        if (second)
            picked = visualSelect(input.view(), {first, *second}, OdDbVisualSelection::kWindow);
        removeParts(input.table(), picked->selectedMarks());
        input.view().requestPaint();
    };
    while (outcomeOf({eRightClick}, removeNext) == eOk) {
    }
}

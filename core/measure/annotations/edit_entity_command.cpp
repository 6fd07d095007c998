#include "core/measure/annotations/edit_entity_command.h"

#include "core/measure/tool_input.h"
#include "core/quantity/model/detail_table.h"
#include "core/services/analytics.h"
#include "core/services/iq_console.h"
#include "core/widgets/message_boxes.h"
#include "kit/ed/graph_tracker.h"

#include <QPointer>
#include <QScopeGuard>

namespace {

/// Has the texts of the selected items follow the cursor.
class WfEditEntityTracker : public GraphTrackerBase {
public:
    WfEditEntityTracker(WfQuantityDetailTable& table, const OdGePoint3d& basePoint)
        : GraphTrackerBase(nullptr), m_table(&table), m_basePoint(basePoint) {
        for (const WfQuantityDetailItem* item : table.selectedItems()) {
            for (const WfQuantityDetailSubItem* part : item->subItems()) {
                if (item->type() == WfItemType::text)
                    m_targets.push_back({item->id(), part->id(), part->position()});
            }
        }
    }

    std::optional<OdGePoint3d> basePoint() const override { return m_basePoint; }

    void setValue(const OdGePoint3d& point) override {
        if (!m_table)
            return;
        const WfQuantityChangeScope oneChange(*m_table);
        for (const Target& target : m_targets) {
            const WfQuantityDetailItem* item = m_table->itemById(target.itemId);
            WfQuantityDetailSubItem* part = item ? item->subItem(target.partId) : nullptr;
            const OdGePoint3d moved = target.start + (point - m_basePoint);
            if (part)
                part->setPosition(moved.x, moved.y);
        }
    }

private:
    struct Target {
        int itemId, partId;
        OdGePoint3d start;
    };

    QPointer<WfQuantityDetailTable> m_table;
    OdGePoint3d m_basePoint;
    std::vector<Target> m_targets;
};

} // namespace

void WfEditEntityCommand::run(OdDbCommandContext& context) {
    WfToolInput input(context, IqView::kHintWithNavigation);
    const WfQuantityItemList selected = input.table().selectedItems();
    const auto isText = [](const WfQuantityDetailItem* item) { return item->type() == WfItemType::text; };
    if (!selected.isEmpty() && std::none_of(selected.begin(), selected.end(), isText))
        return showFailureMessage(tr("该命令只移动文字，不移动测量结果的文字标记。"));
    trackUsage("Label", "TranslateDrawing");
    const OdGePoint3d basePoint = input.getPoint(tr("点击左键指定所选文字的移动起点。"), nullptr);
    OdStaticRxObject<WfEditEntityTracker> tracker(input.table(), basePoint);
    auto putBack = qScopeGuard([&] { tracker.setValue(basePoint); });
    const OdGePoint3d target = input.getPoint(tr("移动鼠标到目标位置，点击左键确认。"), &tracker);
    putBack.dismiss();
    // A typed point and a touch come without a move of the cursor.
    tracker.setValue(target);
    getIqConsole()->fireSelectionChanged(context.database());
}

/*
 * Measures an angle from three points asked for in turn. The first two are kept in the tracker,
 * which builds its preview on them, and the third goes straight into the recorded item. Preview
 * and measurement both pass points through orthoWithShift(), so that what is shown with Shift held
 * is also what gets recorded.
 */
#include "core/measure/angle_command.h"

#include "core/measure/mark_tracker.h"
#include "core/measure/tool_input.h"
#include "core/selection/snap_manager.h"

namespace {

class WfMeasureAngleTracker : public WfSpanTracker {
public:
    explicit WfMeasureAngleTracker(const WfToolInput& input) : WfSpanTracker(input, WfItemType::angle) {}

private:
    void placePart(WfQuantityDetailSubItem& part, const OdGePoint3d& cursor) override {
        if (isMarkReady())
            part.setPoints(points()[0], points()[1], orthoWithShift(points()[1], cursor));
    }
    void drawFigure(OdGiWorldGeometry& geometry) const override {
        if (points().empty() || !cursor())
            return;
        const OdGePoint3d leg[] = {points().front(), orthoWithShift(points().front(), *cursor())};
        geometry.polyline(leg);
    }
};

} // namespace

bool WfMeasureAngleCommand::measureFigure() {
    const QString prompts[] = {
        tr("点击左键指定第一个点。按ESC可取消操作。"),
        tr("点击左键指定第二个点。按Shift支持水平垂直测量。按ESC可取消操作。"),
        tr("点击左键指定最后一个点。按Shift支持水平垂直测量。"),
    };
    OdStaticRxObject<WfMeasureAngleTracker> tracker(input());
    const auto add = [&](const OdGePoint3d& point) {
        tracker.addPoint(point);
        setPickedSnapPoints(tracker.points());
    };
    add(input().getPoint(prompts[0], &tracker));
    const auto askNext = [&](const QString& prompt) {
        const OdGePoint3d last = tracker.points().back();
        OdGePoint3d next = last;
        // Starting from the last point makes the loop ask at least once. A click on that same
        // point is ignored and asked again, since a leg without length has no direction. The
        // comparison follows the Shift adjustment, and covers only the previous point: the third
        // may coincide with the first.
        while (next.isEqualTo(last))
            next = orthoWithShift(last, input().getPoint(prompt, &tracker));
        return next;
    };
    add(askNext(prompts[1]));
    const OdGePoint3d third = askNext(prompts[2]);
    record({}, {}, [&](WfQuantityDetailItem& item) {
        item.createSubItem(WfItemType::angle)->setPoints(tracker.points()[0], tracker.points()[1], third);
    });
    return true;
}

#include "core/measure/area_command.h"

#include "core/drawing/view_queries.h"
#include "core/measure/area_trackers.h"
#include "core/measure/chain_input.h"
#include "core/quantity/model/detail_table.h"
#include "core/widgets/message_boxes.h"

#include <QKeyEvent>
#include <QScopedValueRollback>

namespace {

/// In plan all its corners lie on a line.
bool isUpright(const WfPolygon2d& outline) {
    return outline.area() <= 1e-9 * outline.length() * outline.length();
}

} // namespace

std::unique_ptr<WfMeasureOptionPanel> WfMeasureAreaCommand::createPanel() const {
    return std::make_unique<WfMeasureAreaOptionDialog>();
}

bool WfMeasureAreaCommand::measureFigure() {
    const bool isChain = panel().mode() <= WfInputMode::PickPolyline;
    OdStaticRxObject<WfMeasurePolylineTracker> tracker(input(), isChain ? panel().mode() : WfInputMode::Line);
    WfElevationCheck elevation;
    const std::optional<WfPolygon2d> outline = enterOutline(tracker, elevation);
    if (!outline)
        return false;
    const std::optional<OdGePoint3d> labelPosition = placeAreaLabel(tracker, *outline);
    if (isPlausible(*outline))
        record(elevation, labelPosition,
               [&](WfQuantityDetailItem& item) { item.createSubItem(WfItemType::area)->setPolygon(*outline); });
    return true;
}

std::optional<WfPolygon2d> WfMeasureAreaCommand::enterOutline(WfMeasurePolylineTracker& tracker,
                                                              WfElevationCheck& elevation) {
    std::optional<WfPolygon2d> outline;
    const auto enter = [&] { outline = enterInMode(tracker, elevation); };
    while (outcomeOf({eModeChanged, eStepBack}, enter) != eOk) {
        elevation = {};
        if (panel().mode() <= WfInputMode::PickPolyline)
            tracker.editChain().setMode(panel().mode());
    }
    return outline;
}

std::optional<WfPolygon2d> WfMeasureAreaCommand::enterInMode(WfMeasurePolylineTracker& tracker,
                                                             WfElevationCheck& elevation) {
    switch (panel().mode()) {
    case WfInputMode::Rectangle: {
        OdStaticRxObject<WfMeasureRectTracker> rectangle(input());
        return enterShape(rectangle, tr("点击左键指定矩形的1个顶点。"), tr("移动鼠标到矩形对角点，点击左键确认。"));
    }
    case WfInputMode::Circle: {
        OdStaticRxObject<WfMeasureCircleTracker> circle(input());
        return enterShape(circle, tr("点击左键指定圆心。"),
                          tr("移动鼠标预览圆，点击左键确认半径。按空格重新指定圆心。按ESC取消。 "));
    }
    case WfInputMode::PickArea: return pickArea(elevation);
    default: return enterChain(tracker, elevation);
    }
}

std::optional<WfPolygon2d> WfMeasureAreaCommand::enterChain(WfMeasurePolylineTracker& tracker,
                                                            WfElevationCheck& elevation) {
    WfChainInput chainInput(WfChainInput::Outline, input(), panel(), tracker);
    const QScopedValueRollback entering(m_chainInput, &chainInput);
    chainInput.run();
    elevation = tracker.chain().elevation();
    return tracker.chain().outline();
}

WfPolygon2d WfMeasureAreaCommand::enterShape(WfMeasureShapeTracker& tracker, const QString& firstPrompt,
                                             const QString& secondPrompt) {
    for (;;) {
        ignoring({eStepBack}, [&] { tracker.setFirstPoint(input().getPoint(firstPrompt, &tracker)); });
        while (tracker.firstPoint()) {
            OdGePoint3d second;
            if (outcomeOf({eStepBack},
                          [&] { second = input().getPoint(secondPrompt, &tracker, OdEd::kGptRectFrame); }) == eStepBack)
                tracker.setFirstPoint({});
            else if (!second.isEqualTo(*tracker.firstPoint()))
                return tracker.outlineTo(second);
        }
    }
}

WfPolygon2d WfMeasureAreaCommand::pickArea(WfElevationCheck& elevation) {
    OdStaticRxObject<WfMeasurePickAreaTraker2> tracker(input());
    for (;;) {
        const OdGePoint3d point =
            input().getPoint(tr("鼠标移动到封闭多边形边线上，点击左键拾取。可连续拾取。按右键或ESC结束操作。"),
                             &tracker, OdEd::kGptNoOSnap);
        if (const std::optional<WfPolygon2d> outline = tracker.outlineAt(point, &elevation))
            return *outline;
        input().explainMiss(point);
    }
}

bool WfMeasureAreaCommand::isPlausible(const WfPolygon2d& outline) {
    constexpr double kSmallestRealArea = 10;
    const double factor = input().table().scaleManager()->currentScaleFactor(input().layout());
    const double area = outline.area() * factor * factor;
    // The two halves of a crossed rectangle cancel each other out.
    const bool isCrossed = outline.isSelfIntersecting();
    if (area >= kSmallestRealArea && !isCrossed)
        return true;
    if (isCrossed)
        showFailureMessage(tr("面积的边出现交叉，这是不正确的形状，请重新测量。"));
    else if (isUpright(outline) && !isTopView(input().view().getDatabase()))
        refuseWithoutSize();
    else if (area > 0)
        showFailureMessage(tr("面积小于10平方毫米，请检查图纸比例。"));
    return false;
}

std::optional<OdGePoint3d> WfMeasureAreaCommand::placeAreaLabel(WfMeasurePolylineTracker& tracker,
                                                                const WfPolygon2d& outline) {
    if (!panel().isManualPlacement())
        return {};
    WfPolygon2d closed = outline;
    closed.setClosed(true);
    tracker.showLabelPreview(WfItemType::area, closed.segmentCurves(),
                             input().table().previewAreaLabels(&input().view(), outline));
    // A figure is too much work to be dropped for a change of mode: it keeps the usual place of its label.
    std::optional<OdGePoint3d> position;
    ignoring({eModeChanged}, [&] { position = placeLabel(tracker); });
    return position;
}

bool WfMeasureAreaCommand::keyPress(QKeyEvent* event, OdResult& code) {
    if (event->key() == Qt::Key_Tab)
        return m_chainInput && m_chainInput->switchEnd();
    return WfMeasureCommand::keyPress(event, code);
}

#include "core/measure/length_commands.h"

#include "core/measure/chain_input.h"
#include "core/measure/match_filter.h"
#include "core/quantity/model/detail_table.h"
#include "core/selection/snap_manager.h"
#include "core/services/command_tr.h"
#include "core/services/iq_view_system.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

QString promptForNextPoint(const WfChainSegment& segment) {
    const QString ofLine[] = {
        WfCommandTr::tr("点击左键指定线段起点。按ESC可取消操作。"),
        WfCommandTr::tr("点击左键指定线段终点。按Shift支持水平垂直测量。按空格可回退一步。按ESC可取消操作。")};
    const QString ofArc[] = {WfCommandTr::tr("点击左键指定圆弧起点。按ESC可取消操作。"),
                             WfCommandTr::tr("点击左键指定圆弧第二点。按空格可回退一步。按ESC可取消操作。"),
                             WfCommandTr::tr("点击左键指定圆弧终点。按空格可回退一步。按ESC可取消操作。")};
    return (segment.kind == WfInputMode::Arc ? ofArc : ofLine)[segment.points.size()];
}

} // namespace

std::optional<OdGePoint3d> WfLengthCommand::placeLengthLabel(WfMeasureTracker& tracker, const WfCurveList& curves) {
    if (!panel().isManualPlacement())
        return {};
    std::vector<const OdGeCurve3d*> parts;
    for (const WfCurvePtr& curve : curves)
        parts.push_back(curve.get());
    tracker.showLabelPreview(curves, input().table().previewLengthLabels(&input().view(), parts));
    return placeLabel(tracker);
}

void WfLengthCommand::recordCurves(const WfCurveList& curves, const WfElevationCheck& elevation,
                                   const std::optional<OdGePoint3d>& labelPosition) {
    record(elevation, labelPosition, [&](WfQuantityDetailItem& item) {
        for (const WfCurvePtr& curve : curves)
            item.createSubItem(WfItemType::length)->setCurve(*curve);
    });
}

std::unique_ptr<WfMeasureOptionPanel> WfMeasureLineCommand::createPanel() const {
    return std::make_unique<WfMeasureLineOptionDialog>(false);
}

bool WfMeasureLineCommand::measureFigure() {
    OdStaticRxObject<WfMeasureLineTracker> tracker(input(), panel().mode());
    WfElevationCheck elevation;
    const WfCurveList curves = tracker.segment().isPicked() ? pickSegment(elevation) : pickLineOrArc(tracker);
    recordCurves(curves, elevation, placeLengthLabel(tracker, curves));
    return true;
}

WfCurveList WfMeasureLineCommand::pickLineOrArc(WfMeasureLineTracker& tracker) {
    const WfChainSegment& segment = tracker.segment();
    const auto askPoint = [&] {
        tracker.addPoint(segment.constrained(input().getPoint(promptForNextPoint(segment), &tracker)));
    };
    while (!segment.isComplete()) {
        if (outcomeOf({eStepBack}, askPoint) == eStepBack)
            tracker.removeLastPoint();
        setPickedSnapPoints(segment.points);
    }
    return segment.curves();
}

WfCurveList WfMeasureLineCommand::pickSegment(WfElevationCheck& elevation) {
    OdStaticRxObject<WfMeasurePickLineTracker> tracker(input());
    WfCurveList picked;
    const auto askPick = [&] {
        const OdGePoint3d point =
            input().getPoint(tr("点击左键拾取线段。可连续拾取，右键或ESC退出命令。"), &tracker, OdEd::kGptNoOSnap);
        const WfEntityPicker picker(&input().view(), point);
        picked = picker.pickGeometries(&elevation);
        if (picked.empty()) {
            input().explainMiss(point);
        } else if (picked.front()->length() <= kShortestLength * picker.drawingUnit(point)) {
            picked.clear();
            refuseWithoutSize();
        }
    };
    while (picked.empty())
        ignoring({eStepBack}, askPick);
    return picked;
}

void WfMeasureLinesCommand::run(OdDbCommandContext& context) {
    const auto showAll = qScopeGuard([&] {
        if (IqView* view = viewOf(context.database()))
            clearMatchFilter(*view);
    });
    WfLengthCommand::run(context);
}

std::unique_ptr<WfMeasureOptionPanel> WfMeasureLinesCommand::createPanel() const {
    return std::make_unique<WfMeasureLineOptionDialog>(true);
}

bool WfMeasureLinesCommand::measureFigure() {
    OdStaticRxObject<WfMeasurePolylineTracker> tracker(input(), WfSegmentChain::Polyline, panel().mode());
    {
        WfChainInput chainInput(input(), panel(), tracker);
        const QScopedValueRollback entering(m_chainInput, &chainInput);
        chainInput.run();
    }
    const WfCurveList curves = tracker.chain().curves();
    if (curves.empty())
        return false;
    // A chain is too much work to be dropped for a change of mode: it keeps the usual place of its label.
    std::optional<OdGePoint3d> labelPosition;
    ignoring({eModeChanged}, [&] { labelPosition = placeLengthLabel(tracker, curves); });
    recordCurves(curves, tracker.chain().elevation(), labelPosition);
    return true;
}

#include "core/measure/trackers.h"

#include "core/console/console.h"
#include "core/console/console_tab.h"
#include "core/drawing/view_queries.h"
#include "core/measure/tool_input.h"
#include "core/quantity/marks/draw_flags_guard.h"
#include "core/quantity/marks/mark_drawing.h"
#include "core/quantity/marks/mark_manager.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/selection/view_cursor.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view.h"

namespace {

void drawCurve(OdGiWorldGeometry& geometry, const OdGeCurve3d& curve) {
    const auto* arc = dynamic_cast<const OdGeCircArc3d*>(&curve);
    if (!arc)
        geometry.polyline(curve.getSamplePoints(2));
    else if (arc->isClosed())
        geometry.circle(arc->center(), arc->radius(), arc->normal());
    else
        geometry.circularArc(arc->startPoint(), arcMidPoint(*arc), arc->endPoint());
}

void drawInProgress(OdGiWorldGeometry& geometry, WfChainSegment segment, const std::optional<OdGePoint3d>& next) {
    if (next && segment.accepts(*next))
        segment.points.push_back(*next);
    if (segment.isComplete())
        drawCurves(geometry, segment.curves());
    else if (segment.points.size() > 1)
        geometry.polyline(segment.points);
}

} // namespace

std::optional<OdGePoint3d> lastOf(const OdGePoint3dArray& points) {
    return points.empty() ? std::nullopt : std::optional(points.back());
}

void setTrackerDrawTraits(OdGiCommonDraw& context, OdDbObjectId lineType) {
    OdGiSubEntityTraits& traits = context.subEntityTraits();
    traits.setTrueColor(OdCmEntityColor(255, 255, 0));
    if (!lineType.isNull())
        traits.setLineType(lineType);
    traits.setLineWeight(markLineWeight(1));
}

void drawCurves(OdGiWorldGeometry& geometry, const WfCurveList& curves) {
    for (const WfCurvePtr& curve : curves)
        drawCurve(geometry, *curve);
}

WfMeasureTracker::WfMeasureTracker(const WfToolInput& input)
    : GraphTrackerBase(input.view().getGsModel(true)), m_input(input) {}

void WfMeasureTracker::setValue(const OdGePoint3d& point) {
    m_cursor = OdGePoint3d(point.x, point.y, 0);
    if (m_label)
        sizeLabel();
    else
        followCursor(*m_cursor);
    invalidate();
}

bool WfMeasureTracker::accepts(const OdGePoint3d& point) const {
    return m_label || mayComeNext({point.x, point.y, 0});
}

bool WfMeasureTracker::worldDraw(OdGiWorldDraw* context) const {
    const WfDrawFlagsGuard guard(*context);
    setTrackerDrawTraits(*context);
    context->subEntityTraits().setFillType(kOdGiFillNever);
    if (!m_label) {
        drawFigure(context->geometry());
        return true;
    }
    drawCurves(context->geometry(), m_label->curves);
    context->subEntityTraits().setLineWeight(markTextWeight());
    if (m_cursor)
        drawMarkTextLines(context->geometry(), m_label->lines, *m_cursor, m_label->style, true);
    return true;
}

void WfMeasureTracker::showLabelPreview(const WfCurveList& curves, const QStringList& lines) {
    m_label = LabelPreview{{}, lines};
    for (const WfCurvePtr& curve : curves)
        m_label->curves.push_back(curve->copy());
    sizeLabel();
    invalidate();
}

/// The automatic height of a text follows the zoom.
void WfMeasureTracker::sizeLabel() {
    WfQuantityMarkManager& marks = *marksOf(m_input.table().model());
    m_label->style = marks.markTextStyle(marks.heightOfNewMarks("_theight_"));
}

const IqView& WfMeasureTracker::view() const {
    return m_input.view();
}

WfEntityPicker WfMeasureTracker::pickerAt(const OdGePoint3d& point) const {
    return {&m_input.view(), point};
}

void WfFrameTracker::beginFrame(const OdGePoint3d& corner, bool hasPicked) {
    m_corner = {corner, hasPicked};
    invalidate();
}

std::optional<WfFrame> WfFrameTracker::endFrame(const OdGePoint3d& point) {
    const std::optional<Corner> corner = std::exchange(m_corner, {});
    const CommandState& state = consoleTabOf(input().context().database())->commandState();
    if (!corner || (corner->hasPicked && state.pointSource != PointSource::Dragged))
        return {};
    if (!corner->hasPicked || isFrame(view(), corner->point, point))
        return WfFrame{corner->point, point};
    const OdGsView& gsView = *view().getActiveModelGsView();
    const QPoint way = devicePointOf(gsView, point) - devicePointOf(gsView, corner->point);
    // In a plan that is seen whole, even a slip goes around crumbs.
    if (std::max(std::abs(way.x()), std::abs(way.y())) <= apertureOf(view()))
        return WfFrame{point, point, true};
    return way.x() < 0 ? WfFrame{point, corner->point, true} : WfFrame{corner->point, point, true};
}

bool WfFrameTracker::dropFrame() {
    const bool wasFraming = isFraming();
    m_corner.reset();
    return wasFraming;
}

bool WfFrameTracker::isFraming() const {
    const OdqConsoleTab* tab = consoleTabOf(input().context().database());
    return m_corner && (!m_corner->hasPicked || (tab && tab->isDragging()));
}

std::optional<OdGePoint3d> WfFrameTracker::basePoint() const {
    return isFraming() ? std::optional(m_corner->point) : std::nullopt;
}

void WfFrameTracker::drawFrame(OdGiWorldGeometry& geometry) const {
    if (!cursor())
        return;
    OdGePoint3d second, fourth;
    screenRectCorners(&view(), m_corner->point, *cursor(), second, fourth);
    const OdGePoint3d box[] = {m_corner->point, second, *cursor(), fourth, m_corner->point};
    geometry.polyline(box);
}

void WfMeasureLineTracker::addPoint(const OdGePoint3d& point) {
    if (m_segment.accepts(point))
        m_segment.points.push_back(point);
    invalidate();
}

void WfMeasureLineTracker::removeLastPoint() {
    if (!m_segment.points.empty())
        m_segment.points.pop_back();
    invalidate();
}

std::optional<OdGePoint3d> WfMeasureLineTracker::basePoint() const {
    return lastOf(m_segment.points);
}

void WfMeasureLineTracker::drawFigure(OdGiWorldGeometry& geometry) const {
    drawInProgress(geometry, m_segment, cursor() ? std::optional(m_segment.constrained(*cursor())) : std::nullopt);
}

void WfMeasurePickLineTracker::followCursor(const OdGePoint3d& point) {
    m_underCursor = pickerAt(point).pickGeometry(nullptr);
}

void WfMeasurePickLineTracker::drawFigure(OdGiWorldGeometry& geometry) const {
    if (m_underCursor)
        drawCurve(geometry, *m_underCursor);
}

WfSegmentChain& WfMeasurePolylineTracker::editChain() {
    m_underCursor.reset();
    dropFrame();
    invalidate();
    return m_chain;
}

std::optional<WfPolygon2d> WfMeasurePolylineTracker::polygonAt(const OdGePoint3d& point,
                                                               WfElevationCheck* elevation) const {
    WfEntityPicker picker = pickerAt(point);
    if (m_chain.current().kind == WfInputMode::PickPolyline) {
        picker.takesBars = m_chain.figure() == WfSegmentChain::Polyline;
        return picker.pickPolygon(elevation, [&](const WfPolygon2d& polygon) {
            return m_chain.hasRing(polygon, kShortestLength * picker.drawingUnit(point));
        });
    }
    const WfCurvePtr curve = picker.pickGeometry(elevation);
    return curve ? WfPolygon2d::fromCurve(*curve) : std::nullopt;
}

std::optional<OdGePoint3d> WfMeasurePolylineTracker::basePoint() const {
    const std::optional<OdGePoint3d> corner = WfFrameTracker::basePoint();
    return corner ? corner : lastOf(m_chain.points());
}

void WfMeasurePolylineTracker::followCursor(const OdGePoint3d& point) {
    m_underCursor = m_chain.current().isPicked() && !isFraming() ? polygonAt(point, nullptr) : std::nullopt;
}

void WfMeasurePolylineTracker::drawFigure(OdGiWorldGeometry& geometry) const {
    drawCurves(geometry, m_chain.curves());
    if (!m_chain.current().isPicked()) {
        drawInProgress(geometry, m_chain.current(),
                       cursor() ? std::optional(m_chain.constrained(*cursor())) : std::nullopt);
    } else if (m_underCursor) {
        drawCurves(geometry, m_underCursor->segmentCurves());
    } else if (isFraming()) {
        drawFrame(geometry);
    }
}

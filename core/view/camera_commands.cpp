/*
 * Runs the commands that pan, zoom and turn the view. A command makes a CommandView, asks for
 * points, moves the Gs view at once and ends with finishMove, which stores the camera. Answers
 * other than a point arrive as exceptions, and WfCmd_Zoom picks its way of zooming by their type.
 * For dragging, a tracker moves the camera with the cursor while DragLoop asks for the points.
 */
#include "core/view/view_commands.h"

#include "core/drawing/navigation.h"
#include "core/services/analytics.h"
#include "core/services/command_tr.h"
#include "core/services/kit_diagnostics.h"
#include "core/view/command_view.h"
#include "core/widgets/cursors.h"
#include "kit/base/numbers.h"
#include "kit/db/accessors/layout.h"
#include "kit/db/database.h"
#include "kit/db/records/symbols.h"
#include "kit/ed/input_tracker.h"
#include "kit/ge/angle.h"

#include <QRegularExpression>

using namespace OdEd;

namespace {

constexpr Options kScreenPoint = kGptNoLimCheck | kGptNoUcs | kGptNoOSnap;
// For the first point alone, which may lie in another tile; the points after it belong to the tile
// it chose.
constexpr Options kFirstScreenPoint = kScreenPoint | kGptEntersTile;
constexpr char kZoomKeywords[] = "All Center Dynamic Extents Previous Scale Window Object";

QString zoomPrompt() {
    return WfCommandTr::tr("Specify corner of window, enter a scale factor (nX), or\n"
                           "[All/Center/Dynamic/Extents/Previous/Scale/Window/Object]<real time>");
}

/// Keeps the point that was grabbed under the cursor.
class RTDollyTracker : public OdEdPointTracker {
public:
    explicit RTDollyTracker(const CommandView& view) : m_view(view) {}

    // Moves the camera by the way from the cursor back to the grabbed point, in eye coordinates.
    // Grabbed at x = 10 and now over x = 12, the camera goes 2 to the left, and the cursor is over
    // 10 again. Between drags nothing is grabbed and the view stays.
    void setValue(const OdGePoint3d& point) override {
        OdGsView& view = m_view.gsView();
        if (grabbed)
            view.dolly(OdGeVector3d((view.viewingMatrix() * (*grabbed - point)).convert2d()));
    }

    std::optional<OdGePoint3d> grabbed;

private:
    const CommandView& m_view;
};

/// Zooms in as the cursor rises, and out as it sinks.
class RTZoomTracker : public OdEdPointTracker {
public:
    explicit RTZoomTracker(const CommandView& view) : m_view(view) {}

    // Keeps the height and field width at the start, from which setValue works out each new size.
    // Without them the zoom would build up with the number of cursor moves.
    void beginDrag(const OdGePoint3d& point) {
        m_startHeight = heightOf(point);
        m_startField = m_view.gsView().fieldWidth();
    }
    // A width of 0 means that no drag is going on, so moves of the cursor between drags are
    // ignored.
    void endDrag() { m_startField = 0; }

    void setValue(const OdGePoint3d& point) override {
        if (m_startField == 0)
            return;
        // Heights are taken after projection, so they tell the place on the screen and do not
        // depend on the zoom that the drag itself changes.
        const double rise = heightOf(point) - m_startHeight;
        const double factor = std::abs(rise) * 1.5 + 1;
        OdGsView& view = m_view.gsView();
        // The zoom factor is the present width over the wanted one. With a start width of 80, a
        // rise of 0.4 gives 0.4 * 1.5 + 1 = 1.6 and a width of 50; sinking by 0.4 gives 128. Back
        // at the starting height, the first width returns.
        view.zoom(view.fieldWidth() / (rise > 0 ? m_startField / factor : m_startField * factor));
    }

private:
    double heightOf(const OdGePoint3d& point) const {
        const OdGsView& view = m_view.gsView();
        return (view.projectionMatrix() * view.viewingMatrix() * point).y;
    }

    const CommandView& m_view;
    double m_startHeight = 0;
    double m_startField = 0;
};

void zoomInRealTime(OdDbCommandContext& context, CommandView& view) {
    OdStaticRxObject<RTZoomTracker> tracker(view);
    const auto grab = [&](const OdGePoint3d& point) { tracker.beginDrag(point); };
    DragLoop{view, tracker, grab, [&] { tracker.endDrag(); }}.run(context);
}

void zoomToOppositeCorner(OdDbUserIO& io, CommandView& view, const OdGePoint3d& corner) {
    // The first corner may have been picked in another tile. The change comes before the second
    // prompt, so that the window is zoomed in the tile where it was begun.
    view.enterTile();
    zoomToWindow(corner, io.getPoint(WfCommandTr::tr("Specify opposite corner:"), kScreenPoint | kGptRectFrame),
                 view.gsView());
}

/// "2", "2x", or "2at" and a base point.
void zoomByText(OdDbUserIO& io, CommandView& view, const QString& text) {
    // Splits the text into a number and the rest: "2x" into 2 and "x", ".5" into .5 and nothing,
    // "1e3at" into 1e3 and "at".
    static const QRegularExpression kForm(R"(^\s*([-+]?(?:\d+\.?\d*|\.\d+)(?:[eE][-+]?\d+)?)(.*)$)");
    const QRegularExpressionMatch match = kForm.match(text);
    // Text that does not begin with a number ends up as 0, and is refused like zero and negative
    // factors.
    const double factor = odParseDouble(match.capturedView(1)).value_or(0);
    if (factor <= 0)
        return refuse(io, WfCommandTr::tr("Requires a distance, numberX, or option keyword."));
    const QString suffix = match.captured(2).toUpper();
    view.enterTile();
    if (suffix.isEmpty() || suffix == u"X")
        view.gsView().zoom(factor);
    else if (suffix == u"AT" || suffix == u"AP")
        zoomAtPoint(view.gsView(), factor, io.getPoint(WfCommandTr::tr("Specify base point to scale"), kScreenPoint));
    else if (suffix == u"XP")
        throw OdError(eNotImplementedYet);
}

void zoomByKeyword(OdDbUserIO& io, CommandView& view, const QString& keyword) {
    view.enterTile();
    // A view that has closed in the meantime has no extents to zoom to, so nothing happens.
    if (keyword == u"Extents")
        view.view() && zoomToExtents(*view.view(), view.gsView());
    else if (keyword == u"Scale")
        zoomByText(io, view, io.getString(WfCommandTr::tr("Enter a scale factor (nX)")));
    else if (keyword == u"Window")
        zoomToOppositeCorner(io, view, io.getPoint(WfCommandTr::tr("Specify first corner:"), kFirstScreenPoint));
    else
        throw OdError(eNotImplementedYet);
}

// Changes the up direction alone: place, target and field size are handed back as they were.
void turnUpwards(OdGsView& view, const OdGeVector3d& up) {
    view.setView(view.position(), view.target(), up, view.fieldWidth(), view.fieldHeight());
}

/// Does nothing without a view.
void turnView(OdDbCommandContext& context, const char* usageAction, const std::function<void(CommandView&)>& turn) {
    // Has to come before CommandView, which raises eInvalidView where there is no view.
    if (!viewOfContext(context))
        return;
    CommandView view(context);
    trackUsage("Measure", usageAction);
    turn(view);
    view.finishMove();
}

} // namespace

void WfCmd_Pan::run(OdDbCommandContext& context) {
    CommandView view(context);
    OdStaticRxObject<RTDollyTracker> tracker(view);
    const auto grab = [&](const OdGePoint3d& point) {
        tracker.grabbed = point;
        view.setCursor(Qt::ClosedHandCursor);
    };
    const auto letGo = [&] {
        // Without this, the view would go on following the cursor after the button is let go.
        tracker.grabbed.reset();
        view.setCursor(Qt::OpenHandCursor);
    };
    // Shows the open hand before the first drag.
    letGo();
    DragLoop{view, tracker, grab, letGo}.run(context);
    view.finishMove();
}

void WfCmd_Zoom::run(OdDbCommandContext& context) {
    CommandView view(context);
    OdDbUserIO& io = context.userIO();
    try {
        // The two kInpThrow flags turn Enter and free text into the exceptions caught below;
        // keywords come as OdEdKeyword.
        const OdGePoint3d corner =
            io.getPoint(zoomPrompt(), kFirstScreenPoint | kInpThrowEmpty | kInpThrowOther, {}, kZoomKeywords);
        zoomToOppositeCorner(io, view, corner);
    } catch (const OdEdEmptyInput&) {
        zoomInRealTime(context, view);
    } catch (const OdEdKeyword& keyword) {
        zoomByKeyword(io, view, keyword.description());
    } catch (const OdEdOtherInput& text) {
        zoomByText(io, view, text.description());
    }
    // Reached from each of the branches that returns, also when a text was refused.
    view.finishMove();
}

void WfCmd_ZoomWin::run(OdDbCommandContext& context) {
    // Views in comparison mode are left alone, without a message.
    if (const OdqView* shown = viewOfContext(context); !shown || shown->viewMode() == IqView::kComparison)
        return;
    CommandView view(context);
    OdDbUserIO& io = context.userIO();
    view.setCursor(Qt::CrossCursor);
    view.showHint(tr("点击左键指定一个点。"));
    // What is thrown in place of a point is not caught here, unlike in WfCmd_Zoom, so it ends the
    // command with the view unmoved.
    const OdGePoint3d corner =
        io.getPoint(zoomPrompt(), kFirstScreenPoint | kInpThrowEmpty | kInpThrowOther, {}, kZoomKeywords);
    view.showHint(tr("移动鼠标到另一个点，点击左键确认。"));
    zoomToOppositeCorner(io, view, corner);
    view.finishMove();
}

void WfCmd_RotateView::run(OdDbCommandContext& context) {
    turnView(context, "RotateView", [&](CommandView& view) {
        const auto pick = [&](const QString& hint, Options options) {
            view.showHint(hint);
            return context.userIO().getPoint(hint, kInpThrowEmpty | kGptNoLimCheck | options);
        };
        view.setCursor(crossCursor());
        const OdGePoint3d start = pick(tr("绘制一条线作为旋转后的水平方向线，点击左键指定方向线的起点。"), 0);
        // Comes before the second point, so that the line is measured and the view turned in the
        // tile where the line starts.
        view.enterTile();
        const OdGeVector3d line = pick(tr("点击左键指定方向线的终点，右键退出。"), kGptRubberBand) - start;
        // From afar, what is typed may be less than a pixel.
        constexpr double kLeastPixels = 0.5, kLeastTyped = 0.01;
        // Either limit is enough. At 1000 pixels to the unit, a line of 0.005 is 5 pixels long and
        // counts; at 10 pixels it is 0.05 and does not. The new up direction is the cross product
        // of the direction towards the camera and the line, which makes the line point right: seen
        // from above, a line along +Y puts -X at the top.
        if (line.length() > kLeastTyped ||
            line.length() * view.gsView().getNumPixelsInUnitSquare(start).x >= kLeastPixels)
            turnUpwards(view.gsView(), (view.gsView().position() - view.gsView().target()).crossProduct(line).normal());
    });
}

void WfCmd_RotateView90::run(OdDbCommandContext& context) {
    turnView(context, "RotateView", [](CommandView& view) { view.gsView().roll(OdPI2); });
}

void WfCmd_RotateViewA90::run(OdDbCommandContext& context) {
    turnView(context, "RotateView", [](CommandView& view) { view.gsView().roll(-OdPI2); });
}

// Puts the Y axis of the world at the top, however the view was turned before.
void WfCmd_RotateView0::run(OdDbCommandContext& context) {
    turnView(context, "RotateView", [](CommandView& view) { turnUpwards(view.gsView(), OdGeVector3d::kYAxis); });
}

void WfCmd_RestoreUCS::run(OdDbCommandContext& context) {
    turnView(context, "RestoreUSC", [&](CommandView& view) {
        // Takes the Y axis of the UCS kept with the first active viewport record. Without such a
        // record the view is not turned.
        if (const OdDbObjectIdArray records = activeViewportRecords(*context.database()); !records.empty())
            turnUpwards(view.gsView(), records.front().data<ViewportRecordData>()->ucs.yAxis);
    });
}

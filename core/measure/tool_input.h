#pragma once

#include "core/widgets/cursors.h"
#include "core/widgets/save_cursor.h"
#include "kit/base/error.h"
#include "kit/ed/input_options.h"

#include <algorithm>

class OdDbCommandContext;
class OdEdPointTracker;
class QDialog;
class WfQuantityDetailTable;

/// The surroundings of one run of a tool: the tab view and the detail table of its drawing, and prompts that stand in
/// the view's hint. While it lives the view has the tool's cursor.
///
/// The drawing may close during any wait. So view() and table() are asked anew after each, and raise OdEdCancel when
/// there is nothing left to work in. Showing another layout cancels the tool, too: its points belong to the first.
class WfToolInput {
public:
    /// Raises OdEdCancel without an ordinary view or without a quantity document.
    WfToolInput(OdDbCommandContext& context, IqView::HintKind hintKind, const QCursor& cursor = crossCursor());
    ~WfToolInput();

    OdDbCommandContext& context() const { return m_context; }
    IqView& view() const;
    WfQuantityDetailTable& table() const;
    quint64 layout() const { return m_layout; }

    /// At z = 0. Besides OdEdCancel it may raise eRightClick (also for an empty answer, once a
    /// point was given), eStepBack and eModeChanged.
    OdGePoint3d getPoint(const QString& prompt, OdEdPointTracker* tracker, OdEd::Options options = 0);
    /// The same with the height that was typed or snapped to.
    OdGePoint3d getSpatialPoint(const QString& prompt, OdEdPointTracker* tracker, OdEd::Options options = 0);
    /// Shows a dialog that leaves the panels usable, and waits for it. False when it was rejected. It raises the same
    /// errors as a request for a point.
    bool showBeside(QDialog& dialog, const QString& prompt);
    /// Ends the waiting prompt, or else the next one, with eModeChanged.
    void announceModeChange();
    void cancel();
    /// For a tool whose results are sizes. They are those of the plan, and from now on each hint says so when the view
    /// shows the drawing from elsewhere.
    void measureInPlan() { m_measuresInPlan = true; }
    /// For a click that has picked nothing: when the curve there can't be measured, the next hint says so.
    void explainMiss(const OdGePoint3d& point);
    void clearHint();

private:
    /// Raises a change of mode that came while nothing waited, or ended the last wait.
    void takeModeChange();
    OdGePoint3d waitForPoint(const QString& prompt, OdEdPointTracker* tracker, OdEd::Options options);

    OdDbCommandContext& m_context;
    IqView::HintKind m_hintKind;
    IqView* m_view;
    QPointer<QWidget> m_viewWidget;
    QPointer<WfQuantityDetailTable> m_table;
    quint64 m_layout;
    SaveCursor m_cursor;
    bool m_modeChanged = false;
    bool m_measuresInPlan = false;
    bool m_hasMissedCurve = false;
};

/// Tells the user that his figure stands upright: in plan it has no size, and nothing is recorded.
void refuseWithoutSize();
/// The same of one whose edges cross: their areas cancel each other out.
void refuseCrossed();

/// Runs `work` and answers eOk, or the one of `codes` that has ended it. Other errors pass.
template <class Work> OdResult outcomeOf(std::initializer_list<OdResult> codes, Work&& work) {
    try {
        work();
        return eOk;
    } catch (const OdError& error) {
        if (std::find(codes.begin(), codes.end(), error.code()) == codes.end())
            throw;
        return error.code();
    }
}

/// The same for callers to whom it makes no difference.
template <class Work> void ignoring(std::initializer_list<OdResult> codes, Work&& work) {
    static_cast<void>(outcomeOf(codes, work));
}

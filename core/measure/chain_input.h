#pragma once

#include "core/measure/option_panel.h"
#include "core/measure/trackers.h"

#include <QCoreApplication>

/// Has the user fill a tracker's chain, segment by segment, in the modes that he chooses on the panel.
class WfChainInput {
    Q_DECLARE_TR_FUNCTIONS(WfCommandTr)

public:
    WfChainInput(WfToolInput& input, WfMeasureOptionPanel& panel, WfMeasurePolylineTracker& tracker)
        : m_input(input), m_panel(panel), m_tracker(tracker) {}

    /// Returns when the figure is finished: by a right click, or when an outline closes. A change to a mode that makes
    /// no chain raises eModeChanged. A right click may still be on its way for an outline that has closed by itself.
    void run(bool hasJustClosed = false);
    /// For Tab; false in the modes that pick.
    bool switchEnd();

private:
    const WfSegmentChain& chain() const { return m_tracker.chain(); }
    bool isPolyline() const { return chain().figure() == WfSegmentChain::Polyline; }
    void offerPoints() const;
    void askPoint();
    void askPick();
    void addFramed(const WfFrame& frame);

    QString pointPrompt() const;
    QString pickPrompt() const;
    QString closingHints() const;

    WfToolInput& m_input;
    WfMeasureOptionPanel& m_panel;
    WfMeasurePolylineTracker& m_tracker;
    size_t m_countBefore = 0; ///< Of the segments that were complete before the last pick.
    int m_leftOut = 0;        ///< Of the curves in the last box.
};

#pragma once

#include "core/measure/trackers.h"

#include <unordered_map>

/// Picks a set of entities, which are lit while it lives. A click on an entity adds it or takes it out again; a frame
/// toggles all that lies in it.
class WfMeasureLegendTracker : public WfFrameTracker {
public:
    explicit WfMeasureLegendTracker(WfToolInput& input) : WfFrameTracker(input), m_input(input) {}
    ~WfMeasureLegendTracker() override;

    /// On at first: a pick inside a reference, a dimension or the like stands for the entity that lies in the space.
    void setWholeBlockPick(bool on) { m_isWholeBlockPick = on; }
    /// Off at first: a window on a sheet that has things of the paper takes these alone, and not those of the model, by
    /// which other sheets would change, too. Else it takes a symbol from either.
    void setPaperFirst(bool on) { m_isPaperFirst = on; }
    /// Off at first: also the entity under the cursor is lit.
    void setHoverHighlight(bool on) { m_isHoverHighlight = on; }

    /// Asks the user for the next point, and takes it.
    void askPoint(const QString& prompt);
    /// In the order of the picks.
    WfPickRecords pickedRecords() const;

private:
    /// By the hash of the path.
    using Places = std::unordered_multimap<size_t, size_t>;

    void followCursor(const OdGePoint3d& point) override;
    void drawFigure(OdGiWorldGeometry& geometry) const override;

    WfPickRecord pickAt(const OdGePoint3d& point) const;
    WfPickRecords pickIn(const WfFrame& frame) const;
    void pressAt(const OdGePoint3d& point);
    void toggleIn(const WfFrame& frame);
    Places::const_iterator placeOf(const OdDbObjectIdArray& path) const;
    void togglePick(WfPickRecord record);
    void updateHover(WfPickRecord record);

    WfToolInput& m_input;
    bool m_isWholeBlockPick = true, m_isPaperFirst = false, m_isHoverHighlight = false;
    WfPickRecords m_picked; ///< With empty records in place of those that were taken out again.
    Places m_places;        ///< Of all others: one entity may be seen through several references.
    WfPickRecord m_pressed; ///< By the last press; empty when that was on the ground.
    WfPickRecord m_hovered;
};

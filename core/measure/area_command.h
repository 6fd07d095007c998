#pragma once

#include "core/measure/measure_command.h"
#include "core/quantity/model/detail_table.h"

class WfMeasurePolylineTracker;
class WfMeasureShapeTracker;

/// "measure_area": one item for each figure, which may consist of several outlines.
class WfMeasureAreaCommand : public WfMeasureCommand {
public:
    WfMeasureAreaCommand() : WfMeasureCommand(WfItemType::area, "MeasureArea") {}

private:
    std::unique_ptr<WfMeasureOptionPanel> createPanel() const override;
    bool measureFigure() override;

    using Outlines = std::vector<WfPolygon2d>;
    struct Pick {
        int itemId;
        WfKindOfWork kind; ///< When it was picked: the item may have got a name since.
    };

    /// In the panel's mode, which the user may change meanwhile: the chain outlives a visit to another mode.
    Outlines enterOutlines(WfMeasurePolylineTracker& tracker, WfElevationCheck& elevation);
    Outlines enterInMode(WfMeasurePolylineTracker& tracker, WfElevationCheck& elevation);
    Outlines enterChain(WfMeasurePolylineTracker& tracker, WfElevationCheck& elevation);
    WfPolygon2d enterShape(WfMeasureShapeTracker& tracker, const QString& firstPrompt, const QString& secondPrompt);
    WfPolygon2d pickArea(WfElevationCheck& elevation);
    /// Whether this run has picked it before: at another edge it is the same area. A floor may be picked once more as
    /// a ceiling.
    bool isPicked(const WfPolygon2d& outline, double shortest);
    WfKindOfWork kindOfWork() { return input().table().currentKindOfWork(WfItemType::area, &input().view()); }
    /// Tells the user what is wrong with it.
    bool isPlausible(const Outlines& outlines);
    std::optional<OdGePoint3d> placeAreaLabel(WfMeasurePolylineTracker& tracker, const Outlines& outlines);

    std::vector<Pick> m_picks;    ///< Of areas.
    bool m_hasJustClosed = false; ///< The last outline, by itself.
};

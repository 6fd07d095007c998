#pragma once

#include "core/measure/measure_command.h"
#include "core/quantity/model/polygon2d.h"

class WfChainInput;
class WfMeasurePolylineTracker;
class WfMeasureShapeTracker;

/// "measure_area": one item for each closed figure.
class WfMeasureAreaCommand : public WfMeasureCommand {
public:
    WfMeasureAreaCommand() : WfMeasureCommand(WfItemType::area, "MeasureArea") {}

    bool keyPress(QKeyEvent* event, OdResult& code) override;

private:
    std::unique_ptr<WfMeasureOptionPanel> createPanel() const override;
    bool measureFigure() override;

    /// In the panel's mode, which the user may change meanwhile: the chain outlives a visit to another mode.
    std::optional<WfPolygon2d> enterOutline(WfMeasurePolylineTracker& tracker, WfElevationCheck& elevation);
    std::optional<WfPolygon2d> enterInMode(WfMeasurePolylineTracker& tracker, WfElevationCheck& elevation);
    std::optional<WfPolygon2d> enterChain(WfMeasurePolylineTracker& tracker, WfElevationCheck& elevation);
    WfPolygon2d enterShape(WfMeasureShapeTracker& tracker, const QString& firstPrompt, const QString& secondPrompt);
    WfPolygon2d pickArea(WfElevationCheck& elevation);
    /// Tells the user what is wrong with it.
    bool isPlausible(const WfPolygon2d& outline);
    std::optional<OdGePoint3d> placeAreaLabel(WfMeasurePolylineTracker& tracker, const WfPolygon2d& outline);

    WfChainInput* m_chainInput = nullptr; ///< While a chain is entered.
};

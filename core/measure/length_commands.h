#pragma once

#include "core/measure/measure_command.h"
#include "core/quantity/model/polygon2d.h"

class WfMeasureLineTracker;

/// What the two commands for lengths share: a figure is a list of curves.
class WfLengthCommand : public WfMeasureCommand {
protected:
    explicit WfLengthCommand(const char* usageAction) : WfMeasureCommand(WfItemType::length, usageAction) {}

    /// Nothing unless the user wants to place labels himself.
    std::optional<OdGePoint3d> placeLengthLabel(WfMeasureTracker& tracker, const WfCurveList& curves);
    void recordCurves(const WfCurveList& curves, const WfElevationCheck& elevation,
                      const std::optional<OdGePoint3d>& labelPosition);
};

/// "measure_line": one item for each straight line, arc or picked segment.
class WfMeasureLineCommand : public WfLengthCommand {
public:
    WfMeasureLineCommand() : WfLengthCommand("MeasureLine") {}

private:
    std::unique_ptr<WfMeasureOptionPanel> createPanel() const override;
    bool measureFigure() override;
    WfCurveList pickLineOrArc(WfMeasureLineTracker& tracker);
    WfCurveList pickSegment(WfElevationCheck& elevation);
};

/// "measure_lines": one item for each chain of segments.
class WfMeasureLinesCommand : public WfLengthCommand {
public:
    WfMeasureLinesCommand() : WfLengthCommand("MeasureLines") {}

    void run(OdDbCommandContext& context) override;

private:
    std::unique_ptr<WfMeasureOptionPanel> createPanel() const override;
    bool measureFigure() override;
};

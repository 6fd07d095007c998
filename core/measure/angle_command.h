#pragma once

#include "core/measure/measure_command.h"

/// "measure_angle": one item for three points, of which the second is the vertex.
class WfMeasureAngleCommand : public WfMeasureCommand {
public:
    WfMeasureAngleCommand() : WfMeasureCommand(WfItemType::angle, "MeasureAngle") {}

private:
    bool measureFigure() override;
};

#pragma once

#include "core/measure/measure_command.h"

/// "measure_count": one item for all clicks of a run, or the item that was named after the command.
class WfMeasureCountCommand : public WfMeasureCommand {
public:
    WfMeasureCountCommand() : WfMeasureCommand(WfItemType::count, "MeasureCount") {}

private:
    bool measureFigure() override;
    bool settleName();

    QString m_name, m_imagePath;
};

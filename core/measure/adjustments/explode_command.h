#pragma once

#include "core/services/command.h"

/// "explode_drawing": takes the selected or else the picked entities apart, one level.
class WfExplodeDrawingCommand : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

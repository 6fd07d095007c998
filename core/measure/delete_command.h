#pragma once

#include "core/services/command.h"

/// "delete_measure": removes the parts of items whose marks are clicked at, or lie in a window.
class WfDeleteMeasureCommand : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

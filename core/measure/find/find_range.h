#pragma once

#include "core/services/command.h"
#include "kit/ge/point.h"

#include <functional>

/// What "select_range" has picked, for whoever has run it. One in the process.
struct WfFindRange {
    enum Purpose { FindText = 1, FindLegend = 2 };

    static WfFindRange& instance();

    Purpose purpose = FindText;
    bool isSelected = false;
    OdGePoint3d firstCorner, secondCorner; ///< In the layout's world, at z = 0.
    std::function<void()> whenSelected;    ///< Called once: the command may run later than it was asked for.
};

class WfToolInput;

/// Has the user pick two corners; every error passes.
void pickSearchRectangle(WfToolInput& input, OdGePoint3d& firstCorner, OdGePoint3d& secondCorner);

class WfSelectRangeCommand : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

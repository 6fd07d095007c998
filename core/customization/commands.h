#pragma once

#include "core/services/command.h"

/// "menu" and "cuiload": loads a customization file, and builds the ribbon anew.
class WfCmd_Menu : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

/// "cuiunload": unloads the groups that a pattern names, and builds the ribbon anew.
class WfCmd_CuiUnload : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

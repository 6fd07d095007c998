#pragma once

#include "core/services/command.h"

/// Gives the active viewport a visual style. The drawing keeps any; the kit shows all of them as a wireframe.
class WfCmd_VSCurrent : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

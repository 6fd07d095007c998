#pragma once

#include "core/services/command.h"

/// "layer": lists layers, or switches those that a pattern names.
class WfCmd_Layer : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

/// The commands of the layer dock, and those that switch layers, marks and the grey display.
std::vector<CommandEntry> layerCommandTable();

#pragma once

#include "core/services/command.h"

/// "layer": the dialog for the properties of all layers. Closing its window cancels the command and takes nothing back.
class WfCmd_Layer : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

/// The commands of the layer dock, and those that switch layers, marks and the grey display.
std::vector<CommandEntry> layerCommandTable();

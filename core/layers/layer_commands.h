#pragma once

#include "core/services/command.h"

/// The commands of the layer dock, and those that switch layers, marks and the grey display.
std::vector<CommandEntry> layerCommands();
/// "layer"
std::vector<CommandEntry> layerDialogCommands();

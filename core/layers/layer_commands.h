#pragma once

#include "core/console/command.h"

/// The commands of the layer dock, and those that switch layers, marks and the grey display.
std::vector<CommandEntry> layerCommandTable();

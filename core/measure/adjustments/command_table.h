#pragma once

#include "core/services/command.h"

/// The commands that change the drawing itself.
std::vector<CommandEntry> adjustmentCommands();

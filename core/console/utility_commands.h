#pragma once

#include "core/services/command.h"

/// Scripts, the console's own panels, and small helpers.
std::vector<CommandEntry> utilityCommands();

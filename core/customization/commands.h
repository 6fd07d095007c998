#pragma once

#include "core/services/command.h"

/// The commands that load and unload customization files.
std::vector<CommandEntry> customizationCommands();

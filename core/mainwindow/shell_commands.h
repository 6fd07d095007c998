#pragma once

#include "core/services/command.h"

/// "settings" and "switch_language".
std::vector<CommandEntry> settingsCommands();
/// The commands that show help, and what there is to know about the program.
std::vector<CommandEntry> informationCommands();

#pragma once

#include "core/services/command.h"

/// The measuring commands.
std::vector<CommandEntry> measureCommands();

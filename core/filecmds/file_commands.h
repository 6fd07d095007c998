#pragma once

#include "core/services/command.h"

/// The file commands.
std::vector<CommandEntry> fileCommands();

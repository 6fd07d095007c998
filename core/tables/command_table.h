#pragma once

#include "core/services/command.h"

/// The commands that extract tables.
std::vector<CommandEntry> tableCommands();

#pragma once

#include "core/services/command.h"

/// The table of the file commands, which the console module registers with its own.
std::vector<CommandEntry> fileCommandTable();

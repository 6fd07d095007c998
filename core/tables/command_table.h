#pragma once

#include "core/services/command.h"

/// The commands that extract tables, for the console module to register.
std::vector<CommandEntry> tableCommandTable();

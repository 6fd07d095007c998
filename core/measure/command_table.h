#pragma once

#include "core/services/command.h"

/// The measuring and annotating commands, for the console module to register.
std::vector<CommandEntry> measureCommandTable();

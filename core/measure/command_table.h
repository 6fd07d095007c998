#pragma once

#include "core/console/command.h"

/// The measuring and annotating commands, for the console module to register.
std::vector<CommandEntry> measureCommandTable();

#pragma once

#include "core/services/command.h"

/// The commands that plot the current layout, and show how it will look.
std::vector<CommandEntry> plotCommands();

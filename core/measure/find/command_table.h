#pragma once

#include "core/services/command.h"

/// The commands that find and extract symbols and texts.
std::vector<CommandEntry> findCommands();

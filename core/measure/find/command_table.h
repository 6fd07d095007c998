#pragma once

#include "core/services/command.h"

/// The commands that find and extract symbols and texts, for the console module to register.
std::vector<CommandEntry> findCommandTable();

#pragma once

#include "core/services/command.h"

/// The commands that write on a drawing.
std::vector<CommandEntry> annotationCommands();

#pragma once

#include "core/services/command.h"

/// The commands that work on a tab's selection: select, pselect, ai_selall, ai_deselect, _stretch, erase, dropgeom.
std::vector<CommandEntry> selectionCommands();

#pragma once

// The file commands are declared and defined in the file of their subject, which hands out their table lines.

#include "core/services/command.h"

std::vector<CommandEntry> openAndCloseCommands();
std::vector<CommandEntry> newDrawingCommands();
std::vector<CommandEntry> saveCommands();
std::vector<CommandEntry> conversionCommands();
std::vector<CommandEntry> exchangeCommands();
std::vector<CommandEntry> quantityDataCommands();
std::vector<CommandEntry> inspectionCommands();

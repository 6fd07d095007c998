#pragma once

#include "core/services/command.h"

/// "batch_print"
std::vector<CommandEntry> batchPrintCommands();

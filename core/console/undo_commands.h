#pragma once

#include "core/services/command.h"

/// "_u" and "_mredo". Both do nothing while a command that edits the drawing is under way.
std::vector<CommandEntry> undoCommands();

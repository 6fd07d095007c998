#pragma once

#include "core/services/command.h"

#include <optional>

/// The value of a system variable as text, truth values as "1" and "0"; nothing for an unknown name.
std::optional<QString> variableText(const OdDbCommandContext& context, const QString& name);

/// Asks for a new value of a variable and brings the views in line with it, or shows a read-only one. False for an
/// unknown name.
bool editVariable(OdDbCommandContext& context, const QString& name);

/// "setvar"
std::vector<CommandEntry> variableCommands();
/// "resetvars"
std::vector<CommandEntry> resetCommands();

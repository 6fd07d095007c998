#pragma once

#include "core/services/command.h"

/// "appload"
std::vector<CommandEntry> appLoadCommands();

/// Runs "appload" in the current drawing with one sub-command: "LOADSTARTUPSUITE" or the path of a module.
void runAppLoad(const QString& subCommand);

/// Answers what went wrong, or an empty text.
QString loadApplication(const QString& path);
/// Prints what went wrong, and answers whether it was loaded.
bool loadOrWarn(const QString& path);

/// The module files that are loaded when the program starts, as they are stored.
QStringList startupSuite();
void setStartupSuite(const QStringList& paths);
/// Stops at the first that fails.
bool loadStartupSuite(OdEdUserIO& io);
/// Stored paths that begin with "./" lie in the program's folder.
QString expandAppPath(const QString& path);
QString relativeAppPath(const QString& path);

inline constexpr char kAppFilters[] =
    "Apps (*.tx)|*.tx|Dlls  (*.dll)|*.dll|All Apps (*.tx *.txv *.dll *.so)|*.tx *.txv *.dll *.so||";

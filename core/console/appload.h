#pragma once

#include "core/services/command.h"

/// "appload": loads a module file that the user names. When the context's data "APPLOAD/SUBCOMMAND" holds an
/// ExStringIO, it loads the files named there instead, or for "LOADSTARTUPSUITE" those of the start-up suite.
class WfCmd_AppLoad : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

/// Runs "appload" in the current drawing with one sub-command: "LOADSTARTUPSUITE" or the path of a module.
void runAppLoad(const QString& subCommand);

/// Answers what went wrong, or an empty text.
QString loadApplication(const QString& path);
/// Loads the module files that are stored in the settings, and stops at the first that fails.
bool loadStartupSuite(OdEdUserIO& io);
/// Stored paths that begin with "./" lie in the program's folder.
QString expandAppPath(const QString& path);

#pragma once

#include "core/services/command.h"

/// Shows the settings dialog, and again after each height that the user showed in the drawing from there.
class WfCmd_Settings : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

class WfCmd_SwitchLanguage : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

class WfCmd_About : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

/// Opens the configured address "help" in the web browser.
class WfCmd_Help : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

class WfCmd_Feedback : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

class WfCmd_EULA : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

class WfCmd_Privacy : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

#pragma once

#include "core/services/command.h"

/// Plots the current layout on an installed printer, after its page set-up was shown.
class WfCmd_Plot : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

/// Page set-ups are changed in the plot dialog.
class WfCmd_PageSetup : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

class WfCmd_PrintPreview : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

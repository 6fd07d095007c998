#pragma once

#include "core/services/command.h"

// Both do nothing while a command that edits the drawing is under way.

/// "_u": takes back one step.
class WfCmd_Undo : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

/// "_mredo": asks how many steps to do again.
class WfCmd_Redo : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;

private:
    static int askSteps(OdEdUserIO& io);
};

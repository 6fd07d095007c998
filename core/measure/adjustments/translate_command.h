#pragma once

#include "core/services/command.h"

/// "translate_drawing": moves model space from a base point to a target, along with what sheets and views look at.
/// Marks stay where they are.
class WfTranslateDrawingCommand : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

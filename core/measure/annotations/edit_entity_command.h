#pragma once

#include "core/services/command.h"

/// "edit_entity": moves the selected texts from a base point to a target.
class WfEditEntityCommand : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

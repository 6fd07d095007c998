#pragma once

#include "core/services/command.h"

/// Collects what printing all framed sheets of a drawing needs. It prints nothing yet.
class WfCmd_BatchPrint : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

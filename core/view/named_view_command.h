#pragma once

#include "core/services/command.h"

/// Lists, saves, restores, deletes and edits the named views of a drawing, and looks from the standard directions.
class WfCmd_View : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

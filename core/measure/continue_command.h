#pragma once

#include "core/services/command.h"

/// "measure_continue": starts the tool of the selected item with that item.
class WfMeasureContinueCommand : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

/// "measure_hole": the areas have no holes yet. It keeps the name known to scripts and customized menus.
class WfMeasureHoleCommand : public WfBaseCommand {
public:
    void run(OdDbCommandContext&) override {}
};

#pragma once

#include "core/services/command.h"

/// Counts a symbol: the user picks a sample and says where to search, and gets a list of all occurrences.
class WfMeasureLegendCommand : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

/// The same for samples of several kinds, in a part of the drawing that is selected afterwards.
class WfMeasureLegendExCommand : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

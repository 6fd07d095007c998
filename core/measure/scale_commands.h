#pragma once

#include "core/services/command.h"

/// "scale_drawing": the measuring scales of the shown layout. After "NotSet" it first asks whether they are wanted.
class WfScaleDrawingCommand : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

/// "pick_legend_height": the size of new count marks, from a segment on the drawing.
class WfPickLegendHeightCommand : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

/// "pick_text_height": the same for the texts of new marks.
class WfPickTextHeightCommand : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

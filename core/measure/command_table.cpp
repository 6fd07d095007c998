#include "core/measure/command_table.h"

#include "core/measure/length_commands.h"
#include "core/measure/scale_commands.h"

/// They leave the drawing alone. Those that count as editing do so that one tool makes way for the next.
std::vector<CommandEntry> measureCommandTable() {
    return {
        editingCommand<WfMeasureLineCommand>("measure_line"),
        editingCommand<WfMeasureLinesCommand>("measure_lines"),
        editingCommand<WfScaleDrawingCommand>("scale_drawing"),
        editingCommand<WfPickLegendHeightCommand>("pick_legend_height"),
        editingCommand<WfPickTextHeightCommand>("pick_text_height"),
    };
}

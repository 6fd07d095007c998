#include "core/measure/command_table.h"

#include "core/measure/angle_command.h"
#include "core/measure/area_command.h"
#include "core/measure/continue_command.h"
#include "core/measure/count_command.h"
#include "core/measure/delete_command.h"
#include "core/measure/length_commands.h"
#include "core/measure/scale_commands.h"

/// Most leave the drawing alone. Those that count as editing do so that one tool makes way for the next.
std::vector<CommandEntry> measureCommands() {
    return {
        editingCommand<WfMeasureLineCommand>("measure_line"),
        editingCommand<WfMeasureLinesCommand>("measure_lines"),
        editingCommand<WfMeasureAreaCommand>("measure_area"),
        editingCommand<WfMeasureAngleCommand>("measure_angle"),
        editingCommand<WfMeasureCountCommand>("measure_count"),
        editingCommand<WfDeleteMeasureCommand>("delete_measure"),
        takeoverCommand<WfMeasureContinueCommand>("measure_continue"),
        takeoverCommand<WfMeasureHoleCommand>("measure_hole"),
        editingCommand<WfScaleDrawingCommand>("scale_drawing"),
        editingCommand<WfPickLegendHeightCommand>("pick_legend_height"),
        editingCommand<WfPickTextHeightCommand>("pick_text_height"),
    };
}

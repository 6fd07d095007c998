/*
 * Pairs each command name with the class that runs it. The table is built anew at each call, and
 * the names must differ from one another.
 */
#include "core/measure/adjustments/command_table.h"

#include "core/measure/adjustments/explode_command.h"
#include "core/measure/adjustments/export_to_drawing_command.h"
#include "core/measure/adjustments/translate_command.h"

std::vector<CommandEntry> adjustmentCommands() {
    return {
        editingCommand<WfTranslateDrawingCommand>("translate_drawing"),
        editingCommand<WfExplodeDrawingCommand>("explode_drawing"),
        editingCommand<WfExportToDrawingCommand>("export_to_drawing"),
    };
}

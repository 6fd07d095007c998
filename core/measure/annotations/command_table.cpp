#include "core/measure/annotations/command_table.h"

#include "core/measure/annotations/annotation_commands.h"
#include "core/measure/annotations/edit_entity_command.h"

std::vector<CommandEntry> annotationCommands() {
    return {
        editingCommand<WfLinearDimensionCommand>("linear_dim"),
        editingCommand<WfTextDimensionCommand>("text_dim", "T"),
        editingCommand<WfTextIndexDimensionCommand>("text_index_dim", "Ctrl+T"),
        editingCommand<WfCustomDimensionCommand>("custom_dim", "M"),
        editingCommand<WfEditEntityCommand>("edit_entity"),
    };
}

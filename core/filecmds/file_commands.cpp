#include "core/filecmds/file_commands.h"

#include "core/filecmds/commands_p.h"

std::vector<CommandEntry> fileCommandTable() {
    std::vector<CommandEntry> table;
    for (const auto& lines : {openAndCloseCommands(), newDrawingCommands(), saveCommands(), conversionCommands(),
                              exchangeCommands(), quantityDataCommands(), inspectionCommands()})
        table.insert(table.end(), lines.begin(), lines.end());
    return table;
}

OdDbDatabase& requireDrawing(OdDbCommandContext& context) {
    if (!context.database())
        throw OdError(eNoDatabase);
    return *context.database();
}

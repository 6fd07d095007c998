#include "core/filecmds/file_commands.h"

#include "core/filecmds/commands_p.h"

std::vector<CommandEntry> fileCommands() {
    return joinTables({openAndCloseCommands(), newDrawingCommands(), saveCommands(), conversionCommands(),
                       exchangeCommands(), quantityDataCommands(), inspectionCommands()});
}

#pragma once

#include "core/services/command.h"

class OdDbDatabase;
class WfQuantityDetailTable;

/// "export_to_drawing": writes the texts among the marks into the drawing, and saves that under a new name. The tab
/// goes on with the new file and an empty table; what was measured stays with the old one.
class WfExportToDrawingCommand : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
};

/// Adds a text for each part of the text items, in their layouts. Returns how many items were written.
int writeTextMarksToDrawing(OdDbDatabase& database, const WfQuantityDetailTable& table);

#pragma once

// The font and shape files that a drawing names.

#include "kit/db/record_ops.h"
#include "kit/text/text_font.h"

class OdDbDatabase;
struct ShapeData;

/// Asks the drawing's host; without one, only the built-in fonts are found.
OdFontFinder fontFinderOf(const OdDbDatabase* database);

struct FoundShape {
    const OdShxFont* font = nullptr; ///< Null when the file or the shape is missing.
    OdDbObjectId style;
    uint16_t number = 0;
};

/// DWG knows a shape by style and number, DXF by its name alone: such a one may be in any of the drawing's shape files.
FoundShape findShape(const ShapeData& shape, const OdDbDatabase* database, const OdFontFinder& finder);

/// For a writer: a copy of a shape entity with name, style and number. Null for other records, and when the shape
/// isn't found.
RecordPtr completedShape(const ObjectData& record, const OdDbDatabase& database);

#pragma once

#include "kit/db/records/header.h"

class OdDbDatabase;
class OdDbLoader;

/// Adds what every drawing has and this one lacks, and mends the links between these parts: the nine tables, layer "0",
/// the line types ByLayer, ByBlock and Continuous, a text and a dimension style, application "ACAD", an active viewport
/// record, model space and a paper space, a layout for each space and a space for each layout, begin and end of every
/// block, the overall viewport of the current paper space, the standard dictionaries, and the header's current records.
/// An empty database becomes a new drawing by it. Running it twice changes nothing.
void completeDrawing(OdDbLoader& loader);

/// For a writer: the header, with the extents of model space where a DXF file didn't state them.
HeaderData completeHeader(const OdDbDatabase& database);

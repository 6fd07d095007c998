#pragma once

class OdDbDatabase;

/// Adds the dictionaries and styles that other programs expect in every drawing, as far as they are missing.
void addStandardObjects(OdDbDatabase& database);

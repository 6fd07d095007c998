#pragma once

// Where a drawing's quantity data come from: its own file, that of another drawing, or a data file.

#include <QString>

class OdDbDatabase;

/// Before a drawing is read: false when its data are of a newer program and the user gives up. Changes no file.
bool checkDataFileVersion(const QString& drawing);
/// Backs up what lies under the drawing's name, and removes it.
void setAsideQuantityData(const QString& drawing);
/// After it was read: backs up data of another version, and then removes those of a newer one.
void setAsideOtherVersionData(const QString& drawing);

/// For a drawing without data, offers those of drawings of the same name. The caller loads them.
void offerCopyFromRecentDrawing(OdDbDatabase* database);

// These two ask for the source, and replace and reload the drawing's data. What it had is backed up.
void copyDataFromRecentDrawing(OdDbDatabase* database);
void loadDataFile(OdDbDatabase* database);

/// Asks for a name, and writes the drawing's data into a data file.
void exportDataFile(OdDbDatabase* database);

#pragma once

// Where a drawing's quantity data come from: its own file, that of another drawing, or a data file.

#include <QString>

class OdDbDatabase;

/// Before a drawing is read: false when its data are of a newer program and the user gives up. Changes no file.
bool checkDataFileVersion(const QString& drawing);
/// After it was read: backs up data of another version, and then removes those of a newer one.
void setAsideOtherVersionData(const QString& drawing);

/// For a drawing without data, offers those of drawings of the same name. True when the caller is to load them.
bool offerCopyFromRecentDrawing(OdDbDatabase* database);
/// For data that were loaded from elsewhere: where no mark lies on the drawing, that and the way out; else empty.
QString marksBesideText(OdDbDatabase* database);

// These two ask for the source, and replace and reload the drawing's data. What it had is backed up.
void copyDataFromRecentDrawing(OdDbDatabase* database);
void loadDataFile(OdDbDatabase* database);

/// Asks for a name, and writes the drawing's data into a data file.
void exportDataFile(OdDbDatabase* database);

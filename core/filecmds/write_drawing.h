#pragma once

// The ways from a database to a file. The old file stays whole until the new one is complete. What would be lost is
// named first, and a user who doesn't accept that raises OdEdCancel; failures raise OdError.

#include "kit/db/version.h"

#include <QString>

class OdDbDatabase;

struct WfSaveTarget {
    QString path;
    OdDb::SaveType type = OdDb::kDwg;
    OdDb::DwgVersion version = OdDb::kDHL_CURRENT;
};

/// The target as its name has it, which may have been typed after the format was chosen: no DXF text in a .dwg file.
WfSaveTarget matchedToSuffix(WfSaveTarget target);

/// Writes a copy: the drawing keeps its name, and stays edited.
void writeDatabase(const OdDbDatabase& database, const WfSaveTarget& target);
/// For a path that was chosen in a dialog: who agrees there to replace a drawing may not think of what was measured in
/// it.
void confirmReplacingMeasurements(OdDbDatabase& database, const QString& path);
/// Saves an open drawing, which goes on under that name, with its titles and its quantity data.
void saveDrawingAs(OdDbDatabase& database, const WfSaveTarget& target);
/// The part of it that leaves the quantity data alone.
void saveDrawingOnlyAs(OdDbDatabase& database, const WfSaveTarget& target);
/// The other part, for a drawing that has got another name: saves the data under that, or takes over what was measured
/// there when the drawing brings nothing and replaces the one in which that was.
void renameQuantityData(OdDbDatabase& database, bool isReplacing);

// The dialogs for a name and one of the six versions since 2000. The path is empty when the user gives up.
/// A drawing's own version is the best proposal for its copy: any other may hold less of it.
WfSaveTarget askDwgSaveAsPath(const QString& title, const QString& proposal,
                              OdDb::DwgVersion version = OdDb::kDHL_CURRENT);
WfSaveTarget askDxfSaveAsPath(const QString& title, const QString& proposal);

// Names for a copy of a drawing, which no file has yet.
QString defaultDwgPath(const QString& drawing);
QString defaultDxfPath(const QString& drawing);
QString suggestEditedFileName(const QString& drawing);

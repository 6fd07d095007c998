#pragma once

// Questions about a whole drawing, and changes of it, that several parts of the program share.

#include "kit/db/object_id.h"

#include <QRectF>
#include <QString>

class OdGeVector3d;

/// Whether the drawing holds objects of the "TCH_" classes, whose format is closed.
bool hasTangentObjects(const OdDbDatabase& database);
/// The visible entities of model space with a wide margin; (0, 0, -1, -1) when there are none. It looks into
/// every block reference, which takes seconds on a large drawing.
QRectF computeDrawingExtents(const OdDbDatabase& database);
/// `block` is the handle of a layout's block record, 0 for model space. Empty when there is no such layout.
QString layoutNameOfBlock(const OdDbDatabase& database, OdDbHandle block);

// These are no edits.
void switchToModelLayout(OdDbDatabase& database);
/// To the model, or to the first sheet that holds something where the model holds nothing.
void switchToLayoutWithContent(OdDbDatabase& database);
void resetUcsToWorld(OdDbDatabase& database);

/// Sheets, named views and the stored one show what they did before; see keepDrawingInSight(). Returns how many
/// entities refused to move.
int translateModelSpace(OdDbDatabase& database, const OdGeVector3d& displacement);

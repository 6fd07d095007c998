#pragma once

// The way of a drawing onto the screen, and off it.

#include <QString>

class IqView;
class OdDbCommandContext;
class OdDbDatabase;

/// Reads a drawing, shows it, and loads its quantity data; one that is open only comes to the front. Failures are told
/// to the user. Returns the milliseconds until it stood on the screen, 0 when nothing was read.
int openDrawingFile(OdDbCommandContext& context, const QString& path);

/// Tells the user, in the drawing's console tab if it has one, what was repaired and what could not be read.
void tellAboutDamage(OdDbDatabase* database);

/// The drawing that is open under that path, other than in a comparison; null when there is none.
OdDbDatabase* findOpenDrawing(const QString& path);
/// Before a drawing is opened: where it is open in an older state, offers to close that, lest it be measured.
void offerNewRevision(const QString& path);
/// When it is, it becomes the current drawing and the most recent one.
bool isDrawingAlreadyOpen(const QString& path);

/// Gives the drawing a console tab and a view, and makes it the current one. `tabPath` is for a drawing without a
/// file. Null, with a warning, when there is no view system.
IqView* showDrawing(OdDbDatabase* database, const QString& tabPath = {});
/// Lets the user match layouts where they differ, and loads the quantity document of a drawing that was just shown.
void loadQuantityData(OdDbDatabase* database);

/// False when the user wants to keep it.
bool closeDrawing(OdDbDatabase* database);

/// Whether the drawing is shown in an ordinary tab, rather than in a print preview or a comparison.
bool isShownInTab(OdDbDatabase* database);

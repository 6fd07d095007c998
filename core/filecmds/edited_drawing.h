#pragma once

// Saving what the user or an adjustment has changed. An adjusted drawing is never written over its own file.

class OdDbDatabase;

/// For adjustments, after they have changed the drawing: offers to save a copy. Only the first one asks; what is still
/// unsaved is offered again at the close.
void saveEditedDrawingAs(OdDbDatabase* database);

/// Whether an adjustment's changes are unsaved.
bool isEditedCopyOwed(OdDbDatabase* database);
/// The offer at the close. True once the copy is written or the user has said no to it; false keeps the drawing open.
bool offerSaveEditedDrawing(OdDbDatabase* database);

#pragma once

// Reading and switching the layers of a drawing. An operation that switches is one step of undo and no edit. Each shows
// its result in the drawing's views and broadcasts layerChanged. GUI thread only.

#include "kit/db/object_id.h"

#include <QMap>
#include <QString>

class WfQuantityDetailItem;

/// The keys of these maps are the layers' names, escaped for XML. A null drawing gives empty maps.
using WfLayerStates = QMap<QString, bool>;
QMap<QString, OdDbObjectId> layerRecords(const OdDbDatabase* drawing);
WfLayerStates layerOnStates(const OdDbDatabase* drawing);
WfLayerStates layerThawedStates(const OdDbDatabase* drawing);

/// The layers on which an entity shows: its own, then those of the references to its block. `path` is the entity,
/// followed by what holds it as in WfPickRecord, if that is known. A piece of a dimension stands for the dimension. For
/// an entity of an external reference they are the host's.
OdDbObjectIdArray entityLayerIds(const OdDbObjectIdArray& path);

/// Whether the marks of measured items lie on it.
bool isMarkLayer(OdDbObjectId layer);

void setLayersOn(OdDbDatabase& drawing, const OdDbObjectIdArray& layers, bool on);
void hideEntityLayers(const OdDbObjectIdArray& path);
/// Of the drawing's own layers only the entity's stay on.
void keepEntityLayers(OdDbDatabase& drawing, const OdDbObjectIdArray& path);
void hideItemLayer(OdDbDatabase& drawing, const WfQuantityDetailItem& item);
/// Of the layers of marks only the item's stays on.
void keepItemLayer(OdDbDatabase& drawing, const WfQuantityDetailItem& item);
/// The marks follow.
void setAllLayersOn(OdDbDatabase& drawing, bool on);
/// Leaves alone the layers of marks and those that the maps don't know.
void restoreLayerStates(OdDbDatabase& drawing, const WfLayerStates& on, const WfLayerStates& thawed);
/// No step of undo. The quantity document remembers it; without one nothing happens.
void setMarkVisible(OdDbDatabase& drawing, bool visible);
/// Where they are hidden as a whole. Layers that were switched off one by one stay so.
void showMarks(OdDbDatabase& drawing);
/// For an item that is new: who doesn't see its marks measures twice. No step of undo.
void showItemMarks(OdDbDatabase& drawing, const WfQuantityDetailItem& item);

/// These two neither paint nor broadcast. Freezing the current layer raises eCannotFreezeCurrentLayer.
void setLayerOn(OdDbObjectId layer, bool on);
void setLayerFrozen(OdDbObjectId layer, bool frozen);
/// Shows switched layers in the drawing's views, before it returns.
void refreshDrawingDisplay(OdDbDatabase& drawing);

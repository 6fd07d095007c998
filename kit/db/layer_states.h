#pragma once

#include "kit/base/error.h"

class OdDbDatabase;

/// Named snapshots of all properties of all layers, kept in the drawing where other programs look for them.
namespace OdDbLayerState {

bool has(const OdDbDatabase& database, const OdString& name);
/// Replaces a state of that name. `mask` tells other programs what to restore, and is only stored.
void save(OdDbDatabase& database, const OdString& name, int mask);
/// Can be undone, but is no reason to save. Layers that the state doesn't know stay as they are, and the current layer
/// stays thawed. Both answer eKeyNotFound.
OdResult restore(OdDbDatabase& database, const OdString& name);
OdResult remove(OdDbDatabase& database, const OdString& name);

} // namespace OdDbLayerState

#pragma once

// Questions about entities as they stand inside block references. Lists that go with a chain of references hold the
// outermost first.

#include "core/drawing/pick_record.h"
#include "kit/db/accessors/entity.h"
#include "kit/ge/extents.h"

#include <QList>

#include <unordered_map>

class OdGsView;

/// The box of what an entity draws; not valid when there is nothing. With a view, points, rays and construction lines
/// get a size that suits its field.
OdGeExtents3d entityExtents(const OdDbDatabase& database, OdDbHandle handle, const OdGsView* view = nullptr);

/// The number of entities in a space none of which draws anything; 0 when one does.
int countWithoutPicture(const OdDbDatabase& database, OdDbObjectId space);

OdCmEntityColor effectiveColor(const OdDbEntity& entity, const std::vector<OdCmEntityColor>& referenceColors,
                               const std::vector<OdCmEntityColor>& referenceLayerColors);
/// By layer is resolved, by block is not.
OdDbObjectId effectiveLinetype(const OdDbEntity& entity);
/// The width at the start of a polyline; without one, a tenth of the line weight's code.
double polylineWidth(const OdDbEntity& entity, const std::vector<OdLineWeight>& referenceWeights);

/// The same through the references of a pick. Without an entity: black, null and 0.
OdCmEntityColor pickedEntityColor(const WfPickRecord& picked);
OdDbObjectId pickedEntityLinetype(const WfPickRecord& picked);
double pickedPolylineWidth(const WfPickRecord& picked);

struct LayerState {
    bool isOn = false; ///< Frozen or not.
    bool isLayerZero = false;
};
using LayerStateMap = std::unordered_map<OdDbObjectId, LayerState>;

LayerStateMap layerStateMap(const OdDbDatabase& database);
/// What lies on layer "0" goes with the innermost reference on another layer.
bool isOnVisibleLayer(const EntityData& entity, const std::vector<const EntityData*>& references,
                      const LayerStateMap& layers);

/// Every visible entity of model space in drawing order, with the contents and attributes of block references in
/// their place.
QList<WfPickRecord> collectModelSpaceEntities(const OdDbDatabase& database);

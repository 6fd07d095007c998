#pragma once

#include "kit/base/span.h"
#include "kit/db/object_id.h"

#include <map>
#include <set>

struct EntityData;
struct ExternalDrawing;

/// How much of something the layers let through. What is thawed may still be off.
enum class WfLayerSight : uint8_t { Off, Frozen, Seen };

/// Tells it for entities as the layers are now. A layer that is off hides only what lies on it: of a reference all may
/// be seen but what has the reference's own layer. Remembers blocks, so take a new one after a layer was switched.
class WfLayerSights {
public:
    WfLayerSights() = default;
    /// Looks at nothing but these, which a viewport has frozen for itself.
    explicit WfLayerSights(const OdDbObjectIdArray& frozenInViewport)
        : m_isOfViewport(true), m_frozenInViewport(frozenInViewport.begin(), frozenInViewport.end()) {}

    WfLayerSight of(OdDbObjectId entity) { return of(OdSpan<const OdDbObjectId>(&entity, 1)); }
    /// The last one, with the references that nest it before it.
    WfLayerSight of(OdSpan<const OdDbObjectId> path);

private:
    struct Layer {
        bool isOff = false, isFrozen = false;
    };

    Layer layerOf(const EntityData& entity, const Layer* container);
    OdDbObjectId layerInHost(OdDbObjectId layer);
    WfLayerSight sightOf(const EntityData* entity, const Layer* container);
    WfLayerSight contentsOf(OdDbObjectId block, const Layer& container);

    bool m_isOfViewport = false;
    std::set<OdDbObjectId> m_frozenInViewport;
    std::map<std::pair<OdDbObjectId, bool>, WfLayerSight> m_known; ///< By block, and whether what holds it is off.
    int m_depth = 0;
    const OdDbDatabase* m_database = nullptr; ///< That of the last layer.
    const ExternalDrawing* m_external = nullptr;
};

#pragma once

// What programs keep beside the fields of an entity, in extended data and in its extension dictionary. All of it only
// reads, and is safe on any thread.

#include "kit/base/span.h"
#include "kit/db/records/shapes.h"

/// Whether its size follows the annotation scale.
bool isAnnotative(const EntityData& entity);
/// The annotation scales that it has a representation in, as objects with a ScaleData; none when it isn't annotative.
OdDbObjectIdArray annotationScalesOf(const EntityData& entity);
/// The one that a viewport has, as an object with a ScaleData; null when it names none.
OdDbObjectId annotationScaleOf(const struct ViewportData& viewport);
/// The scale whose objects alone model space or a viewport shows; null where all scales show.
OdDbObjectId onlyScaleShown(const OdDbDatabase& database);
OdDbObjectId onlyScaleShown(const struct ViewportData& viewport);
/// Whether something that is represented in these scales is hidden where only another one shows.
bool areOtherScales(OdSpan<const OdDbObjectId> scales, OdDbObjectId onlyShown);
/// The same for an entity, given with the references that it lies in: each of them may hide it.
bool isOfOtherScale(OdSpan<const OdDbObjectId> path, OdDbObjectId onlyShown);
/// The factor of an annotation scale (an object with a ScaleData), paper to drawing; nothing when the entity has no
/// representation at that scale.
std::optional<double> annotationFactorOf(const EntityData& entity, OdDbObjectId scale);

/// Whether a dimension or leader follows the geometry that it belongs to.
bool isAssociative(OdDbObjectId entity);

struct OdDbHyperlink {
    OdString name, description, subLocation;
};
/// The first one; nothing when there is none.
std::optional<OdDbHyperlink> hyperlinkOf(const EntityData& entity);

/// Where the lines of a pattern start, in the hatch's plane.
OdGePoint2d patternOriginOf(const HatchData& hatch);
/// What shows between the lines of a pattern; of method none when nothing does.
OdCmEntityColor patternBackgroundOf(const HatchData& hatch);

/// What a viewport shows otherwise than a layer says; nothing where it agrees.
struct OdDbLayerOverride {
    std::optional<OdCmEntityColor> color;
    std::optional<OdCmTransparency> transparency;
    std::optional<int16_t> lineWeight;
    std::optional<OdDbObjectId> linetype;

    bool isEmpty() const { return !color && !transparency && !lineWeight && !linetype; }
};
OdDbLayerOverride layerOverrideOf(const struct LayerData& layer, OdDbObjectId viewport);

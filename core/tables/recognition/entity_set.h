#pragma once

#include "core/drawing/pick_record.h"
#include "core/tables/recognition/options.h"
#include "core/tables/recognition/records.h"
#include "kit/ge/matrix.h"

#include <functional>
#include <unordered_set>

using WfEntityIds = std::unordered_set<OdDbObjectId>;

/// The picked entities as one run of recognition sees them: in the plane of one coordinate system. It doesn't own the
/// records, and changes none of them.
class WfTableEntitySet {
public:
    /// `toPlane` is from the world of the picks; its z is dropped.
    WfTableEntitySet(const WfPickRecords& records, const OdGeMatrix3d& toPlane);

    /// A star for each mark: a reference to a block of two crossing strokes between four dots. The marks leave the set.
    WfTableTexts collectSymbolTexts();

    /// Only those of line entities, sorted by their left ends.
    WfTableLines collectLines() const;
    /// Also the straight pieces of polylines and the centre lines of traces. `arrowheads` gets the axes of filled ones.
    WfTableLines collectAllLines(const WfEntityIds& excluded, WfTableLines& arrowheads) const;
    /// Without empty ones, those that draw nothing, and repetitions.
    WfTableTexts collectTexts(const WfTableIdentifyOptions& options) const;
    /// Circles, also those that polylines and hatches draw, and arcs of single polyline segments.
    std::vector<WfTableArc> collectArcs() const;

    /// For each entity, with the map from its own coordinates to the plane. Old 2-D polylines come in the light form,
    /// but splines among them, which are no lines of a table, don't.
    void forEach(
        const std::function<void(const EntityData& entity, OdDbObjectId id, const OdGeMatrix3d& toPlane)>& visit) const;

private:
    std::vector<const WfPickRecord*> m_records;
    OdGeMatrix3d m_toPlane;
};

#include "core/measure/match_filter.h"

#include "core/drawing/drawing_helpers.h"
#include "core/drawing/pick_record.h"
#include "core/services/iq_view.h"
#include "kit/db/accessors/entity.h"
#include "kit/db/database.h"
#include "kit/db/records/all.h"
#include "kit/gs/device.h"
#include "kit/gs/view.h"

namespace {

struct Look {
    OdCmEntityColor color;
    OdDbObjectId linetype;
    double width;
};

Look lookOf(const WfPickRecord& entity) {
    return {pickedEntityColor(entity), pickedEntityLinetype(entity), pickedPolylineWidth(entity)};
}

WfPickRecord recordOf(const OdGiEntityPath& path) {
    WfPickRecord record;
    record.entity = path.entity.open<OdDbEntity>();
    for (const OdGiEntityPath* step = &path; step; step = step->container)
        record.path.push_back(step->entity);
    return record;
}

/// References are judged by what is in them; the parts of a dimension or the like go with the whole.
bool isJudged(const OdGiEntityPath& path, const OdDbDatabase& database) {
    if (path.entity.database() != &database || !path.entity.data<EntityData>() ||
        path.entity.data<BlockReferenceData>())
        return false;
    const OdGiEntityPath* outermost = &path;
    while (outermost->container) {
        outermost = outermost->container;
        if (!outermost->entity.data<BlockReferenceData>())
            return false;
    }
    return outermost->entity.ownerId() == database.getModelSpaceId();
}

bool hasWidth(OdDbObjectId entity) {
    const OdDbKind kind = entity.data()->kind;
    return kind == OdDbKind::Line || kind == OdDbKind::Arc || kind == OdDbKind::Polyline ||
           kind == OdDbKind::Polyline2d;
}

bool matches(const OdGiEntityPath& path, const Look& sample, WfMatchCriteria criteria) {
    const Look look = lookOf(recordOf(path));
    return (!criteria.color || look.color == sample.color) &&
           (!criteria.linetype || look.linetype == sample.linetype) &&
           (!criteria.width || !hasWidth(path.entity) || std::abs(look.width - sample.width) <= 1e-10);
}

void setFilter(IqView& view, const OdGsView::DisplayFilter& filter) {
    const OdGsDevice* device = view.getGsDevice();
    for (int index = 0; device && index < device->numViews(); ++index)
        device->viewAt(index)->setDisplayFilter(filter);
    view.requestPaint();
}

} // namespace

void collectMatchingEntities(IqView& view, const WfPickRecord& sample, WfMatchCriteria criteria) {
    if (!sample.entity || !(criteria.color || criteria.width || criteria.linetype))
        return;
    setFilter(view, [database = view.getDatabase(), look = lookOf(sample), criteria](const OdGiEntityPath& path) {
        return !isJudged(path, *database) || matches(path, look, criteria);
    });
}

void clearMatchFilter(IqView& view) {
    setFilter(view, {});
}

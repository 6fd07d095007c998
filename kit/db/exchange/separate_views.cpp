#include "kit/db/exchange/separate_views.h"

#include "kit/db/accessors/layout.h"
#include "kit/db/database.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/geometry/transform.h"
#include "kit/db/notices.h"
#include "kit/db/records/texts.h"
#include "kit/ge/matrix.h"

namespace {

bool isBound(OdDbObjectId id) {
    const auto* reference = id.data<BlockReferenceData>();
    return reference && !reference->extra->onlyInViewport.isNull();
}

std::vector<const ViewportData*> windowsOf(const OdDbDatabase& database) {
    std::vector<const ViewportData*> windows;
    for (const OdDbObjectId layout : database.layouts())
        for (const OdDbObjectId id : layout.open<OdDbLayout>()->viewportIds())
            if (const auto* window = id.data<ViewportData>(); window->width > 0 && window->height > 0)
                windows.push_back(window);
    return windows;
}

/// So long that no window that looks at one thing of this size sees the next one, from whichever side it looks.
OdGeVector3d stepBetween(double size, const std::vector<const ViewportData*>& windows) {
    constexpr double kLeastSine = 0.1;
    OdGeVector3d best;
    double bestSine = kLeastSine;
    for (const OdGeVector3d& way : {OdGeVector3d(1, 0, 0), {0, 1, 0}, {2, 1, 0}, {1, -2, 0}}) {
        double sine = 1;
        for (const ViewportData* window : windows) {
            const OdGeVector3d sight = window->camera.direction.normalOr(OdGeVector3d::kZAxis);
            sine = std::min(sine, way.normal().crossProduct(sight).length());
        }
        if (best == OdGeVector3d() || sine > bestSine + 1e-6) {
            best = way.normal();
            bestSine = std::max(sine, kLeastSine);
        }
    }
    double widest = 0;
    for (const ViewportData* window : windows)
        widest = std::max(widest, window->camera.height * std::hypot(1, window->width / window->height));
    return best * ((size + widest) / bestSine);
}

} // namespace

void odSeparateViews(const OdDbDatabase& database, OdDbRecordCopies& copies, OdDbNotices& notices) {
    if (database.fileInfo().viewReferences == OdDb::vUnknown)
        return;
    const OdDbObjectIdArray& entities = database.getModelSpaceId().data<BlockRecordData>()->entities;
    OdGeExtents3d views;
    for (const OdDbObjectId id : entities)
        if (isBound(id))
            views.addExt(extentsOf(*id.data<EntityData>(), &database));
    if (!views.isValidExtents())
        return;

    const OdGeExtents3d model = extentsOfBlock(database.getModelSpaceId());
    const bool hasModel = model.isValidExtents();
    const double size = std::max(views.diagonal().length(), hasModel ? model.diagonal().length() : 0);
    const OdGeVector3d step = stepBetween(size, windowsOf(database));
    // The model itself, where there is one, comes first in the row.
    OdGeVector3d shift = hasModel ? model.center() - views.center() + step : OdGeVector3d();

    std::map<OdDbObjectId, OdGeVector3d> shifts;
    for (const OdDbObjectId id : entities) {
        if (!isBound(id))
            continue;
        const auto& reference = *id.data<BlockReferenceData>();
        const OdDbObjectId window = reference.extra->onlyInViewport;
        if (!window.data<ViewportData>()) {
            copies.copyOf<EntityData>(id).invisible = true; // as it was in all the others
            continue;
        }
        if (shifts.try_emplace(window, shift).second) {
            copies.copyOf<ViewportData>(window).camera.target += shift;
            shift += step;
        }
        const OdGeMatrix3d matrix = OdGeMatrix3d::translation(shifts.at(window));
        (void)transformRecord(copies.copyOf<EntityData>(id), matrix);
        for (const OdDbObjectId attribute : reference.attributes)
            if (attribute.data<AttributeData>())
                (void)transformRecord(copies.copyOf<EntityData>(attribute), matrix);
        notices.add(OdDbNotices::Converted, "view of a model to a block that model space shows, too");
    }
}

#include "core/measure/adjustments/explode_helper.h"

#include "core/services/exception_guard.h"
#include "core/services/text_helpers.h"
#include "kit/db/geometry/edges.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/host_services.h"
#include "kit/ge/polygon.h"

#include <numeric>

namespace {

struct LoopShape {
    explicit LoopShape(const HatchLoopData& loop) {
        constexpr double kDeviation = 1e-4; // Of the loop's size.
        forEachEdge(loop, [this](const OdGeCurve3d& edge) { box.addExt(edge.extents().convert2d()); });
        if (!box.isValidExtents())
            return;
        deviation = kDeviation * box.diagonal().length();
        outline = polygonOf(loop, deviation);
        area = std::abs(odSignedArea(outline));
    }

    bool contains(const LoopShape& other) const {
        return area > 0 && box.contains(other.box) && odPolygonContainsPolygon(outline, other.outline, 2 * deviation);
    }

    OdGePoint2dArray outline;
    OdGeExtents2d box;
    double area = 0, deviation = 0;
};

} // namespace

std::vector<std::vector<size_t>> hatchLoopGroups(const HatchData& hatch) {
    const std::vector<LoopShape> shapes(hatch.loops.begin(), hatch.loops.end());
    std::vector<size_t> largestFirst(shapes.size());
    std::iota(largestFirst.begin(), largestFirst.end(), 0);
    std::stable_sort(largestFirst.begin(), largestFirst.end(),
                     [&](size_t a, size_t b) { return shapes[a].area > shapes[b].area; });

    std::vector<std::vector<size_t>> groups;
    for (const size_t index : largestFirst) {
        const auto around = std::find_if(groups.begin(), groups.end(), [&](const std::vector<size_t>& group) {
            return shapes[group.front()].contains(shapes[index]);
        });
        if (around == groups.end())
            groups.push_back({index});
        else
            around->push_back(index);
    }
    for (std::vector<size_t>& group : groups)
        std::sort(group.begin(), group.end());
    return groups;
}

void WfExplodeHelper::explodeEntities(const OdDbObjectIdArray& entities) {
    const OdDbUndoBlock step(m_database);
    Replacements exploded;
    const auto keepDrawOrder = [&] {
        for (const auto& [block, replacements] : exploded)
            odKeepDrawOrder(block, replacements);
    };
    try {
        explodeEach(entities, exploded);
    } catch (...) {
        keepDrawOrder(); // The user may have cancelled the rest.
        throw;
    }
    keepDrawOrder();
}

void WfExplodeHelper::explodeEach(const OdDbObjectIdArray& entities, Replacements& exploded) {
    constexpr size_t kFewEntities = 10;
    const OdDbScopedMeter meter(m_database.appServices());
    OdProgress progress(entities.size() > kFewEntities ? meter.get() : nullptr, {}, entities.size());
    for (const OdDbObjectId id : entities) {
        progress.advance();
        const OdDbEntityPtr entity = id.open<OdDbEntity>();
        const auto* block = id.ownerId().data<BlockRecordData>();
        if (!entity || !block)
            continue;
        const size_t before = block->entities.size();
        bool isExploded = false;
        m_database.startTransaction();
        try {
            isExploded = explodeEntity(*entity) && m_database.erase(id) == eOk;
        } catch (...) {
            isExploded = false;
            logInfo("Error: unknown error type. " + QString::number(id.handle(), 16) + ' ' + currentExceptionText());
        }
        // Without its erasure the drawing would hold everything twice.
        isExploded ? m_database.endTransaction() : m_database.abortTransaction();
        if (!isExploded)
            continue;
        ++m_explodedCount;
        exploded[id.ownerId()].push_back({id, {block->entities.begin() + long(before), block->entities.end()}});
    }
}

bool WfExplodeHelper::explodeEntity(const OdDbEntity& entity) {
    if (entity.data().is<BlockReferenceData>())
        return explodeBlockReference(entity);
    if (const auto* hatch = entity.data().as<HatchData>())
        return splitHatch(*hatch);
    return entity.data().kind == OdDbKind::ProxyEntity && explodeProxy(entity);
}

bool WfExplodeHelper::explodeBlockReference(const OdDbEntity& reference) {
    const OdResult result = reference.explodeToOwnerSpace();
    if (result != eOk)
        logInfo("******Error: explode block failed. " + QString::number(reference.objectId().handle(), 16));
    return result == eOk;
}

bool WfExplodeHelper::splitHatch(const HatchData& hatch) {
    const std::vector<std::vector<size_t>> groups = hatchLoopGroups(hatch);
    if (groups.size() < 2)
        return false;
    const RecordPtr emptied = detachedCopy(hatch);
    std::vector<HatchLoopData> loops = std::exchange(emptied->as<HatchData>()->loops, {});
    for (const std::vector<size_t>& group : groups) {
        const RecordPtr part = detachedCopy(*emptied);
        auto& partHatch = *part->as<HatchData>();
        for (const size_t index : group)
            partHatch.loops.push_back(std::move(loops[index]));
        m_database.appendEntity(hatch.owner, std::move(partHatch));
    }
    return true;
}

bool WfExplodeHelper::explodeProxy(const OdDbEntity& proxy) {
    std::vector<OdDbEntityPtr> pieces;
    if (proxy.explode(pieces) != eOk || pieces.empty())
        return false;
    for (const OdDbEntityPtr& piece : pieces)
        m_database.appendEntity(proxy.ownerId(), std::move(*piece->edit()));
    return true;
}

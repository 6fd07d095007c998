#include "core/selection/centre_history.h"

#include "core/quantity/marks/mark_manager.h"
#include "core/quantity/model/detail_item.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/selection/view_cursor.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view.h"
#include "kit/db/accessors/entity.h"
#include "kit/db/database.h"
#include "kit/db/geometry/edges.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/geometry/snap_points.h"
#include "kit/db/records/symbols.h"
#include "kit/gs/view.h"

#include <unordered_set>

namespace {

constexpr size_t kMostCentres = 8;
constexpr size_t kCentresAtStart = 7;
constexpr size_t kDeepestNesting = 9;
/// Entities and edges: about two milliseconds of work.
constexpr int kSearchBudget = 20000;

bool mayHaveCentre(const EntityData& entity) {
    const auto* polyline = entity.as<PolylineData>();
    return polyline ? !polyline->bulges.empty() : entity.is<CircularData>() || entity.is<EllipseData>();
}

/// Finds the first centres of a space, in its coordinates.
class CentreSearch {
public:
    explicit CentreSearch(OdDbObjectId space) { walk(space, {}); }

    std::vector<WfSnapCentreEntry> found;

private:
    bool isDone() const { return found.size() >= kCentresAtStart || m_budget <= 0; }

    void walk(OdDbObjectId blockId, const OdGeMatrix3d& toSpace) {
        const auto* block = blockId.data<BlockRecordData>();
        if (!block || m_path.size() >= kDeepestNesting || m_withoutCentres.count(blockId))
            return;
        const size_t before = found.size();
        for (auto id = block->entities.begin(); id != block->entities.end() && !isDone(); ++id) {
            --m_budget;
            m_path.insert(m_path.begin(), *id);
            if (const auto* entity = id->data<EntityData>())
                visit(*entity, toSpace);
            m_path.erase(m_path.begin());
        }
        if (found.size() == before)
            m_withoutCentres.insert(blockId);
    }

    void visit(const EntityData& entity, const OdGeMatrix3d& toSpace) {
        const auto* reference = entity.as<BlockReferenceData>();
        if ((!reference && !mayHaveCentre(entity)) || !isShown(entity))
            return;
        if (reference)
            return walk(reference->block, toSpace * blockTransformOf(*reference));
        forEachEdge(entity, nullptr, [&](const OdGeCurve3d& edge) {
            --m_budget;
            if (const std::optional<OdGePoint3d> centre = centreOf(edge); centre && found.size() < kCentresAtStart)
                found.push_back({toSpace * *centre, {m_path}});
        });
    }

    OdDbObjectIdArray m_path;
    std::unordered_set<OdDbObjectId> m_withoutCentres;
    int m_budget = kSearchBudget;
};

bool isMarkShown(int itemId, const WfQuantityModel* document) {
    const WfQuantityDetailItem* item = document ? document->detailTable()->itemById(itemId) : nullptr;
    const auto* layer = item ? marksOf(document)->markLayerId(item->layerName()).data<LayerData>() : nullptr;
    return layer && !layer->off && !layer->frozen;
}

} // namespace

bool WfSnapSource::isShown(OdDbDatabase* database) const {
    return itemId != 0 ? isMarkShown(itemId, quantityModelOf(database)) : isSeen(path, viewport);
}

bool WfCentreHistory::remember(WfSnapCentreEntry entry) {
    const auto isSame = [&](const WfSnapCentreEntry& known) { return known.point.isEqualTo(entry.point, 1e-9); };
    if (std::any_of(m_entries.begin(), m_entries.end(), isSame))
        return false;
    if (m_entries.size() == kMostCentres)
        m_entries.erase(m_entries.begin());
    m_entries.push_back(std::move(entry));
    return true;
}

bool WfCentreHistory::prune(OdDbDatabase* database) {
    const size_t before = m_entries.size();
    const auto isGone = [&](const WfSnapCentreEntry& entry) { return !entry.source.isShown(database); };
    m_entries.erase(std::remove_if(m_entries.begin(), m_entries.end(), isGone), m_entries.end());
    return m_entries.size() != before;
}

void WfCentreHistory::rebuild(const IqView& view) {
    m_entries.clear();
    const OdDbDatabase& database = *view.getDatabase();
    const CentreSearch inModel(database.getModelSpaceId());
    for (const int viewport : viewportsToSearch(view)) {
        const WfViewCursor cursor(view, viewport, {});
        for (WfSnapCentreEntry& entry :
             viewport == 0 ? CentreSearch(view.activeLayoutBlockId()).found : std::vector(inModel.found)) {
            entry.source.viewport = cursor.viewportId();
            if (cursor.shows(entry.point) && entry.source.isShown(view.getDatabase()))
                remember({cursor.worldToLayout() * entry.point, entry.source});
        }
    }
}

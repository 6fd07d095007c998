#include "core/selection/grip_manager.h"

#include "core/drawing/view_queries.h"
#include "core/quantity/marks/draw_flags_guard.h"
#include "core/quantity/marks/mark_manager.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/selection/snap_marker.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "core/services/options.h"
#include "kit/db/accessors/entity.h"
#include "kit/db/accessors/grip_points.h"
#include "kit/db/database.h"
#include "kit/db/host_services.h"
#include "kit/gi/draw_context.h"

#include <QPointF>

namespace {

constexpr double kSamePoint = 1e-4;

int setting(const OdDbDatabase& database, const char* name) {
    return database.appServices()->variable(name).getInt16();
}

template <class Test> void eraseIf(std::vector<WfExGripData>& grips, Test test) {
    grips.erase(std::remove_if(grips.begin(), grips.end(), test), grips.end());
}

} // namespace

/// All grips, as squares that keep their size on the screen. Views may hold it longer than the manager does.
class WfGripManager::Drawable : public OdGiDrawable {
public:
    uint32_t setAttributes(OdGiSubEntityTraits*) const override { return kDrawableViewDependent; }
    bool worldDraw(OdGiWorldDraw*) const override { return false; }

    void viewportDraw(OdGiViewportDraw* context) const override {
        const WfDrawFlagsGuard inColor(*context);
        OdGiSubEntityTraits& traits = context->subEntityTraits();
        traits.setFillType(kOdGiFillAlways);
        traits.setLineWeight(0);
        const OdGeMatrix3d toEye = context->viewport().getWorldToEyeTransform();
        for (const WfExGripData& grip : grips) {
            if (paper && context->viewport().gsView() != (grip.entity.isNull() ? paper : activeView))
                continue;
            traits.setLayer(grip.layer);
            traits.setColor(grip.isHot ? hotColor : warmColor);
            const double half = size * screenPixelAt(*context, grip.point);
            const OdGePoint3d centre = toEye * grip.point;
            const OdGeVector3d x(half, 0, 0), y(0, half, 0);
            const OdGePoint3d square[] = {centre - x - y, centre + x - y, centre + x + y, centre - x + y};
            context->geometry().polygonEye(square);
        }
    }

    std::vector<WfExGripData> grips;
    int size = 0, warmColor = 0, hotColor = 0;
    /// On a sheet, items lie on the paper and entities in the active view. Only compared; null in model space.
    const OdGsView *paper = nullptr, *activeView = nullptr;
};

WfGripManager::WfGripManager(OdDbDatabase* database) : m_database(database), m_drawable(odCreate<Drawable>()) {
    m_sync.setSingleShot(true);
    connect(&m_sync, &QTimer::timeout, this, &WfGripManager::syncQuantityGrips);
}

WfGripManager::~WfGripManager() = default;

const std::vector<WfExGripData>& WfGripManager::grips() const {
    return m_drawable->grips;
}

void WfGripManager::followDocument() {
    const WfQuantityModel* document = quantityModelOf(m_database);
    if (!document || document->detailTable() == m_table)
        return;
    m_table = document->detailTable();
    const auto syncSoon = [this] {
        if (!m_sync.isActive())
            m_sync.start();
    };
    const auto syncIfSelected = [syncSoon](const WfQuantityDetailItem* item) {
        if (item->isSelected())
            syncSoon();
    };
    connect(m_table, &WfQuantityDetailTable::sigSelectedItemsChanged, this, syncSoon);
    connect(m_table, &WfQuantityDetailTable::sigReload, this, syncSoon);
    connect(m_table, &WfQuantityDetailTable::destroyed, this, syncSoon);
    connect(m_table, &WfQuantityDetailTable::sigDetailItemRemoved, this, syncIfSelected);
    connect(m_table, &WfQuantityDetailTable::sigDetailItemChanged, this, syncIfSelected);
    connect(document, &WfQuantityModel::sigLayoutChanged, this, syncSoon);
    connect(document->options(), &WfOptions::sigOptionChanged, this, syncSoon);
    syncSoon();
}

void WfGripManager::syncQuantityGrips() {
    eraseIf(m_drawable->grips, [](const WfExGripData& grip) { return grip.entity.isNull(); });
    const IqView* view = viewOf(m_database);
    const bool showsMarks = m_table && view && m_table->options()->value("MarkVisible").toBool();
    const WfQuantityItemList items = showsMarks ? m_table->selectedItems() : WfQuantityItemList();
    for (const WfQuantityDetailItem* item : items.size() <= kItemLimit ? items : WfQuantityItemList()) {
        if (item->layoutHandle() != view->activeLayoutBlockId().handle())
            continue;
        const OdDbObjectId layer = marksOf(m_table->model())->markLayerId(item->layerName());
        for (const OdGePoint3d& point : item->gripPoints())
            m_drawable->grips.push_back({point, {}, 0, layer});
    }
    show();
}

void WfGripManager::showEntityGrips(const OdDbObjectIdArray& entities) {
    m_drawable->grips.clear();
    for (const OdDbObjectId id : entities) {
        const auto entity = id.open<OdDbEntity>();
        size_t index = 0;
        for (const OdGePoint3d& point : entity ? gripPointsOf(*entity) : OdGePoint3dArray())
            m_drawable->grips.push_back({point, id, index++});
    }
    syncQuantityGrips();
}

bool WfGripManager::pressGripsAt(const IqView& view, const OdGePoint3d& point) {
    const auto onScreen = [&](const OdGePoint3d& inWorld) {
        QPointF position;
        view.worldToWidget(inWorld, 0, IqView::kActiveViewport, position);
        return position;
    };
    const QPointF cursor = onScreen(point);
    std::optional<OdGePoint3d> hit;
    for (WfExGripData& grip : m_drawable->grips) {
        const QPointF offset = onScreen(grip.point) - cursor;
        if (!hit && std::max(std::abs(offset.x()), std::abs(offset.y())) <= m_drawable->size)
            hit = grip.point;
        grip.isHot = hit && grip.point.isEqualTo(*hit, kSamePoint);
    }
    show();
    return hit.has_value();
}

void WfGripManager::show() {
    IqViewSystem* views = getIqViewSystem();
    const bool wasShown = std::exchange(m_isShown, !m_drawable->grips.empty());
    if (!views || (!wasShown && !m_isShown))
        return;
    m_drawable->size = setting(*m_database, "GRIPSIZE");
    m_drawable->warmColor = setting(*m_database, "GRIPCOLOR");
    m_drawable->hotColor = setting(*m_database, "GRIPHOT");
    const IqView* view = viewOf(m_database);
    m_drawable->paper = view && !view->isModelLayoutShown() ? layoutGsView(*view) : nullptr;
    m_drawable->activeView = view ? view->getActiveModelGsView() : nullptr;
    // Adding it anew puts it above the marks that were made meanwhile.
    views->postAddOrEraseDrawable(false, m_drawable, m_database);
    if (m_isShown)
        views->postAddOrEraseDrawable(true, m_drawable, m_database);
}

#include "core/quantity/marks/mark_manager.h"

#include "core/drawing/navigation.h"
#include "core/drawing/view_queries.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/services/appearance.h"
#include "core/services/iq_application.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view.h"
#include "core/services/refresh_events.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/gs/selection.h"
#include "kit/gs/view.h"

#include <QWidget>

namespace {

struct LineStyle {
    const char* name;
    std::vector<double> dashes;
};

const LineStyle kLineStyles[] = {
    {"m_line_type_solid_id", {}},
    {"m_line_type_dash_id", {100, -100}},
    {"m_line_type_dot_id", {0, -100}},
    {"m_line_type_dash_dot_id", {100, -30, 0, -30}},
    {"m_line_type_dash_dot_dot_id", {100, -30, 0, -30, 0, -30}},
};

constexpr char kLayerDescription[] =
    QT_TRANSLATE_NOOP("WfQuantityMarkManager", "此图层由翎岫自动创建，和翎岫测量标注所用图层一致。");

/// In whatever language it was made. All others are the drawing's own, and "Hide Marks" would hide what lies there.
bool isMadeForMarks(OdDbObjectId layer) {
    const OdString description = layer.open<OdDbLayerTableRecord>()->description();
    return !description.isEmpty() &&
           (description == kLayerDescription || description == englishText("WfQuantityMarkManager", kLayerDescription));
}

/// The record of that name, which `fill` completes when it had to be made.
template <class Record, class Fill> OdDbObjectId findOrMake(OdDbDatabase& database, const OdString& name, Fill fill) {
    if (const OdDbObjectId found = database.findSymbol(Record::Data::kTable, name);
        !found.isNull() || !odIsValidSymbolName(name))
        return found;
    const OdDbChangeScope overlay(database, OdDbChangeMode::Overlay);
    typename Record::Data data;
    data.name = name;
    const OdDbObjectId id = database.addSymbol(std::move(data));
    fill(*id.open<Record>());
    return id;
}

void announceLayers() {
    if (IqApplication* application = getIqApplication())
        application->refresh(RefreshEvent::layerChanged);
}

} // namespace

IqView* WfQuantityMarkManager::MarkSet::view() const {
    return widget ? rawView : nullptr;
}

WfQuantityMarkManager::WfQuantityMarkManager(WfQuantityDetailTable& table) : m_table(table) {
    using Table = WfQuantityDetailTable;
    connect(&table, &Table::sigDetailSubItemAdded, this, [this](WfQuantityDetailSubItem* subItem) {
        if (!m_table.isReloading())
            createMark(subItem, false);
    });
    connect(&table, &Table::sigDetailSubItemRemoved, this, &WfQuantityMarkManager::removeMark);
    connect(&table, &Table::sigDetailSubItemChanged, this,
            [this](WfQuantityDetailSubItem* subItem) { updateMark(subItem, true); });
    connect(&table, &Table::sigDetailItemChanged, this,
            [this](WfQuantityDetailItem* item) { updateMarks(item, true); });
    connect(&table, &Table::sigDetailItemRemoved, this, [this](WfQuantityDetailItem* item) {
        m_shownAsSelected.remove(item);
        if (item == m_highlightedItem)
            m_highlightedItem = nullptr;
    });
    connect(&table, &Table::sigSelectedItemsChanged, this, &WfQuantityMarkManager::showSelection);
    connect(&table, &Table::sigReload, this, [this](bool begin) { begin ? clearMarks() : createMarks(); });
}

WfQuantityMarkManager::~WfQuantityMarkManager() {
    clearMarks(false);
    clearMarks(true);
}

void WfQuantityMarkManager::attach(IqView* view, bool second) {
    MarkSet& set = setOf(second);
    if (view == set.view())
        return;
    clearMarks(second);
    set.rawView = view;
    set.widget = view ? view->renderWidget() : nullptr;
}

void WfQuantityMarkManager::setView(IqView* view) {
    if (view && view->getDatabase() != database()) {
        m_layers.clear();
        m_textStyle = {};
        m_lineTypes.clear();
    }
    attach(view, false);
}

void WfQuantityMarkManager::setSecondView(IqView* view) {
    attach(view, true);
}

OdDbDatabase* WfQuantityMarkManager::database() const {
    return view() ? view()->getDatabase() : nullptr;
}

void WfQuantityMarkManager::requestPaint() const {
    if (m_main.widget)
        m_main.widget->update();
}

void WfQuantityMarkManager::createMarks(bool second) {
    for (const WfQuantityDetailItem* item : m_table.items())
        for (WfQuantityDetailSubItem* subItem : item->subItems())
            createMark(subItem, second);
}

void WfQuantityMarkManager::createMark(WfQuantityDetailSubItem* subItem, bool second) {
    MarkSet& set = setOf(second);
    OdGsView* gsView = set.view() ? layoutGsView(*set.view()) : nullptr;
    if (!gsView || !view() || view()->activeLayoutBlockId().handle() != subItem->item()->layoutHandle() ||
        set.marks.contains(subItem))
        return;
    const WfQuantityEntityPtr mark = WfQuantityEntity::create(*this, *subItem, second);
    if (!mark)
        return;
    if (!set.model)
        set.model = set.view()->getGsModel(false);
    for (OdGsView* tile : gsViewsSharingSpace(*set.view(), gsView))
        tile->add(mark, set.model);
    set.marks.insert(subItem, mark);
    set.widget->update();
}

void WfQuantityMarkManager::removeMark(WfQuantityDetailSubItem* subItem) {
    if (subItem == m_highlightedSubItem)
        m_highlightedSubItem = nullptr;
    for (MarkSet* set : {&m_main, &m_second}) {
        if (const WfQuantityEntityPtr mark = set->marks.take(subItem)) {
            mark->forget();
            set->model->onErased(mark);
            requestPaint();
        }
    }
}

void WfQuantityMarkManager::clearMarks(bool second) {
    MarkSet& set = setOf(second);
    for (const WfQuantityEntityPtr& mark : std::exchange(set.marks, {})) {
        mark->forget();
        set.model->onErased(mark);
    }
    set.model = nullptr;
    requestPaint();
}

void WfQuantityMarkManager::refreshMarks(bool second) {
    const MarkSet& set = setOf(second);
    for (const WfQuantityEntityPtr& mark : set.marks)
        set.model->onModified(mark);
    requestPaint();
}

void WfQuantityMarkManager::updateMark(WfQuantityDetailSubItem* subItem, bool rebuild) {
    WfQuantityEntity* mark = markOf(subItem);
    if (!mark)
        return;
    if (rebuild)
        mark->rebuild();
    m_main.model->onModified(mark);
    requestPaint();
}

void WfQuantityMarkManager::updateMarks(const WfQuantityDetailItem* item, bool rebuild) {
    for (WfQuantityDetailSubItem* subItem : item->subItems())
        updateMark(subItem, rebuild);
}

void WfQuantityMarkManager::showSelection() {
    const WfQuantityItemList items = m_table.selectedItems();
    const QSet<const WfQuantityDetailItem*> now(items.begin(), items.end());
    const QSet<const WfQuantityDetailItem*> before = std::exchange(m_shownAsSelected, now);
    for (const WfQuantityDetailItem* item : (now - before) + (before - now))
        updateMarks(item, false);
}

bool WfQuantityMarkManager::setHighlighted(WfQuantityDetailSubItem* subItem, bool alone) {
    const bool isOtherPart = std::exchange(m_highlightedSubItem, subItem) != subItem;
    const bool isPartShown = std::exchange(m_lightsPartAlone, alone) || alone;
    WfQuantityDetailItem* const old = std::exchange(m_highlightedItem, subItem ? subItem->item() : nullptr);
    if (old == m_highlightedItem && !(isOtherPart && isPartShown))
        return false;
    for (WfQuantityDetailItem* item : {old, m_highlightedItem}) {
        if (!item)
            continue;
        item->setDrawFlag(item == m_highlightedItem);
        updateMarks(item, false);
    }
    return true;
}

bool WfQuantityMarkManager::isLit(const WfQuantityDetailSubItem& subItem) const {
    return subItem.item()->drawFlag() && (!m_lightsPartAlone || &subItem == m_highlightedSubItem);
}

WfQuantityDetailSubItem* WfQuantityMarkManager::subItemOfMark(const OdGiDrawable* drawable) const {
    const auto* mark = odCast<WfQuantityEntity>(drawable);
    return mark && markOf(mark->subItem()) == mark ? mark->subItem() : nullptr;
}

void WfQuantityMarkManager::zoomToItem(const WfQuantityDetailItem* item, bool zoom) {
    OdGsView* gsView = view() ? layoutGsView(*view()) : nullptr;
    OdGeExtents3d box;
    for (WfQuantityDetailSubItem* subItem : item->subItems())
        if (const WfQuantityEntity* mark = markOf(subItem))
            box.addExt(mark->extents());
    if (!gsView || !box.isValidExtents())
        return;

    constexpr double kWithMargin = 1.2;
    box.transformBy(gsView->viewingMatrix());
    const OdGeVector3d size = box.diagonal() * kWithMargin;
    gsView->dolly(box.center().asVector());
    if (zoom && std::max(size.x, size.y) > 1e-10)
        gsView->zoom(1 / std::max(size.x / gsView->fieldWidth(), size.y / gsView->fieldHeight()));
    storeMove(*view(), *gsView);
    view()->callCallback();
    requestPaint();
}

OdDbObjectId WfQuantityMarkManager::markLayerId(const QString& name) {
    if (!database())
        return {};
    if (const OdDbObjectId known = m_layers.value(name); known.isValid())
        return known;
    // Marks may have come from a revision that had no such layer itself.
    QString free = name;
    for (OdDbObjectId own; !(own = database()->findSymbol(LayerData::kTable, free)).isNull() && !isMadeForMarks(own);)
        free = tr("测量-%1").arg(free);
    const OdDbObjectId layer = findOrMake<OdDbLayerTableRecord>(
        *database(), free, [](OdDbLayerTableRecord& record) { record.setDescription(tr(kLayerDescription)); });
    if (layer.isNull())
        return layer;
    m_layers.insert(name, layer);
    switchByOption(layer);
    announceLayers();
    return layer;
}

void WfQuantityMarkManager::switchByOption(OdDbObjectId layer) const {
    const bool off = !m_table.model()->options()->value("MarkVisible").toBool();
    if (const auto record = layer.open<OdDbLayerTableRecord>(); record && record->isOff() != off) {
        const OdDbChangeScope quiet(*layer.database(), OdDbChangeMode::Quiet);
        record->setIsOff(off);
    }
}

void WfQuantityMarkManager::applyMarkVisibility() {
    if (!database())
        return;
    for (const OdDbObjectId layer : qAsConst(m_layers))
        switchByOption(layer);
    announceLayers();
    requestPaint();
}

bool WfQuantityMarkManager::isMarkLayer(OdDbObjectId layer) const {
    return std::find(m_layers.begin(), m_layers.end(), layer) != m_layers.end();
}

OdDbObjectId WfQuantityMarkManager::textStyleId() {
    if (!database())
        return {};
    if (!m_textStyle.isValid())
        m_textStyle =
            findOrMake<OdDbTextStyleTableRecord>(*database(), "m_text_style_id", [](OdDbTextStyleTableRecord& record) {
                record.edit()->font = "simplex.shx";
                record.edit()->bigFont = "hztxt.shx";
            });
    return m_textStyle;
}

/// East Asian characters of stroke fonts are smaller than the digits beside them.
OdGiTextStyle WfQuantityMarkManager::markTextStyle(double height) {
    constexpr double kWideSize = 1.25;
    return {textStyleId(), height, 1, 0, kWideSize};
}

double WfQuantityMarkManager::heightOfNewMarks(const QString& key) {
    WfQuantityDetailItem withBoth(m_table, 0, WfItemType::count);
    m_table.prepareItem(&withBoth, view());
    return withBoth.value(key).toDouble();
}

OdDbObjectId WfQuantityMarkManager::lineTypeId(int style) {
    if (!database())
        return {};
    for (size_t index = m_lineTypes.size(); index < std::size(kLineStyles); ++index) {
        m_lineTypes.push_back(findOrMake<OdDbLinetypeTableRecord>(
            *database(), kLineStyles[index].name, [&](OdDbLinetypeTableRecord& record) {
                const double scale = database()->header().vars.ltscale;
                std::vector<double> dashes = kLineStyles[index].dashes;
                for (double& dash : dashes)
                    dash /= scale > 0 ? scale : 1;
                record.setDashes(dashes);
            }));
    }
    return m_lineTypes[size_t(style) < m_lineTypes.size() ? size_t(style) : 0];
}

WfQuantityDetailSubItem* subItemOfHit(const OdGiPathNode& hit, OdDbDatabase* database) {
    const OdGiPathNode* top = &hit;
    while (top->parent())
        top = top->parent();
    const WfQuantityModel* document = top->persistentDrawableId().isNull() ? quantityModelOf(database) : nullptr;
    return document ? marksOf(document)->subItemOfMark(top->transientDrawable()) : nullptr;
}

/*
 * Presents a drawing's layer table as rows of name, on, frozen and colour. fill() has readRows()
 * take a snapshot, from which data() answers, so a change made elsewhere shows only after the next
 * fill(). A toggle goes the other way: setData() writes to the drawing, fills the rows again and
 * then signals the change.
 */
#include "core/layers/layer_tree_model.h"

#include "core/properties/dialogs/property_texts.h"
#include "core/quantity/marks/mark_manager.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_quantity_table_system.h"
#include "kit/db/accessors/layout.h"
#include "kit/db/accessors/symbol_tables.h"

WfLayerTreeModel::WfLayerTreeModel(OdDbDatabasePtr drawing)
    : m_drawing(std::move(drawing)), m_onStates(layerOnStates(m_drawing)),
      m_thawedStates(layerThawedStates(m_drawing)) {}

OdDbObjectIdArray WfLayerTreeModel::viewportFrozenLayerIds() const {
    std::optional<OdDbObjectIdArray> common;
    const OdDbObjectId space = m_drawing->getActiveLayoutBTRId();
    // The result only concerns the viewports of a sheet; in model space no layer is left out of
    // the list.
    if (space == m_drawing->getModelSpaceId())
        return {};
    for (const OdDbObjectId viewport : viewportsOfBlock(space)) {
        OdDbObjectIdArray frozen = viewport.data<ViewportData>()->frozenLayers;
        // set_intersection() needs both ranges sorted, and the result stays sorted for the binary
        // search in readRows().
        std::sort(frozen.begin(), frozen.end());
        // The copy is needed because emplace() below empties the old list. The first viewport is
        // intersected with itself; if it freezes layers 1, 2, 3 and the next one 2, 3, 4, then 2,
        // 3 remain.
        const OdDbObjectIdArray before = common.value_or(frozen);
        std::set_intersection(before.begin(), before.end(), frozen.begin(), frozen.end(),
                              std::back_inserter(common.emplace()));
    }
    return common.value_or(OdDbObjectIdArray());
}

std::vector<WfLayerTreeModel::Row> WfLayerTreeModel::readRows() const {
    const WfQuantityModel* document = quantityModelOf(m_drawing);
    const OdDbObjectIdArray unlisted = viewportFrozenLayerIds();
    std::vector<Row> rows;
    for (const OdDbObjectId id : m_drawing->symbols(LayerData::kTable)) {
        const auto* layer = id.data<LayerData>();
        if (layer && !std::binary_search(unlisted.begin(), unlisted.end(), id))
            rows.push_back({id, layer->name, layer->color.entityColor(), !layer->off, layer->frozen,
                            document && marksOf(document)->isMarkLayer(id)});
    }
    std::stable_sort(rows.begin(), rows.end(), [](const Row& a, const Row& b) {
        // True sorts before false: a mark layer "Z" comes ahead of an ordinary layer "A".
        return a.isMarkLayer != b.isMarkLayer ? a.isMarkLayer : a.name < b.name;
    });
    return rows;
}

void WfLayerTreeModel::fill() {
    std::vector<Row> rows = readRows();
    const auto isSameLayer = [](const Row& a, const Row& b) { return a.layer == b.layer; };
    // Only the ids and their order are compared. A rename that moves a layer in the order
    // therefore resets the model, while a new colour or state only announces changed data.
    if (!std::equal(rows.begin(), rows.end(), m_rows.begin(), m_rows.end(), isSameLayer)) {
        beginResetModel();
        m_rows = std::move(rows);
        endResetModel();
    } else if (!rows.empty()) {
        m_rows = std::move(rows);
        emit dataChanged(index(0, 0), index(rowCount() - 1, kColumnCount - 1));
    }
}

QVariant WfLayerTreeModel::data(const QModelIndex& index, int role) const {
    if (!index.isValid())
        return {};
    const Row& row = m_rows[size_t(index.row())];
    if (role == kIsMarkLayerRole)
        return row.isMarkLayer;
    if (role == Qt::TextAlignmentRole)
        return int(Qt::AlignLeft | Qt::AlignVCenter);
    // The name column answers only to DisplayRole and the others only to kValueRole, so the
    // standard painting finds no text for the latter.
    if (role != (index.column() == kName ? int(Qt::DisplayRole) : kValueRole))
        return {};
    switch (index.column()) {
    case kName: return row.name;
    case kOn: return row.isOn;
    case kFrozen: return row.isFrozen;
    default: return colorToQColor(row.color);
    }
}

QVariant WfLayerTreeModel::headerData(int section, Qt::Orientation orientation, int role) const {
    if (role == Qt::DisplayRole)
        return QStringList{tr("图层名称"), tr("可见"), tr("冻结"), tr("颜色")}.value(section);
    if (role == Qt::TextAlignmentRole)
        return int(Qt::AlignLeft | Qt::AlignVCenter);
    return QAbstractTableModel::headerData(section, orientation, role);
}

bool WfLayerTreeModel::setData(const QModelIndex& index, const QVariant&, int role) {
    if (role != kValueRole || (index.column() != kOn && index.column() != kFrozen))
        return false;
    const OdDbObjectId id = m_rows[size_t(index.row())].layer;
    const auto* layer = id.data<LayerData>();
    return layer && guarded([&] {
               {
                   // The undo step must end before the rows are read again and listeners hear of
                   // the change. An off layer has `off` true, which is passed as the new on state.
                   const OdDbUndoBlock step(*m_drawing);
                   index.column() == kOn ? setLayerOn(id, layer->off) : setLayerFrozen(id, !layer->frozen);
               }
               fill();
               refreshDrawingDisplay(*m_drawing);
               emit sigLayerChanged(m_drawing, id);
           });
}

/*
 * Lists the hits of a symbol search in a panel, lights the checked ones in the drawing and turns
 * them into a count item. The model decides which rows count, from what the user has checked and
 * from doubts such as hidden layers or overlaps. Its dataChanged signal leads the panel to light
 * rows up or down and to update the count and the button. One panel is open at a time, and a new
 * search replaces it.
 */
#include "core/measure/find/legend_result_panel.h"

#include "core/drawing/block_queries.h"
#include "core/drawing/view_queries.h"
#include "core/layers/layer_operations.h"
#include "core/measure/count_dialog.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/services/iq_application.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view.h"
#include "core/view/point_formatter.h"
#include "kit/db/graphics_services.h"
#include "kit/db/records/symbols.h"

#include <QLabel>
#include <QListView>
#include <QPointer>
#include <QPushButton>
#include <QVBoxLayout>

#include <set>

namespace {

// The pointer becomes null by itself when the panel is destroyed, even if that happens along with
// the view.
QPointer<WfLegendResultPanel>& openPanel() {
    static QPointer<WfLegendResultPanel> panel;
    return panel;
}

/// The name of the innermost block that an occurrence of loose entities lies in; empty outside of blocks. What a
/// program has named says nothing.
QString blockAround(const WfSymbolHitGroup& hit) {
    const WfEntityPath& path = hit.paths.front();
    // Starts at the last but one element, since the last is the entity itself, and goes outwards.
    // A path of three is looked up at 1, then at 0; a path of one has no block around it. The path
    // must not be empty, or the unsigned size would wrap.
    for (size_t i = path.size() - 1; i-- > 0;) {
        const auto* block = effectiveBlockId(path[i]).data<BlockRecordData>();
        if (block && !block->anonymous)
            return block->name;
    }
    return {};
}

/// One item with a part at each place.
void addCountItem(WfQuantityDetailTable& table, IqView& view, const WfMeasureCountDialog& answers,
                  const std::vector<OdGePoint2d>& places) {
    const WfQuantityChangeScope oneChange(table);
    std::unique_ptr<WfQuantityDetailItem> prepared = table.createItem(WfItemType::count);
    table.prepareItem(prepared.get(), &view);
    prepared->setImagePath(answers.imagePath());
    prepared->setCategory(answers.name());
    // The item has been handed over to the table, so from here on only the returned pointer may be
    // used.
    WfQuantityDetailItem* item = table.addItem(std::move(prepared));
    table.setHighlightedItem(item);
    for (const OdGePoint2d& place : places)
        item->createSubItem(WfItemType::count)->setPosition(place.x, place.y);
    showItemMarks(*view.getDatabase(), *item);
}

} // namespace

// The rows are sized from m_hits after the move, which relies on m_hits being declared before
// m_rows.
WfLegendResultModel::WfLegendResultModel(const IqView& view, std::vector<WfSymbolHitGroup> hits)
    : m_view(view), m_hits(std::move(hits)), m_rows(m_hits.size()) {
    updateSights();
}

bool WfLegendResultModel::isDoubtful(int row) const {
    return m_hits[size_t(row)].isRepeated || m_hits[size_t(row)].isInexact || m_rows[size_t(row)].isCovered ||
           m_rows[size_t(row)].sight != WfLayerSight::Seen;
}

// Two flags, so that a doubt can come and go without losing the user's wish. If the layer of a
// wanted row is switched off, the row counts as unchecked because nobody has insisted on it; once
// the layer is back, isWanted checks it again.
bool WfLegendResultModel::isChecked(int row) const {
    return isDoubtful(row) ? m_rows[size_t(row)].isInsisted : m_rows[size_t(row)].isWanted;
}

// Checking a doubtful row sets both flags, so it stays checked when the doubt goes. Unchecking
// clears both, so it doesn't come back by itself.
void WfLegendResultModel::check(int row, bool checked) {
    m_rows[size_t(row)].isWanted = checked;
    m_rows[size_t(row)].isInsisted = checked && isDoubtful(row);
}

int WfLegendResultModel::checkedCount() const {
    int count = 0;
    for (int row = 0; row < rowCount(); ++row)
        count += isChecked(row);
    return count;
}

void WfLegendResultModel::checkAll(bool checked) {
    for (int row = 0; row < rowCount(); ++row) {
        check(row, checked);
        // Only who checks it by itself wants to count the same place twice.
        m_rows[size_t(row)].isInsisted &= !m_rows[size_t(row)].isCovered;
    }
    emit dataChanged(index(0), index(rowCount() - 1), {Qt::CheckStateRole});
}

void WfLegendResultModel::updateSights() {
    WfLayerSights sights;
    std::set<int> countedPiles;
    bool isOther = false;
    for (size_t i = 0; i < m_hits.size(); ++i) {
        const WfSymbolHitGroup& hit = m_hits[i];
        Row row = m_rows[i];
        row.sight = WfLayerSight::Seen;
        // The least sight among the paths wins, which needs Seen to be the greatest value of the
        // enumeration.
        for (const WfEntityPath& path : hit.paths)
            row.sight = std::min(row.sight, sights.of(path));
        // The first hit of a pile that is seen and not repeated counts, and later ones are
        // covered. Hidden or repeated hits never reach the insert, so they don't claim the pile:
        // if rows 0 and 1 share one and the layer of row 0 is switched off, row 1 is no longer
        // covered.
        row.isCovered = row.sight == WfLayerSight::Seen && !hit.isRepeated && !countedPiles.insert(hit.pile).second;
        if (row.sight == m_rows[i].sight && row.isCovered == m_rows[i].isCovered)
            continue;
        // The user insisted in spite of the former doubt, which says nothing about the new one.
        row.isInsisted = false;
        m_rows[i] = row;
        isOther = true;
    }
    if (isOther)
        emit dataChanged(index(0), index(rowCount() - 1), {Qt::DisplayRole, Qt::CheckStateRole});
}

int WfLegendResultModel::rowCount(const QModelIndex& parent) const {
    return parent.isValid() ? 0 : int(m_hits.size());
}

QVariant WfLegendResultModel::data(const QModelIndex& index, int role) const {
    if (!index.isValid())
        return {};
    if (role == Qt::DisplayRole)
        return textOf(index.row());
    if (role == Qt::CheckStateRole)
        return isChecked(index.row()) ? Qt::Checked : Qt::Unchecked;
    return {};
}

QString WfLegendResultModel::textOf(int row) const {
    const WfSymbolHitGroup& hit = m_hits[size_t(row)];
    const WfPointFormatter formatter(m_view.getDatabase());
    const OdGePoint3d centre(boxInLayout(m_view, hit).center());
    QString place = QString("%1  %2").arg(row + 1).arg(formatter.format(formatter.toUserPoint(centre)));
    if (const QString block = blockAround(hit); !block.isEmpty())
        place = tr("%1（在图块“%2”中）").arg(place, block);
    // Only the first reason that applies is named. A covered row is always on a visible layer, so
    // those two can't compete.
    if (hit.isRepeated)
        return tr("%1（在其他视口中已列出）").arg(place);
    if (m_rows[size_t(row)].isCovered)
        return tr("%1（与另一个完全重叠）").arg(place);
    switch (m_rows[size_t(row)].sight) {
    case WfLayerSight::Off: return tr("%1（图层已关闭）").arg(place);
    case WfLayerSight::Frozen: return tr("%1（图层已冻结）").arg(place);
    case WfLayerSight::Seen: break;
    }
    return hit.isInexact ? tr("%1（近似，不完全相同）").arg(place) : place;
}

bool WfLegendResultModel::setData(const QModelIndex& index, const QVariant& value, int role) {
    if (!index.isValid() || role != Qt::CheckStateRole)
        return false;
    // Goes through check(), so that a doubtful row which the user checks is insisted on, even a
    // covered one.
    check(index.row(), value == Qt::Checked);
    emit dataChanged(index, index, {role});
    return true;
}

Qt::ItemFlags WfLegendResultModel::flags(const QModelIndex&) const {
    return Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsUserCheckable | Qt::ItemNeverHasChildren;
}

// The flags in m_isLit are sized from the model, which must therefore be declared first. They
// start out false, as nothing is lit yet.
WfLegendResultPanel::WfLegendResultPanel(IqView& view, std::vector<WfSymbolHitGroup> hits)
    : WfHitPanel(view, tr("图形识别结果")), m_model(view, std::move(hits)), m_count(new QLabel),
      m_createButton(new QPushButton(tr("生成个数"))), m_isLit(m_model.hits().size()) {
    auto* all = new QPushButton(tr("全选"));
    auto* none = new QPushButton(tr("全不选"));
    auto* choice = new QHBoxLayout;
    choice->addWidget(all);
    choice->addWidget(none);
    choice->addStretch();
    choice->addWidget(m_count);
    column().addLayout(choice);
    m_list = createList(m_model);
    widenFor(*m_list);
    column().addWidget(m_createButton, 0, Qt::AlignRight);
    m_createButton->setDefault(true);

    connect(all, &QPushButton::clicked, this, [this] { m_model.checkAll(true); });
    connect(none, &QPushButton::clicked, this, [this] { m_model.checkAll(false); });
    connect(m_createButton, &QPushButton::clicked, this, &WfLegendResultPanel::createItem);
    connect(&m_model, &QAbstractItemModel::dataChanged, this,
            [this](const QModelIndex& first, const QModelIndex& last) { showChecks(first.row(), last.row()); });
    // The model had set its rows before the signal was connected, so the first state is shown by
    // hand.
    showChecks(0, m_model.rowCount() - 1);
}

// A base destructor can't reach the overrides of this class, so the lights go out here, while the
// model still has the paths. Rows that are already dark are skipped by light(), and nothing is
// done once the drawing is dead.
WfLegendResultPanel::~WfLegendResultPanel() {
    for (int row = 0; database() && row < m_model.rowCount(); ++row)
        light(row, false);
}

void WfLegendResultPanel::closePanel() {
    // The qualified name is needed: a plain closePanel() would call this static method again
    // without end.
    if (WfLegendResultPanel* panel = openPanel())
        panel->WfHitPanel::closePanel();
}

void WfLegendResultPanel::layersSwitched() {
    m_model.updateSights();
    // The rows may have become longer, since a doubt adds its reason to the text.
    widenFor(*m_list);
}

void WfLegendResultPanel::leaveDrawing() {
    for (int row = 0; database() && row < m_model.rowCount(); ++row)
        light(row, false);
    if (view())
        view()->requestPaint();
    WfHitPanel::leaveDrawing();
}

void WfLegendResultPanel::showChecks(int firstRow, int lastRow) {
    for (int row = firstRow; row <= lastRow; ++row)
        light(row, m_model.isChecked(row));
    const int checked = m_model.checkedCount();
    m_count->setText(tr("已选 %1 / %2").arg(checked).arg(m_model.rowCount()));
    m_createButton->setEnabled(checked > 0);
    if (view())
        view()->requestPaint();
}

void WfLegendResultPanel::light(int row, bool on) {
    // Keeps the counts in m_litBy right, since a row must add or take away its share only once.
    if (m_isLit[size_t(row)] == on)
        return;
    m_isLit[size_t(row)] = on;
    for (const WfEntityPath& path : hitAt(row).paths) {
        int& rows = m_litBy[path];
        rows += on ? 1 : -1;
        // Only the first row to light an entity and the last to leave it change the drawing. With
        // two rows on one entity the count goes 1, 2, 1, 0, and highlight() is called at the first
        // 1 and at the 0.
        if (rows == (on ? 1 : 0))
            odDbGraphicsServices().highlight(path, on);
    }
}

void WfLegendResultPanel::createItem() {
    const QPointer<WfLegendResultPanel> guard(this);
    const QPointer<WfQuantityModel> document = quantityModelOf(database());
    if (!document)
        return;
    WfMeasureCountDialog answers(WfMeasureCountDialog::CreateItem, document->options()->value("category").toString());
    // The dialog runs its own event loop, in which the panel, the view or the document may go
    // away. The guard is asked before view(), which needs a living panel.
    if (execDialog(answers) != QDialog::Accepted || !guard || !view() || !document)
        return;
    // Marks lie on the sheet, so the places must be as it has them.
    if (const OdGsView* sheet = layoutGsView(*view()))
        activateViewport(*view(), *sheet);
    std::vector<OdGePoint2d> places;
    for (int row = 0; row < m_model.rowCount(); ++row)
        if (m_model.isChecked(row))
            places.push_back(boxInLayout(*view(), hitAt(row)).center());
    addCountItem(*document->detailTable(), *view(), answers, places);
    view()->requestPaint();
    WfHitPanel::closePanel();
    getIqQuantityTableSystem()->showPanelOnce();
}

void showLegendResults(IqView& view, std::vector<WfSymbolHitGroup> hits) {
    // Must come before the assignment, after which the old panel could no longer be found through
    // openPanel().
    WfLegendResultPanel::closePanel();
    openPanel() = new WfLegendResultPanel(view, std::move(hits));
    openPanel()->show();
}

/*
 * Keeps a tree of heap-allocated rows and presents it to Qt, with each index pointing at its row.
 * A rebuild resets the model and lets the subclass fill the tree anew, while single changes go
 * through insertRowItem(), moveRowItem() and removeRowItem(), which announce them to the views.
 * All of these rest on link() and unlink(), which keep parents and positions right. Input is
 * checked in setData() and handed to the subclass's store().
 */
#include "core/quantity/panel/base_tree_model.h"

#include "core/quantity/model/model.h"

using Model = WfQuantityBaseTreeModel;

// Doesn't fill the tree itself, because fill() is pure virtual and the subclass doesn't exist yet.
Model::WfQuantityBaseTreeModel(WfQuantityColumnManager& columnSet)
    : m_columnSet(columnSet), m_layout(columnSet.model()->currentLayout()) {
    using Set = WfQuantityColumnManager;
    for (const auto signal : {&Set::sigColumnAdded, &Set::sigColumnRemoved})
        connect(&columnSet, signal, this, &Model::rebuild);
    // Once for all that a dialog changes in a column.
    m_rebuildDue.setSingleShot(true);
    // A timer without an interval fires once control is back in the event loop, and each further
    // change starts it again, so a burst of changes costs one rebuild.
    connect(&columnSet, &Set::sigColumnChanged, &m_rebuildDue, qOverload<>(&QTimer::start));
    connect(&m_rebuildDue, &QTimer::timeout, this, &Model::rebuild);
    connect(&columnSet, &Set::sigColumnIndexChanged, this, &Model::rebuild);
    connect(columnSet.model(), &WfQuantityModel::sigLayoutChanged, this, [this](WfLayoutHandle layout) {
        // The new layout is in place before rebuild(), so fill() can already ask shownLayout() for
        // it.
        if (std::exchange(m_layout, layout) != layout)
            rebuild();
    });
}

void Model::rebuild() {
    // Must come before the rows are cleared: views read their current cell and closed groups from
    // the old tree on this signal.
    beginResetModel();
    m_root.children.clear();
    m_rowOfCells.clear();
    m_columns = m_columnSet.visibleColumns();
    fill();
    endResetModel();
    // Changes that were still waiting are covered by this rebuild.
    m_rebuildDue.stop();
}

const Model::Row& Model::rowOf(const QModelIndex& index) const {
    // The invalid index stands for the root, as Qt has it. Pointers stay good while a list of
    // children grows, since each row has its own allocation.
    return index.isValid() ? *static_cast<const Row*>(index.internalPointer()) : m_root;
}

QModelIndex Model::indexOfRowItem(const Row& row) const {
    return row.parent ? createIndex(row.position, 0, const_cast<Row*>(&row)) : QModelIndex();
}

QModelIndex Model::indexOf(const WfQuantityCells* cells) const {
    const Row* row = findRow(cells);
    return row ? indexOfRowItem(*row) : QModelIndex();
}

QString Model::layoutNote() const {
    const QString& name = m_columnSet.model()->currentLayoutName();
    return name.isEmpty() ? QString() : WfTableTr::tr("仅“%1”中的测量结果").arg(name);
}

QModelIndex Model::index(int row, int column, const QModelIndex& parent) const {
    if (!hasIndex(row, column, parent))
        return {};
    return createIndex(row, column, rowOf(parent).children[size_t(row)].get());
}

QModelIndex Model::parent(const QModelIndex& index) const {
    // The root is never given a valid index, so a valid one always has a parent to follow.
    return index.isValid() ? indexOfRowItem(*rowOf(index).parent) : QModelIndex();
}

int Model::rowCount(const QModelIndex& parent) const {
    // Only column 0 has children, by Qt's convention for trees.
    return parent.column() > 0 ? 0 : int(rowOf(parent).children.size());
}

QVariant Model::data(const QModelIndex& index, int role) const {
    const WfQuantityCells* cells = cellsAt(index);
    const WfQuantityColumn* column = m_columns.value(index.column());
    if (!cells || !column)
        return {};
    switch (role) {
    case Qt::DisplayRole: return cells->displayValue(column, kDisplayValue);
    case kExportRole: return cells->displayValue(column, kExportValue);
    case Qt::EditRole: {
        const QString formula = cells->formula(column->code());
        return formula.isEmpty() ? cells->displayValue(column, kEditValue) : formula;
    }
    default: return {};
    }
}

QVariant Model::headerData(int section, Qt::Orientation orientation, int role) const {
    if (role == Qt::TextAlignmentRole)
        return int(Qt::AlignCenter);
    if (const WfQuantityColumn* column = m_columns.value(section); column && role == Qt::DisplayRole)
        return column->headerText();
    return QAbstractItemModel::headerData(section, orientation, role);
}

Qt::ItemFlags Model::flags(const QModelIndex& index) const {
    const WfQuantityCells* cells = cellsAt(index);
    const WfQuantityColumn* column = m_columns.value(index.column());
    return QAbstractItemModel::flags(index).setFlag(Qt::ItemIsEditable, cells && column && isEditable(*cells, *column));
}

bool Model::setData(const QModelIndex& index, const QVariant& value, int role) {
    const QString text = value.toString().trimmed();
    // An editor shows a rounded number, which must not replace the exact one unless it was touched.
    if (role != Qt::EditRole || !(flags(index) & Qt::ItemIsEditable) || text == data(index, Qt::EditRole).toString())
        return false;
    // The column needs no check: flags() found the cell editable, which takes both cells and a
    // column.
    const WfQuantityColumn& column = *m_columns[index.column()];
    QString formula;
    QVariant result = text;
    // Only number columns are evaluated, and what fails is not stored. In a text column "2*3"
    // stays these three characters, without a formula.
    if (column.dataType() != WfQuantityColumn::kNumber ||
        evaluateCellInput(cellsAt(index), text, formula, result, column.unit()))
        store(*cellsAt(index), column, formula, result);
    return false;
}

void Model::copyCell(const QModelIndex& source, const QModelIndex& target) {
    const WfQuantityColumn& column = *m_columns[source.column()];
    const QVariant value = cellsAt(source)->cellValue(column);
    // Text and formulas take the path of typed input. A plain number is stored directly: 2.34567
    // that an editor shows as 2.35 would otherwise arrive as 2.35.
    if (!isNumber(value) || !cellsAt(source)->formula(column.code()).isEmpty())
        setData(target, source.data(Qt::EditRole));
    else if (flags(target) & Qt::ItemIsEditable)
        store(*cellsAt(target), column, {}, value);
}

std::unique_ptr<Model::Row> Model::createRow(WfQuantityCells* cells, const QStringList& groupKey) {
    auto row = std::make_unique<Row>();
    row->cells = cells;
    row->groupKey = groupKey;
    if (cells)
        m_rowOfCells.insert(cells, row.get());
    return row;
}

void Model::forget(const Row& row) {
    // Headings were not entered, so removing their null key does nothing. The whole branch must go
    // before its rows are freed, or findRow() would return dangling pointers.
    m_rowOfCells.remove(row.cells);
    for (const auto& child : row.children)
        forget(*child);
}

void Model::renumber(Row& parent, int first) {
    // Rows before `first` keep their numbers. After an insertion at 2 among five children,
    // positions 2 to 5 are written.
    for (size_t position = size_t(first); position < parent.children.size(); ++position)
        parent.children[position]->position = int(position);
    // Sums of the group no longer hold once a row has come or gone.
    parent.groupSums.clear();
}

Model::Row& Model::link(Row& parent, int position, std::unique_ptr<Row> row) {
    row->parent = &parent;
    Row& linked = **parent.children.insert(parent.children.begin() + position, std::move(row));
    renumber(parent, position);
    return linked;
}

std::unique_ptr<Model::Row> Model::unlink(Row& row) {
    const auto place = row.parent->children.begin() + row.position;
    std::unique_ptr<Row> taken = std::move(*place);
    row.parent->children.erase(place);
    // `taken` still owns the row, so its old position can be read here. Its parent pointer stays
    // outdated until link() sets it.
    renumber(*row.parent, row.position);
    return taken;
}

Model::Row& Model::appendRow(Row& parent, WfQuantityCells* cells, const QStringList& groupKey) {
    return link(parent, int(parent.children.size()), createRow(cells, groupKey));
}

Model::Row& Model::insertRowItem(Row& parent, int position, WfQuantityCells* cells, const QStringList& groupKey) {
    position = std::clamp(position, 0, int(parent.children.size()));
    beginInsertRows(indexOfRowItem(parent), position, position);
    Row& row = link(parent, position, createRow(cells, groupKey));
    endInsertRows();
    return row;
}

void Model::moveRowItem(Row& row, Row& parent, int position) {
    const bool stays = row.parent == &parent;
    // Within the same parent the row itself leaves a gap, so the last position is one less.
    position = std::clamp(position, 0, int(parent.children.size()) - stays);
    // Qt counts the target with the row still in its old place. Moving row 1 of four to position 3
    // gives 4; moving row 3 to position 1 gives 1.
    const int before = position + (stays && position > row.position);
    // Qt refuses a move to where the row already is, and nothing may change then.
    if (!beginMoveRows(indexOfRowItem(*row.parent), row.position, row.position, indexOfRowItem(parent), before))
        return;
    link(parent, position, unlink(row));
    endMoveRows();
}

void Model::removeRowItem(Row& row) {
    beginRemoveRows(indexOfRowItem(*row.parent), row.position, row.position);
    forget(row);
    // Holds the removed row until the function ends, so it outlives endRemoveRows() and the views'
    // handling of it.
    const std::unique_ptr<Row> taken = unlink(row);
    endRemoveRows();
}

void Model::refreshRowItem(const Row& row) {
    const QModelIndex first = indexOfRowItem(row);
    // Without columns there is no last cell to name, and the range would end in an invalid index.
    if (columnCount() > 0)
        emit dataChanged(first, first.siblingAtColumn(columnCount() - 1));
}

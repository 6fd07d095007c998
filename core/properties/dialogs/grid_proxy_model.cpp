#include "core/properties/dialogs/grid_proxy_model.h"

#include <QSet>

namespace {

bool isShownInGrid(const WfPropertyItem& item) {
    return item.content.type != PropertyType::tree && item.content.type != PropertyType::palette;
}

} // namespace

WfGridProxyModel::WfGridProxyModel(WfPropertyModel& source, const QString& gridPath, QObject* parent)
    : QAbstractItemModel(parent), m_source(source), m_gridPath(gridPath) {
    follow();
    connect(&source, &WfPropertyModel::sigItemsChanged, this, [this] { follow(); });
    connect(&source, &QAbstractItemModel::dataChanged, this, &WfGridProxyModel::sourceDataChanged);
}

QStringList WfGridProxyModel::readColumns(const WfPropertyItem& grid) const {
    QStringList columns;
    QSet<QString> seen;
    const std::function<void(const WfPropertyItem&)> read = [&](const WfPropertyItem& parent) {
        for (const auto& item : parent.children) {
            if (!item->isLeaf()) {
                read(*item);
            } else if (!seen.contains(item->content.name)) {
                seen << item->content.name;
                columns << item->content.name;
            }
        }
    };
    read(grid);
    return columns;
}

std::unique_ptr<WfGridProxyModel::Row> WfGridProxyModel::readRow(const WfPropertyItem& group) const {
    const auto isWhole = [](const Row& row) {
        return std::find(row.cells.begin(), row.cells.end(), 0) == row.cells.end();
    };
    auto row = std::make_unique<Row>();
    row->id = group.id;
    row->cells.resize(size_t(m_columns.size()));
    for (const auto& item : group.children) {
        if (!isShownInGrid(*item))
            continue;
        if (item->isLeaf()) {
            if (quintptr& cell = row->cells[size_t(m_columns.indexOf(item->content.name))]; !cell)
                cell = item->id;
            continue;
        }
        std::unique_ptr<Row> inner = readRow(*item);
        if (isWhole(*inner)) {
            row->rows.push_back(std::move(inner));
            continue;
        }
        for (size_t column = 0; column < row->cells.size(); ++column)
            if (!row->cells[column])
                row->cells[column] = inner->cells[column];
    }
    return row;
}

void WfGridProxyModel::follow() {
    const WfPropertyItem* grid = m_source.itemOfPath(m_gridPath);
    const QStringList columns = grid ? readColumns(*grid) : QStringList();
    // An empty table keeps its header.
    const bool hasNewColumns = !columns.isEmpty() && columns != m_columns;
    if (hasNewColumns) {
        beginResetModel();
        m_rows.clear();
        m_root.rows.clear();
        m_columns = columns;
        endResetModel();
    }
    follow(m_root, grid ? std::move(readRow(*grid)->rows) : std::vector<std::unique_ptr<Row>>());
}

/// Rows that stay are in the same order on both sides.
void WfGridProxyModel::follow(Row& shown, std::vector<std::unique_ptr<Row>> wanted) {
    QSet<quintptr> staying;
    for (const auto& row : wanted)
        staying << row->id;
    for (int last = int(shown.rows.size()) - 1; last >= 0; --last) {
        int first = last + 1;
        while (first > 0 && !staying.contains(shown.rows[size_t(first - 1)]->id))
            --first;
        if (first <= last)
            removeRows(shown, first, last);
        last = first - 1;
    }

    for (size_t place = 0; place < wanted.size();) {
        const quintptr next = place < shown.rows.size() ? shown.rows[place]->id : 0;
        if (wanted[place]->id == next) {
            shown.rows[place]->cells = std::move(wanted[place]->cells);
            follow(*shown.rows[place], std::move(wanted[place]->rows));
            ++place;
            continue;
        }
        const auto begin = wanted.begin() + std::ptrdiff_t(place);
        const auto end = std::find_if(begin, wanted.end(), [next](const auto& row) { return row->id == next; });
        const size_t after = size_t(end - wanted.begin());
        insertRows(shown, int(place), {std::make_move_iterator(begin), std::make_move_iterator(end)});
        place = after;
    }
}

void WfGridProxyModel::removeRows(Row& parent, int first, int last) {
    const std::function<void(const Row&)> forget = [&](const Row& row) {
        m_rows.remove(row.id);
        for (const auto& inner : row.rows)
            forget(*inner);
    };
    beginRemoveRows(indexOf(parent), first, last);
    const auto begin = parent.rows.begin();
    std::for_each(begin + first, begin + last + 1, [&](const auto& row) { forget(*row); });
    parent.rows.erase(begin + first, begin + last + 1);
    number(parent, first);
    endRemoveRows();
}

void WfGridProxyModel::insertRows(Row& parent, int first, std::vector<std::unique_ptr<Row>> added) {
    const std::function<void(Row&, Row&)> enter = [&](Row& row, Row& holder) {
        row.parent = &holder;
        m_rows.insert(row.id, &row);
        for (const auto& inner : row.rows)
            enter(*inner, row);
        number(row, 0);
    };
    beginInsertRows(indexOf(parent), first, first + int(added.size()) - 1);
    for (const auto& row : added)
        enter(*row, parent);
    parent.rows.insert(parent.rows.begin() + first, std::make_move_iterator(added.begin()),
                       std::make_move_iterator(added.end()));
    number(parent, first);
    endInsertRows();
}

void WfGridProxyModel::number(Row& parent, int first) {
    for (size_t position = size_t(first); position < parent.rows.size(); ++position)
        parent.rows[position]->position = int(position);
}

void WfGridProxyModel::sourceDataChanged(const QModelIndex& topLeft) {
    const WfPropertyItem* item = m_source.itemAt(topLeft);
    for (const WfPropertyItem* group = item; group; group = group->parent) {
        const Row* row = m_rows.value(group->id);
        if (!row)
            continue;
        const auto cell = std::find(row->cells.begin(), row->cells.end(), item->id);
        if (cell != row->cells.end()) {
            const QModelIndex changed = indexOf(*row, int(cell - row->cells.begin()));
            emit dataChanged(changed, changed);
        }
        return;
    }
}

QModelIndex WfGridProxyModel::indexOf(const Row& row, int column) const {
    return &row == &m_root ? QModelIndex() : createIndex(row.position, column, row.id);
}

QModelIndex WfGridProxyModel::mapToSource(const QModelIndex& index) const {
    const Row* row = index.isValid() ? rowOf(index) : nullptr;
    const bool exists = row && size_t(index.column()) < row->cells.size();
    return exists ? m_source.indexOfId(row->cells[size_t(index.column())], WfPropertyModel::Value) : QModelIndex();
}

QString WfGridProxyModel::rowPath(const QModelIndex& index) const {
    const Row* row = index.isValid() ? rowOf(index) : nullptr;
    return row ? m_source.itemAt(m_source.indexOfId(row->id, WfPropertyModel::Name))->path : QString();
}

int WfGridProxyModel::rowCount(const QModelIndex& parent) const {
    const Row* row = rowOf(parent);
    return row ? int(row->rows.size()) : 0;
}

QModelIndex WfGridProxyModel::index(int row, int column, const QModelIndex& parent) const {
    const Row* holder = rowOf(parent);
    const bool exists =
        holder && row >= 0 && size_t(row) < holder->rows.size() && column >= 0 && column < columnCount();
    return exists ? indexOf(*holder->rows[size_t(row)], column) : QModelIndex();
}

QModelIndex WfGridProxyModel::parent(const QModelIndex& index) const {
    const Row* row = index.isValid() ? rowOf(index) : nullptr;
    return row && row->parent ? indexOf(*row->parent) : QModelIndex();
}

Qt::ItemFlags WfGridProxyModel::flags(const QModelIndex& index) const {
    const QModelIndex cell = mapToSource(index);
    return cell.isValid() ? m_source.flags(cell) : Qt::NoItemFlags;
}

bool WfGridProxyModel::setData(const QModelIndex& index, const QVariant& value, int role) {
    const QModelIndex cell = mapToSource(index);
    return cell.isValid() && m_source.setData(cell, value, role);
}

QVariant WfGridProxyModel::headerData(int section, Qt::Orientation, int role) const {
    return role == Qt::DisplayRole && section < m_columns.size() ? m_columns[section] : QVariant();
}

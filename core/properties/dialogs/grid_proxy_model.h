#pragma once

#include "core/properties/dialogs/property_model.h"

/// A grid property as a table: its groups are the rows, the names of their properties the columns. A group that lacks
/// columns is no row; its cells belong to the row around it. Rows follow the source one by one, so that the view keeps
/// its place. GUI thread only.
class WfGridProxyModel : public QAbstractItemModel {
    Q_OBJECT

public:
    /// `gridPath` names the grid in the source, which must live as long.
    WfGridProxyModel(WfPropertyModel& source, const QString& gridPath, QObject* parent);

    WfPropertyModel& source() const { return m_source; }
    /// The value cell behind a cell of the table.
    QModelIndex mapToSource(const QModelIndex& index) const;
    /// The path of the group that is the row of a cell; empty for no cell.
    QString rowPath(const QModelIndex& index) const;

    int columnCount(const QModelIndex& = {}) const override { return m_columns.size(); }
    int rowCount(const QModelIndex& parent = {}) const override;
    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;
    QModelIndex parent(const QModelIndex& index) const override;
    QVariant data(const QModelIndex& index, int role) const override { return mapToSource(index).data(role); }
    Qt::ItemFlags flags(const QModelIndex& index) const override;
    bool setData(const QModelIndex& index, const QVariant& value, int role) override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

private:
    /// Its id is that of its group.
    struct Row {
        quintptr id = 0;
        Row* parent = nullptr;
        int position = 0;
        std::vector<quintptr> cells; ///< Ids of properties, in the order of the columns; 0 for none.
        std::vector<std::unique_ptr<Row>> rows;
    };

    QStringList readColumns(const WfPropertyItem& grid) const;
    std::unique_ptr<Row> readRow(const WfPropertyItem& group) const;
    void follow();
    void follow(Row& shown, std::vector<std::unique_ptr<Row>> wanted);
    void removeRows(Row& parent, int first, int last);
    void insertRows(Row& parent, int first, std::vector<std::unique_ptr<Row>> added);
    void number(Row& parent, int first);
    void sourceDataChanged(const QModelIndex& topLeft);
    const Row* rowOf(const QModelIndex& index) const {
        return index.isValid() ? m_rows.value(index.internalId()) : &m_root;
    }
    QModelIndex indexOf(const Row& row, int column = 0) const;

    WfPropertyModel& m_source;
    QString m_gridPath;
    QStringList m_columns;
    Row m_root;
    QHash<quintptr, Row*> m_rows;
};

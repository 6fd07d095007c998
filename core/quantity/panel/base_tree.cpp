#include "core/quantity/panel/base_tree.h"

#include "core/quantity/panel/header_view.h"

WfQuantityBaseTree::WfQuantityBaseTree(WfQuantityBaseTreeModel* rows, QWidget* parent)
    : QTreeView(parent), m_rows(*rows), m_header(new WfHeaderView(Qt::Horizontal, this)) {
    rows->setParent(this);
    setHeader(m_header);
    setModel(rows);
    setUniformRowHeights(true);
    setSelectionMode(ExtendedSelection);
    setEditTriggers(DoubleClicked | AnyKeyPressed);
    setMouseTracking(true);
    m_header->setStretchLastSection(false);
    connect(m_header, &QHeaderView::sectionResized, this, &WfQuantityBaseTree::storeColumnWidth);
    connect(rows, &QAbstractItemModel::modelAboutToBeReset, this, [this] { m_isRestoring = true; });
    connect(rows, &QAbstractItemModel::modelReset, this, [this] { showNewRows(); });
}

void WfQuantityBaseTree::showNewRows() {
    restoreColumnWidths();
}

void WfQuantityBaseTree::restoreColumnWidths() {
    constexpr int kLeastStoredWidth = 11, kFirstColumnLines = 11, kOtherColumnLines = 7;
    m_isRestoring = true;
    for (int position = 0; position < m_rows.columnCount(); ++position) {
        const WfQuantityColumn* column = m_rows.columns().value(position);
        const int stored = column ? m_rows.columnSet().columnWidth(column->code()) : 0;
        const int usual = fontMetrics().height() * (position == 0 ? kFirstColumnLines : kOtherColumnLines);
        setColumnWidth(position, stored >= kLeastStoredWidth ? stored : usual);
    }
    m_isRestoring = false;
}

void WfQuantityBaseTree::storeColumnWidth(int position) {
    if (const WfQuantityColumn* column = m_rows.columns().value(position); column && !m_isRestoring)
        m_rows.columnSet().setColumnWidth(column->code(), columnWidth(position));
}

#include "core/quantity/panel/base_tree.h"

#include "core/quantity/panel/header_view.h"
#include "core/quantity/panel/tree_delegates.h"
#include "core/widgets/typed_text.h"

#include <QKeyEvent>
#include <QLineEdit>

WfQuantityBaseTree::WfQuantityBaseTree(WfQuantityBaseTreeModel* rows, QWidget* parent)
    : QTreeView(parent), m_rows(*rows), m_header(new WfHeaderView(Qt::Horizontal, this)) {
    rows->setParent(this);
    setHeader(m_header);
    setModel(rows);
    setUniformRowHeights(true);
    setSelectionMode(ExtendedSelection);
    setEditTriggers(DoubleClicked | AnyKeyPressed);
    setTabKeyNavigation(true);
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

void WfQuantityBaseTree::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Delete)
        emptyCells();
    else
        QTreeView::keyPressEvent(event);
}

/// Those of the current column in all marked rows.
void WfQuantityBaseTree::emptyCells() {
    QList<QPersistentModelIndex> cells{currentIndex()};
    if (selectionModel()->isSelected(currentIndex()))
        for (const QModelIndex& cell : selectionModel()->selectedRows(currentIndex().column()))
            cells << cell;
    for (const QPersistentModelIndex& cell : qAsConst(cells))
        m_rows.setData(cell, QString());
}

void WfQuantityBaseTree::enterInto(const WfQuantityCells* cells) {
    const QModelIndex row = m_rows.indexOf(cells);
    QModelIndex cell = row;
    while (cell.isValid() && (!(cell.flags() & Qt::ItemIsEditable) || !cell.data().toString().isEmpty()))
        cell = cell.siblingAtColumn(cell.column() + 1);
    selectionModel()->setCurrentIndex(cell.isValid() ? cell : row, QItemSelectionModel::NoUpdate);
    setFocus();
}

/// Tab opens the next cell to type into. A list would only be in the way of the next Tab.
void WfQuantityBaseTree::closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) {
    const bool isForward = hint == QAbstractItemDelegate::EditNextItem;
    const QModelIndex next = isForward || hint == QAbstractItemDelegate::EditPreviousItem
                                 ? moveCursor(isForward ? MoveNext : MovePrevious, {})
                                 : QModelIndex();
    const bool isList = next.isValid() && static_cast<WfQuantityTreeDelegate*>(itemDelegate())->opensList(next);
    QTreeView::closeEditor(editor, isList ? QAbstractItemDelegate::NoHint : hint);
    if (isList)
        setCurrentIndex(next);
}

/// The editor opens only when a word is complete: the change of focus would take from an input method what was typed of
/// it so far.
void WfQuantityBaseTree::inputMethodEvent(QInputMethodEvent* event) {
    if (event->commitString().isEmpty() || !edit(currentIndex(), AnyKeyPressed, event))
        return;
    // Qt drops the text.
    if (QLineEdit* field = fieldOf(indexWidget(currentIndex())))
        field->setText(event->commitString());
}

/// From column to column; the base class would go to other rows.
QModelIndex WfQuantityBaseTree::moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) {
    const bool isByArrow = action == MoveLeft || action == MoveRight,
               isByTab = action == MoveNext || action == MovePrevious;
    // Arrows fold a group.
    if (!isByTab && (!isByArrow || !m_rows.cellsAt(currentIndex())))
        return QTreeView::moveCursor(action, modifiers);
    const int step = action == MoveNext || action == MoveRight ? 1 : -1;
    return currentIndex().siblingAtColumn(currentIndex().column() + step);
}

#include "core/quantity/panel/base_tree.h"

#include "core/quantity/panel/header_view.h"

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

/// Del is a shortcut of the console, which deletes measurements. In a cell it means the cell.
bool WfQuantityBaseTree::event(QEvent* event) {
    const bool isForCell = event->type() == QEvent::ShortcutOverride &&
                           static_cast<QKeyEvent*>(event)->key() == Qt::Key_Delete &&
                           currentIndex().flags() & Qt::ItemIsEditable;
    if (isForCell)
        event->accept();
    return isForCell || QTreeView::event(event);
}

void WfQuantityBaseTree::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Delete)
        m_rows.setData(currentIndex(), QString());
    else
        QTreeView::keyPressEvent(event);
}

/// The editor opens only when a word is complete: the change of focus would take from an input method what was typed of
/// it so far.
void WfQuantityBaseTree::inputMethodEvent(QInputMethodEvent* event) {
    if (event->commitString().isEmpty() || !edit(currentIndex(), AnyKeyPressed, event))
        return;
    // Qt drops the text.
    if (auto* editor = qobject_cast<QLineEdit*>(indexWidget(currentIndex())))
        editor->setText(event->commitString());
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

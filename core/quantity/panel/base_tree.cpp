/*
 * Carries the user's place across model resets and turns keys and input-method text into cell
 * edits. Before a reset the view notes the current cell, the closed groups and the scroll offsets;
 * afterwards showNewRows() runs, then the cell returns, then the sight. Widths pass between the
 * view and the column set, and m_isRestoring tells the view's own resizing from the user's. Cursor
 * moves go through moveCursor(), which closeEditor() also asks for the cell that Tab will reach.
 */
#include "core/quantity/panel/base_tree.h"

#include "core/quantity/panel/header_view.h"
#include "core/quantity/panel/row_selection.h"
#include "core/quantity/panel/tree_delegates.h"
#include "core/widgets/input/drawing_keys.h"
#include "core/widgets/message_boxes.h"
#include "core/widgets/typed_text.h"

#include <QKeyEvent>
#include <QLineEdit>
#include <QPointer>
#include <QScrollBar>

WfQuantityBaseTree::WfQuantityBaseTree(WfQuantityBaseTreeModel* rows, QWidget* parent)
    : QTreeView(parent), m_rows(*rows), m_header(new WfHeaderView(Qt::Horizontal, this)) {
    rows->setParent(this);
    setHeader(m_header);
    setModel(rows);
    // setModel() made a selection model of its own, and setSelectionModel() doesn't delete the one
    // that it replaces. This pointer frees it when the constructor ends.
    const std::unique_ptr<QItemSelectionModel> usual(selectionModel());
    setSelectionModel(new WfRowSelection(rows, this));
    setUniformRowHeights(true);
    setSelectionMode(ExtendedSelection);
    setEditTriggers(DoubleClicked | AnyKeyPressed);
    setTabKeyNavigation(true);
    setMouseTracking(true);
    m_header->setStretchLastSection(false);
    connect(m_header, &QHeaderView::sectionResized, this, &WfQuantityBaseTree::storeColumnWidth);
    // Runs while the old rows and columns can still be read. The flag goes up now so that no width
    // set during the reset is stored as the user's; restoreColumnWidths() takes it down again.
    connect(rows, &QAbstractItemModel::modelAboutToBeReset, this, [this] {
        m_isRestoring = true;
        m_placeBeforeReset = currentPlace();
        m_sightBeforeReset = currentSight();
    });
    // Connected after setModel(), so the view's own handling of the reset comes first. The sight
    // returns last, because making a cell current may scroll to it and open its group.
    connect(rows, &QAbstractItemModel::modelReset, this, [this] {
        showNewRows();
        returnTo(std::exchange(m_placeBeforeReset, {}));
        returnTo(std::exchange(m_sightBeforeReset, {}));
    });
}

WfQuantityBaseTree::Place WfQuantityBaseTree::currentPlace() const {
    const QModelIndex cell = currentIndex();
    const WfQuantityColumn* column = m_rows.columns().value(cell.column());
    return {m_rows.cellsAt(cell), column ? column->code() : QString(), cell.isValid() && chosenCell(*this) == cell};
}

void WfQuantityBaseTree::returnTo(const Place& place) {
    // The old pointer is only a key to look up and isn't dereferenced, so a row that is gone is
    // simply not found and the current cell stays as it is.
    const QModelIndex row = place.row ? m_rows.indexOf(place.row) : QModelIndex();
    const QModelIndex cell = row.siblingAtColumn(m_rows.columnSet().indexOfColumn(place.column));
    if (!cell.isValid())
        return;
    selectionModel()->setCurrentIndex(cell, QItemSelectionModel::NoUpdate);
    if (place.isChosen)
        chooseCell(*this, cell);
}

WfQuantityBaseTree::Sight WfQuantityBaseTree::currentSight() const {
    Sight sight{{}, {}, {horizontalScrollBar()->value(), verticalScrollBar()->value()}};
    for (int position = 0; position < m_rows.rowCount(); ++position) {
        const QModelIndex row = m_rows.index(position, 0);
        const bool isHeading = m_rows.hasChildren(row);
        // A heading has no cells, so its first row stands for it. A closed group with rows a and
        // b, followed by a lone row c, gives firstRows {a, c} and closed {0}.
        sight.firstRows.push_back(m_rows.cellsAt(isHeading ? m_rows.index(0, 0, row) : row));
        if (isHeading && !isExpanded(row))
            sight.closed.push_back(position);
    }
    return sight;
}

void WfQuantityBaseTree::returnTo(const Sight& sight) {
    if (sight.firstRows.empty() || sight.firstRows != currentSight().firstRows)
        return;
    // Groups are only closed here; those that were open must have been opened by now.
    for (const int position : sight.closed)
        collapse(m_rows.index(position, 0));
    // The scroll bars get their new ranges only with the layout. Without it, setValue() would cut
    // the offsets to outdated ranges.
    executeDelayedItemsLayout();
    horizontalScrollBar()->setValue(sight.scrolled.x());
    verticalScrollBar()->setValue(sight.scrolled.y());
}

void WfQuantityBaseTree::showNewRows() {
    restoreColumnWidths();
}

void WfQuantityBaseTree::restoreColumnWidths() {
    // With a font 16 pixels high the first column gets 176 pixels and the others 112. A stored
    // width of 10 counts as none, one of 11 is used.
    constexpr int kLeastStoredWidth = 11, kFirstColumnLines = 11, kOtherColumnLines = 7;
    // setColumnWidth() reports back to storeColumnWidth() at once, which would otherwise keep
    // these usual widths as if the user had made them.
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
        return emptyCells();
    const QModelIndex before = currentIndex();
    QTreeView::keyPressEvent(event);
    // Where an arrow leads to another row, that takes what was typed.
    const bool isArrow = event->key() == Qt::Key_Up || event->key() == Qt::Key_Down;
    // In the outermost row the arrow leads nowhere, so the current cell is unchanged and its
    // editor still open. What was typed is committed here instead.
    if (QWidget* editor = isArrow && currentIndex() == before ? indexWidget(before) : nullptr) {
        commitData(editor);
        closeEditor(editor, QAbstractItemDelegate::NoHint);
    }
}

bool WfQuantityBaseTree::isInSight(const QModelIndex& cell) const {
    // The centre decides: a row 20 pixels high may be cut nearly by half and still count.
    return viewport()->rect().contains(visualRect(cell).center());
}

/// Those of the current column in all marked rows. One that was scrolled away comes back first.
void WfQuantityBaseTree::emptyCells() {
    const QModelIndex current = currentIndex();
    const QRect place = visualRect(current);
    if (!isInSight(current))
        scrollTo(current);
    // The cell has moved, so this key press only brought it into view. The next one empties it.
    if (visualRect(current) != place)
        return;
    const bool isMarked = m_rows.cellsAt(current) && selectionModel()->isSelected(current);
    // Storing a value may move or remove rows in the model. Persistent indexes follow, and one
    // that became invalid is refused by setData().
    QList<QPersistentModelIndex> filled;
    bool isSeen = true;
    for (const QModelIndex& cell :
         isMarked ? selectionModel()->selectedRows(current.column()) : QModelIndexList{current})
        if (cell.flags() & Qt::ItemIsEditable && !cell.data(Qt::EditRole).toString().isEmpty()) {
            filled << cell;
            isSeen = isSeen && isInSight(cell);
        }
    const QPointer<QObject> alive = this;
    const QString question = WfTableTr::tr("将清空该列中 %1 行的内容，清空后无法恢复，是否继续？").arg(filled.size());
    // Asked only if a filled cell is out of sight. The tree may be destroyed while the question is
    // open, so `alive` is checked after it and before m_rows is used.
    if (!isSeen && (!confirmLoss(question) || !alive))
        return;
    for (const QPersistentModelIndex& cell : qAsConst(filled))
        m_rows.setData(cell, QString());
}

void WfQuantityBaseTree::enterInto(const WfQuantityCells* cells) {
    const QModelIndex row = m_rows.indexOf(cells);
    QModelIndex cell = row;
    // Past the last column the sibling is invalid, which ends the loop; the first column is then
    // made current.
    while (cell.isValid() && (!(cell.flags() & Qt::ItemIsEditable) || !cell.data().toString().isEmpty()))
        cell = cell.siblingAtColumn(cell.column() + 1);
    selectionModel()->setCurrentIndex(cell.isValid() ? cell : row, QItemSelectionModel::NoUpdate);
    chooseCell(*this, currentIndex());
    setFocus();
}

/// Tab opens the next cell to type into. A list would only be in the way of the next Tab.
void WfQuantityBaseTree::closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) {
    const bool isForward = hint == QAbstractItemDelegate::EditNextItem;
    const QModelIndex next = isForward || hint == QAbstractItemDelegate::EditPreviousItem
                                 ? moveCursor(isForward ? MoveNext : MovePrevious, {})
                                 : QModelIndex();
    // Tab relies on the delegate being a WfQuantityTreeDelegate, since the cast isn't checked.
    const bool isList = next.isValid() && static_cast<WfQuantityTreeDelegate*>(itemDelegate())->opensList(next);
    // Without the hint the base class opens no further editor, so the list's cell only becomes
    // current below.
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

/// From column to column; the base class would go to other rows. Up and down, over the headings of groups.
QModelIndex WfQuantityBaseTree::moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) {
    const bool isByArrow = action == MoveLeft || action == MoveRight,
               isByTab = action == MoveNext || action == MovePrevious;
    // Past either end of the row the sibling is invalid, and the cursor stays. On a heading, left
    // and right are left to the base class.
    if (isByTab || (isByArrow && m_rows.cellsAt(currentIndex()))) {
        const int step = action == MoveNext || action == MoveRight ? 1 : -1;
        return currentIndex().siblingAtColumn(currentIndex().column() + step);
    }
    const QModelIndex next = QTreeView::moveCursor(action, modifiers);
    // Arrows fold a group.
    if (isByArrow)
        return next;
    const bool isUp = action == MoveUp || action == MovePageUp;
    const QModelIndex row = rowBeyondHeadings(next, isUp);
    // Where only headings follow, the search turns round. Up from the first row below the topmost
    // heading ends at that same row, which keyPressEvent() takes as no move; End on a closed last
    // group goes to the nearest row above.
    const QModelIndex nearest = row.isValid() ? row : rowBeyondHeadings(next, !isUp);
    return nearest.isValid() ? nearest.siblingAtColumn(next.column()) : next;
}

QModelIndex WfQuantityBaseTree::rowBeyondHeadings(QModelIndex row, bool isUp) const {
    // Steps over rows as they are laid out, so those inside closed groups are not found.
    while (row.isValid() && !m_rows.cellsAt(row))
        row = isUp ? indexAbove(row) : indexBelow(row);
    return row;
}

/*
 * Lists one half of a comparison's result and reports the row the user chooses. The model copies
 * the fitting items, and the view keeps the current row, which Qt moves, apart from `m_chosenRow`,
 * the one last reported. Keys and mouse first let the current row move, then choose() stores it
 * and emits the signal. reload() moves both without a signal.
 */
#include "core/compare/result_tree.h"

#include <QHeaderView>
#include <QKeyEvent>

void WfDiffViewTreeModel::refill(const WfDiffList& result) {
    beginResetModel();
    m_items.clear();
    for (const WfDiffItem& item : result.items()) {
        // Each item belongs to exactly one of the two lists: those that are differences where the
        // flag is true, the others where it is false.
        if (isDifference(item.kind) == m_showDifferences)
            m_items.push_back(item);
    }
    endResetModel();
}

int WfDiffViewTreeModel::rowOf(const WfDiffItem& item) const {
    // The kind is not compared, so a pair is found again even when a new comparison judges it
    // differently.
    const auto found = std::find_if(m_items.begin(), m_items.end(), [&](const WfDiffItem& listed) {
        return listed.first == item.first && listed.second == item.second;
    });
    return found == m_items.end() ? -1 : int(found - m_items.begin());
}

QVariant WfDiffViewTreeModel::data(const QModelIndex& index, int role) const {
    if (role == Qt::TextAlignmentRole)
        return int(Qt::AlignCenter);
    if (role != Qt::DisplayRole || !index.isValid())
        return {};
    const WfDiffItem& item = itemAt(index.row());
    switch (index.column()) {
    case 0: return QString::number(index.row() + 1);
    // The handle is the first drawing's where there is an entity, else the second's.
    case 1: return QString::number((item.first.isNull() ? item.second : item.first).handle());
    case 2: return item.typeName();
    default: return diffKindText(item.kind);
    }
}

QVariant WfDiffViewTreeModel::headerData(int section, Qt::Orientation orientation, int role) const {
    if (role == Qt::DisplayRole)
        return QStringList{tr("序号"), "ID", tr("图形类型"), tr("类型")}.value(section);
    if (role == Qt::TextAlignmentRole)
        return int(Qt::AlignHCenter);
    return QAbstractTableModel::headerData(section, orientation, role);
}

WfDiffViewTreeView::WfDiffViewTreeView(bool showDifferences) : m_model(showDifferences) {
    setObjectName("DiffView");
    setModel(&m_model);
    // There may be millions of rows.
    setUniformRowHeights(true);
    setRootIsDecorated(false);
    // Column 2 takes the spare width instead of the last one.
    header()->setStretchLastSection(false);
    header()->setSectionResizeMode(2, QHeaderView::Stretch);
}

bool WfDiffViewTreeView::reload(const WfDiffList& result) {
    // Has to be fetched before refill(), whose reset makes the current index invalid.
    const WfDiffItem before = currentItem();
    m_model.refill(result);
    for (const int column : {0, 1, 3})
        resizeColumnToContents(column);
    const int row = m_model.rowOf(before);
    // An item found in row 7 gives 7 and true; one that is gone gives row 0 and false. In an empty
    // list the index for row 0 is invalid, so there is no current row.
    m_chosenRow = std::max(row, 0);
    setCurrentIndex(m_model.index(m_chosenRow, 0));
    return row >= 0;
}

WfDiffItem WfDiffViewTreeView::currentItem() const {
    return currentIndex().isValid() ? m_model.itemAt(currentIndex().row()) : WfDiffItem();
}

void WfDiffViewTreeView::step(int rows) {
    // Without a current row both directions start at row 0. Beyond either end the index is invalid
    // and nothing moves: in a list of 5, row 4 has no next.
    const QModelIndex target = m_model.index(currentIndex().isValid() ? currentIndex().row() + rows : 0, 0);
    if (!target.isValid())
        return;
    setCurrentIndex(target);
    choose(target.row());
}

void WfDiffViewTreeView::choose(int row) {
    m_chosenRow = row;
    // The item is a reference into the model, good until the next refill().
    emit sig_focus_item(m_model.itemAt(row));
}

/// Comes last: it may lead to a dialog that the list doesn't outlive.
void WfDiffViewTreeView::followCurrentRow(bool evenIfChosen) {
    if (const int row = currentIndex().row(); row >= 0 && (evenIfChosen || row != m_chosenRow))
        choose(row);
}

void WfDiffViewTreeView::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
    case Qt::Key_Up: return selectPrevious();
    case Qt::Key_Down: return selectNext();
    // Keys such as Home or Page Down move the current row in the base class, so it is looked at
    // afterwards.
    default: QTreeView::keyPressEvent(event); followCurrentRow();
    }
}

/// The row that was pressed stays the current one when the hand slips.
void WfDiffViewTreeView::mouseMoveEvent(QMouseEvent* event) {
    if (event->buttons() == Qt::NoButton)
        QTreeView::mouseMoveEvent(event);
}

void WfDiffViewTreeView::mouseReleaseEvent(QMouseEvent* event) {
    QTreeView::mouseReleaseEvent(event);
    // A left click on a row reports it even if it is chosen already, which brings the user back to
    // it.
    followCurrentRow(event->button() == Qt::LeftButton && indexAt(event->pos()).isValid());
}

#include "core/quantity/panel/row_selection.h"

#include "core/quantity/panel/detail_tree_model.h"

void WfRowSelection::select(const QItemSelection& selection, SelectionFlags command) {
    QItemSelection taken;
    for (const QItemSelectionRange& range : selection)
        if (range.parent().isValid())
            taken << range;
    if (taken.isEmpty())
        taken = withTheirRows(selection);
    else if (command & Deselect) // A heading doesn't stay when one of its rows goes.
        for (const QItemSelectionRange& range : QItemSelection(taken))
            taken.select(range.parent(), range.parent());
    QItemSelectionModel::select(taken, command);
}

QItemSelection WfRowSelection::withTheirRows(QItemSelection headings) const {
    const auto* rows = dynamic_cast<const WfQuantityDetailTableTreeModel*>(model());
    for (const QItemSelectionRange& range : QItemSelection(headings))
        for (int row = range.top(); rows && row <= range.bottom(); ++row)
            headings += rows->rowsOfGroup(rows->index(row, 0));
    return headings;
}

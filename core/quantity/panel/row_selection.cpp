#include "core/quantity/panel/row_selection.h"

void WfRowSelection::select(const QItemSelection& selection, SelectionFlags command) {
    QItemSelection taken;
    for (const QItemSelectionRange& range : selection)
        if (range.parent().isValid())
            taken << range;
    if (taken.isEmpty())
        taken = withRowsBelow(selection);
    else if (command & Deselect) // A heading doesn't stay when one of its rows goes.
        for (const QItemSelectionRange& range : QItemSelection(taken))
            taken.select(range.parent(), range.parent());
    QItemSelectionModel::select(taken, command);
}

QItemSelection WfRowSelection::withRowsBelow(QItemSelection headings) const {
    for (const QItemSelectionRange& range : QItemSelection(headings))
        for (int row = range.top(); row <= range.bottom(); ++row)
            if (const QModelIndex heading = model()->index(row, 0); model()->hasChildren(heading))
                headings.select(model()->index(0, 0, heading),
                                model()->index(model()->rowCount(heading) - 1, range.right(), heading));
    return headings;
}

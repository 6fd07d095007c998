#include "core/quantity/panel/row_selection.h"

#include "core/quantity/panel/base_tree_model.h"

void WfRowSelection::select(const QItemSelection& selection, SelectionFlags command) {
    QItemSelection taken;
    for (const QItemSelectionRange& range : selection)
        if (range.parent().isValid())
            taken << range;
    if (taken.isEmpty() && !selection.isEmpty())
        taken << selection << static_cast<WfQuantityBaseTreeModel*>(model())->rowsOfGroups(selection);
    else if (command & Deselect) // A heading doesn't stay when one of its rows goes.
        for (const QItemSelectionRange& range : QItemSelection(taken))
            taken.select(range.parent(), range.parent());
    QItemSelectionModel::select(taken, command);
}

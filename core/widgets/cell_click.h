#pragma once

#include <QPersistentModelIndex>

#include <utility>

/// A click on a cell counts where it began: the hand may have come from elsewhere, or rows may have moved under it.
class WfCellClick {
public:
    /// An invalid cell is none.
    void begin(const QModelIndex& cell) { m_cell = cell; }
    bool endsIn(const QModelIndex& cell) {
        const QPersistentModelIndex began = std::exchange(m_cell, {});
        return cell.isValid() && began == cell;
    }

private:
    QPersistentModelIndex m_cell;
};

#pragma once

#include "core/quantity/panel/base_tree_model.h"

#include <QTreeView>

class WfHeaderView;

/// What the trees of the detail table and of a summary table share: the header with its marks, the keys of a
/// spreadsheet, and the widths of the columns, of which the column set keeps those that the user made.
class WfQuantityBaseTree : public QTreeView {
public:
    void restoreColumnWidths();
    /// None: it would carry on in another row what is typed into a cell that can't be edited.
    void keyboardSearch(const QString&) override {}
    /// What is typed next goes into the first cell that the row has left empty.
    void enterInto(const WfQuantityCells* cells);

protected:
    /// Takes over the model.
    WfQuantityBaseTree(WfQuantityBaseTreeModel* rows, QWidget* parent);

    /// After each reset of the model; a subclass calls it at the end of its constructor, too.
    virtual void showNewRows();
    WfHeaderView& headerView() const { return *m_header; }

    void keyPressEvent(QKeyEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    QModelIndex moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) override;
    void closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) override;

private:
    /// The cell in use, by what survives a reset of the model.
    struct Place {
        const WfQuantityCells* row = nullptr;
        QString column;
        bool isChosen = false;
    };
    /// Which groups are closed, and what is in sight: good as long as the same rows come first.
    struct Sight {
        std::vector<const WfQuantityCells*> firstRows;
        std::vector<int> closed;
        QPoint scrolled;
    };
    Place currentPlace() const;
    void returnTo(const Place& place);
    Sight currentSight() const;
    void returnTo(const Sight& sight);
    /// The nearest one that is no heading; invalid without one.
    QModelIndex rowBeyondHeadings(QModelIndex row, bool isUp) const;
    void storeColumnWidth(int position);
    /// Whether one can read it.
    bool isInSight(const QModelIndex& cell) const;
    void emptyCells();

    WfQuantityBaseTreeModel& m_rows;
    WfHeaderView* m_header;
    Place m_placeBeforeReset;
    Sight m_sightBeforeReset;
    bool m_isRestoring = false; ///< The widths that change are not the user's.
};

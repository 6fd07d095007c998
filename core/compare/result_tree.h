#pragma once

#include "core/compare/engine/result.h"

#include <QAbstractTableModel>
#include <QTreeView>

/// The items of a comparison's result in their order: either what changed, or what was not compared.
class WfDiffViewTreeModel : public QAbstractTableModel {
    Q_OBJECT

public:
    explicit WfDiffViewTreeModel(bool showDifferences) : m_showDifferences(showDifferences) {}

    void refill(const WfDiffList& result);
    /// -1 when it isn't listed.
    int rowOf(const WfDiffItem& item) const;
    const WfDiffItem& itemAt(int row) const { return m_items[size_t(row)]; }

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(m_items.size()); }
    int columnCount(const QModelIndex& = {}) const override { return 4; }
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

private:
    const bool m_showDifferences;
    std::vector<WfDiffItem> m_items;
};

/// The list of one of the two. Whatever the user does to make a row the current one chooses it.
class WfDiffViewTreeView : public QTreeView {
    Q_OBJECT

public:
    explicit WfDiffViewTreeView(bool showDifferences);

    /// The current row stays with its item, which is chosen already. When that has gone, the first row is the current
    /// one, without being chosen, and the answer is false.
    bool reload(const WfDiffList& result);
    void selectNext() { step(1); }
    void selectPrevious() { step(-1); }
    /// Without entities when there is none.
    WfDiffItem currentItem() const;

    QSize sizeHint() const override { return {300, 400}; }

signals:
    void sig_focus_item(const WfDiffItem& item);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    void step(int rows);
    void choose(int row);
    void followCurrentRow(bool evenIfChosen = false);

    WfDiffViewTreeModel m_model;
    int m_chosenRow = 0;
};

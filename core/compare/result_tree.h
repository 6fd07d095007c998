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
    const WfDiffItem& itemAt(int row) const { return m_items[size_t(row)]; }

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(m_items.size()); }
    int columnCount(const QModelIndex& = {}) const override { return 4; }
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

private:
    const bool m_showDifferences;
    std::vector<WfDiffItem> m_items;
};

/// The list of one of the two. A click, Up and Down, and the two steps choose a row; other ways to move the current row
/// do not.
class WfDiffViewTreeView : public QTreeView {
    Q_OBJECT

public:
    explicit WfDiffViewTreeView(bool showDifferences);

    /// Makes the first row the current one, without choosing it.
    void reload(const WfDiffList& result);
    void selectNext() { step(1); }
    void selectPrevious() { step(-1); }
    /// Without entities when there is none.
    WfDiffItem currentItem() const;

    QSize sizeHint() const override { return {300, 400}; }

signals:
    void sig_focus_item(const WfDiffItem& item);

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    void step(int rows);

    WfDiffViewTreeModel m_model;
};

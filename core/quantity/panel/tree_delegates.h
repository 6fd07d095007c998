#pragma once

#include <QStyledItemDelegate>

class QAbstractItemView;

/// Paints and edits the cells of a WfQuantityBaseTreeModel like those of a spreadsheet. The view owns it.
class WfQuantityTreeDelegate : public QStyledItemDelegate {
public:
    explicit WfQuantityTreeDelegate(QAbstractItemView* view);

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override;
    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override;
    /// Once for each editor: what changes elsewhere in the row must not touch the text under the hand.
    void setEditorData(QWidget* editor, const QModelIndex& index) const override;
    /// Tells the user when a cell of numbers refuses the input, and opens it again with that.
    void setModelData(QWidget* editor, QAbstractItemModel* model, const QModelIndex& index) const override;
    void updateEditorGeometry(QWidget* editor, const QStyleOptionViewItem& option, const QModelIndex&) const override;

    /// Whether the cell takes only what a list offers.
    virtual bool opensList(const QModelIndex&) const { return false; }

    static QRect fillHandleRect(const QRect& cell) { return {cell.right() - 7, cell.bottom() - 7, 8, 8}; }
    static QColor background(const QModelIndex& index, bool isSelected);

protected:
    const QAbstractItemView& view() const { return m_view; }
    /// For the current cell.
    virtual bool hasFillHandle(const QModelIndex&) const { return false; }

private:
    QAbstractItemView& m_view;
};

/// Offers choices for the mark layer, the scale and list columns.
class WfQuantityDetailTableTreeDelegate : public WfQuantityTreeDelegate {
public:
    using WfQuantityTreeDelegate::WfQuantityTreeDelegate;

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem& option, const QModelIndex& index) const override;
    void setEditorData(QWidget* editor, const QModelIndex& index) const override;
    bool opensList(const QModelIndex& index) const override;

protected:
    bool eventFilter(QObject* editor, QEvent* event) override;
    bool hasFillHandle(const QModelIndex& index) const override { return index.flags() & Qt::ItemIsEditable; }
};

/// Paints the button of the last column.
class WfQuantityCollectTableTreeDelegate : public WfQuantityTreeDelegate {
    Q_OBJECT

public:
    using WfQuantityTreeDelegate::WfQuantityTreeDelegate;

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override;
    /// 0 for "delete", else -1. `x` counts from the cell's left edge.
    int buttonAt(int x) const;

private:
    static QString deleteLabel() { return tr("删除"); }
};

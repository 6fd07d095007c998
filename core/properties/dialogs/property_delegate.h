/*
 * Takes over how a view edits its cells: one group of overrides creates, fills, reads back and
 * places an editor widget, while others handle input on the cell itself and adjust how it is
 * painted.
 */
#pragma once

#include <QStyledItemDelegate>

/// Edits the cells of a WfGridProxyModel, by editors or by clicks. GUI thread only.
class WfPropertyDelegate : public QStyledItemDelegate {
    Q_OBJECT

public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem& option, const QModelIndex& index) const override;
    void setEditorData(QWidget* editor, const QModelIndex& index) const override;
    void setModelData(QWidget* editor, QAbstractItemModel* model, const QModelIndex& index) const override;
    void updateEditorGeometry(QWidget* editor, const QStyleOptionViewItem& option,
                              const QModelIndex& index) const override;
    bool editorEvent(QEvent* event, QAbstractItemModel* model, const QStyleOptionViewItem& option,
                     const QModelIndex& index) override;

protected:
    // Qt installs a delegate as event filter on the editors its views open, so `editor` is
    // normally such a widget.
    bool eventFilter(QObject* editor, QEvent* event) override;
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override;

private:
    void emitCommitData(QWidget* editor);
};

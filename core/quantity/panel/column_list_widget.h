#pragma once

#include <QFrame>
#include <QStyledItemDelegate>

class QTableWidget;

/// Paints the check box in the middle of its cell, and has it clicked there.
class Check_Delegate : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override;

protected:
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override;
};

/// Columns of a quantity table, each with a check box. Rows keep their numbers when columns move.
class WfQuantityColumnListWidget : public QFrame {
    Q_OBJECT

public:
    enum Part { kNumber, kTitle, kCheck };

    explicit WfQuantityColumnListWidget(QWidget* parent = nullptr);

    int rowCount() const;
    void clear();
    void addRow(const QString& code, const QString& title, bool isChecked);
    void removeRow(int row);
    /// Moves the current row by one; false at the end.
    bool moveRow(bool up);
    int currentRow() const;

    QString columnCode(int row) const;
    void setColumn(int row, const QString& code, const QString& title);
    bool isChecked(int row) const;
    void setChecked(int row, bool isChecked);
    QStringList columnCodes() const;
    QStringList checkedColumns() const;
    void setPartVisible(Part part, bool visible);

signals:
    void currentCellChanged(int row, int column);
    /// The user has switched a check box.
    void cellChanged(int row, int column);

private:
    QTableWidget* m_table;
    bool m_isUpdating = false;
};

#pragma once

#include <QMap>
#include <QVariant>
#include <QWidget>

class QTableWidget;

/// What was typed over the values of lists, by category and value. Where a list still has all of its values, they were
/// only put in another order, or some added.
using WfListNames = QMap<QPair<QString, QString>, QString>;

/// Edits the values of a list column by category, and which of them is its category's default. "*" stands for all
/// categories that have no values of their own.
class WfListValuesWidget : public QWidget {
    Q_OBJECT

public:
    enum Column { kCategory, kValue, kDefault };

    explicit WfListValuesWidget(QWidget* parent = nullptr);

    void setValues(const QMap<QString, QStringList>& values, const QVariantMap& defaults);
    /// Rows without a value are left out.
    QMap<QString, QStringList> values() const;
    QVariantMap defaults() const;
    WfListNames newNames() const;

private:
    void addRow(const QString& category, const QString& value, bool isDefault);
    void addEmptyRow();
    void removeRow();
    void moveRow(int step);
    void keepOneDefault(int row, int column);
    QString category(int row) const;
    QString value(int row) const;
    bool isDefault(int row) const;

    QTableWidget* m_table;
};

#pragma once

#include "core/quantity/model/cell_values.h"
#include "core/quantity/model/column_manager.h"

/// A row of either table: the values and formulas that were typed into it, and the computing of the rest. Nothing
/// computed is kept, so nothing can be out of date.
class WfQuantityCells {
public:
    virtual ~WfQuantityCells() = default;
    virtual const WfQuantityColumnManager& columnSet() const = 0;

    /// See cell_values.h. The scale's column gives the scale's name.
    QVariant cellValue(const WfQuantityColumn& column) const;
    QVariant displayValue(const WfQuantityColumn* column, int mode = kDisplayValue) const;
    /// With its "="; empty for a cell without one.
    QString formula(const QString& code) const { return m_formulas.value(code); }

    const QVariantMap& typedValues() const { return m_values; }
    const QMap<QString, QString>& typedFormulas() const { return m_formulas; }

protected:
    /// The value of a column that needs no formula here.
    virtual QVariant plainValue(const WfQuantityColumn& column) const { return m_values.value(column.code()); }
    /// Converts to the column's type, and refuses what doesn't fit. True when something changed.
    bool store(const WfQuantityColumn& column, const QString& formula, const QVariant& value, const QString& category);
    /// These two are called before the column changes or goes.
    void renameColumn(const WfQuantityColumn& column, const QString& code);
    void dropColumn(const QString& code);

    QVariantMap m_values;
    QMap<QString, QString> m_formulas;
    QVariantMap m_choices; ///< What somebody chose from lists, where the value doesn't tell.

private:
    friend class WfQuantityFile;
    class Evaluation;
    bool isComputed(const WfQuantityColumn& column) const;
    bool needsItself(const QString& code) const;
};

/// What was typed into a cell of numbers: nothing, a number, maybe with the column's unit, or a formula. That begins
/// with "=" and gives a number, or will give one when the cells that it names are filled. False for all else. Without
/// `cells` a formula may name no column.
bool evaluateCellInput(const WfQuantityCells* cells, const QString& input, QString& formula, QVariant& value,
                       const QString& unit = {});
/// What the user is told when that refuses an input.
QString badCellInputText();

/// Adds up cells: empty until one has a number, and an error once one has that.
class WfCellSum {
public:
    void add(const QVariant& value);
    QVariant value() const;

private:
    long double m_sum = 0;
    bool m_hasNumber = false, m_hasError = false;
};

/// The sum of the unrounded values of items or rows, formatted.
template <class Rows> QVariant sumColumnValue(const Rows& rows, const WfQuantityColumn* column, int mode) {
    WfCellSum sum;
    for (const auto& row : rows)
        sum.add(row->cellValue(*column));
    return column->format(sum.value(), mode);
}

#pragma once

#include <QStringList>
#include <QVariant>

#include <functional>
#include <vector>

class WfQuantityColumn;
class WfQuantityColumnManager;

/// Gives the value of a column for the row that is being computed.
using WfColumnReader = std::function<QVariant(const WfQuantityColumn&)>;

/// A formula as in a spreadsheet: + - * /, sin, cos, sqrt, round, numbers, columns by code or title, and comments in
/// square brackets. It points to columns, so it is good only until the set changes.
class WfExpressionCompiler {
public:
    /// Without a set no formula may name a column.
    explicit WfExpressionCompiler(const WfQuantityColumnManager* set = nullptr) : m_set(set) {}

    bool compile(const QString& text);
    QString errorText() const { return m_errorText; }
    /// From 0.
    int errorPosition() const { return m_errorPosition; }
    /// The codes of the columns that it names, each once.
    QStringList columns() const;

    /// Empty when all columns that it names are; a formula error when it didn't compile.
    QVariant evaluate(const WfColumnReader& read) const;

    /// `text` with every mention of the column's code replaced; the rest needn't compile.
    static QString renamed(const QString& text, const WfQuantityColumnManager& set, const WfQuantityColumn& column,
                           const QString& code);

private:
    enum Operation { Number, Column, Add, Subtract, Multiply, Divide, Sin, Cos, Sqrt, Round, Negate };
    struct Step {
        Operation operation;
        double number = 0;
        const WfQuantityColumn* column = nullptr;
    };
    class Parser;

    const WfQuantityColumnManager* m_set;
    std::vector<Step> m_steps; ///< Operands before their operation.
    QString m_errorText;
    int m_errorPosition = 0;
};

/// 1 to 8 for + - * / sin cos sqrt round, else 0.
int expressionFunctionCode(const QString& name);
bool isValidColumnCode(const QString& text);
/// The formula as a spreadsheet spells it, made anew from its numbers, signs and functions. Empty when it names a
/// column, doesn't compile, or is more than a spreadsheet takes.
QString spreadsheetFormula(const QString& text);

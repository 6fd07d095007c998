#pragma once

#include "core/quantity/model/expressions.h"

#include <QWidget>

class QGridLayout;
class QLabel;
class QLineEdit;
class QToolButton;
class WfComboBox;
class WfLabelButton;

/// Edits one case of an expression column: a formula, and the conditions under which it holds. The column set must
/// outlive it.
class WfExpressionWidget : public QWidget {
    Q_OBJECT

public:
    explicit WfExpressionWidget(const WfQuantityColumnManager& columns, QWidget* parent = nullptr);

    QString caseTitle() const;
    /// The only case can't be deleted.
    void setCaseNumber(int number, int caseCount);
    int conditionCount() const { return int(m_conditions.size()); }
    void addConditionRow();

    void setExpression(const WfExpression& expression);
    WfExpression expression() const;
    /// What is wrong with the case, for the user; empty when nothing is. A wrong part of the formula gets selected.
    QString fault();

signals:
    void sig_remove_expr(WfExpressionWidget* exprWidget);

private:
    struct Condition {
        QLabel* label;
        WfComboBox* column;
        WfComboBox* relation;
        QLineEdit* value;
        WfComboBox* logic;
        QToolButton* remove;

        std::array<QWidget*, 6> widgets() const;
    };

    void arrange();
    void fillRelations(const Condition& condition) const;
    void removeConditionRow(const QToolButton* button);
    QString faultOf(const Condition& condition, bool isLast) const;

    const WfQuantityColumnManager& m_columns;
    QGridLayout* m_grid;
    QLabel* m_title;
    WfLabelButton* m_delete;
    QLabel* m_formulaLabel;
    QLineEdit* m_formula;
    QToolButton* m_addCondition;
    std::vector<Condition> m_conditions;
};

#include "core/quantity/panel/expression_widget.h"

#include "core/quantity/model/column_manager.h"
#include "core/services/text_helpers.h"
#include "core/widgets/label_button.h"
#include "core/widgets/value_inputs.h"

#include <QGridLayout>
#include <QLineEdit>
#include <QToolButton>

namespace {

using Filter = WfExpressionFilter;

struct Choice {
    int code;
    const char* text;
};

constexpr Choice kRelations[] = {
    {Filter::kNone, ""},
    {Filter::kEqual, QT_TRANSLATE_NOOP("WfExpressionWidget", "等于")},
    {Filter::kGreater, QT_TRANSLATE_NOOP("WfExpressionWidget", "大于")},
    {Filter::kGreaterOrEqual, QT_TRANSLATE_NOOP("WfExpressionWidget", "大于等于")},
    {Filter::kLess, QT_TRANSLATE_NOOP("WfExpressionWidget", "小于")},
    {Filter::kLessOrEqual, QT_TRANSLATE_NOOP("WfExpressionWidget", "小于等于")},
    {Filter::kNotEqual, QT_TRANSLATE_NOOP("WfExpressionWidget", "不等于")},
};
constexpr Choice kLogics[] = {
    {Filter::kLast, ""},
    {Filter::kAnd, QT_TRANSLATE_NOOP("WfExpressionWidget", "且")},
    {Filter::kOr, QT_TRANSLATE_NOOP("WfExpressionWidget", "或")},
};

bool isForTexts(int relation) {
    return relation == Filter::kNone || relation == Filter::kEqual || relation == Filter::kNotEqual;
}

void addChoice(QComboBox& box, const Choice& choice) {
    box.addItem(*choice.text ? WfExpressionWidget::tr(choice.text) : QString(), choice.code);
}

} // namespace

std::array<QWidget*, 6> WfExpressionWidget::Condition::widgets() const {
    return {label, column, relation, value, logic, remove};
}

WfExpressionWidget::WfExpressionWidget(const WfQuantityColumnManager& columns, QWidget* parent)
    : QWidget(parent), m_columns(columns), m_grid(new QGridLayout(this)), m_title(new QLabel),
      m_delete(new WfLabelButton(tr("删除"))), m_formulaLabel(new QLabel(tr("计算式"))), m_formula(new QLineEdit),
      m_addCondition(new QToolButton) {
    m_title->setObjectName("Caption");
    m_formula->setPlaceholderText(tr("例如 个数*12.5，方括号内为注释"));
    setFontUnderline(m_delete, true);
    connect(m_delete, &WfLabelButton::sig_clicked, this, [this] { emit sig_remove_expr(this); });
    m_addCondition->setText(tr("添加条件"));
    connect(m_addCondition, &QToolButton::clicked, this, &WfExpressionWidget::addConditionRow);
    m_grid->setContentsMargins({});
    m_grid->setColumnStretch(1, 1);
    m_grid->setColumnStretch(3, 1);
    m_grid->addWidget(m_title, 0, 0);
    m_grid->addWidget(m_delete, 0, 1, 1, 3, Qt::AlignLeft | Qt::AlignBottom);
    setCaseNumber(1, 1);
    arrange();
}

QString WfExpressionWidget::caseTitle() const {
    return m_title->text();
}

void WfExpressionWidget::setCaseNumber(int number, int caseCount) {
    m_title->setText(tr("情况") + QString::number(number));
    m_delete->setVisible(caseCount > 1);
}

/// Numbers the rows, and puts the formula below them, on the screen as for the Tab key.
void WfExpressionWidget::arrange() {
    int row = 1;
    QWidget* previous = nullptr;
    const auto place = [&](QWidget* widget, int column, int width = 1) {
        m_grid->addWidget(widget, row, column, 1, width);
        if (previous)
            setTabOrder(previous, widget);
        previous = widget;
    };
    for (const Condition& condition : m_conditions) {
        condition.label->setText(tr("列") + QString::number(row));
        int column = 0;
        for (QWidget* widget : condition.widgets())
            place(widget, column++);
        ++row;
    }
    place(m_formulaLabel, 0);
    place(m_formula, 1, 3);
    place(m_addCondition, 4, 2);
    m_addCondition->setVisible(m_conditions.empty());
}

void WfExpressionWidget::addConditionRow() {
    const Condition condition{new QLabel,    new WfComboBox, new WfComboBox,
                              new QLineEdit, new WfComboBox, new QToolButton};
    condition.column->addItem({});
    for (const WfQuantityColumn* column : m_columns.columns())
        condition.column->addItem(column->headerText(), column->code());
    // A long name must not push the other inputs out of the dialog.
    condition.column->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    for (const Choice& logic : kLogics)
        addChoice(*condition.logic, logic);
    condition.remove->setText(tr("删除"));
    fillRelations(condition);

    connect(condition.column, qOverload<int>(&QComboBox::currentIndexChanged), this,
            [this, condition] { fillRelations(condition); });
    connect(condition.logic, qOverload<int>(&QComboBox::activated), this, [this, condition](int index) {
        if (index > 0 && condition.logic == m_conditions.back().logic)
            addConditionRow();
    });
    connect(condition.remove, &QToolButton::clicked, this, [this, condition] { removeConditionRow(condition.remove); });
    m_conditions.push_back(condition);
    arrange();
}

void WfExpressionWidget::removeConditionRow(const QToolButton* button) {
    const auto found = std::find_if(m_conditions.begin(), m_conditions.end(),
                                    [&](const Condition& condition) { return condition.remove == button; });
    // Later, since the click is still being handled.
    for (QWidget* widget : found->widgets()) {
        m_grid->removeWidget(widget);
        widget->hide();
        widget->deleteLater();
    }
    m_conditions.erase(found);
    arrange();
}

void WfExpressionWidget::fillRelations(const Condition& condition) const {
    const QVariant chosen = condition.relation->currentData();
    const WfQuantityColumn* column = m_columns.findColumn(condition.column->currentData().toString());
    condition.relation->clear();
    for (const Choice& relation : kRelations)
        if (!column || column->isNumeric() || isForTexts(relation.code))
            addChoice(*condition.relation, relation);
    condition.relation->setCurrentIndex(chosen.isValid() ? std::max(condition.relation->findData(chosen), 0) : 0);
}

void WfExpressionWidget::setExpression(const WfExpression& expression) {
    while (conditionCount() > int(expression.filters.size()))
        removeConditionRow(m_conditions.back().remove);
    while (conditionCount() < int(expression.filters.size()))
        addConditionRow();
    for (size_t row = 0; row < m_conditions.size(); ++row) {
        const Condition& condition = m_conditions[row];
        const Filter& filter = expression.filters[row];
        condition.column->setCurrentIndex(std::max(condition.column->findData(filter.column), 0));
        condition.relation->setCurrentIndex(std::max(condition.relation->findData(filter.relation), 0));
        condition.value->setText(filter.value);
        condition.logic->setCurrentIndex(std::max(condition.logic->findData(filter.logic), 0));
    }
    m_formula->setText(expression.text);
}

WfExpression WfExpressionWidget::expression() const {
    WfExpression expression{m_formula->text().trimmed(), {}};
    for (const Condition& condition : m_conditions)
        expression.filters.push_back({condition.column->currentData().toString(),
                                      condition.relation->currentData().toInt(), condition.value->text(),
                                      condition.logic->currentData().toInt()});
    // The row that it led to may have been deleted.
    if (!expression.filters.empty())
        expression.filters.back().logic = Filter::kLast;
    return expression;
}

QString WfExpressionWidget::faultOf(const Condition& condition, bool isLast) const {
    const WfQuantityColumn* column = m_columns.findColumn(condition.column->currentData().toString());
    if (!column)
        return tr("列名称不能为空。");
    if (condition.relation->currentText().isEmpty())
        return tr("关系不能为空。");
    if (condition.value->text().trimmed().isEmpty())
        return tr("值不能为空。");
    if (!isLast && condition.logic->currentText().isEmpty())
        return tr("逻辑关系不能为空。");
    if (column->isNumeric() && !typedNumber(condition.value->text()))
        return tr("值应该是数值类型。");
    return {};
}

QString WfExpressionWidget::fault() {
    for (const Condition& condition : m_conditions)
        if (const QString text = faultOf(condition, &condition == &m_conditions.back()); !text.isEmpty())
            return caseTitle() + tr("， ") + condition.label->text() + ": " + text;

    const QString formula = m_formula->text().trimmed();
    if (formula.isEmpty())
        return caseTitle() + tr("表达式不能为空。");
    WfExpressionCompiler compiler(&m_columns);
    if (compiler.compile(formula))
        return {};
    m_formula->setText(formula);
    m_formula->setFocus();
    m_formula->setSelection(compiler.errorPosition(), formula.size());
    return tr("表达式错误：%1\n错误位置：%2").arg(compiler.errorText()).arg(compiler.errorPosition() + 1);
}

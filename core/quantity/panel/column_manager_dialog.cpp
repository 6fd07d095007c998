#include "core/quantity/panel/column_manager_dialog.h"

#include "core/quantity/model/collect_table.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/quantity/panel/column_dialog.h"
#include "core/quantity/panel/column_list_widget.h"
#include "core/services/analytics.h"
#include "core/widgets/button_group.h"
#include "core/widgets/dpi_adaptation.h"
#include "core/widgets/input/double_clicks.h"
#include "core/widgets/message_boxes.h"

#include <QGridLayout>
#include <QPushButton>

using Column = WfQuantityColumn;

namespace {

QList<WfQuantityCollectTable*> collectTablesOf(const WfQuantityModel& document) {
    QList<WfQuantityCollectTable*> tables;
    for (int index = 0; index < document.collectTableCount(); ++index)
        tables << document.collectTable(index);
    return tables;
}

/// How many rows have a value of their own in the column.
int filledRowCount(const WfQuantityColumnManager& columns, const QString& code) {
    const auto isFilled = [&](const WfQuantityCells* row) {
        return row->typedValues().contains(code) || row->typedFormulas().contains(code);
    };
    const auto count = [&](const auto& rows) { return int(std::count_if(rows.begin(), rows.end(), isFilled)); };
    return columns.detailTable() ? count(columns.detailTable()->items()) : count(columns.collectTable()->allRows());
}

} // namespace

WfQuantityColumnManagerDialog::WfQuantityColumnManagerDialog(WfQuantityColumnManager& columns, QWidget* parent)
    : WfDialog(parent), m_columns(&columns), m_list(new WfQuantityColumnListWidget) {
    setWindowTitle(tr("列管理"));
    connect(&columns, &QObject::destroyed, this, &QDialog::reject);
    for (const Column* column : columns.columns())
        m_list->addRow(column->code(), column->headerText(), columns.isColumnVisible(column->code()));
    connect(m_list, &WfQuantityColumnListWidget::currentCellChanged, this,
            &WfQuantityColumnManagerDialog::updateButtons);

    auto* tools = new QVBoxLayout;
    tools->addStretch();
    const auto add = [&](const QString& text, const auto& work) {
        auto* button = new QPushButton(text);
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, work);
        tools->addWidget(button);
        return button;
    };
    add(tr("上移"), [this] { moveColumn(true); });
    add(tr("下移"), [this] { moveColumn(false); });
    m_delete = add(tr("删除"), [this] { removeColumn(); });
    ignoreSecondPress(*m_delete);
    m_edit = add(tr("编辑"), [this] { editColumn(); });
    tools->addStretch();

    auto* layout = new QGridLayout(this);
    layout->addWidget(m_list, 0, 0);
    layout->addLayout(tools, 0, 1);
    layout->addWidget(new WfButtonGroup(*this), 1, 0, 1, 2);
    resize(scaledSize(parent ? parent : this, {500, 600}));
}

Column* WfQuantityColumnManagerDialog::currentColumn() const {
    return m_columns ? m_columns->findColumn(m_list->columnCode(m_list->currentRow())) : nullptr;
}

void WfQuantityColumnManagerDialog::updateButtons() {
    const Column* column = currentColumn();
    const bool isOwn = column && !column->isBuiltIn() && m_columns->owns(*column);
    m_delete->setEnabled(isOwn);
    m_edit->setEnabled(isOwn);
}

void WfQuantityColumnManagerDialog::moveColumn(bool up) {
    if (m_list->moveRow(up))
        trackUsage("UI", up ? "ColumnMgr_MoveUp" : "ColumnMgr_MoveDown");
}

void WfQuantityColumnManagerDialog::editColumn() {
    const QPointer<Column> column = currentColumn();
    if (!column || column->isBuiltIn())
        return;
    WfNewQuantityColumnDialog dialog(*m_columns, column);
    if (dialog.exec() == QDialog::Accepted && column)
        m_list->setColumn(m_list->currentRow(), column->code(), column->headerText());
    trackUsage("UI", "ColumnMgr_EditColumn");
}

/// By name: those whose formulas need the column.
QStringList WfQuantityColumnManagerDialog::referringColumns(const QString& code) const {
    QStringList names;
    const auto collect = [&](const WfQuantityColumnManager& set) {
        for (const Column* column : set.columns())
            if (set.owns(*column) && column->expressions().dependencies(set).contains(code))
                names << column->headerText(false);
    };
    collect(*m_columns);
    if (m_columns->detailTable())
        for (const WfQuantityCollectTable* table : collectTablesOf(*m_columns->model()))
            collect(*table->columnManager());
    return names;
}

bool WfQuantityColumnManagerDialog::isRemovalWanted(const QString& code) const {
    if (m_columns->rowGroupColumns().contains(code) &&
        !confirmLoss(tr("当前列正用于表格的数据分类，删除后表格将按主题列重新分类，是否继续？")))
        return false;
    const QStringList referring = m_columns ? referringColumns(code) : QStringList();
    if (!referring.isEmpty() &&
        !confirmLoss(
            tr("当前列被如下列引用：%1。删除后这些列将失效，需要重新编辑，是否继续？").arg(referring.join(tr("、")))))
        return false;
    const int filled = m_columns ? filledRowCount(*m_columns, code) : 0;
    return filled == 0 || confirmLoss(tr("列[%1]中有 %2 行已有内容，删除后无法恢复，是否继续？").arg(code).arg(filled));
}

void WfQuantityColumnManagerDialog::removeColumn() {
    const QPointer<Column> column = currentColumn();
    if (!column || !isRemovalWanted(column->code()) || !column)
        return;
    if (m_columns->detailTable()) {
        for (const WfQuantityCollectTable* table : collectTablesOf(*m_columns->model())) {
            if (!table->groupFields().contains(column->code()))
                continue;
            showInformationMessage(tr("该列已被用于分类汇总表条件，无法删除，请先删除对应汇总表。"));
            return;
        }
    }
    m_removed << column;
    m_list->removeRow(m_list->currentRow());
    trackUsage("UI", "ColumnMgr_Delete");
}

void WfQuantityColumnManagerDialog::accept() {
    QStringList shown = m_list->checkedColumns();
    if (!m_columns)
        return;
    if (shown.isEmpty()) {
        showInformationMessage(tr("至少要有一列可见。"));
        return;
    }
    // Not all that the list lacks: a column may have come while it stood.
    for (const QPointer<Column>& column : qAsConst(m_removed))
        m_columns->removeColumn(column);
    const QStringList order = m_list->columnCodes();
    for (const Column* column : m_columns->visibleColumns())
        if (!order.contains(column->code()))
            shown << column->code();
    if (const WfQuantityCollectTable* table = m_columns->collectTable())
        shown << table->groupFields();
    m_columns->arrangeColumns(order, shown);
    WfDialog::accept();
}

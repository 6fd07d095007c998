#include "core/quantity/panel/classification_settings.h"

#include "core/quantity/model/collect_table.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/panel/classification_data.h"
#include "core/quantity/panel/column_list_widget.h"
#include "core/widgets/button_group.h"
#include "core/widgets/dpi_adaptation.h"
#include "core/widgets/message_boxes.h"

#include <QTabWidget>
#include <QVBoxLayout>

using Column = WfQuantityColumn;

namespace {

bool canClassify(const Column& column) {
    if (column.isBuiltIn())
        return column.role() == Column::kCategory || column.role() == Column::kThickness ||
               column.role() == Column::kLayer;
    return !column.isSumable() && (column.dataType() == Column::kText || column.dataType() == Column::kNumber);
}

bool canBeShown(const Column& column) {
    return !column.isBuiltIn() || column.isSumable();
}

} // namespace

WfDrawToolbarSettingDialog::WfDrawToolbarSettingDialog(const WfDrawToolbarData& data, QWidget* parent)
    : WfDialog(parent), m_document(&data.document()), m_classification(new WfQuantityColumnListWidget),
      m_summary(new WfQuantityColumnListWidget) {
    setWindowTitle(tr("分类面板设置"));
    connect(m_document, &QObject::destroyed, this, &QDialog::reject);
    for (const Column* column : m_document->detailTable()->columnManager()->columns())
        if (canClassify(*column))
            m_classification->addRow(column->code(), column->headerText(),
                                     data.classifyFields().contains(column->code()));
    offerShownFields(data.showFields());
    connect(m_classification, &WfQuantityColumnListWidget::cellChanged, this,
            [this] { offerShownFields(showFields()); });

    auto* tabs = new QTabWidget;
    tabs->addTab(m_classification, tr("分类条件"));
    tabs->addTab(m_summary, tr("汇总表"));
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(tabs, 1);
    layout->addWidget(new WfButtonGroup(*this));
    resize(scaledSize(parent ? parent : this, {400, 600}));
}

/// Those of the summary table that the classification has, if there is one: it may have columns of its own.
void WfDrawToolbarSettingDialog::offerShownFields(const QStringList& checked) {
    if (!m_document)
        return;
    const WfQuantityCollectTable* table = m_document->findCollectTable(classifyFields());
    m_summary->clear();
    for (const Column* column :
         (table ? table->columnManager() : m_document->detailTable()->columnManager())->columns())
        if (canBeShown(*column))
            m_summary->addRow(column->code(), column->headerText(), checked.contains(column->code()));
}

QStringList WfDrawToolbarSettingDialog::classifyFields() const {
    return m_classification->checkedColumns();
}

QStringList WfDrawToolbarSettingDialog::showFields() const {
    return m_summary->checkedColumns();
}

void WfDrawToolbarSettingDialog::accept() {
    if (classifyFields().isEmpty())
        showInformationMessage(tr("至少选择一个分类条件。"));
    else
        WfDialog::accept();
}

#include "core/quantity/panel/new_collect_table_dialog.h"

#include "core/quantity/model/detail_table.h"
#include "core/quantity/panel/column_list_widget.h"
#include "core/widgets/button_group.h"
#include "core/widgets/dpi_adaptation.h"
#include "core/widgets/message_boxes.h"

#include <QLabel>
#include <QLineEdit>
#include <QVBoxLayout>

WfAddQuantityCollectTableDialog::WfAddQuantityCollectTableDialog(WfQuantityModel& document, QWidget* parent)
    : WfDialog(parent), m_document(&document), m_name(new QLineEdit(document.newCollectTableName())),
      m_columns(new WfQuantityColumnListWidget) {
    setWindowTitle(tr("新建汇总表"));
    connect(&document, &QObject::destroyed, this, &QDialog::reject);
    m_columns->setPartVisible(WfQuantityColumnListWidget::kNumber, false);
    for (const WfQuantityColumn* column : document.detailTable()->columnManager()->columns())
        if (column->role() != WfQuantityColumn::kScale && !(column->isNumeric() && column->isSumable()))
            m_columns->addRow(column->code(), column->headerText(false), false);

    auto* nameRow = new QHBoxLayout;
    nameRow->addWidget(new QLabel(tr("汇总表名称：")));
    nameRow->addWidget(m_name, 1);
    auto* layout = new QVBoxLayout(this);
    layout->addLayout(nameRow);
    layout->addWidget(new QLabel(tr("分类条件：")));
    layout->addWidget(m_columns, 1);
    layout->addWidget(new WfButtonGroup(*this));
    resize(scaledSize(this, {600, 800}));
}

QString WfAddQuantityCollectTableDialog::name() const {
    return m_name->text().trimmed();
}

QStringList WfAddQuantityCollectTableDialog::groupFields() const {
    return m_columns->checkedColumns();
}

void WfAddQuantityCollectTableDialog::accept() {
    if (!m_document)
        return;
    if (name().isEmpty())
        showInformationMessage(tr("汇总表名称不能为空！"));
    else if (groupFields().isEmpty())
        showInformationMessage(tr("分类条件不能为空！"));
    else if (m_document->findCollectTable(groupFields()))
        showInformationMessage(tr("存在相同分组的汇总表，请修改分组条件！"));
    else
        WfDialog::accept();
}

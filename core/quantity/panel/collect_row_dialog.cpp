#include "core/quantity/panel/collect_row_dialog.h"

#include "core/quantity/model/model.h"
#include "core/services/text_helpers.h"
#include "core/widgets/button_group.h"
#include "core/widgets/dpi_adaptation.h"
#include "core/widgets/message_boxes.h"

#include <QFormLayout>
#include <QLineEdit>

WfAddQuantityCollectRowDialog::WfAddQuantityCollectRowDialog(WfQuantityCollectTable& table, QWidget* parent)
    : WfDialog(parent), m_table(&table) {
    setWindowTitle(tr("新增行"));
    connect(&table, &QObject::destroyed, this, &QDialog::reject);
    connect(&table, &WfQuantityCollectTable::sigTableGroupFieldsChanged, this, &QDialog::reject);

    auto* form = new QFormLayout;
    for (const QString& code : table.groupFields()) {
        WfQuantityColumn* column = table.columnManager()->findColumn(code);
        m_lines.push_back({column, new QLineEdit, {}});
        form->addRow(column->headerText(false) + tr("："), m_lines.back().edit);
    }
    auto* layout = new QVBoxLayout(this);
    layout->addLayout(form);
    layout->addStretch();
    layout->addWidget(new WfButtonGroup(*this));
    resize(scaledSize(this, {600, 400}));
}

void WfAddQuantityCollectRowDialog::setValues(const QVariantList& values) {
    if (values.size() != int(m_lines.size()))
        return;
    m_oldValues = values;
    for (size_t index = 0; index < m_lines.size(); ++index) {
        Line& line = m_lines[index];
        const QVariant& value = values[int(index)];
        line.shownText =
            isNumber(value)
                ? formatColumnNumber(kDisplayValue, value.toDouble(), line.column->decimals(), {}).toString()
                : value.toString();
        line.edit->setText(line.shownText);
    }
}

/// Answers what is wrong.
QString WfAddQuantityCollectRowDialog::readValues() {
    m_values.clear();
    for (const Line& line : m_lines) {
        if (!line.column)
            return {};
        const QString text = line.edit->text().trimmed(), name = line.column->headerText(false);
        const std::optional<double> number = typedNumber(text, line.column->unit());
        if (text.isEmpty())
            return tr("%1 不能为空").arg(name);
        if (line.column->isNumeric() && !number)
            return tr("%1 不是数字，请重新输入。").arg(name);
        // What the user left alone keeps the decimals that don't show.
        if (!m_oldValues.isEmpty() && text == line.shownText.trimmed())
            m_values << m_oldValues[m_values.size()];
        else
            m_values << (line.column->isNumeric() ? QVariant(*number) : QVariant(text));
    }
    return {};
}

void WfAddQuantityCollectRowDialog::accept() {
    if (!m_table)
        return;
    QString fault = readValues();
    if (fault.isEmpty() && !m_oldValues.isEmpty() &&
        std::equal(m_values.begin(), m_values.end(), m_oldValues.begin(), m_oldValues.end(), isSameValue)) {
        reject();
        return;
    }
    if (fault.isEmpty() && m_table->findRow(m_values, m_table->model()->currentLayout()))
        fault = tr("录入的条件值和汇总表中已有条件值重复，请重新录入。");
    if (fault.isEmpty())
        WfDialog::accept();
    else
        showInformationMessage(fault);
}

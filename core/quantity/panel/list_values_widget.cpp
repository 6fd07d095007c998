#include "core/quantity/panel/list_values_widget.h"

#include "core/quantity/panel/column_list_widget.h"
#include "core/widgets/input/double_clicks.h"

#include <QHeaderView>
#include <QTableWidget>
#include <QToolButton>
#include <QVBoxLayout>

namespace {

constexpr char kOtherCategories[] = "*";
constexpr int kFirstTextRole = Qt::UserRole;

/// Tab goes on from the category to its value, and leaves the table only then.
class ListValuesTable : public QTableWidget {
public:
    using QTableWidget::QTableWidget;

private:
    bool focusNextPrevChild(bool isForward) override {
        const int next = currentColumn() + (isForward ? 1 : -1);
        if (currentRow() < 0 || next < WfListValuesWidget::kCategory || next > WfListValuesWidget::kValue)
            return QTableWidget::focusNextPrevChild(isForward);
        setCurrentCell(currentRow(), next);
        return true;
    }
};

} // namespace

WfListValuesWidget::WfListValuesWidget(QWidget* parent) : QWidget(parent), m_table(new ListValuesTable(0, 3)) {
    m_table->setHorizontalHeaderLabels({tr("分类"), tr("选项值"), tr("默认值")});
    m_table->setItemDelegateForColumn(kDefault, new Check_Delegate(m_table));
    m_table->verticalHeader()->hide();
    for (const Column column : {kCategory, kValue})
        m_table->horizontalHeader()->setSectionResizeMode(column, QHeaderView::Stretch);
    connect(m_table, &QTableWidget::cellChanged, this, &WfListValuesWidget::keepOneDefault);

    auto* tools = new QHBoxLayout;
    const auto add = [&](const QString& text, const auto& work) {
        auto* button = new QToolButton;
        button->setText(text);
        connect(button, &QToolButton::clicked, this, work);
        tools->addWidget(button);
        return button;
    };
    add(tr("添加"), [this] { addEmptyRow(); });
    ignoreSecondPress(*add(tr("删除"), [this] { removeRow(); }));
    add(tr("上移"), [this] { moveRow(-1); });
    add(tr("下移"), [this] { moveRow(1); });
    tools->addStretch();
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addLayout(tools);
    layout->addWidget(m_table);
}

QString WfListValuesWidget::category(int row) const {
    const QString text = m_table->item(row, kCategory)->text().trimmed();
    return text == kOtherCategories ? QString() : text;
}

QString WfListValuesWidget::value(int row) const {
    return m_table->item(row, kValue)->text().trimmed();
}

bool WfListValuesWidget::isDefault(int row) const {
    return m_table->item(row, kDefault)->checkState() == Qt::Checked;
}

void WfListValuesWidget::setValues(const QMap<QString, QStringList>& values, const QVariantMap& defaults) {
    m_table->setRowCount(0);
    for (auto each = values.begin(); each != values.end(); ++each)
        for (const QString& value : each.value())
            addRow(each.key().isEmpty() ? kOtherCategories : each.key(), value, defaults.value(each.key()) == value);
}

QMap<QString, QStringList> WfListValuesWidget::values() const {
    QMap<QString, QStringList> values;
    for (int row = 0; row < m_table->rowCount(); ++row)
        if (!value(row).isEmpty())
            values[category(row)] << value(row);
    return values;
}

QVariantMap WfListValuesWidget::defaults() const {
    QVariantMap defaults;
    for (int row = 0; row < m_table->rowCount(); ++row)
        if (!value(row).isEmpty() && isDefault(row))
            defaults[category(row)] = value(row);
    return defaults;
}

WfListNames WfListValuesWidget::newNames() const {
    const QMap<QString, QStringList> lists = values();
    const auto first = [this](int row, Column column) {
        return m_table->item(row, column)->data(kFirstTextRole).toString();
    };
    QSet<QString> reworded;
    for (int row = 0; row < m_table->rowCount(); ++row)
        if (const QString old = first(row, kValue); !old.isEmpty() && !lists.value(category(row)).contains(old))
            reworded << category(row);
    WfListNames names;
    for (int row = 0; row < m_table->rowCount(); ++row)
        if (const QString old = first(row, kValue); !old.isEmpty() && !value(row).isEmpty())
            for (const QString& list : {first(row, kCategory), category(row)})
                names[{list, old}] = reworded.contains(category(row)) ? value(row) : old;
    return names;
}

void WfListValuesWidget::addRow(const QString& category, const QString& value, bool isDefault) {
    const QSignalBlocker filling(m_table);
    const int row = m_table->rowCount();
    m_table->insertRow(row);
    for (const Column column : {kCategory, kValue, kDefault}) {
        auto* cell = new QTableWidgetItem(column == kCategory ? category : column == kValue ? value : QString());
        cell->setTextAlignment(Qt::AlignCenter);
        cell->setData(kFirstTextRole, cell->text());
        m_table->setItem(row, column, cell);
    }
    QTableWidgetItem* box = m_table->item(row, kDefault);
    box->setFlags(box->flags() & ~Qt::ItemIsEditable);
    box->setCheckState(isDefault ? Qt::Checked : Qt::Unchecked);
}

void WfListValuesWidget::addEmptyRow() {
    addRow({}, {}, false);
    m_table->setCurrentCell(m_table->rowCount() - 1, kCategory);
    m_table->setFocus();
}

void WfListValuesWidget::removeRow() {
    const int row = m_table->currentRow(), column = m_table->currentColumn();
    if (row < 0)
        return;
    m_table->removeRow(row);
    m_table->setCurrentCell(std::min(row, m_table->rowCount() - 1), column);
}

void WfListValuesWidget::moveRow(int step) {
    const int row = m_table->currentRow(), partner = row + step;
    if (row < 0 || partner < 0 || partner >= m_table->rowCount())
        return;
    const QSignalBlocker moving(m_table);
    for (const Column column : {kCategory, kValue, kDefault}) {
        QTableWidgetItem* cell = m_table->takeItem(row, column);
        m_table->setItem(row, column, m_table->takeItem(partner, column));
        m_table->setItem(partner, column, cell);
    }
    m_table->setCurrentCell(partner, m_table->currentColumn());
}

void WfListValuesWidget::keepOneDefault(int row, int column) {
    if (column == kValue || !isDefault(row))
        return;
    for (int other = 0; other < m_table->rowCount(); ++other)
        if (other != row && category(other) == category(row))
            m_table->item(other, kDefault)->setCheckState(Qt::Unchecked);
}

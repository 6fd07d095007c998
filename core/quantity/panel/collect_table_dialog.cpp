#include "core/quantity/panel/collect_table_dialog.h"

#include "core/quantity/model/collect_table.h"
#include "core/quantity/model/model.h"
#include "core/quantity/panel/collect_row_dialog.h"
#include "core/quantity/panel/collect_tree.h"
#include "core/quantity/panel/column_dialog.h"
#include "core/quantity/panel/column_manager_dialog.h"
#include "core/quantity/panel/export_dialogs.h"
#include "core/quantity/panel/new_collect_table_dialog.h"
#include "core/quantity/panel/quantity_workbook.h"
#include "core/services/analytics.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/widgets/dpi_adaptation.h"
#include "core/widgets/message_boxes.h"
#include "core/widgets/theme_icon.h"
#include "kit/db/database.h"

#include <QLabel>
#include <QTabWidget>
#include <QToolBar>
#include <QVBoxLayout>

namespace {

/// Named after the table.
QString proposalFor(const WfQuantityCollectTable& table) {
    OdDbDatabase* drawing = getIqConsole() ? getIqConsole()->currentDatabase() : nullptr;
    return drawing && quantityModelOf(drawing) == table.model() ? workbookProposal(table.name(), *drawing) : QString();
}

} // namespace

WfQuantityCollectTableDialog::WfQuantityCollectTableDialog(QWidget* parent)
    : WfDialog(parent), m_tabs(new QTabWidget), m_layoutNote(new QLabel) {
    setObjectName("QtyCollectDialog");
    setWindowTitle(tr("汇总表"));
    m_tabs->setTabPosition(QTabWidget::South);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(createToolBar());
    layout->addWidget(m_tabs);
    resize(scaledSize(this, {1440, 600}));
}

QToolBar* WfQuantityCollectTableDialog::createToolBar() {
    auto* bar = new QToolBar;
    bar->setIconSize({16, 16});
    bar->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    const auto add = [&](const QString& text, const char* icon, void (WfQuantityCollectTableDialog::*work)()) {
        QAction* action = bar->addAction(QIcon(themeIconPath(icon)), text);
        connect(action, &QAction::triggered, this, [this, work] { guarded([&] { (this->*work)(); }); });
    };
    add(tr("新增分类"), "add_row", &WfQuantityCollectTableDialog::addCategoryRow);
    add(tr("上移"), "move_up", &WfQuantityCollectTableDialog::moveRowUp);
    add(tr("下移"), "move_down", &WfQuantityCollectTableDialog::moveRowDown);
    bar->addSeparator();
    add(tr("新建汇总表"), "add_table", &WfQuantityCollectTableDialog::addTable);
    add(tr("删除汇总表"), "delete_table", &WfQuantityCollectTableDialog::deleteTable);
    bar->addSeparator();
    add(tr("新建列"), "add_column", &WfQuantityCollectTableDialog::addColumn);
    add(tr("列管理"), "col_manager", &WfQuantityCollectTableDialog::manageColumns);
    bar->addSeparator();
    add(tr("导出Excel"), "export_excel", &WfQuantityCollectTableDialog::exportTable);
    bar->addWidget(m_layoutNote);
    return bar;
}

void WfQuantityCollectTableDialog::setModel(WfQuantityModel* document) {
    if (document == m_document)
        return;
    if (m_document)
        m_document->disconnect(this);
    m_document = document;
    if (document) {
        connect(document, &WfQuantityModel::sigCollectTableAdded, this, &WfQuantityCollectTableDialog::rebuildPages);
        connect(document, &WfQuantityModel::sigCollectTableRemoved, this, &WfQuantityCollectTableDialog::rebuildPages);
        connect(document, &WfQuantityModel::sigCollectTableNameChanged, this,
                &WfQuantityCollectTableDialog::renamePage);
        connect(document, &WfQuantityModel::sigLayoutChanged, this, &WfQuantityCollectTableDialog::showLayoutNote);
    }
    rebuildPages();
}

void WfQuantityCollectTableDialog::rebuildPages() {
    const auto oldPages = std::exchange(m_pages, {});
    for (int index = 0; m_document && index < m_document->collectTableCount(); ++index) {
        WfQuantityCollectTable* table = m_document->collectTable(index);
        WfQuantityCollectTableTree*& page = m_pages[table] = oldPages.value(table);
        if (!page)
            m_tabs->addTab(page = new WfQuantityCollectTableTree(*table), table->name());
    }
    for (auto old = oldPages.begin(); old != oldPages.end(); ++old)
        if (!m_pages.contains(old.key()))
            delete old.value();
    showLayoutNote();
}

void WfQuantityCollectTableDialog::showLayoutNote() {
    m_layoutNote->setText(currentPage() ? currentPage()->rows().layoutNote() : QString());
}

void WfQuantityCollectTableDialog::renamePage(WfQuantityCollectTable* table) {
    m_tabs->setTabText(m_tabs->indexOf(m_pages.value(table)), table->name());
}

void WfQuantityCollectTableDialog::showTable(WfQuantityCollectTable* table) {
    if (QWidget* page = m_pages.value(table))
        m_tabs->setCurrentWidget(page);
}

void WfQuantityCollectTableDialog::restoreColumnWidths() {
    for (WfQuantityCollectTableTree* page : qAsConst(m_pages))
        page->restoreColumnWidths();
}

WfQuantityCollectTableTree* WfQuantityCollectTableDialog::currentPage() const {
    return static_cast<WfQuantityCollectTableTree*>(m_tabs->currentWidget());
}

WfQuantityCollectTable* WfQuantityCollectTableDialog::currentTable() const {
    return currentPage() ? &currentPage()->table() : nullptr;
}

// The toolbar. Document and table may die while a dialog stands.

void WfQuantityCollectTableDialog::addCategoryRow() {
    const QPointer<WfQuantityCollectTable> table = currentTable();
    if (!table)
        return;
    WfAddQuantityCollectRowDialog dialog(*table);
    if (dialog.exec() != QDialog::Accepted || !table)
        return;
    const WfQuantityCollectItem* row = table->addManualRow(dialog.values(), table->model()->currentLayout());
    if (currentTable() == table)
        currentPage()->enterInto(row);
}

void WfQuantityCollectTableDialog::moveRowUp() {
    if (currentPage())
        currentPage()->moveCurrentRow(true);
}

void WfQuantityCollectTableDialog::moveRowDown() {
    if (currentPage())
        currentPage()->moveCurrentRow(false);
}

void WfQuantityCollectTableDialog::addTable() {
    const QPointer<WfQuantityModel> document = m_document;
    if (!document)
        return;
    WfAddQuantityCollectTableDialog dialog(*document);
    if (dialog.exec() != QDialog::Accepted || !document)
        return;
    WfQuantityCollectTable* table = document->addCollectTable();
    table->setName(dialog.name());
    table->setGroupFields(dialog.groupFields());
    showTable(table);
}

void WfQuantityCollectTableDialog::deleteTable() {
    const QPointer<WfQuantityCollectTable> table = currentTable();
    if (!table || table->groupFields() == QStringList{"category"} || m_document->collectTableCount() < 2)
        return;
    const QList<WfQuantityCollectItem*> rows = table->allRows();
    const auto filled = std::count_if(rows.begin(), rows.end(), [](auto* row) { return row->isUsersWork(); });
    QString question = tr("是否要删除汇总表[%1]？").arg(table->name());
    if (filled > 0)
        question += '\n' + tr("其中 %1 行有手工录入的内容，删除后无法恢复。").arg(filled);
    if (confirmLoss(question) && table)
        table->model()->removeCollectTable(table);
}

void WfQuantityCollectTableDialog::addColumn() {
    if (currentTable())
        WfNewQuantityColumnDialog(*currentTable()->columnManager(), nullptr).exec();
}

void WfQuantityCollectTableDialog::manageColumns() {
    if (currentTable())
        WfQuantityColumnManagerDialog(*currentTable()->columnManager()).exec();
}

void WfQuantityCollectTableDialog::exportTable() {
    WfQuantityCollectTableTree* page = currentPage();
    if (!page)
        return;
    const QString path = askForWorkbookPath(proposalFor(page->table()), *page);
    page->table().recomputeIfPending();
    QString error;
    const bool isWritten = writeQuantityWorkbook(page->rows(), path, {}, &error);
    reportWorkbookExport(path, isWritten, error);
    trackUsage("UI", "ExportCollectExcel");
}

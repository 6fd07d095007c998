#include "core/quantity/panel/table_tab.h"

#include "core/console/console.h"
#include "core/console/console_tab.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/quantity/panel/column_dialog.h"
#include "core/quantity/panel/column_manager_dialog.h"
#include "core/quantity/panel/detail_tree.h"
#include "core/quantity/panel/export_dialogs.h"
#include "core/quantity/panel/quantity_workbook.h"
#include "core/services/analytics.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"
#include "core/services/iq_view_system.h"
#include "core/services/options.h"
#include "core/widgets/theme_icon.h"
#include "kit/db/database.h"

#include <QCheckBox>
#include <QDir>
#include <QLabel>
#include <QPointer>
#include <QToolBar>
#include <QVBoxLayout>

namespace {

constexpr char kAutoCentreOption[] = "AutoFitWhenSelected", kZoomOnCentreOption[] = "AutoFitChangeScale";

QCheckBox* createOptionBox(const QString& text, const char* option) {
    auto* box = new QCheckBox(text);
    QObject::connect(box, &QCheckBox::clicked, [option](bool on) { WfOptions::instance()->setValue(option, on); });
    return box;
}

} // namespace

WfQuantityTableTab::WfQuantityTableTab(OdDbDatabase* drawing, WfQuantityDetailTable& table)
    : m_drawing(drawing), m_table(table), m_tree(new WfQuantityDetailTableTree(table)),
      m_autoCentre(createOptionBox(tr("选中后自动居中"), kAutoCentreOption)),
      m_zoomOnCentre(createOptionBox(tr("放大视口"), kZoomOnCentreOption)), m_layoutNote(new QLabel) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    layout->addWidget(createToolBar());
    layout->addWidget(m_tree);
    connect(m_tree, &WfQuantityDetailTableTree::sigSelectionMade, this, &WfQuantityTableTab::announceSelection);
    connect(table.model(), &WfQuantityModel::sigLayoutChanged, this,
            [this] { m_layoutNote->setText(m_tree->rows().layoutNote()); });
}

QToolBar* WfQuantityTableTab::createToolBar() {
    auto* bar = new QToolBar;
    bar->setIconSize({16, 16});
    bar->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    const auto add = [&](const QString& text, const char* icon, void (WfQuantityTableTab::*work)()) {
        QAction* action = bar->addAction(QIcon(themeIconPath(icon)), text);
        // Queued: while a dialog stands the drawing may be closed, and the button die with this page.
        connect(
            action, &QAction::triggered, this, [this, work] { guarded([&] { (this->*work)(); }); },
            Qt::QueuedConnection);
    };
    add(tr("新建列"), "add_column", &WfQuantityTableTab::addColumn);
    add(tr("列管理"), "col_manager", &WfQuantityTableTab::manageColumns);
    bar->addSeparator();
    add(tr("新增行"), "add_row", &WfQuantityTableTab::addUserRow);
    add(tr("删除行"), "delete_row", &WfQuantityTableTab::deleteRows);
    bar->addSeparator();
    bar->addWidget(m_autoCentre);
    QAction* zoomEntry = bar->addWidget(m_zoomOnCentre);
    zoomEntry->setVisible(false);
    connect(m_autoCentre, &QCheckBox::toggled, zoomEntry, &QAction::setVisible);
    bar->addSeparator();
    add(tr("导出Excel"), "export_excel", &WfQuantityTableTab::exportSpreadsheet);
    bar->addWidget(m_layoutNote);
    return bar;
}

void WfQuantityTableTab::showEvent(QShowEvent*) {
    // All pages share the two options.
    m_autoCentre->setChecked(WfOptions::instance()->value(kAutoCentreOption).toBool());
    m_zoomOnCentre->setChecked(WfOptions::instance()->value(kZoomOnCentreOption).toBool());
}

void WfQuantityTableTab::announceSelection() {
    if (IqConsole* console = getIqConsole())
        console->fireSelectionChanged(m_drawing);
}

void WfQuantityTableTab::addColumn() {
    if (WfNewQuantityColumnDialog(*m_table.columnManager(), nullptr).exec() == QDialog::Accepted)
        trackUsage("Drawing", "NewColumn");
}

void WfQuantityTableTab::manageColumns() {
    WfQuantityColumnManagerDialog(*m_table.columnManager()).exec();
    trackUsage("Drawing", "ManageColumn");
}

void WfQuantityTableTab::addUserRow() {
    const IqView* view = viewOf(m_drawing);
    if (!view)
        return;
    std::unique_ptr<WfQuantityDetailItem> created = m_table.createItem(WfItemType::userRow);
    m_table.prepareItem(created.get(), view);
    WfQuantityDetailItem* item = m_table.addItem(std::move(created));
    item->createSubItem(WfItemType::userRow);
    m_table.setSelectedItems({item});
    m_tree->enterInto(item);
    announceSelection();
}

void WfQuantityTableTab::deleteRows() {
    if (consoleTabOf(m_drawing)->deleteSelectedItems(m_tree->itemsInSight()))
        trackUsage("Drawing", "DeleteRow");
}

void WfQuantityTableTab::exportSpreadsheet() {
    const QPointer<QObject> alive = this;
    const QString drawing = QDir::toNativeSeparators(m_drawing->getFilename());
    const QString proposal =
        drawing.isEmpty() ? QString() : workbookProposal(QFileInfo(drawing).completeBaseName(), *m_drawing);
    WfExportExcelOptionDialog options;
    connect(this, &QObject::destroyed, &options, &QDialog::reject);
    if (options.exec() != QDialog::Accepted || !alive)
        return;
    const QString path = askForWorkbookPath(proposal, *this);
    m_tree->rows().regroup();
    QString error;
    const bool isWritten = writeQuantityWorkbook(
        m_tree->rows(), path, options.withBackLinks() ? std::optional(drawing) : std::nullopt, &error);
    reportWorkbookExport(path, isWritten, error);
    trackUsage("UI", "ExportExcel");
}

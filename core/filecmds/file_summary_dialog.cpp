#include "core/filecmds/file_summary_dialog.h"

#include "core/widgets/dpi_adaptation.h"
#include "kit/db/database.h"

#include <QHeaderView>
#include <QTreeWidget>
#include <QVBoxLayout>

namespace {

// clang-format off
/// By OdDb::DwgVersion.
constexpr const char* kDwgVersionNames[] = {
    "MC0_0", "AC1_2", "AC1_40", "AC1_50", "AC2_20", "AC2_10", "AC2_21", "AC2_22", "1001", "Release 2.5",
    "Release 2.6", "Release 9", "1005", "Release 10", "1007", "1008", "R11 and R12", "1010", "1011", "R13",
    "R14 beta", "R14 release", "R15 (2000) beta", "R15 (2000) release", "R18 (2004) beta", "R18 (2004) release",
    "R21 (2007) beta", "R21 (2007) release", "R24 (2010) beta", "R24 (2010) release", "R27 (2013) beta",
    "R27 (2013) release", "R32 (2018) beta", "R32 (2018) release"};
// clang-format on
static_assert(std::size(kDwgVersionNames) == OdDb::kDHL_CURRENT + 1);

QTreeWidgetItem* fileSummaryRow(QTreeWidget* tree, const QString& name, const QString& value) {
    return new QTreeWidgetItem(tree, {name, value});
}

void versionRow(QTreeWidget* tree, const QString& name, OdDb::DwgVersion version) {
    if (size_t(version) < std::size(kDwgVersionNames))
        fileSummaryRow(tree, name, kDwgVersionNames[version]);
}

} // namespace

WfFileSummaryDialog::WfFileSummaryDialog(const OdDbDatabase& database, QWidget* parent) : WfDialog(parent) {
    setWindowTitle(tr("查看文件信息"));
    auto* tree = new QTreeWidget;
    tree->setHeaderLabels({tr("名称"), tr("值")});
    tree->header()->setDefaultAlignment(Qt::AlignCenter);

    versionRow(tree, tr("当前文件版本号"), database.originalFileVersion());
    versionRow(tree, tr("保存软件版本号"), database.originalFileSavedByVersion());
    const SummaryInfoData& summary = database.header().summary;
    fileSummaryRow(tree, tr("修订号"), summary.revisionNumber);
    fileSummaryRow(tree, tr("最后保存者"), summary.lastSavedBy);
    fileSummaryRow(tree, tr("作者"), summary.author);
    fileSummaryRow(tree, tr("标题"), summary.title);
    fileSummaryRow(tree, tr("主题"), summary.subject);
    fileSummaryRow(tree, tr("备注"), summary.comments);
    fileSummaryRow(tree, tr("关键字"), summary.keywords);
    fileSummaryRow(tree, tr("链接"), database.header().vars.hyperlinkbase);
    if (!summary.custom.empty()) {
        QTreeWidgetItem* custom = fileSummaryRow(tree, tr("自定义信息"), {});
        for (const SummaryInfoData::Pair& pair : summary.custom)
            new QTreeWidgetItem(custom, QStringList{pair.key, pair.value});
        custom->setExpanded(true);
    }

    // The names of custom properties may be long, but the values need room, too.
    tree->resizeColumnToContents(0);
    tree->setColumnWidth(0, qBound(160, tree->columnWidth(0), 240));

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(tree);
    resize(scaledSize(parent, {400, 480}));
}

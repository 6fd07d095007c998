#include "core/filecmds/quantity_data.h"

#include "core/filecmds/data_archive.h"
#include "core/filecmds/data_dialogs.h"
#include "core/filecmds/layout_mapping.h"
#include "core/host/host_dialogs.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/file_index.h"
#include "core/quantity/model/quantity_file.h"
#include "core/services/analytics.h"
#include "core/services/command_tr.h"
#include "core/services/iq_console.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/widgets/message_boxes.h"
#include "kit/db/database.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/records/blocks.h"
#include "kit/db/records/symbols.h"

#include <QDir>
#include <QFileDialog>

namespace {

constexpr char kDataFileSuffix[] = ".cbd";

WfQuantityFileIndex& fileIndex() {
    return *WfQuantityFileIndex::instance();
}

/// Above 0 when the drawing's data are newer than this program's, below when older; 0 also when it has none.
int compareDataVersion(const QString& drawing) {
    const QString file = fileIndex().quantityFileFor(drawing);
    if (!QFileInfo::exists(file))
        return 0;
    return compareQuantityFileVersions(readQuantityFileHead(file, "Version"), kQuantityFileVersion);
}

/// Empty when its data can't be used.
QString chosenDrawing(const WfSelectTableFileDialog& dialog) {
    const QString chosen = dialog.selectedPath();
    // What was measured in an open drawing may not be in its file yet.
    for (OdDbDatabase* open : getIqConsole()->openDatabases()) {
        if (isSamePath(open->getFilename(), chosen))
            getIqQuantityTableSystem()->saveModel(open);
    }
    if (compareDataVersion(chosen) <= 0)
        return chosen;
    showFailureMessage(
        WfCommandTr::tr("复制数据失败！数据文件版本高于当前软件版本，当前版本软件无法完整解析，请升级软件至新版！"));
    return {};
}

bool copyData(const QString& fromDrawing, const QString& toDrawing) {
    QString error;
    if (fileIndex().copyQuantityFile(fromDrawing, toDrawing, &error))
        return true;
    showFailureMessage(WfCommandTr::tr("写入表格数据文件失败！") + '\n' + error);
    return false;
}

/// Data are kept by the drawing's path.
bool requireFileName(const OdDbDatabase* database) {
    if (!database->getFilename().isEmpty())
        return true;
    showInformationMessage(WfCommandTr::tr("请先保存图纸。"));
    return false;
}

/// Before data are replaced, the latest ones must be in the file to be backed up.
bool prepareDataFile(OdDbDatabase* database) {
    return requireFileName(database) && getIqQuantityTableSystem()->saveModel(database);
}

OdGeExtents2d extentsOfMarks(const WfQuantityDetailItem& item) {
    OdGeExtents2d box;
    for (const OdGePoint3d& point : item.gripPoints())
        box.addPoint(point.convert2d());
    return box;
}

/// With what external references show: a host may have no more than a frame beside them. Not valid where one is
/// missing, as what was measured may lie there.
OdGeExtents2d extentsOfPlan(const OdDbDatabase& database) {
    OdGeExtents3d plan = extentsOfBlock(database.getModelSpaceId());
    for (const OdDbObjectId id : database.getModelSpaceId().data<BlockRecordData>()->entities) {
        const auto* reference = id.data<BlockReferenceData>();
        const auto* block = reference ? reference->block.data<BlockRecordData>() : nullptr;
        if (!block || !block->isXref)
            continue;
        const OdGeExtents3d shown = extentsOf(*reference, &database);
        if (!shown.isValidExtents())
            return {};
        plan.addExt(shown);
    }
    return plan.convert2d();
}

/// On which sheets of the drawing data go that are to replace its own. Nothing when the user keeps those, or when the
/// drawing was closed while he chose.
std::optional<WfLayoutMap> layoutsForReplacement(OdDbDatabase* database, const QJsonObject& data) {
    const WfQuantityModel* model = quantityModelOf(database);
    if (!model)
        return std::nullopt;
    const WfQuantityItemList& items = model->detailTable()->items();
    const bool keepsDifferences = WfQuantityFile::keepsDifferences(*model, data, *database);
    const auto count = std::count_if(items.begin(), items.end(), [&](const WfQuantityDetailItem* item) {
        return !keepsDifferences || item->type() != WfItemType::difference;
    });
    const QString question = WfCommandTr::tr("当前图纸已有 %1 条测量数据，加载后将被替换，是否继续？").arg(count);
    return count == 0 || confirmLoss(question) ? mapTableLayouts(*database, data) : std::nullopt;
}

QString dataFileFilter() {
    return WfCommandTr::tr("翎岫数据文件(*%1)").arg(kDataFileSuffix) + "|*" + kDataFileSuffix + "||";
}

QString askDataFile() {
    const QString filter = dataFileFilter().chopped(1) + WfCommandTr::tr("测量数据备份(*.wfd)") + "|*.wfd||";
    QFileDialog dialog(callingWindow(), WfCommandTr::tr("加载数据"));
    dialog.setFileMode(QFileDialog::ExistingFile);
    prepareToOpen(dialog, {}, dataFileFilter());
    const QDir usual = dialog.directory();
    prepareToOpen(dialog, {}, filter);
    // Nobody knows where the backups lie.
    QObject::connect(&dialog, &QFileDialog::filterSelected, &dialog, [&](const QString& shown) {
        dialog.setDirectory(shown.contains("*.wfd") ? QDir(quantityDataFolder()) : usual);
    });
    if (execDialog(dialog) != QDialog::Accepted)
        throw OdEdCancel();
    return takeFilesToOpen(dialog, filter).paths.front();
}

/// Why the bytes can't be loaded; empty when they can.
QString faultOfData(const QString& path, const std::optional<QByteArray>& bytes) {
    if (!QFileInfo::exists(path))
        return WfCommandTr::tr("翎岫数据文件不存在！");
    QString appVersion;
    if (bytes && compareQuantityFileVersions(readQuantityDataVersion(*bytes, appVersion), kQuantityFileVersion) > 0)
        return WfCommandTr::tr(
            "加载数据失败！数据文件版本高于当前软件版本，当前版本软件无法完整解析，请升级软件至新版！");
    return bytes && parseQuantityData(*bytes) ? QString() : WfCommandTr::tr("翎岫数据文件格式不正确！");
}

bool writeDataFile(OdDbDatabase* database, const QString& path, QString* error) {
    WfQuantityModel* model = quantityModelOf(database);
    if (!model)
        return false;
    // When the data folder is full or locked, this is the only way out for what was measured.
    const bool isSaved = model->save(database, true);
    const QString file = isSaved ? fileIndex().quantityFileForDatabase(database)
                                 : fileIndex().newQuantityFileName(database->getFilename());
    const std::optional<QByteArray> bytes = isSaved ? readWholeFile(file) : WfQuantityFile::write(*model, *database);
    const std::optional<QByteArray> archive = bytes ? packDataArchive(QFileInfo(file).fileName(), *bytes) : bytes;
    return archive && writeFileSafely(path, *archive, error);
}

} // namespace

bool checkDataFileVersion(const QString& drawing) {
    if (compareDataVersion(drawing) <= 0)
        return true;
    WfTableVersionCompareDialog question;
    return execQuestion(question) == QDialog::Accepted;
}

void setAsideOtherVersionData(const QString& drawing) {
    const int order = compareDataVersion(drawing);
    if (order != 0 && fileIndex().backupQuantityFile(drawing) && order > 0)
        fileIndex().removeMapping(drawing);
}

bool offerCopyFromRecentDrawing(OdDbDatabase* database) {
    constexpr char kDeclined[] = "DeclinedDataOffers";
    const QString drawing = normalizeQuantityPath(database->getFilename());
    // Another drawing may get the path. Older options hold the path alone.
    const QString issue = drawing + '/' + WfQuantityFile::issueOf(*database);
    const QStringList declined = WfOptions::instance()->value(kDeclined).toStringList();
    if (!quantityModelOf(database) || declined.contains(drawing) || declined.contains(issue) ||
        fileIndex().isMeasured(drawing))
        return false;
    QList<QDateTime> times;
    const QStringList namesakes = fileIndex().drawingsWithSameName(drawing, times);
    if (namesakes.isEmpty())
        return false;
    WfSelectTableFileDialog dialog(WfSelectTableFileDialog::AtOpening, namesakes, times);
    if (dialog.exec() != QDialog::Accepted)
        WfOptions::instance()->setValue(kDeclined, declined + QStringList(issue));
    else if (const QString chosen = chosenDrawing(dialog); !chosen.isEmpty())
        return copyData(chosen, drawing);
    return false;
}

QString marksBesideText(OdDbDatabase* database) {
    const WfQuantityModel* model = quantityModelOf(database);
    const OdGeExtents2d plan = extentsOfPlan(*database);
    bool hasMarks = false;
    for (const WfQuantityDetailItem* item : model ? model->detailTable()->items() : WfQuantityItemList()) {
        const OdGeExtents2d marks = extentsOfMarks(*item);
        if (item->layoutHandle() != 0 || item->type() == WfItemType::difference || !marks.isValidExtents())
            continue;
        if (!plan.isValidExtents() || marks.intersects(plan))
            return {};
        hasMarks = true;
    }
    return hasMarks ? WfCommandTr::tr("加载的测量标注都在图形之外，图形的位置可能已改变。"
                                      "可用“平移图纸”将图形移到标注处。")
                    : QString();
}

void copyDataFromRecentDrawing(OdDbDatabase* database) {
    if (!prepareDataFile(database))
        return;
    const QString drawing = database->getFilename();
    QList<QDateTime> times;
    const auto isOther = [&](const QString& path) { return !isSamePath(path, drawing); };
    const QStringList drawings = fileIndex().mappedDrawings(times, isOther);
    WfSelectTableFileDialog dialog(WfSelectTableFileDialog::OnRequest, drawings, times);
    const QString chosen = dialog.exec() == QDialog::Accepted ? chosenDrawing(dialog) : QString();
    if (chosen.isEmpty())
        return;
    const QJsonObject data = readQuantityJson(fileIndex().quantityFileFor(chosen)).value_or(QJsonObject());
    const std::optional<WfLayoutMap> layouts = layoutsForReplacement(database, data);
    if (layouts && copyData(chosen, drawing) && getIqQuantityTableSystem()->loadModel(database, *layouts, true)) {
        if (const QString text = marksBesideText(database); !text.isEmpty())
            showInformationMessage(text);
    }
    trackUsage("Drawing", "LoadDataFromRecentFile");
}

void loadDataFile(OdDbDatabase* database) {
    if (!prepareDataFile(database))
        return;
    const QString path = askDataFile();
    const std::optional<QByteArray> bytes = path.endsWith(".wfd") ? readWholeFile(path) : readDataArchive(path);
    if (const QString fault = faultOfData(path, bytes); !fault.isEmpty())
        return showFailureMessage(fault);
    const std::optional<WfLayoutMap> layouts = layoutsForReplacement(database, *parseQuantityData(*bytes));
    if (!layouts)
        return;

    QString error;
    if (!fileIndex().replaceQuantityData(database->getFilename(), *bytes, &error))
        showFailureMessage(WfCommandTr::tr("写入表格数据文件失败！") + '\n' + error);
    else if (getIqQuantityTableSystem()->loadModel(database, *layouts, true))
        showInformationMessage((WfCommandTr::tr("加载数据成功！") + '\n' + marksBesideText(database)).trimmed());
    trackUsage("Drawing", "LoadDataFromCBD");
}

void exportDataFile(OdDbDatabase* database) {
    if (!requireFileName(database))
        return;
    const QString folder = WfOptions::instance()->value("ExportCBDDirectory").toString();
    const QString name = QFileInfo(database->getFilename()).completeBaseName() + kDataFileSuffix;
    const QString proposal = folder.isEmpty() ? name : QDir(folder).filePath(name);
    const QString path = askFileToSave(WfCommandTr::tr("导出数据"), proposal, dataFileFilter(), "cbd").paths.front();
    WfOptions::instance()->setValue("ExportCBDDirectory", QFileInfo(path).absolutePath());

    const QString widening(32, ' ');
    if (QString error; writeDataFile(database, path, &error))
        showInformationMessage(WfCommandTr::tr("数据导出成功！") + widening);
    else
        showFailureMessage(WfCommandTr::tr("数据导出失败！") + widening + '\n' + error);
    trackUsage("Drawing", "ExportData");
}

#include "core/filecmds/open_drawing.h"

#include "core/drawing/drawing_queries.h"
#include "core/drawing/view_queries.h"
#include "core/filecmds/layout_mapping.h"
#include "core/filecmds/messages_p.h"
#include "core/filecmds/quantity_data.h"
#include "core/filecmds/read_drawing.h"
#include "core/quantity/marks/mark_manager.h"
#include "core/quantity/model/file_index.h"
#include "core/services/command_tr.h"
#include "core/services/iq_console.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_rev_system.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "core/services/kit_diagnostics.h"
#include "core/services/module_names.h"
#include "core/services/refresh_events.h"
#include "core/services/work_mode.h"
#include "core/widgets/message_boxes.h"
#include "kit/base/module.h"
#include "kit/gi/external_references.h"
#include "kit/text/font_table.h"

#include <QElapsedTimer>
#include <QFileInfo>

namespace {

void offerTopView(OdDbDatabase* database) {
    if (!isTopView(database) &&
        askQuestion(WfCommandTr::tr("当前视图模式不是顶视图，是否切换到顶视图？")) == QMessageBox::Yes)
        setTopView(database);
}

void warnAboutTangentObjects(const OdDbDatabase& database) {
    if (hasTangentObjects(database))
        showInformationMessage(WfCommandTr::tr(
            "当前图纸包含天正模型信息，无法完整显示。天正模型信息是图纸设计时使用天正软件生成，数据格式加密，"
            "建议请求图纸设计方将图纸转换成天正T3格式。T3格式是兼容格式，可以打开并完整显示。"));
}

/// Only once, since it isn't the drawing's fault.
void warnAboutMissingFonts() {
    static bool isTold = false;
    if (OdFontTable::instance().lastResorts().empty() && !std::exchange(isTold, true))
        showStandingWarning(WfCommandTr::tr("字体"),
                            WfCommandTr::tr("程序文件夹中缺少字体文件 fonts.rcc，图纸中的文字无法显示。"));
}

/// Many drawings have some, and are worked with all the same: no box.
void tellAboutMissingReferences(const OdDbDatabase* database, OdDbDatabase* console) {
    const QString text = missingReferencesText(*database);
    if (text.isEmpty())
        return;
    constexpr int kStatusMs = 10000;
    printNews(console, text);
    getIqApplication()->showStatusMessage(
        WfCommandTr::tr("图中缺少 %1 个外部参照的内容，详见命令行。").arg(text.count('\n')), kStatusMs);
}

} // namespace

int openDrawingFile(OdDbCommandContext& context, const QString& path) {
    offerNewRevision(path);
    if (isDrawingAlreadyOpen(path) || !checkDataFileVersion(path))
        return 0;

    QElapsedTimer timer;
    timer.start();
    OdDbDatabasePtr database;
    {
        const StatusMessage status(WfCommandTr::tr("正在打开图纸 %1").arg(QFileInfo(path).fileName()));
        database = readDrawingFile(&context, path);
        if (database)
            readExternalReferences(*database);
    }
    // A second start may have opened the same drawing while it was being read.
    if (!database || isDrawingAlreadyOpen(path))
        return 0;

    switchToLayoutWithContent(*database);
    const bool isShown = showDrawing(database);
    getIqApplication()->refresh(RefreshEvent::drawingHistoryChanged, database->getFilename());
    const int time = int(timer.elapsed());

    setAsideOtherVersionData(database->getFilename());
    const bool isWatched = WorkMode::isWatched();
    const bool isCopied = isWatched && offerCopyFromRecentDrawing(database);
    loadQuantityData(database);
    if (const QString text = isCopied ? marksBesideText(database) : QString(); !text.isEmpty())
        showInformationMessage(text);
    tellAboutDamage(database);
    if (isShown && isWatched)
        offerTopView(database);
    if (isShown)
        warnAboutTangentObjects(*database);
    return time;
}

void tellAboutDamage(OdDbDatabase* database) {
    const OdDbNotices& notices = database->fileInfo().notices;
    OdDbDatabase* console = getIqConsole()->isTabClosed(database) ? nullptr : database;
    const QStringList skipped = noticeLines(notices, OdDbNotices::Skipped);
    printList(console, WfCommandTr::tr("读取图纸时修复了以下问题："), noticeLines(notices, OdDbNotices::Repaired));
    tellAboutMissingReferences(database, console);
    if (skipped.isEmpty())
        return;
    const QString text =
        WfCommandTr::tr("图纸 %1 已损坏，以下内容未能读取：").arg(QFileInfo(database->getFilename()).fileName());
    printList(console, text, skipped);
    showFailureMessage(text + '\n' + shortenedList(skipped));
}

OdDbDatabase* findOpenDrawing(const QString& path) {
    for (OdDbDatabase* database : getIqConsole()->openDatabases()) {
        if (isSamePath(getIqConsole()->filePath(database), path) && !isOnlyCompared(database))
            return database;
    }
    return nullptr;
}

void offerNewRevision(const QString& path) {
    OdDbDatabase* database = findOpenDrawing(path);
    if (!database || database->getFilename().isEmpty() || !WorkMode::isWatched() ||
        !database->fileInfo().stamp.isOutdated())
        return;
    const QString text = WfCommandTr::tr("图纸 %1 打开之后，文件已被其他程序修改。是否重新打开？");
    if (askQuestion(text.arg(path)) == QMessageBox::Yes)
        closeDrawing(database);
}

bool isDrawingAlreadyOpen(const QString& path) {
    OdDbDatabase* database = findOpenDrawing(path);
    if (!database)
        return false;
    getIqConsole()->activateDatabase(database);
    getIqApplication()->refresh(RefreshEvent::drawingHistoryChanged, getIqConsole()->filePath(database));
    return true;
}

IqView* showDrawing(OdDbDatabase* database, const QString& tabPath) {
    getIqConsole()->addDatabase(database, tabPath);
    odrxDynamicLinker()->loadModule(ModuleName::viewSystem);
    IqViewSystem* views = getIqViewSystem();
    if (!views) {
        warnUser(WfCommandTr::tr("模块%1不存在或者无效。").arg(ModuleName::viewSystem));
        return nullptr;
    }
    warnAboutMissingFonts();
    IqView* view = views->createViews(database);
    if (const WfQuantityModel* model = quantityModelOf(database))
        marksOf(model)->setView(view);
    return view;
}

void loadQuantityData(OdDbDatabase* database) {
    if (!quantityModelOf(database))
        return;
    const QString file = WfQuantityFileIndex::instance()->quantityFileForDatabase(database);
    const WfLayoutMap layouts = mapOwnLayouts(*database, readQuantityJson(file).value_or(QJsonObject()));
    getIqQuantityTableSystem()->loadModel(database, layouts, false);
}

bool closeDrawing(OdDbDatabase* database) {
    const OdDbDatabasePtr keptToTheEnd = database;
    IqViewSystem* views = getIqViewSystem();
    return (!views || views->closeViews(database)) && getIqConsole()->closeDatabase(database);
}

bool isShownInTab(OdDbDatabase* database) {
    const IqView* view = viewOf(database);
    return view && view->viewMode() == IqView::kTabView;
}

/*
 * Runs a list of drawings through table recognition and logs how the results compare. Drawings are
 * read one by one on the calling thread, recognised on a pool thread while events go on, and
 * checked against the counts in the list. As the window can be closed during that wait, the dialog
 * is held by a QPointer and tested again before further use. Results gather in one map, which is
 * written and compared with the baseline after the last drawing; closing the window ends the run
 * before that.
 */
#include "core/tables/self_test.h"

#include "core/drawing/drawing_helpers.h"
#include "core/filecmds/read_drawing.h"
#include "core/quantity/model/data_files.h"
#include "core/services/command_tr.h"
#include "core/services/settings.h"
#include "core/tables/extraction.h"
#include "core/tables/self_test_dialog.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QJsonArray>
#include <QJsonDocument>
#include <QPointer>
#include <QSemaphore>
#include <QStandardPaths>
#include <QThreadPool>

namespace {

struct Case {
    QString drawing;
    int frames, tables;
};

std::vector<Case> readCases(const QString& list) {
    std::vector<Case> cases;
    // A list that cannot be read or parsed gives no cases, and a missing number counts as 0.
    for (const QJsonValue entry : QJsonDocument::fromJson(readWholeFile(list).value_or(QByteArray())).array())
        cases.push_back({entry["path"].toString(), entry["frames"].toInt(), entry["tables"].toInt()});
    return cases;
}

std::vector<WfTableFrame> framesOfModelSpace(const OdDbDatabase& database) {
    const QList<WfPickRecord> records = collectModelSpaceEntities(database);
    return extractTableFrames({records.begin(), records.end()}, database, vardellOrmTableOptions());
}

/// Keeps the window alive meanwhile. Returns the milliseconds that it took, 0 when nothing was found.
int identifyTablesInThreadPool(const OdDbDatabase& database, std::vector<WfTableFrame>& frames) {
    // The job refers to these locals and to the caller's frames, so this function must not return
    // before the job is done with them.
    QEventLoop loop;
    QSemaphore isDone;
    qint64 time = 0;
    QThreadPool::globalInstance()->start([&] {
        QElapsedTimer timer;
        timer.start();
        try {
            frames = framesOfModelSpace(database);
        } catch (const std::exception& error) {
            // An exception must not leave a pool thread. The frames then stay as they were, empty
            // in runCase, and the time becomes 0.
            qInfo("%s", error.what());
        }
        time = frames.empty() ? 0 : timer.elapsed();
        // Queued, because the loop belongs to the calling thread. It also works if the job ends
        // before exec begins, when a direct quit would be lost.
        QMetaObject::invokeMethod(&loop, "quit", Qt::QueuedConnection);
        // Must be the last step: once released, the waiting function may return and its locals are
        // gone.
        isDone.release();
    });
    loop.exec();
    // The loop also ends when the program does.
    isDone.acquire();
    return int(time);
}

std::vector<WfSelfTestFrame> resultsOf(const std::vector<WfTableFrame>& frames) {
    std::vector<WfSelfTestFrame> results;
    for (const WfTableFrame& frame : frames) {
        WfSelfTestFrame& result = results.emplace_back();
        result.rect = frame.frameRect;
        for (const WfTableData& table : frame.tables)
            result.tables.push_back(table.rect);
    }
    return results;
}

OdDbDatabasePtr readOrNull(const QString& path) {
    try {
        return readOrRecover(path);
    } catch (const OdError& error) {
        // Such errors pass through and end the whole run; others cost just this drawing.
        if (error.isInputCondition())
            throw;
        return nullptr;
    }
}

/// False when the window was closed meanwhile.
bool runCase(const Case& test, const QPointer<WfAutoTestDialog>& dialog, WfSelfTestResults& results) {
    dialog->appendLog(test.drawing);
    const OdDbDatabasePtr database = readOrNull(test.drawing);
    if (!dialog)
        return false;
    // Tested after the dialog, since reporting the failure needs it. The drawing gets no entry in
    // the results, and the run goes on.
    if (!database) {
        dialog->appendLog(WfCommandTr::tr("加载dwg数据库失败"));
        return true;
    }
    std::vector<WfTableFrame> frames;
    const int time = identifyTablesInThreadPool(*database, frames);
    if (!dialog)
        return false;
    dialog->appendLog(WfCommandTr::tr("识别时间: %1 ms").arg(time));
    // Keyed by path, so a drawing listed twice keeps its last result.
    results[test.drawing] = resultsOf(frames);
    size_t tables = 0;
    for (const WfTableFrame& frame : frames)
        tables += frame.tables.size();
    dialog->checkCount(test.frames, int(frames.size()), WfCommandTr::tr("表框数量"));
    dialog->checkCount(test.tables, int(tables), WfCommandTr::tr("表格数量"));
    return true;
}

} // namespace

void runTableIdentifySelfTest() {
    const WfSettings settings("TableSelfTest");
    const QString ownFolder = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + "/table-self-test";
    const QString output = settings.value("output", ownFolder).toString();
    const std::vector<Case> cases = readCases(settings.value("list").toString());

    const QPointer<WfAutoTestDialog> dialog = new WfAutoTestDialog(output, QApplication::activeWindow());
    dialog->setProgressMaximum(int(cases.size()));
    dialog->show();
    QElapsedTimer timer;
    timer.start();
    WfSelfTestResults results;
    for (const Case& test : cases) {
        dialog->stepProgress();
        // Compares addresses to leave a blank line between drawings but not before the first.
        if (&test != &cases.front())
            dialog->appendLog({});
        if (!runCase(test, dialog, results))
            return;
    }
    dialog->stepProgress();

    writeFileSafely(selfTestFile(output, ".json"), selfTestResultsJson(results));
    const QByteArray baseline = readWholeFile(settings.value("baseline").toString()).value_or(QByteArray());
    const qint64 seconds = timer.elapsed() / 1000;
    dialog->appendLog({});
    // Whole seconds are split up: 125 give "2min 5s".
    dialog->appendLog(WfCommandTr::tr("执行完成，用时 %1min %2s").arg(seconds / 60).arg(seconds % 60));
    // A baseline that cannot be read is passed on as empty bytes, so the comparison still runs.
    for (const QString& line : diffSelfTestResults(readSelfTestResults(baseline), results))
        dialog->appendLog(line);
}

#include "core/filecmds/read_drawing.h"

#include "core/filecmds/background_work.h"
#include "core/host/host_services.h"
#include "core/services/command_tr.h"
#include "core/services/kit_texts.h"
#include "core/widgets/message_boxes.h"
#include "kit/ed/command_context.h"
#include "kit/ed/user_io.h"
#include "kit/gi/external_references.h"

#include <QFileInfo>

namespace {

bool isEncryption(OdResult code) {
    return code == eEncryptedData || code == eDecryptionError;
}

/// Whether the fault lies in the contents of a drawing, rather than in getting at them.
bool isDamage(OdResult code) {
    return !isEncryption(code) && code != eFileNotFound && code != eCantOpenFile && code != eFileReadError &&
           code != eUnsupportedVersion && code != eOutOfMemory;
}

OdDbDatabasePtr read(const QString& text, const QString& path, OdDbAuditInfo* audit, bool withProgress = true) {
    OdqServices* host = getHostServices();
    host->prepareReading();
    const QFileInfo file(path);
    const QString absolutePath = file.absoluteFilePath();
    // Opening a pipe would wait for somebody to write to it.
    if (file.exists() && !file.isFile())
        throw OdError_CantOpenFile(absolutePath, "Not a regular file");
    OdDbDatabasePtr database;
    try {
        const auto work = [&] { database = host->readFile(absolutePath, audit); };
        withProgress ? runInBackground(text.arg(file.fileName()), work) : work();
    } catch (const std::bad_alloc&) {
        throw OdError(eOutOfMemory);
    }
    return database;
}

QString drawingLoadErrorText(bool inCommand, const OdError& error, const QString& path) {
    if (inCommand && isDamage(error.code()))
        return WfCommandTr::tr("图纸被损坏，无法加载文件。请尝试使用AutoCAD软件修复。") + '\n' + path;
    const QString text = WfCommandTr::tr("加载文件\"%1\"失败。").arg(path);
    if (isEncryption(error.code()))
        return text + WfCommandTr::tr("文件被加密。");
    return text + '\n' + translatedKitText(error.description());
}

} // namespace

OdDbDatabasePtr readDrawingFile(OdDbCommandContext* context, const QString& path) {
    try {
        return readOrRecover(path);
    } catch (const OdError& error) {
        if (error.isInputCondition())
            throw;
        if (context && error.code() != eEncryptedData)
            context->userIO().putString(errorLine(error.description()));
        showErrorMessage(drawingLoadErrorText(context, error, QFileInfo(path).absoluteFilePath()));
        return nullptr;
    }
}

OdDbDatabasePtr readOrRecover(const QString& path, bool withProgress) {
    try {
        return read(WfCommandTr::tr("正在打开图纸 %1"), path, nullptr, withProgress);
    } catch (const OdError& firstError) {
        if (firstError.isInputCondition() || !isDamage(firstError.code()))
            throw;
        try {
            OdDbAuditInfo silent;
            return read(WfCommandTr::tr("正在恢复文件 %1"), path, &silent, withProgress);
        } catch (const OdError& secondError) {
            if (secondError.isInputCondition())
                throw;
        }
        throw;
    }
}

OdDbDatabasePtr recoverDrawingFile(const QString& path, OdDbAuditInfo& audit) {
    OdDbDatabasePtr database = read(WfCommandTr::tr("正在恢复文件 %1"), path, &audit);
    if (audit.numFixes() > 0 && database->fileInfo().notices.count(OdDbNotices::Skipped) == 0)
        database->markEdited();
    return database;
}

void readExternalReferences(OdDbDatabase& database) {
    runInBackground(WfCommandTr::tr("正在打开图纸 %1").arg(QFileInfo(database.getFilename()).fileName()),
                    [&] { odgiReadExternalDrawings(database); });
    odgiAddExternalLayers(database);
}

QString missingReferencesText(const OdDbDatabase& database) {
    QString text;
    for (const OdString& path : odgiMissingExternalDrawings(database))
        text += "\n  " + path;
    return text.isEmpty() ? text : WfCommandTr::tr("找不到以下外部参照，图中缺少其内容：") + text;
}

QStringList noticeLines(const OdDbNotices& notices, OdDbNotices::Type type, bool isBrief) {
    // Bare class names mean little to the user and can be many: they must not push the rest out of a shortened list.
    QStringList lines, classLines;
    size_t undrawn = 0;
    const auto line = [](size_t count, const QString& text) {
        return QString("  %1 × %2").arg(QString::number(count), text);
    };
    for (const OdDbNotices::Notice& notice : notices.all()) {
        if (notice.type != type)
            continue;
        if (isBrief && !notice.isDrawn)
            undrawn += notice.count;
        else
            (notice.text == notice.text.toUpper() ? classLines : lines)
                << line(notice.count, translatedKitText(notice.text));
    }
    if (undrawn > 0)
        classLines << line(undrawn, WfCommandTr::tr("不显示的附加数据"));
    return lines + classLines;
}

QString shortenedList(const QStringList& lines) {
    constexpr int kMost = 12;
    if (lines.size() <= kMost)
        return lines.join('\n');
    return lines.mid(0, kMost).join('\n') + "\n  " +
           WfCommandTr::tr("另有 %1 项，详见命令行。").arg(lines.size() - kMost);
}

OdqAuditInfo::OdqAuditInfo(bool fix) {
    setFixErrors(fix);
    setPrintDest(kCmdLine);
}

void OdqAuditInfo::setLastInfo(const MsgInfo& info) {
    OdDbAuditInfo::setLastInfo(info);
    m_messages.push_back(info);
}

void OdqAuditInfo::print() const {
    OdAuditInfo replay;
    for (const MsgInfo& message : m_messages) {
        replay.errorsFound(message.isError ? 1 : 0);
        replay.setLastInfo(message);
        getHostServices()->auditPrintReport(&replay, {}, getPrintDest());
    }
}

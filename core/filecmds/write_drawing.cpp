/*
 * Writes a drawing to a file, either as a copy or as the file it goes on under, and asks before
 * things get lost. Both ways pass a small callback to one checked routine, which looks for clashes
 * with open tabs and outside changes, asks about contents that couldn't be read, and then lets the
 * callback fill a stream; losses due to the format are asked about from within that write. Saving
 * under a name also handles the quantity data, before the drawing is written and again after it. A
 * refusal travels up as OdEdCancel. The other functions choose targets and free names.
 */
#include "core/filecmds/write_drawing.h"

#include "core/console/console.h"
#include "core/console/console_tab.h"
#include "core/filecmds/messages_p.h"
#include "core/filecmds/open_drawing.h"
#include "core/filecmds/read_drawing.h"
#include "core/host/host_dialogs.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/file_index.h"
#include "core/quantity/model/model.h"
#include "core/services/command_tr.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view_system.h"
#include "core/services/refresh_events.h"
#include "core/services/text_helpers.h"
#include "core/services/work_mode.h"
#include "core/widgets/message_boxes.h"

#include <QDir>
#include <QRegularExpression>

namespace {

struct VersionGroup {
    const char* name;
    OdDb::DwgVersion version;
};

// Newest first: the choice of a proposed filter below keeps the last match and depends on this
// order.
constexpr VersionGroup kVersionGroups[] = {
    {"R2018~2025", OdDb::vR2018}, {"R2013~2017", OdDb::vR2013}, {"R2010~2012", OdDb::vR2010},
    {"R2007~2009", OdDb::vR2007}, {"R2004~2006", OdDb::vR2004}, {"R2000~2003", OdDb::vR2000},
};

// The version is carried through the dialog by the filter's text alone: each filter starts with a
// group's name, and the chosen one is matched against those names again.
WfSaveTarget askVersionAndPath(const QString& title, const QString& proposal, OdDb::SaveType type,
                               OdDb::DwgVersion version) {
    const QString extension = type == OdDb::kDwg ? "dwg" : "dxf";
    QString filters, proposed;
    for (const VersionGroup& group : kVersionGroups) {
        const QString filter = QString("%1(*.%2)|*.%2|").arg(group.name, extension);
        filters += filter;
        // Later matches replace earlier ones, so the oldest group that can still hold the version
        // wins. For vR2010 the groups R2018, R2013 and R2010 match, and R2010 is proposed; a
        // version older than R2000 ends at R2000.
        if (group.version >= version)
            proposed = filter;
    }
    try {
        const ChosenFiles chosen = askFileToSave(title, proposal, filters + '|', proposed);
        WfSaveTarget target{chosen.paths.front(), type};
        for (const VersionGroup& group : kVersionGroups) {
            // If no name fits the returned filter, the version keeps the default from
            // WfSaveTarget.
            if (chosen.filter.startsWith(group.name))
                target.version = group.version;
        }
        return matchedToSuffix(target);
    } catch (const OdEdCancel&) {
        return {};
    }
}

bool confirmSaving(const QString& loss) {
    return confirmLoss(loss + "\n\n" + WfCommandTr::tr("是否继续保存？"));
}

// Returns true when there is nothing to report or no need to ask; without `mustAsk` the lines are
// still printed and logged, but the writing goes on.
bool acceptsLoss(const QString& text, const OdDbNotices& notices, OdDbNotices::Type type, bool mustAsk) {
    const QStringList lines = noticeLines(notices, type);
    if (lines.isEmpty())
        return true;
    printList(nullptr, text, lines);
    // Whoever has a copy written in another format expects what that can hold.
    const bool isFailure = mustAsk || type == OdDbNotices::Skipped;
    (isFailure ? WorkMode::noteFailure : logInfo)(text + '\n' + lines.join('\n'));
    // The question gets a shortened list, while the log has been given the full text.
    return !mustAsk || confirmSaving(text + '\n' + shortenedList(noticeLines(notices, type, true)));
}

/// Whoever has had the drawing saved without some kinds of things isn't asked about them again.
bool areAccepted(const OdDbNotices& losses, const OdDbNotices& accepted) {
    const std::vector<OdDbNotices::Notice> now = losses.all(), before = accepted.all();
    // Checks that each loss of the kind Lost was known before; other kinds pass. With A and B
    // accepted, A alone passes, but A and C do not, and an empty list passes.
    return std::all_of(now.begin(), now.end(), [&](const OdDbNotices::Notice& loss) {
        return loss.type != OdDbNotices::Lost || std::any_of(before.begin(), before.end(), [&](auto& known) {
                   return known.type == loss.type && known.text == loss.text;
               });
    });
}

/// Nobody may lose what another program has written since the drawing was opened.
void requireUnchanged(const OdFileStamp& file, const QString& path) {
    // A missing file or one with an unchanged stamp holds nothing that could be overwritten
    // unnoticed.
    if (!QFileInfo::exists(path) || !file.isOutdated())
        return;
    const QString text = WfCommandTr::tr("图纸 %1 打开之后，文件已被其他程序修改。继续保存将覆盖这些修改。").arg(path);
    // An unwatched run ends with an error here instead of a question, so that the job is seen to
    // have failed.
    if (!WorkMode::isWatched())
        throw OdError(eFileWriteError, text);
    if (!confirmSaving(text))
        throw OdEdCancel();
}

/// What a comparison has marked isn't measured.
bool isMeasured(const WfQuantityModel& document) {
    const WfQuantityItemList& items = document.detailTable()->items();
    // An empty table counts as unmeasured, and so does one that holds nothing but differences.
    return std::any_of(items.begin(), items.end(),
                       [](const auto* item) { return item->type() != WfItemType::difference; });
}

/// Has `write` do its work with a stream and options for the target.
template <class Write> void writeChecked(const OdDbDatabase& database, const WfSaveTarget& target, Write write) {
    const QString path = QFileInfo(target.path).absoluteFilePath();
    const StatusMessage status(WfCommandTr::tr("正在保存文件 %1").arg(QFileInfo(path).fileName()));
    const OdDbFileInfo& file = database.fileInfo();
    // The target may be the file of the drawing's present name, the one recorded as its original,
    // both or neither. Both facts are taken before the write, and they decide which checks below
    // apply.
    const bool isPresentFile = isSamePath(path, file.name);
    const bool isOriginal = odIsSameFile(path, file.original.path);
    // A script is stopped with a question only where the loss is for good.
    const bool mustAsk = isPresentFile || isOriginal || WorkMode::isWatched();

    // Two tabs of one name would overwrite each other's drawing and quantity data.
    if (const OdDbDatabase* holder = isPresentFile ? nullptr : findOpenDrawing(path); holder && holder != &database)
        throw OdError(eFileWriteError, WfCommandTr::tr("该图纸已在另一个页签中打开"));
    // When both hold, the stamp of the original is the one compared. A target that is neither has
    // no stamp here, so this check doesn't apply to it.
    if (isPresentFile || isOriginal)
        requireUnchanged(isOriginal ? file.original : file.stamp, path);
    // The stream is made before the questions are put, so a refusal below leaves it unfinished.
    // That is harmless to the old file only as long as that file stays whole until the new one is
    // complete.
    const OdStreamBufPtr stream = odCreateFile(path);
    // A job that makes copies every night would replace the last whole one by the remains of a damaged drawing.
    const bool isLastCopy = !WorkMode::isWatched() && QFileInfo::exists(path);
    // A copy that the drawing goes on in never had it.
    if ((isOriginal || !isPresentFile) &&
        !acceptsLoss(WfCommandTr::tr("原图纸中以下内容未能读取，不会写入文件 %1：").arg(path), file.notices,
                     OdDbNotices::Skipped, isOriginal || isLastCopy))
        throw OdEdCancel();

    OdDbWriteOptions options;
    options.type = target.type;
    options.version = target.version;
    options.thumbnail = target.type == OdDb::kDwg;
    // Losses accepted earlier count again only for the same name, type and version. Another format
    // may drop the same things, but nobody has agreed to that for it.
    const bool isSameFormat = isPresentFile && target.type == file.type && target.version == file.version;
    // Called by the writer while it works. It refers to locals of this function, so the options
    // must not be kept beyond the write.
    options.acceptLosses = [&](const OdDbNotices& notices) {
        if (isSameFormat && areAccepted(notices, file.losses))
            return true;
        return acceptsLoss(WfCommandTr::tr("所选格式无法保存以下内容，它们不会写入文件 %1：").arg(path), notices,
                           OdDbNotices::Lost, mustAsk);
    };
    // The writing itself happens here, as the argument is evaluated before the list is printed.
    // Conversions are thus reported once the write has returned, and without a question.
    printList(nullptr, WfCommandTr::tr("以下内容已转换为所选格式支持的形式："),
              noticeLines(write(stream, options), OdDbNotices::Converted));
}

/// The first of stem(1).suffix, stem(2).suffix and so on that is free.
QString numberedPath(const QString& stem, const QString& suffix) {
    // Counts up from 1 and has no upper end: with plan(1).dwg present, plan(2).dwg is tried next.
    for (int number = 1;; ++number) {
        const QString path = stem + '(' + QString::number(number) + ')' + suffix;
        if (!QFileInfo::exists(path))
            return path;
    }
}

// Prefers the plain name: plan.dxf when it is free, otherwise plan(1).dxf.
QString freePath(const QString& stem, const QString& suffix) {
    return QFileInfo::exists(stem + suffix) ? numberedPath(stem, suffix) : stem + suffix;
}

QString withoutDrawingSuffix(QString path) {
    // Only a drawing suffix at the very end is cut, in any case of letters: "a.dxf.DWG" gives
    // "a.dxf", and "plan.v2" stays whole, dot included.
    static const QRegularExpression kSuffix(R"(\.(dwg|dxf)$)", QRegularExpression::CaseInsensitiveOption);
    return path.remove(kSuffix);
}

} // namespace

// Only the type is adjusted, not the version. A chosen DXF named a.DWT becomes kDwg, and kDwg
// named a.dxf becomes kDxf, whereas kDxb named a.dxf stays kDxb; an unlisted suffix leaves the
// choice as it was.
WfSaveTarget matchedToSuffix(WfSaveTarget target) {
    const QString suffix = QFileInfo(target.path).suffix().toLower();
    if (suffix == "dwg" || suffix == "dws" || suffix == "dwt")
        target.type = OdDb::kDwg;
    else if (suffix == "dxb")
        target.type = OdDb::kDxb;
    else if (suffix == "dxf" && target.type == OdDb::kDwg)
        target.type = OdDb::kDxf;
    return target;
}

void writeDatabase(const OdDbDatabase& database, const WfSaveTarget& target) {
    writeChecked(database, target, [&](OdStreamBuf* stream, const OdDbWriteOptions& options) {
        return database.writeCopy(stream, options);
    });
}

// Uses writeFile where writeDatabase uses writeCopy. Titles, status line and history come after
// the write because they show the database's file name, which is the new one only then.
void saveDrawingOnlyAs(OdDbDatabase& database, const WfSaveTarget& target) {
    writeChecked(database, target, [&](OdStreamBuf* stream, const OdDbWriteOptions& options) {
        return database.writeFile(stream, options);
    });

    if (OdqConsoleTab* tab = consoleTabOf(&database))
        tab->setFilePath({});
    if (IqViewSystem* views = getIqViewSystem())
        views->updateViewTitles(&database, true);
    getIqApplication()->showStatusMessage(database.getFilename(), IqApplication::kPermanent);
    getIqApplication()->refresh(RefreshEvent::drawingHistoryChanged, database.getFilename());
}

void confirmReplacingMeasurements(OdDbDatabase& database, const QString& path) {
    const WfQuantityModel* document = quantityModelOf(&database);
    // All conditions must hold before anyone is asked. An open target is left out, as it is either
    // this drawing itself or one in another tab, which the write refuses anyway. This has to be
    // called before saving, since saveDrawingAs doesn't ask.
    const bool isReplacing = document && isMeasured(*document) && QFileInfo::exists(path) && !findOpenDrawing(path) &&
                             WfQuantityFileIndex::instance()->isMeasured(path);
    if (isReplacing &&
        !confirmSaving(WfCommandTr::tr("图纸 %1 中已有测量数据，它们将备份，并被当前图纸的测量数据替换。").arg(path)))
        throw OdEdCancel();
}

void saveDrawingAs(OdDbDatabase& database, const WfSaveTarget& target) {
    // Taken before the write, after which the database already has the new name.
    const bool isRenamed = !isSamePath(target.path, database.getFilename());
    // First, so that they are safe whatever becomes of the drawing; and the old name keeps what was measured under it.
    if (IqQuantityTableSystem* quantities = getIqQuantityTableSystem(); quantities && !quantities->saveModel(&database))
        throw OdEdCancel();
    // Also taken early, because afterwards the file exists in either case.
    const bool isReplacing = QFileInfo::exists(target.path);
    saveDrawingOnlyAs(database, target);
    if (isRenamed)
        renameQuantityData(database, isReplacing);
}

// A drawing with measurements saves them under its new name. One without them takes over what the
// index lists there, unless a watched save to a path that had no file has released that name
// first.
void renameQuantityData(OdDbDatabase& database, bool isReplacing) {
    WfQuantityModel* model = quantityModelOf(&database);
    if (!model)
        return;
    WfQuantityFileIndex& index = *WfQuantityFileIndex::instance();
    // A script that empties its folder first replaces its copies, too.
    if (!isReplacing && WorkMode::isWatched() && index.isMeasured(database.getFilename()))
        index.releaseName(database.getFilename());
    // Who makes a copy anew, maybe by a script every night, doesn't mean what was measured in it.
    if (!isMeasured(*model) && index.isMeasured(database.getFilename()))
        return loadQuantityData(&database);
    // The model may have been saved just before under the old name, so it is marked to be written
    // again under the new one.
    model->markChanged();
    getIqQuantityTableSystem()->saveModel(&database);
}

WfSaveTarget askDwgSaveAsPath(const QString& title, const QString& proposal, OdDb::DwgVersion version) {
    return askVersionAndPath(title, proposal, OdDb::kDwg, version);
}

WfSaveTarget askDxfSaveAsPath(const QString& title, const QString& proposal) {
    return askVersionAndPath(title, proposal, OdDb::kDxf, OdDb::kDHL_CURRENT);
}

QString defaultDwgPath(const QString& drawing) {
    // Numbered even when the plain name is free, as that usually belongs to the drawing itself:
    // plan.dwg gives plan(1).dwg.
    return numberedPath(withoutDrawingSuffix(drawing), ".dwg");
}

QString defaultDxfPath(const QString& drawing) {
    return freePath(withoutDrawingSuffix(drawing), ".dxf");
}

QString suggestEditedFileName(const QString& drawing) {
    const QString mark = WfCommandTr::tr("-编辑");
    // The mark is translated text and is escaped, so that no character in it acts as a pattern. It
    // must stand at the end, with or without a number in brackets.
    const QRegularExpression marked(QRegularExpression::escape(mark) + R"((\(\d+\))?$)");
    const QString stem = withoutDrawingSuffix(QFileInfo(drawing).absoluteFilePath());
    // A name that has the mark already is cut back to it and numbered anew, so marks don't pile
    // up: a second edit of plan-编辑.dwg gives plan-编辑(1).dwg, and so does plan-编辑(2).dwg if that
    // name is free.
    if (const int markAt = stem.indexOf(marked); markAt >= 0)
        return numberedPath(stem.left(markAt) + mark, ".dwg");
    return freePath(stem + mark, ".dwg");
}

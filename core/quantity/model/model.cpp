/*
 * Holds the quantity data of one drawing, loads it from its file and saves it in the background.
 * load() remembers a stamp of the file, and startSaving() compares it to notice that someone else
 * has written there. startWriting() hands the bytes over and clears the change flags at once,
 * keeping copies in `m_write`; finishSaving() waits for the result and puts them back if the write
 * failed. Loading, saving and destruction therefore begin with finishSaving(). The rest manages
 * the collect tables and tells listeners about layouts and marks.
 */
#include "core/quantity/model/model.h"

#include "core/quantity/model/collect_table.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/file_index.h"
#include "core/quantity/model/quantity_file.h"
#include "core/quantity/model/stated_unit.h"
#include "core/services/work_mode.h"
#include "kit/db/database.h"

#include <QDir>
#include <QJsonArray>

namespace {

/// Whether a file names the drawing and its sheets as they are. By these names they are found again later.
bool areNamesUpToDate(const QJsonObject& contents, const OdDbDatabase& database, const WfLayoutMap& layoutMap) {
    WfLayoutNames stored;
    for (const QJsonValue usage : contents["DetailTable"]["LayoutUsage"].toArray()) {
        const WfLayoutHandle layout = usage["lid"].toString().toULongLong();
        // A sheet that the map doesn't mention keeps its own handle. Stored sheets that the
        // drawing lacks do no harm below, but a sheet of the drawing that isn't stored makes the
        // names outdated.
        stored.insert(layoutMap.value(layout, layout), usage["nam"].toString());
    }
    const WfLayoutNames names = layoutNamesOf(database);
    return contents["Drawing"].toString() == normalizeQuantityPath(database.getFilename()) &&
           std::all_of(names.keyValueBegin(), names.keyValueEnd(),
                       [&](const auto& sheet) { return stored.value(sheet.first) == sheet.second; });
}

} // namespace

WfQuantityModel::WfQuantityModel() : m_options(std::make_unique<WfOptions>()) {
    m_detailTable = std::make_unique<WfQuantityDetailTable>(*this);
    addCollectTable()->setGroupFields({"category"});
    markSaved();
}

WfQuantityModel::~WfQuantityModel() {
    finishSaving();
}

// A running write counts as a change, since it may still fail. Options are compared by value, so
// one that is set and then set back is no change.
bool WfQuantityModel::isChanged() const {
    return isSaving() || m_areDataChanged || m_hasYieldingChange || m_options->toJson() != m_savedOptions;
}

void WfQuantityModel::markSaved() {
    m_areDataChanged = m_hasYieldingChange = false;
    m_savedOptions = m_options->toJson();
}

WfQuantityModel::LoadState WfQuantityModel::read(const QString& file, const OdDbDatabase* database,
                                                 const WfLayoutMap& layoutMap, bool drop, bool& isUpToDate) {
    const bool exists = QFileInfo::exists(file);
    const std::optional<QJsonObject> json = exists ? takeQuantityJson(file) : std::nullopt;
    const bool isNewer =
        json && compareQuantityFileVersions(json->value("Version").toString(), kQuantityFileVersion) > 0;
    // A newer or unreadable file is read as an empty object, so the model doesn't keep what it
    // held for the previous drawing.
    const QJsonObject contents = json && !isNewer ? *json : QJsonObject();
    isUpToDate = database && areNamesUpToDate(contents, *database, layoutMap);
    const bool keepsDifferences =
        database && !contents.isEmpty() && WfQuantityFile::keepsDifferences(*this, contents, *database);
    const bool isComplete = WfQuantityFile::read(*this, contents, layoutMap, drop, keepsDifferences);
    if (database)
        checkUnit(*database, contents["DetailTable"]["Scales"]["unit"].toDouble(), drop);
    return !exists ? NoFile : !json ? Unreadable : isNewer ? Newer : isComplete ? Loaded : Damaged;
}

void WfQuantityModel::checkUnit(const OdDbDatabase& database, double unitOfData, bool isFromElsewhere) {
    WfQuantityScaleManager& scales = *m_detailTable->scaleManager();
    const double unit = statedMillimetres(database), scale = scales.currentScaleFactor(0);
    // Older files don't tell it, or only what the header declares. Their scale comes closest, and their drawing is most
    // likely as it was.
    const double declared = declaredMillimetres(database);
    // A recorded unit that merely repeats the header, while the drawing states another one, proves
    // nothing and counts as unknown.
    const bool isKnown = unitOfData > 0 && (isSameScale(declared, unit) || !isSameScale(unitOfData, declared));
    // With an unknown unit, data of the drawing itself compares `unit` with itself and always
    // returns here; only data from elsewhere is judged by its scale.
    if (isSameScale(isKnown ? unitOfData : isFromElsewhere ? scale : unit, unit))
        return;
    // For example, data recorded with 1 in a drawing that declares and states 1000 gets here. A
    // scale of 1000 is passed on as it is, but one of 50 is replaced by 1 if statedUnit() yields a
    // unit.
    const bool mayHold = !isKnown || !statedUnit(database) || isSameScale(scale, unit);
    scales.renewScale(0, mayHold ? scale : 1);
}

bool WfQuantityModel::load(const OdDbDatabase* database, const WfLayoutMap& layoutMap, bool drop) {
    // A write still running belongs to the old state; finished later, it would overwrite `m_file`
    // and `m_drawing` with its own.
    finishSaving();
    const QString file = WfQuantityFileIndex::instance()->quantityFileForDatabase(database);
    // Taken before reading: if another program writes in between, the stamp no longer fits and the
    // next save treats the file as unread.
    m_file = OdFileStamp(file);
    m_drawing = database ? database->getFilename() : OdString();
    bool isUpToDate = false;
    {
        const WfQuantityReloadScope reload(*m_detailTable);
        m_loadState = read(file, database, layoutMap, drop, isUpToDate);
        if (database)
            m_detailTable->readDrawingLayers(*database);
    }
    m_wasLoaded = true;
    m_protectedFile.clear();
    m_keptFile.clear();

    // What is left out now would be gone with the next save.
    const bool isPartial = m_loadState == Damaged || m_loadState == Unreadable;
    if (isPartial || (drop && m_loadState == Loaded))
        m_keptFile = backUpQuantityData(file);
    // Nothing may overwrite a file whose contents exist nowhere else, so startSaving() refuses
    // this one.
    if (m_loadState == Newer || (isPartial && m_keptFile.isEmpty()))
        m_keptFile = m_protectedFile = file;

    // Has to come before the marks below, which it would clear.
    markSaved();
    const bool movesLayouts = layoutMap.keys() != layoutMap.values();
    if (m_loadState == Loaded && (drop || movesLayouts))
        markChanged();
    else if (m_loadState == Loaded && !isUpToDate)
        markYieldingChange();
    return m_loadState == NoFile || m_loadState == Loaded;
}

bool WfQuantityModel::startSaving(const OdDbDatabase* database, bool createEmpty) {
    finishSaving();
    m_saveError.clear();
    if (m_detailTable->isSaveDisabled() || !database || database->getFilename().isEmpty())
        return true;
    const QString drawing = normalizeQuantityPath(database->getFilename());
    const QString file = WfQuantityFileIndex::instance()->quantityFileFor(drawing);
    const bool exists = QFileInfo::exists(file);
    if (exists && file == m_protectedFile) {
        if (isChanged())
            m_saveError = WfTableTr::tr("原数据文件未能读取，不能被覆盖：%1").arg(file);
        return !isChanged();
    }
    const bool hasItems = m_detailTable->itemCount() > 0;
    // A model that never loaded anything and has no items must not replace data that it hasn't
    // seen.
    if (exists && !m_wasLoaded && !hasItems && file != m_file.path)
        return true;
    // Items that lie under another name, or whose file has vanished, are worth writing though nothing has changed.
    const bool isInPlace = exists && file == m_file.path;
    // Unchanged data is still written when it has items but isn't in place. Without items, that
    // happens only if there is no file and `createEmpty` asks for one.
    if (!isChanged() && (isInPlace || (!hasItems && (exists || !createEmpty))))
        return true;
    return startWriting(*database, drawing, file);
}

bool WfQuantityModel::startWriting(const OdDbDatabase& database, const QString& drawing, QString file) {
    WfQuantityFileIndex* index = WfQuantityFileIndex::instance();
    if (file.isEmpty())
        file = index->newQuantityFileName(drawing);
    // True when the file isn't the one that this model last read or wrote, by path, size or time.
    const bool isUnread = QFileInfo::exists(file) && !(OdFileStamp(file) == m_file);
    // Yielding changes and changed options alone give way to what another program has written for
    // the same drawing.
    if (isUnread && !m_areDataChanged && isSamePath(drawing, m_drawing))
        return true;
    const QString backup = isUnread ? backUpQuantityData(file) : QString();
    if (isUnread && backup.isEmpty()) {
        m_saveError = WfTableTr::tr("无法备份原数据文件：%1").arg(file);
        return false;
    }
    // Pending results have to be in the tables before their contents are turned into bytes below.
    for (const auto& table : m_collectTables)
        table->recomputeIfPending();
    // The folder may have been removed since the start, or only now can be made.
    QDir().mkpath(QFileInfo(file).path());
    // The entry first: one without a file does no harm.
    if (!index->addMapping(drawing, file, &m_saveError))
        return false;
    QString notice;
    if (isUnread && isSamePath(drawing, m_drawing))
        notice = WfTableTr::tr("图纸 %1 "
                               "的测量数据在打开期间被另一个程序修改过，现已被本窗口的数据替换。对方的数据已"
                               "备份，可用“加载数据”取回：%2")
                     .arg(drawing, backup);
    else if (isUnread && holdsMeasurements(backup)) // A user has agreed to replace what lies under a new name.
        WorkMode::noteNews(WfTableTr::tr("图纸 %1 原有的测量数据已被替换，备份为：%2").arg(drawing, backup));
    // If finishSaving() was called directly in the meantime, `m_write` is empty and no signal
    // follows.
    const auto tell = [this] {
        if (isSaving())
            emit sigSavingEnded(finishSaving());
    };
    // Queued, so that `tell` runs in the model's own thread, and not at all once the model is
    // destroyed.
    const auto atEnd = [this, tell] { QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection); };
    // The bytes are made here, before returning, so later edits can't get into this write. The
    // flags are copied before markSaved() clears them, which lets edits made during the write set
    // them anew.
    m_write = {index->startWriting(file, WfQuantityFile::write(*this, database), atEnd),
               drawing,
               notice,
               m_areDataChanged,
               m_hasYieldingChange,
               m_savedOptions};
    markSaved();
    return true;
}

bool WfQuantityModel::finishSaving() {
    if (!isSaving())
        return true;
    // Emptying `m_write` first makes isSaving() false. The local copy keeps the shared result
    // alive that `written` refers to.
    const Write write = *std::exchange(m_write, {});
    const WfWrittenFile& written = write.file.get();
    m_saveError = written.error;
    if (!written.error.isEmpty()) {
        // Combined rather than assigned, because edits made during the write count as well.
        m_areDataChanged |= write.areDataChanged;
        m_hasYieldingChange |= write.hasYieldingChange;
        m_savedOptions = write.savedOptions;
        return false;
    }
    // The stamp of the model's own write, so the next save doesn't mistake it for a foreign one.
    m_file = written.stamp;
    m_drawing = write.drawing;
    if (!write.overwriteNotice.isEmpty())
        m_overwriteNotice = write.overwriteNotice;
    return true;
}

void WfQuantityModel::followLineWeightDisplay(const OdDbDatabase& database) {
    constexpr char kOption[] = "LineWeightEnabled";
    const bool isShown = database.header().vars.lwdisplay;
    m_options->setDefault(kOption, isShown);
    // A stored value that contradicts the drawing is dropped, which leaves the default just set in
    // force.
    if (m_options->value(kOption).toBool() != isShown)
        m_options->remove(kOption);
}

void WfQuantityModel::refreshMarks() {
    // Goes through a copy, as receivers of the signal may change the table's items.
    for (WfQuantityDetailItem* item : WfQuantityItemList(m_detailTable->items()))
        emit m_detailTable->sigDetailItemChanged(item);
}

void WfQuantityModel::announceLayout(WfLayoutHandle layout, const QString& name) {
    m_currentLayout = layout;
    m_currentLayoutName = name;
    m_options->useHeightsOfSheets(layout != 0);
    emit sigLayoutChanged(layout);
}

WfQuantityCollectTable* WfQuantityModel::collectTable(int index) const {
    // The cast turns a negative index into a huge one, so it gives null like one past the end.
    return size_t(index) < m_collectTables.size() ? m_collectTables[size_t(index)].get() : nullptr;
}

WfQuantityCollectTable* WfQuantityModel::addCollectTable() {
    auto owned = std::make_unique<WfQuantityCollectTable>(*this);
    WfQuantityCollectTable* table = owned.get();
    {
        const QSignalBlocker nobodyKnowsItYet(this);
        // Named before it joins the list, so the search for a free name sees only the other
        // tables.
        table->setName(newCollectTableName());
    }
    m_collectTables.push_back(std::move(owned));
    emit sigCollectTableAdded(table);
    return table;
}

void WfQuantityModel::removeCollectTable(WfQuantityCollectTable* table) {
    const auto found =
        std::find_if(m_collectTables.begin(), m_collectTables.end(), [&](auto& owned) { return owned.get() == table; });
    if (found == m_collectTables.end())
        return;
    // Keeps the table alive until the function ends: receivers of the signal find it gone from the
    // list, but may still use the pointer.
    const std::unique_ptr<WfQuantityCollectTable> owned = std::move(*found);
    m_collectTables.erase(found);
    markChanged();
    emit sigCollectTableRemoved(table);
}

WfQuantityCollectTable* WfQuantityModel::findCollectTable(const QStringList& groupFields) const {
    // The order of the fields matters, and the first match wins.
    for (const auto& table : m_collectTables)
        if (table->groupFields() == groupFields)
            return table.get();
    return nullptr;
}

QString WfQuantityModel::newCollectTableName() const {
    // Takes the lowest free number: with 1 and 3 in use it gives 2.
    for (int number = 1;; ++number) {
        const QString name = WfTableTr::tr("汇总表") + QString::number(number);
        if (std::none_of(m_collectTables.begin(), m_collectTables.end(),
                         [&](auto& table) { return table->name() == name; }))
            return name;
    }
}

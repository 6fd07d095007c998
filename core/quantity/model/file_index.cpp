#include "core/quantity/model/file_index.h"

#include "kit/db/database.h"
#include "kit/db/records/objects.h"

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QLockFile>
#include <QSet>

namespace {

constexpr char kIndexName[] = "tables.map";
constexpr int kLongestBaseInBytes = 150;

std::unique_ptr<WfQuantityFileIndex> theIndex;

QString baseNameOf(const QString& drawing) {
    const QString name = normalizeQuantityPath(drawing).section('/', -1);
    return name.endsWith(".dwg", Qt::CaseInsensitive) ? name.chopped(4) : name;
}

/// The index names files that we replace and delete, so it may not point out of its folder.
bool isDataFileName(const QString& name) {
    return name.endsWith(".wfd") && !name.contains('/');
}

/// See WfQuantityFileIndex::releaseName().
QString releasedFolder(const QString& dataFile) {
    return '/' + QFileInfo(dataFile).completeBaseName() + '/';
}

QString looseName(const QString& name) {
    return name.simplified().toCaseFolded();
}

/// By what a sheet is known again, the surest first: revisions come with sheets that were numbered anew, or whose names
/// were retyped. The handle decides between names that differ in case or blanks.
constexpr QString (*kSignsOfSheets[])(WfLayoutHandle, const QString&) = {
    [](WfLayoutHandle layout, const QString& name) { return QString::number(layout) + ' ' + name; },
    [](WfLayoutHandle, const QString& name) { return name; },
    [](WfLayoutHandle layout, const QString& name) { return QString::number(layout) + ' ' + looseName(name); },
    [](WfLayoutHandle, const QString& name) { return looseName(name); },
    [](WfLayoutHandle layout, const QString&) { return QString::number(layout); },
};

} // namespace

WfLayoutNames layoutNamesOf(const OdDbDatabase& database) {
    WfLayoutNames names;
    for (const OdDbObjectId id : database.layouts()) {
        const LayoutData& layout = *id.data<LayoutData>();
        names.insert(layout.block == database.getModelSpaceId() ? 0 : layout.block.handle(), layout.name);
    }
    return names;
}

WfLayoutMap matchLayouts(const WfLayoutNames& ofData, const WfLayoutNames& ofDrawing) {
    WfLayoutMap matches;
    WfLayoutNames unmatched = ofDrawing;
    unmatched.remove(0);
    for (const auto signOf : kSignsOfSheets) {
        QMap<QString, WfLayoutHandle> sheets;
        for (auto sheet = unmatched.cbegin(); sheet != unmatched.cend(); ++sheet)
            sheets.insert(signOf(sheet.key(), sheet.value()), sheet.key());
        for (auto layout = ofData.cbegin(); layout != ofData.cend(); ++layout) {
            if (layout.key() == 0 || matches.contains(layout.key()))
                continue;
            if (const WfLayoutHandle sheet = sheets.take(signOf(layout.key(), layout.value()))) {
                matches.insert(layout.key(), sheet);
                unmatched.remove(sheet);
            }
        }
    }
    return matches;
}

WfQuantityFileIndex* WfQuantityFileIndex::instance() {
    if (!theIndex)
        theIndex.reset(new WfQuantityFileIndex);
    return theIndex.get();
}

void WfQuantityFileIndex::destroyInstance() {
    theIndex.reset();
}

WfQuantityFileIndex::WfQuantityFileIndex() : m_folder(quantityDataFolder()) {
    takeStoredTable();
    takeUnnamedFiles();
}

void WfQuantityFileIndex::takeStoredTable() const {
    if (const std::optional<Table> stored = readTable())
        m_table.insert(*stored);
}

std::optional<WfQuantityFileIndex::Table> WfQuantityFileIndex::readTable() const {
    const QJsonValue tables =
        QJsonDocument::fromJson(readWholeFile(m_folder + kIndexName).value_or(QByteArray()))["Tables"];
    if (!tables.isObject())
        return std::nullopt;
    Table table;
    const QJsonObject entries = tables.toObject();
    for (auto entry = entries.begin(); entry != entries.end(); ++entry)
        if (isDataFileName(entry->toString()))
            table.insert(entry.key(), entry->toString());
    return table;
}

/// The index may have been lost, or not been written after a file.
void WfQuantityFileIndex::takeUnnamedFiles() {
    const QStringList named = m_table.values();
    const QSet<QString> known(named.begin(), named.end());
    for (const QString& name : QDir(m_folder).entryList({"*.wfd"}, QDir::Files | QDir::Hidden, QDir::Time)) {
        if (isQuantityBackup(name) || known.contains(name))
            continue;
        const QString drawing = readQuantityFileHead(m_folder + name, "Drawing");
        if (!drawing.isEmpty() && !m_table.contains(drawing))
            m_table.insert(drawing, name);
    }
}

bool WfQuantityFileIndex::update(const std::function<void()>& change, QString* error) {
    // A lock that is not to be had must not cost the user's data.
    QLockFile lock(m_folder + kIndexName + ".lock");
    lock.tryLock(1000);
    takeStoredTable();
    change();

    QJsonObject tables;
    for (auto entry = m_table.cbegin(); entry != m_table.cend(); ++entry)
        tables.insert(entry.key(), entry.value());
    return writeFileSafely(m_folder + kIndexName, QJsonDocument({{"Version", "1.0"}, {"Tables", tables}}).toJson(),
                           error);
}

QString WfQuantityFileIndex::keyOf(const QString& drawing) const {
    const QString key = normalizeQuantityPath(drawing);
    if (key.isEmpty() || m_table.contains(key))
        return key;
    takeStoredTable();
    const auto same = std::find_if(m_table.keyBegin(), m_table.keyEnd(),
                                   [&](const QString& other) { return isSamePath(key, other); });
    return same == m_table.keyEnd() ? key : *same;
}

QString WfQuantityFileIndex::quantityFileFor(const QString& drawing) const {
    const QString key = keyOf(drawing), name = m_table.value(key);
    if (name.isEmpty())
        return {};
    const QString file = m_folder + name;
    if (const auto write = m_writes.find(file); write != m_writes.end())
        write->second.wait();
    return file;
}

QString WfQuantityFileIndex::quantityFileForDatabase(const OdDbDatabase* database) const {
    return database ? quantityFileFor(database->getFilename()) : QString();
}

QString WfQuantityFileIndex::newQuantityFileName(const QString& drawing) const {
    QString base = baseNameOf(drawing);
    while (base.toUtf8().size() > kLongestBaseInBytes)
        base.chop(base.at(base.size() - 1).isLowSurrogate() ? 2 : 1);
    const QStringList used = m_table.values();
    for (int number = 1;; ++number) {
        const QString name = base + '@' + QString::number(number) + ".wfd";
        if (!used.contains(name, Qt::CaseInsensitive) && !QFileInfo::exists(m_folder + name))
            return m_folder + name;
    }
}

bool WfQuantityFileIndex::addMapping(const QString& drawing, const QString& file, QString* error) {
    const QString key = keyOf(drawing), name = QFileInfo(file).fileName();
    if (readTable().value_or(Table()).value(key) == name && m_table.value(key) == name)
        return true;
    return update([&] { m_table.insert(key, name); }, error);
}

bool WfQuantityFileIndex::removeMapping(const QString& drawing) {
    const QString key = keyOf(drawing), file = quantityFileFor(drawing);
    if (file.isEmpty())
        return true;
    return (!QFileInfo::exists(file) || QFile::remove(file)) && update([&] { m_table.remove(key); }, nullptr);
}

bool WfQuantityFileIndex::releaseName(const QString& drawing) {
    const QFileInfo path(keyOf(drawing));
    return update(
        [&] {
            if (const QString name = m_table.take(path.filePath()); !name.isEmpty())
                m_table.insert(path.path() + releasedFolder(name) + path.fileName(), name);
        },
        nullptr);
}

std::shared_future<WfWrittenFile> WfQuantityFileIndex::startWriting(const QString& file, const QByteArray& bytes,
                                                                    const std::function<void()>& atEnd) {
    return m_writes[file] = startWritingFile(file, bytes, atEnd);
}

bool WfQuantityFileIndex::backupQuantityFile(const QString& drawing) const {
    return !backUpQuantityData(quantityFileFor(drawing)).isEmpty();
}

bool WfQuantityFileIndex::replaceQuantityData(const QString& drawing, const QByteArray& bytes, QString* error) {
    const QString old = quantityFileFor(drawing);
    if (drawing.isEmpty() || !parseQuantityData(bytes))
        return false;
    if (QFileInfo::exists(old) && !backupQuantityFile(drawing)) {
        if (error)
            *error = WfTableTr::tr("无法备份原数据文件：%1").arg(old);
        return false;
    }
    const QString file = old.isEmpty() ? newQuantityFileName(drawing) : old;
    return addMapping(drawing, file, error) && writeFileSafely(file, bytes, error);
}

bool WfQuantityFileIndex::copyQuantityFile(const QString& fromDrawing, const QString& toDrawing, QString* error) {
    const QString source = quantityFileFor(fromDrawing);
    const std::optional<QByteArray> bytes = readWholeFile(source);
    return bytes && source != quantityFileFor(toDrawing) && replaceQuantityData(toDrawing, *bytes, error);
}

QStringList WfQuantityFileIndex::mappedDrawings(QList<QDateTime>& times,
                                                const std::function<bool(const QString&)>& isWanted) const {
    takeStoredTable();
    const Table table = m_table; // `isWanted` may read it anew.
    QMultiMap<QDateTime, QString> byTime;
    for (auto entry = table.cbegin(); entry != table.cend(); ++entry)
        if (const QFileInfo file(m_folder + entry.value()); file.exists() && isWanted(entry.key()))
            byTime.insert(file.lastModified(), entry.key());
    times = byTime.keys();
    QStringList drawings = byTime.values();
    std::reverse(times.begin(), times.end());
    std::reverse(drawings.begin(), drawings.end());
    return drawings;
}

QStringList WfQuantityFileIndex::drawingsWithSameName(const QString& drawing, QList<QDateTime>& times) const {
    return mappedDrawings(times, [&](const QString& other) {
        return baseNameOf(other).compare(baseNameOf(drawing), Qt::CaseInsensitive) == 0 && isMeasured(other);
    });
}

QString WfQuantityFileIndex::shownPath(const QString& drawing) const {
    return QString(drawing).replace(releasedFolder(m_table.value(drawing)), "/");
}

bool WfQuantityFileIndex::layoutsNeedMapping(const QJsonObject& data, const OdDbDatabase& database,
                                             WfLayoutNames& dataLayouts, QMap<WfLayoutHandle, int>& counts,
                                             WfLayoutNames& drawingLayouts) {
    dataLayouts.clear();
    counts.clear();
    drawingLayouts = layoutNamesOf(database);
    for (const QJsonValue usage : data["DetailTable"].toObject(data).value("LayoutUsage").toArray()) {
        const WfLayoutHandle layout = usage["lid"].toString().toULongLong();
        dataLayouts.insert(layout, usage["nam"].toString());
        counts.insert(layout, usage["cnt"].toInt());
    }
    const WfLayoutMap matches = matchLayouts(dataLayouts, drawingLayouts);
    int sheetsWithItems = 0, lostLayouts = 0;
    for (auto count = counts.cbegin(); count != counts.cend(); ++count) {
        if (count.key() != 0 && *count > 0)
            ++(matches.contains(count.key()) ? sheetsWithItems : lostLayouts);
    }
    return lostLayouts > 0 && sheetsWithItems < drawingLayouts.size() - int(drawingLayouts.contains(0));
}

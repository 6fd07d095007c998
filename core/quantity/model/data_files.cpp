#include "core/quantity/model/data_files.h"

#include "core/quantity/model/item_types.h"
#include "core/services/kit_texts.h"
#include "kit/base/stream.h"

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QStandardPaths>

namespace {

constexpr int kBackupsKept = 10;

bool hasDriveLetter(const QString& path) {
    return path.size() > 2 && path[0].isLetter() && path[1] == ':' && (path[2] == '/' || path[2] == '\\');
}

struct ParsedFile {
    OdFileStamp stamp;
    std::optional<QJsonObject> json;
};

ParsedFile& lastParsed() {
    static ParsedFile file;
    return file;
}

/// The newest first.
QFileInfoList backupsIn(const QDir& folder, const QString& prefix) {
    QFileInfoList backups = folder.entryInfoList(QDir::Files | QDir::Hidden, QDir::Time);
    const auto isOther = [&](const QFileInfo& file) {
        return !file.fileName().startsWith(prefix) || !isQuantityBackup(file.fileName());
    };
    backups.erase(std::remove_if(backups.begin(), backups.end(), isOther), backups.end());
    return backups;
}

bool replaceFile(const QString& path, const QByteArray& bytes, QString* error) {
    try {
        odReplaceFile(path, bytes);
        return true;
    } catch (const OdError& failure) {
        if (error)
            *error = translatedKitText(failure.description());
        return false;
    }
}

} // namespace

QString quantityDataFolder() {
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation);
    QDir().mkpath(folder);
    return folder + '/';
}

QString normalizeQuantityPath(const QString& path) {
    if (path.isEmpty())
        return {};
    const QString slashed = QString(path).replace('\\', '/');
    return QDir::cleanPath(hasDriveLetter(slashed) ? slashed : QDir::current().absoluteFilePath(slashed));
}

bool isSamePath(const QString& a, const QString& b) {
    if (normalizeQuantityPath(a).compare(normalizeQuantityPath(b),
                                         hasDriveLetter(a) ? Qt::CaseInsensitive : Qt::CaseSensitive) == 0)
        return true;
    const QString canonical = QFileInfo(a).canonicalFilePath();
    return !canonical.isEmpty() && canonical == QFileInfo(b).canonicalFilePath();
}

bool writeFileSafely(const QString& path, const QByteArray& bytes, QString* error) {
    lastParsed() = {};
    return replaceFile(path, bytes, error);
}

std::shared_future<WfWrittenFile> startWritingFile(const QString& path, const QByteArray& bytes,
                                                   const std::function<void()>& atEnd) {
    lastParsed() = {};
    // The bytes come by value, since whoever keeps the future would else keep them, too.
    const auto write = [path, atEnd](QByteArray bytes) {
        const auto tell = qScopeGuard(atEnd);
        WfWrittenFile written;
        if (replaceFile(path, bytes, &written.error))
            written.stamp = OdFileStamp(path);
        return written;
    };
    return std::async(std::launch::async, write, bytes).share();
}

std::optional<QByteArray> readWholeFile(const QString& path) {
    QFile file(path);
    if (path.isEmpty() || !file.open(QIODevice::ReadOnly))
        return std::nullopt;
    const QByteArray bytes = file.readAll();
    return file.error() == QFile::NoError ? std::optional(bytes) : std::nullopt;
}

QString backUpQuantityData(const QString& file) {
    const std::optional<QByteArray> bytes = readWholeFile(file);
    if (!bytes)
        return {};
    const QFileInfo info(file);
    const QString prefix = info.completeBaseName() + "-bk";
    // A damaged file is backed up at every opening, and its copies must not push out the sound ones.
    const QFileInfoList older = backupsIn(info.dir(), prefix);
    for (const QFileInfo& backup : older)
        if (backup.size() == bytes->size() && readWholeFile(backup.filePath()) == bytes)
            return backup.filePath();

    const QString date = QLocale::c().toString(QDateTime::currentDateTime(), "yyyy-MM-dd-HH-mm-ss");
    const QString base = info.dir().filePath(prefix + date);
    QString backup = base + '.' + info.suffix();
    for (int number = 2; QFileInfo::exists(backup); ++number)
        backup = base + '-' + QString::number(number) + '.' + info.suffix();
    if (!writeFileSafely(backup, *bytes))
        return {};
    for (const QFileInfo& oldest : older.mid(kBackupsKept - 1))
        QFile::remove(oldest.filePath());
    return backup;
}

bool isQuantityBackup(const QString& fileName) {
    // Older builds wrote the date in the digits of the user's language.
    static const QRegularExpression kEnding(R"(-bk\d{4}(-\d+){5,6}\.\w+$)",
                                            QRegularExpression::UseUnicodePropertiesOption);
    return fileName.contains(kEnding);
}

std::optional<QJsonObject> parseQuantityData(const QByteArray& bytes) {
    const QJsonObject json = QJsonDocument::fromJson(bytes).object();
    const bool isOurs = json.contains("DetailTable") || json.contains("LayoutUsage") || json.contains("Items");
    return isOurs ? std::optional(json) : std::nullopt;
}

std::optional<QJsonObject> readQuantityJson(const QString& file) {
    if (const OdFileStamp stamp(file); !(stamp == lastParsed().stamp) || !lastParsed().json)
        lastParsed() = {stamp, parseQuantityData(readWholeFile(file).value_or(QByteArray()))};
    return lastParsed().json;
}

std::optional<QJsonObject> takeQuantityJson(const QString& file) {
    readQuantityJson(file);
    return std::exchange(lastParsed(), {}).json;
}

bool holdsMeasurements(const QString& path) {
    constexpr qint64 kUsualStart = 65536;
    static const QRegularExpression kFirstType(R"("Items":\[\{"id":\d+,"type":(\d+))");
    const auto isMeasured = [](int type) { return type != WfItemType::difference; };
    QFile file(path);
    if (!path.isEmpty() && file.open(QIODevice::ReadOnly)) {
        const QRegularExpressionMatch first = kFirstType.match(file.read(kUsualStart));
        if (first.hasMatch() && isMeasured(first.captured(1).toInt()))
            return true;
    }
    const std::optional<QJsonObject> data = readQuantityJson(path);
    if (!data)
        return QFileInfo::exists(path);
    const QJsonArray items = (*data)["DetailTable"].toObject(*data)["Items"].toArray();
    return std::any_of(items.begin(), items.end(),
                       [&](const QJsonValue& item) { return isMeasured(item["type"].toInt()); });
}

QString readQuantityFileHead(const QString& path, const QString& key) {
    QFile file(path);
    if (path.isEmpty() || !file.open(QIODevice::ReadOnly))
        return {};
    // A quote inside a text is escaped, so these bytes can only be the key.
    const QByteArray start = file.read(8192);
    const int end = start.indexOf(",\"Options\":");
    const QJsonObject head = end < 0 ? QJsonObject() : QJsonDocument::fromJson(start.left(end) + '}').object();
    return (head.contains(key) ? head : readQuantityJson(path).value_or(QJsonObject())).value(key).toString();
}

QString readQuantityDataVersion(const QByteArray& bytes, QString& appVersion) {
    const QJsonObject json = QJsonDocument::fromJson(bytes).object();
    appVersion = json["AppVersion"].toString();
    return json["Version"].toString();
}

int compareQuantityFileVersions(const QString& a, const QString& b) {
    static const QRegularExpression kForm(R"(^(\d{1,9})\.(\d{1,9})$)");
    const QRegularExpressionMatch first = kForm.match(a), second = kForm.match(b);
    if (!first.hasMatch() || !second.hasMatch())
        return a.compare(b);
    const int major = first.captured(1).toInt() - second.captured(1).toInt();
    return major != 0 ? major : first.captured(2).toInt() - second.captured(2).toInt();
}

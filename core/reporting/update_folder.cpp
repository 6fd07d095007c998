#include "core/reporting/update_folder.h"

#include "core/services/product.h"
#include "kit/base/error.h"
#include "kit/base/stream.h"

#include <QDateTime>
#include <QDir>
#include <QJsonDocument>
#include <QJsonObject>
#include <QStandardPaths>

#include <algorithm>

namespace {

constexpr char kLogName[] = "AutoUpdater.log";
constexpr char kVersionFileName[] = "version.txt";
constexpr char kDownloadSuffix[] = ".tmp";
constexpr auto kPrivateFile = QFile::ReadOwner | QFile::WriteOwner;

QString pathOf(const QString& name) {
    return WfAutoUpdater::updateFolder() + '/' + name;
}

bool isControl(QChar character) {
    return character.category() == QChar::Other_Control;
}

/// Whether an installer may have this name, which comes from outside. It is one inside the folder, and not that of a
/// file that we keep there.
bool isInstallerName(const QString& name) {
    const QStringList taken{"", ".", "..", kLogName, kVersionFileName};
    return !taken.contains(name, Qt::CaseInsensitive) && !name.endsWith(kDownloadSuffix, Qt::CaseInsensitive) &&
           std::none_of(name.begin(), name.end(),
                        [](QChar character) { return isControl(character) || QString("/\\:").contains(character); });
}

QString installerName(const QUrl& address) {
    // Cut first: an escaped separator is part of the name.
    const QString escaped = address.path(QUrl::FullyEncoded).section('/', -1);
    const QString name = QUrl::fromPercentEncoding(escaped.toLatin1());
    return isInstallerName(name) ? name : "Installer.exe";
}

/// With the path of an installer that may be gone; without one when the file names none.
WfRelease storedRelease() {
    QFile file(pathOf(kVersionFileName));
    if (!file.open(QIODevice::ReadOnly))
        return {};
    const QJsonObject json = QJsonDocument::fromJson(file.readAll()).object();
    const QString name = json["Exe"].toString();
    return {json["Version"].toInt(), json["Force"].toBool(), isInstallerName(name) ? pathOf(name) : QString(),
            json["Log"].toString()};
}

} // namespace

WfAutoUpdater::WfAutoUpdater() : m_log(pathOf(kLogName)) {
    QDir().mkpath(updateFolder());
    QFile::setPermissions(updateFolder(), kPrivateFile | QFile::ExeOwner);
    if (!m_log.open(QIODevice::ReadWrite | QIODevice::Append | QIODevice::Text))
        qDebug("%s", qUtf8Printable(tr("auto update: create log file failed.")));
    log(QString("local version = ") + Product::version);
}

WfAutoUpdater::~WfAutoUpdater() {
    if (m_download)
        m_download->remove();
}

QString WfAutoUpdater::updateFolder() {
    return QStandardPaths::writableLocation(QStandardPaths::AppConfigLocation) + "/AutoUpdate";
}

int WfAutoUpdater::versionNumber(const QString& text) {
    const QStringList parts = text.section("rc", 0, 0).split('.');
    if (parts.size() != 2)
        return 0;
    const qint64 number = qint64(parts[0].toInt()) * 100 + parts[1].toInt();
    return number == int(number) ? int(number) : 0;
}

bool WfAutoUpdater::isNewer(int number) {
    return versionNumber(Product::version) < number;
}

void WfAutoUpdater::log(const QString& text) {
    QString line = QDateTime::currentDateTime().toString("yyyy-MM-dd HH:mm:ss ") + text;
    std::replace_if(line.begin(), line.end(), isControl, ' '); // servers write here, too
    if (m_log.isOpen()) {
        m_log.write(line.toUtf8() + '\n');
        m_log.flush();
    }
}

bool WfAutoUpdater::beginDownload(const QUrl& address) {
    const QString path = pathOf(installerName(address) + kDownloadSuffix);
    log("start downloading file from " + address.toDisplayString() + " to " + path);
    QFile::remove(path);
    m_hasLostBytes = false;
    m_download = std::make_unique<QFile>(path);
    if (m_download->open(QIODevice::WriteOnly) && m_download->setPermissions(kPrivateFile))
        return true;
    log("cannot open temp file to write " + path);
    m_download.reset();
    return false;
}

void WfAutoUpdater::writeChunk(const QByteArray& bytes) {
    if (m_download && m_download->write(bytes) != bytes.size())
        m_hasLostBytes = true;
}

bool WfAutoUpdater::endDownload(bool hasFailed, const QString& reason) {
    const std::unique_ptr<QFile> file = std::move(m_download);
    if (!file)
        return false;
    const auto fail = [&](const QString& why) {
        log("下载installer失败，原因=" + why); // not translated
        file->remove();
        return false;
    };
    if (hasFailed)
        return fail(reason);
    if (!file->flush() || m_hasLostBytes)
        return fail(file->errorString());
    const QString path = file->fileName().chopped(int(qstrlen(kDownloadSuffix)));
    QFile::remove(path); // renaming replaces nothing
    if (!file->rename(path))
        return fail(file->errorString());
    m_installerPath = path;
    return true;
}

WfRelease WfAutoUpdater::readCachedVersion() {
    WfRelease release = storedRelease();
    if (QFile::exists(release.installer))
        log("found cache version file, version = " + QString::number(release.number));
    else
        release.number = -1;
    return release;
}

void WfAutoUpdater::writeCachedVersion(const WfRelease& release) {
    if (!QFile::exists(release.installer))
        return;
    const QJsonObject json{{"Version", release.number},
                           {"Force", release.isForced},
                           {"Exe", QFileInfo(release.installer).fileName()},
                           {"Log", release.notes}};
    try {
        odReplaceFile(pathOf(kVersionFileName), QJsonDocument(json).toJson());
    } catch (const OdError& error) {
        log(error.description()); // the installer will be downloaded again
    }
}

void WfAutoUpdater::clearUpdateFolder() {
    if (const QString installer = storedRelease().installer; !installer.isEmpty())
        QFile::remove(installer);
    const QDir folder(updateFolder());
    for (const QString& name : folder.entryList({"*.exe", "*.tmp", kVersionFileName}, QDir::Files | QDir::Hidden))
        QFile::remove(pathOf(name));
}

WfRelease WfAutoUpdater::parseVersionFile(const QString& text) {
    const QJsonObject json = QJsonDocument::fromJson(text.toUtf8()).object();
    if (json.isEmpty()) {
        log("parse version file failed. html length = " + QString::number(text.size()));
        return {};
    }
    const QString version = json["latestVersion"].toString();
    const WfRelease release{versionNumber(version), json["forceUpdate"].toBool(), json["URL"].toString(),
                            json["Log"].toString()};
    log("version file parsed. serverVersion = " + version + " forceUpdate = " + QString::number(release.isForced));
    log("installer url = " + release.installer);
    return release;
}

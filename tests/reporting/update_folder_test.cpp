/*
 * Tests the update folder of WfAutoUpdater without a network. Downloads are fed by hand through
 * beginDownload, writeChunk and endDownload, in that order, and the tests then compare the names,
 * the files in the folder and the log that result. The updater's own files lie in the same folder,
 * so a downloaded name must not collide with them.
 */
#include "core/reporting/update_folder.h"
#include "tests/core_support/temporary_home.h"

#include <QDir>
#include <gtest/gtest.h>

namespace {

struct UpdateFolder : testing::Test {
    static QStringList files() {
        return QDir(WfAutoUpdater::updateFolder()).entryList(QDir::Files | QDir::Hidden, QDir::Name);
    }
    /// The name of the file that an address is downloaded to.
    QString download(const QString& address) {
        EXPECT_TRUE(updater.beginDownload(QUrl::fromEncoded(address.toUtf8())));
        updater.writeChunk("x");
        EXPECT_TRUE(updater.endDownload(false, {}));
        const QFileInfo file(updater.installerPath());
        EXPECT_EQ(file.path(), WfAutoUpdater::updateFolder());
        return file.fileName();
    }

    // Declared before the updater, so that the home is there when the updater is built and is
    // still there when it is destroyed.
    const TemporaryHome home;
    WfAutoUpdater updater;
};

TEST_F(UpdateFolder, VersionTextsBecomeNumbers) {
    // A version becomes major * 100 + minor, so "9.3rc2" gives 903 like "9.3", and "10.12" gives
    // 1012. A missing or third part, or a number too large, gives 0.
    const std::pair<const char*, int> cases[] = {
        {"9.3", 903}, {"9.3rc2", 903}, {"9.4rc1", 904}, {"10.12", 1012},   {"9.10", 910},
        {"9", 0},     {"9.3.1", 0},    {"", 0},         {"99999999.1", 0}, {"x.5", 5},
    };
    for (const auto& [text, number] : cases)
        EXPECT_EQ(WfAutoUpdater::versionNumber(text), number) << text;
    EXPECT_FALSE(WfAutoUpdater::isNewer(903));
    EXPECT_TRUE(WfAutoUpdater::isNewer(904));
}

TEST_F(UpdateFolder, AServerCanOnlyNameAPlainFileOfItsOwn) {
    EXPECT_EQ(download("http://a/dl/Setup%20V9.exe?x=/y"), "Setup V9.exe");
    // After decoding, these names are empty, consist of dots, hold a separator, a colon or a
    // control character, or clash with the updater's own files, whatever their case.
    for (const char* path : {"", "/", "/dl/", "/a%5Cb", "/%2Fetc%2Fx", "/..%2F..%2Fx", "/%2E%2E", "/C%3Ax",
                             "/version.txt", "/Autoupdater.log", "/x.TMP", "/a%00b", "/a%0Ab"})
        EXPECT_EQ(download(QString("http://a") + path), "Installer.exe") << path;
    EXPECT_EQ(files(), QStringList({"AutoUpdater.log", "Installer.exe", "Setup V9.exe"}));
}

TEST_F(UpdateFolder, ItRemembersAnInstallerAndClearsItAway) {
    download("http://a/setup.run");
    updater.writeCachedVersion({904, true, updater.installerPath(), "新"});
    const WfRelease cached = updater.readCachedVersion();
    EXPECT_EQ(cached.number, 904);
    EXPECT_EQ(cached.installer, updater.installerPath());
    // Left unfinished, so that the clearing also meets a download that is under way.
    EXPECT_TRUE(updater.beginDownload(QUrl("http://a/half")));
    updater.clearUpdateFolder();
    EXPECT_EQ(files(), QStringList("AutoUpdater.log"));
    EXPECT_EQ(updater.readCachedVersion().number, -1);
}

TEST_F(UpdateFolder, AStoredNameLeadsNowhereElse) {
    const QString outside = home.write("outside", "x");
    // The stored path climbs out of the folder to a file that does exist, so the -1 below cannot
    // come from a missing file.
    home.write(QDir(home.path()).relativeFilePath(WfAutoUpdater::updateFolder() + "/version.txt"),
               QString(R"({"Version": 904, "Exe": "%1"})")
                   .arg(QDir(WfAutoUpdater::updateFolder()).relativeFilePath(outside))
                   .toUtf8());
    EXPECT_EQ(updater.readCachedVersion().number, -1);
    updater.clearUpdateFolder();
    EXPECT_TRUE(QFile::exists(outside));
}

TEST_F(UpdateFolder, AServerWritesOneLineOfTheLog) {
    EXPECT_EQ(updater.parseVersionFile(R"({"latestVersion": "9.4", "URL": "a\n2026-01-01 forged"})").number, 904);
    EXPECT_EQ(updater.parseVersionFile("<html>").number, 0);
    const QByteArray log =
        home.read(QDir(home.path()).relativeFilePath(WfAutoUpdater::updateFolder()) + "/AutoUpdater.log");
    // A line break taken over from the URL would make a fifth line.
    EXPECT_EQ(log.count('\n'), 4) << log.constData();
    EXPECT_TRUE(log.contains("local version = 9.3\n") && log.contains("html length = 6\n")) << log.constData();
}

} // namespace

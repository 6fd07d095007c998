#pragma once

#include <QCoreApplication>
#include <QFile>
#include <QUrl>

#include <memory>

/// A version of the program, as a version file tells of it.
struct WfRelease {
    int number = 0; ///< 904 for 9.4
    bool isForced = false;
    QString installer; ///< an address, or the path of the downloaded file
    QString notes;
};

/// Keeps the update folder: the log, an installer that is being downloaded, and the last one that was, with a file that
/// tells its version. GUI thread only, but for writeChunk().
class WfAutoUpdater {
    Q_DECLARE_TR_FUNCTIONS(WfAutoUpdater)

public:
    WfAutoUpdater();
    /// Removes what is half downloaded.
    ~WfAutoUpdater();

    static QString updateFolder();
    /// 0 for what isn't two numbers with a dot between them.
    static int versionNumber(const QString& text);
    static bool isNewer(int number);

    void log(const QString& text);

    bool beginDownload(const QUrl& address);
    /// On any one thread, from the begin of a download until its end.
    void writeChunk(const QByteArray& bytes);
    /// False when the file isn't there in full, for the reason given or one of the disk; nothing is left of it then.
    bool endDownload(bool hasFailed, const QString& reason);
    /// Of the last complete download.
    QString installerPath() const { return m_installerPath; }

    /// The number is -1 when no installer is there.
    WfRelease readCachedVersion();
    void writeCachedVersion(const WfRelease& release);
    /// Removes installers and what tells of them.
    void clearUpdateFolder();

    /// What the server answered. The number is 0 when that is no version file.
    WfRelease parseVersionFile(const QString& text);

private:
    QFile m_log;
    std::unique_ptr<QFile> m_download;
    bool m_hasLostBytes = false;
    QString m_installerPath;
};

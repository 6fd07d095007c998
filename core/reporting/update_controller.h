#pragma once

#include "core/reporting/update_folder.h"

#include <QThread>

/// Looks for a newer version, downloads its installer, and offers it. An installer that the user accepts runs after the
/// program has ended, and only when the publisher has signed it. Works without an address of its publisher, but then
/// does nothing. GUI thread only.
class WfBackgroundThreadController : public QObject {
    Q_OBJECT

public:
    explicit WfBackgroundThreadController(bool hasDelays = true);
    /// Ends whatever is in flight, and looks once more at an accepted installer: the program may have run on for hours.
    ~WfBackgroundThreadController() override;

    /// Does nothing without an address in the settings.
    void checkForUpdate();

signals:
    /// A request to the worker.
    void operate(int nMessage, const QString& sparam);
    void verify(const QString& installer, int versionNumber, const QByteArray& publisherKey);
    void delay_show_update_dialog(const QString& sInstallerPath);

private:
    void startWorker();
    void handleResults(int nMessage, const QString& sResult, bool bError);
    void handleVersionFile(const QString& text);
    void finishDownload(bool hasFailed, const QString& reason);
    void handleVerified(const QString& installer, bool isSigned);
    void showUpdateDialog(const QString& installer);
    /// Removes an installer that isn't signed, or no longer.
    void discard(const QString& installer);

    const bool m_hasDelays;
    QThread m_thread;
    WfAutoUpdater m_updater;
    WfRelease m_latest; ///< what the server offers
    QByteArray m_publisherKey;
    QString m_acceptedInstaller;
};

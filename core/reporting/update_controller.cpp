#include "core/reporting/update_controller.h"

#include "core/reporting/installer_signature.h"
#include "core/reporting/update_dialog.h"
#include "core/reporting/update_worker.h"
#include "core/reporting/web_request.h"
#include "core/services/addresses.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"

#include <QApplication>
#include <QMainWindow>
#include <QTimer>

#include <algorithm>

namespace {

constexpr int kPublisherKeySize = 32;

/// A question about the program would end what the user is in the middle of.
bool isUserBusy() {
    if (QApplication::activeModalWidget() || QApplication::activePopupWidget())
        return true;
    const IqConsole* console = getIqConsole();
    if (!console)
        return false;
    const QList<OdDbDatabase*> drawings = console->openDatabases();
    return console->isCommandRunning() || std::any_of(drawings.begin(), drawings.end(), [&](OdDbDatabase* drawing) {
               return console->isCommandRunning(drawing);
           });
}

} // namespace

WfBackgroundThreadController::WfBackgroundThreadController(bool hasDelays) : m_hasDelays(hasDelays) {
    // Queued, so that the handler of a result has ended before the dialog opens.
    connect(
        this, &WfBackgroundThreadController::delay_show_update_dialog, this,
        [this](const QString& installer) { guarded([&] { showUpdateDialog(installer); }); }, Qt::QueuedConnection);
}

WfBackgroundThreadController::~WfBackgroundThreadController() {
    m_thread.requestInterruption();
    m_thread.quit();
    m_thread.wait();
    if (m_acceptedInstaller.isEmpty() || isSignedInstaller(m_acceptedInstaller, m_latest.number, m_publisherKey))
        return;
    discard(m_acceptedInstaller);
    getIqApplication()->setProgramToRunAfterExit({});
}

void WfBackgroundThreadController::checkForUpdate() {
    const QString address = configuredAddress("update");
    if (address.isEmpty())
        return;
    m_publisherKey = QByteArray::fromBase64(WfSettings("Update").value("publisherKey").toByteArray());
    if (m_publisherKey.size() != kPublisherKeySize || !isWebAddress(address)) {
        m_updater.log("no check: the settings lack a web address or the publisher's key");
        return;
    }
    startWorker();
    emit operate(ThreadWorker::versionFile, address);
}

void WfBackgroundThreadController::startWorker() {
    if (m_thread.isRunning())
        return;
    auto* worker = new ThreadWorker(m_hasDelays);
    worker->moveToThread(&m_thread);
    connect(&m_thread, &QThread::finished, worker, &QObject::deleteLater);
    connect(this, &WfBackgroundThreadController::operate, worker, &ThreadWorker::doWork);
    connect(this, &WfBackgroundThreadController::verify, worker, &ThreadWorker::verify);
    connect(worker, &ThreadWorker::resultReady, this, &WfBackgroundThreadController::handleResults);
    connect(worker, &ThreadWorker::verified, this, &WfBackgroundThreadController::handleVerified);
    // On the worker: a fast server would keep the GUI thread busy with writing, and fill the memory with what waits.
    connect(
        worker, &ThreadWorker::readyWriteFile, this, [this](const QByteArray& bytes) { m_updater.writeChunk(bytes); },
        Qt::DirectConnection);
    m_thread.start();
}

void WfBackgroundThreadController::handleResults(int nMessage, const QString& sResult, bool bError) {
    if (nMessage == ThreadWorker::installer)
        finishDownload(bError, sResult);
    else if (bError)
        m_updater.log(sResult);
    else
        handleVersionFile(sResult);
}

void WfBackgroundThreadController::handleVersionFile(const QString& text) {
    m_latest = m_updater.parseVersionFile(text);
    if (m_latest.number <= 0)
        return;
    if (!WfAutoUpdater::isNewer(m_latest.number)) {
        m_updater.log("the server has no newer version");
        return;
    }
    if (const WfRelease cached = m_updater.readCachedVersion(); cached.number == m_latest.number) {
        emit verify(cached.installer, m_latest.number, m_publisherKey);
        return;
    }
    const QUrl address(m_latest.installer);
    if (!isWebAddress(address)) {
        m_updater.log("no download: this is no web address");
        return;
    }
    m_updater.clearUpdateFolder();
    if (m_updater.beginDownload(address))
        emit operate(ThreadWorker::installer, m_latest.installer);
}

void WfBackgroundThreadController::finishDownload(bool hasFailed, const QString& reason) {
    if (!m_updater.endDownload(hasFailed, reason)) {
        m_updater.log("download failed: " + reason);
        return;
    }
    m_latest.installer = m_updater.installerPath();
    m_updater.writeCachedVersion(m_latest);
    emit verify(m_latest.installer, m_latest.number, m_publisherKey);
}

void WfBackgroundThreadController::handleVerified(const QString& installer, bool isSigned) {
    if (isSigned)
        emit delay_show_update_dialog(installer);
    else
        discard(installer);
}

void WfBackgroundThreadController::discard(const QString& installer) {
    QFile::remove(installer);
    m_updater.clearUpdateFolder();
    m_updater.log("the installer failed verification: " + installer);
}

void WfBackgroundThreadController::showUpdateDialog(const QString& installer) {
    constexpr int kRetryMs = 200;
    if (isUserBusy()) {
        QTimer::singleShot(kRetryMs, this, [=] { emit delay_show_update_dialog(installer); });
        return;
    }

    QWidget* window = getIqApplication()->mainWindow();
    WfUpdateDialog dialog(window);
    dialog.setReleaseNotes(m_latest.notes);
    dialog.setForced(m_latest.isForced);
    const bool isAccepted = dialog.exec() == QDialog::Accepted;
    if (isAccepted) {
        QFile::setPermissions(installer, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        getIqApplication()->setProgramToRunAfterExit(installer);
        m_acceptedInstaller = installer;
    }
    if (isAccepted || m_latest.isForced)
        QMetaObject::invokeMethod(window, "close", Qt::QueuedConnection);
}

#include "platform/file_manager.h"

#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDesktopServices>
#include <QFileInfo>
#include <QUrl>

void showInFileManager(const QString& path) {
    const QFileInfo file(path);
    const QString service = "org.freedesktop.FileManager1";
    QDBusMessage call = QDBusMessage::createMethodCall(service, "/org/freedesktop/FileManager1", service, "ShowItems");
    call << QStringList(QUrl::fromLocalFile(file.absoluteFilePath()).toString(QUrl::FullyEncoded)) << QString();

    const auto openFolder = [folder = QUrl::fromLocalFile(file.absolutePath())] { QDesktopServices::openUrl(folder); };
    if (!QDBusConnection::sessionBus().isConnected())
        return openFolder();
    auto* answer = new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(call), qApp);
    QObject::connect(answer, &QDBusPendingCallWatcher::finished, [answer, openFolder] {
        if (answer->isError())
            openFolder();
        answer->deleteLater();
    });
}

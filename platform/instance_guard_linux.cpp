#include "platform/instance_guard.h"

#include <QDataStream>
#include <QDeadlineTimer>
#include <QFile>
#include <QLocalServer>
#include <QLocalSocket>
#include <QStandardPaths>
#include <QThread>

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace {

/// How long a start waits for an instance that holds the lock but doesn't listen: it is just starting or ending.
constexpr int kPatienceMs = 5000;
constexpr int kRetryMs = 10;

} // namespace

InstanceGuard::InstanceGuard(const QString& key) : m_server(new QLocalServer(this)) {
    // Only the user may enter this folder, so nobody else can reach the socket or put one there.
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation);
    if (folder.isEmpty())
        return;
    m_socketPath = folder + '/' + key;
    m_lockFile = ::open(QFile::encodeName(m_socketPath + ".lock"), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
}

InstanceGuard::~InstanceGuard() {
    stopListening();
    if (m_lockFile >= 0)
        ::close(m_lockFile);
}

bool InstanceGuard::isFirstInstance(const QString& text) {
    for (const QDeadlineTimer deadline(kPatienceMs); !deadline.hasExpired(); QThread::msleep(kRetryMs)) {
        if (::flock(m_lockFile, LOCK_EX | LOCK_NB) == 0) {
            listen();
            return true;
        }
        if (errno != EWOULDBLOCK)
            return true;
        if (handOverArgument(text))
            return false;
    }
    return true;
}

void InstanceGuard::stopListening() {
    m_server->close();
}

void InstanceGuard::listen() {
    QLocalServer::removeServer(m_socketPath); // left by a crash
    if (!m_server->listen(m_socketPath)) {
        ::flock(m_lockFile, LOCK_UN); // or every later start would wait for nothing
        return;
    }
    connect(m_server, &QLocalServer::newConnection, this, [this] {
        while (QLocalSocket* socket = m_server->nextPendingConnection()) {
            connect(socket, &QLocalSocket::readyRead, this, [this, socket] { readHandedOverPath(socket); });
            connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
        }
    });
}

bool InstanceGuard::handOverArgument(const QString& text) const {
    QLocalSocket socket;
    socket.connectToServer(m_socketPath, QIODevice::WriteOnly);
    if (!socket.waitForConnected(kPatienceMs))
        return false;
    QDataStream stream(&socket);
    stream << text;
    while (socket.bytesToWrite() > 0) {
        if (!socket.waitForBytesWritten(kPatienceMs))
            return false;
    }
    return true;
}

void InstanceGuard::readHandedOverPath(QLocalSocket* socket) {
    QDataStream stream(socket);
    QString text;
    stream.startTransaction();
    stream >> text;
    if (stream.commitTransaction())
        emit argumentHandedOver(text);
}

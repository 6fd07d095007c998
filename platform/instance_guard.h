#pragma once

#include <QObject>

class QLocalServer;
class QLocalSocket;

/// Lets one instance of the program run per user, and carries a text from each later start to it.
///
/// The running instance holds a lock, which the system drops when the process ends in any way, and listens on a local
/// socket. Texts wait in that socket until its event loop runs.
class InstanceGuard : public QObject {
    Q_OBJECT

public:
    /// `key` is the same in all instances.
    explicit InstanceGuard(const QString& key);
    ~InstanceGuard() override;

    /// True when this process shall run; false when another instance has taken `text`. A guard that doesn't work never
    /// keeps the program from running.
    bool isFirstInstance(const QString& text);

    /// Takes no more texts. Later starts wait for this object's end and then run by themselves.
    void stopListening();

signals:
    void argumentHandedOver(const QString& text);

private:
    void listen();
    bool handOverArgument(const QString& text) const;
    void readHandedOverPath(QLocalSocket* socket);

    QString m_socketPath;
    int m_lockFile = -1;
    QLocalServer* m_server;
};

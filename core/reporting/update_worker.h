#pragma once

#include <QNetworkReply>

/// Fetches version files and installers, one at a time, and checks installers, on the thread that it is moved to before
/// the first request.
class ThreadWorker : public QObject {
    Q_OBJECT

public:
    enum Message { none = 0, installer = 32762, versionFile = 32765 };

    /// The delays spread the requests of many computers that start at the same hour.
    explicit ThreadWorker(bool hasDelays) : m_hasDelays(hasDelays) {}

public slots:
    /// Dropped while a request runs.
    void doWork(int nMessage, const QString& sparam);
    /// Reads the whole file.
    void verify(const QString& installer, int versionNumber, const QByteArray& publisherKey);

signals:
    /// The end of a request: the version file, or why there is none.
    void resultReady(int nMessage, const QString& result, bool bError);
    /// A piece of an installer.
    void readyWriteFile(const QByteArray& baBuffer);
    void verified(const QString& installer, bool isSigned);

private:
    void send(const QUrl& address);
    void finish(const QString& result, bool hasFailed);
    void onReadyRead();
    void onReplyFinished();
    /// By what has come or by what the server has announced.
    bool isTooLarge() const;
    /// Why the reply is of no use; empty when it is what was asked for.
    QString fault() const;

    const bool m_hasDelays;
    QNetworkAccessManager* m_network = nullptr;
    QNetworkReply* m_reply = nullptr;
    int m_request = none; ///< from the start of its delay
    qint64 m_received = 0;
    QByteArray m_text;
};

#pragma once

#include <QHash>
#include <QTcpServer>

/// A web server on this computer alone, which answers from a table and keeps what it was asked.
class WebServer : public QTcpServer {
public:
    struct Request {
        QByteArray path;
        QByteArray header;
        QByteArray body;
    };

    WebServer();

    QString address(const QString& path) const;
    QList<QByteArray> bodies() const;
    int count(const QByteArray& path) const;

    /// By path, as they go over the line. Without one, the server takes the request and stays silent.
    QHash<QByteArray, QByteArray> answers;
    QList<Request> requests;

private:
    void read(QTcpSocket& socket);
};

QByteArray webAnswer(const QByteArray& body, const QByteArray& status = "200 OK", const QByteArray& header = {});

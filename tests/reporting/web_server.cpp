/*
 * A small HTTP server for tests: it collects a request until it is complete, records it, and
 * writes the answer stored for its path, after which the connection is closed. It works through
 * signals, so it answers only while the event loop runs.
 */
#include "tests/reporting/web_server.h"

#include <QTcpSocket>
#include <gtest/gtest.h>

WebServer::WebServer() {
    // Without a port the system picks a free one, which address then reads from serverPort.
    EXPECT_TRUE(listen(QHostAddress::LocalHost));
    connect(this, &QTcpServer::newConnection, this, [this] {
        QTcpSocket* socket = nextPendingConnection();
        connect(socket, &QTcpSocket::readyRead, this, [this, socket] { read(*socket); });
    });
}

QString WebServer::address(const QString& path) const {
    return QString("http://127.0.0.1:%1%2").arg(serverPort()).arg(path);
}

QList<QByteArray> WebServer::bodies() const {
    QList<QByteArray> all;
    for (const Request& request : requests)
        all << request.body;
    return all;
}

int WebServer::count(const QByteArray& path) const {
    return int(
        std::count_if(requests.begin(), requests.end(), [&](const Request& request) { return request.path == path; }));
}

void WebServer::read(QTcpSocket& socket) {
    // Only peeks, so that a request that comes in pieces is read from its beginning again at the
    // next signal.
    const QByteArray text = socket.peek(socket.bytesAvailable());
    const int headerEnd = text.indexOf("\r\n\r\n");
    // 16 is the length of "Content-Length: ". Without that header the number means nothing, so it
    // is used for POST alone.
    const int length = text.mid(text.indexOf("Content-Length: ") + 16).split('\r')[0].toInt();
    if (headerEnd < 0 || (text.startsWith("POST") && text.size() < headerEnd + 4 + length))
        return;
    socket.readAll();
    const QByteArray path = text.split(' ')[1];
    requests << Request{path, text.left(headerEnd), text.mid(headerEnd + 4)};
    if (answers.contains(path)) {
        socket.write(answers[path]);
        socket.disconnectFromHost();
    }
}

QByteArray webAnswer(const QByteArray& body, const QByteArray& status, const QByteArray& header) {
    return "HTTP/1.1 " + status + "\r\nConnection: close\r\nContent-Length: " + QByteArray::number(body.size()) +
           "\r\n" + header + "\r\n" + body;
}

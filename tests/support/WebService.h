/*
 * Listens on a free local port, gathers a request until it is complete, notes it in `requests`
 * and, unless the status is 0, sends one answer and closes. What has come so far stays in the
 * socket's own buffer, so several connections can be underway at once.
 */
#pragma once

#include <QHash>
#include <QTcpServer>
#include <QTcpSocket>
#include <QUrl>

// A web service on this computer. It reads each request whole and gives what `answer` makes of it.
class WebService : public QTcpServer {
public:
    struct Request {
        QByteArray method;
        QByteArray target;                     // path and query, as they came
        QHash<QByteArray, QByteArray> headers; // by their names in lower case
        QByteArray body;
    };
    struct Answer {
        int status = 200; // with 0 it never answers
        QByteArray body;
        QByteArray headers; // each with its line end
    };

    WebService() {
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, this, [this] {
            QTcpSocket *socket = nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, socket, [this, socket] { read(*socket); });
        });
    }

    QString address(const QString &path) const { return QString("http://127.0.0.1:%1%2").arg(serverPort()).arg(path); }

    std::function<Answer(const Request &)> answer = [](const Request &) { return Answer(); };
    QList<Request> requests;

private:
    void read(QTcpSocket &socket) {
        // Peeking leaves the bytes where they are, so a request that comes in pieces is parsed
        // from its start again each time; `readAll` removes it once it is whole.
        const QByteArray bytes = socket.peek(socket.bytesAvailable());
        const qsizetype headEnd = bytes.indexOf("\r\n\r\n");
        if (headEnd < 0)
            return;
        const QByteArrayList lines = bytes.first(headEnd).split('\n'), words = lines[0].split(' ');
        Request request{.method = words[0], .target = words.value(1), .body = bytes.sliced(headEnd + 4)};
        for (const QByteArray &line : lines.sliced(1))
            request.headers.insert(line.left(line.indexOf(':')).toLower(), line.mid(line.indexOf(':') + 1).trimmed());
        // With a content-length of 10 and 4 bytes of body it waits for more; without that header
        // the value is 0 and the head is enough.
        if (request.body.size() < request.headers.value("content-length").toLongLong())
            return;
        socket.readAll();
        requests += request;
        const Answer given = answer(request);
        if (given.status == 0)
            return;
        // The "\r\n" after the extra headers is the blank line that ends the head, so these must
        // bring their own line ends.
        socket.write("HTTP/1.1 " + QByteArray::number(given.status) + " So\r\nConnection: close\r\nContent-Length: " +
                     QByteArray::number(given.body.size()) + "\r\n" + given.headers + "\r\n" + given.body);
        socket.disconnectFromHost();
    }
};

#pragma once

#include <QHash>
#include <QTcpServer>
#include <QTcpSocket>

// A web server on this computer. It reads each request whole, answers, and closes the connection. An answer is what
// follows "HTTP/1.1 " on the wire, so that a test can also give a damaged one.
class WebServer : public QTcpServer {
public:
    struct Request {
        QByteArray method;
        QByteArray target;                     // path and query, as they came
        QHash<QByteArray, QByteArray> headers; // by their names in lower case
        QByteArray body;
    };

    WebServer() {
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, this, [this] {
            QTcpSocket *socket = nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, socket, [this, socket] { read(*socket); });
        });
    }

    // An answer that holds this.
    static QByteArray page(const QByteArray &content, int status = 200) {
        return QByteArray::number(status) + " So\r\nContent-Length: " + QByteArray::number(content.size()) +
               "\r\n\r\n" + content;
    }
    // None at all: the connection stays open.
    static QByteArray silence(const Request &) { return {}; }

    QString address(const QString &path) const { return QString("http://127.0.0.1:%1%2").arg(serverPort()).arg(path); }

    // By target, unless a test answers by itself.
    QHash<QByteArray, QByteArray> answers;
    std::function<QByteArray(const Request &)> answer = [this](const Request &request) {
        return answers.value(request.target, page("not here", 404));
    };

    QList<Request> requests;
    QByteArrayList asked() const {
        QByteArrayList targets;
        for (const Request &request : requests)
            targets += request.target;
        return targets;
    }

private:
    void read(QTcpSocket &socket) {
        const QByteArray bytes = socket.peek(socket.bytesAvailable());
        const qsizetype headEnd = bytes.indexOf("\r\n\r\n");
        if (headEnd < 0)
            return;
        const QByteArrayList lines = bytes.first(headEnd).split('\n'), words = lines[0].split(' ');
        Request request{.method = words[0], .target = words.value(1), .body = bytes.sliced(headEnd + 4)};
        for (const QByteArray &line : lines.sliced(1))
            request.headers.insert(line.left(line.indexOf(':')).toLower(), line.mid(line.indexOf(':') + 1).trimmed());
        if (request.body.size() < request.headers.value("content-length").toLongLong())
            return;
        socket.readAll();
        requests += request;
        if (const QByteArray given = answer(request); !given.isEmpty()) {
            socket.write("HTTP/1.1 " + given);
            socket.disconnectFromHost();
        }
    }
};

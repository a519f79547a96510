#pragma once

#include <QHash>
#include <QTcpServer>
#include <QTcpSocket>

// A web server on this computer. It gives what a test has set for a path, answers whole, and closes the connection.
class WebServer : public QTcpServer {
public:
    WebServer() {
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, this, [this] {
            QTcpSocket *socket = nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, socket, [this, socket] {
                const QByteArray path = socket->readLine().split(' ').value(1);
                asked += path;
                socket->write("HTTP/1.1 " + answers.value(path, "404 Not Found\r\n\r\nnot here"));
                socket->disconnectFromHost();
            });
        });
    }

    // An answer that holds this.
    static QByteArray page(const QByteArray &content) {
        return "200 OK\r\nContent-Length: " + QByteArray::number(content.size()) + "\r\n\r\n" + content;
    }

    QString address(const QString &path) const { return QString("http://127.0.0.1:%1%2").arg(serverPort()).arg(path); }

    QHash<QByteArray, QByteArray> answers;
    QList<QByteArray> asked;
};

#include "Platform/Network/RedirectListener.h"

#include <QTcpSocket>
#include <QUrl>

namespace {

constexpr qint64 longestRequest = 64 * 1024;

void answer(QTcpSocket &browser, const QByteArray &status, const QByteArray &text) {
    browser.write("HTTP/1.1 " + status + "\r\nContent-Type: text/plain; charset=utf-8\r\nConnection: close\r\n" +
                  "Content-Length: " + QByteArray::number(text.size()) + "\r\n\r\n" + text);
    browser.flush();
    browser.disconnectFromHost();
}

} // namespace

RedirectListener::RedirectListener(const QString &state) : state(state) {
    server.listen(QHostAddress::LocalHost);
    connect(&server, &QTcpServer::newConnection, this, [this] {
        while (QTcpSocket *browser = server.nextPendingConnection()) {
            browser->setReadBufferSize(longestRequest);
            connect(browser, &QTcpSocket::readyRead, this, [this, browser] { read(*browser); });
            connect(browser, &QTcpSocket::disconnected, browser, &QObject::deleteLater);
        }
    });
}

QString RedirectListener::address() const {
    return server.isListening() ? QString("http://127.0.0.1:%1/").arg(server.serverPort()) : QString();
}

void RedirectListener::read(QTcpSocket &browser) {
    if (!browser.peek(longestRequest).contains("\r\n\r\n"))
        return;
    const QUrlQuery query(QUrl::fromEncoded(browser.readAll().split(' ').value(1)));
    if (!server.isListening() || query.queryItemValue("state", QUrl::FullyDecoded) != state)
        return answer(browser, "400 Bad Request", "This is not the sign-in that Velmora Desk is waiting for.");
    server.close();
    answer(browser, "200 OK",
           query.hasQueryItem("code") ? "Velmora Desk takes it from here. You can close this page."
                                      : "You have not been signed in. You can close this page.");
    Q_EMIT redirected(query);
}

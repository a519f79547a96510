#include "Platform/Network/RedirectListener.h"

#include "Base/Files.h"

#include <QTcpSocket>
#include <QUrl>

#include <arpa/inet.h>
#include <unistd.h>

namespace {

constexpr qint64 longestRequest = 64 * 1024;

// One end of a connection, as the kernel writes it.
QByteArray endAt(const QHostAddress &address, quint16 port) {
    return QByteArray::number(htonl(address.toIPv4Address()), 16).rightJustified(8, '0').toUpper() + ':' +
           QByteArray::number(port, 16).rightJustified(4, '0').toUpper();
}

// Whether a program of this user is at the other end.
bool isOfThisUser(const QTcpSocket &browser) {
    const QByteArray there = endAt(browser.peerAddress(), browser.peerPort()),
                     here = endAt(browser.localAddress(), browser.localPort());
    for (const char *connections : {"/proc/net/tcp", "/proc/net/tcp6"}) { // the second has those of IPv6 sockets, too
        for (const QByteArray &line : contentOf(connections).split('\n')) {
            const QByteArrayList fields = line.simplified().split(' ');
            if (fields.value(1).endsWith(there) && fields.value(2).endsWith(here))
                return fields.value(7).toUInt() == getuid();
        }
    }
    return false;
}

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
    if (!isOfThisUser(browser))
        return answer(browser, "403 Forbidden", "Velmora Desk signs in only the user who has started it.");
    server.close();
    answer(browser, "200 OK",
           query.hasQueryItem("code") ? "Velmora Desk takes it from here. You can close this page."
                                      : "You have not been signed in. You can close this page.");
    Q_EMIT redirected(query);
}

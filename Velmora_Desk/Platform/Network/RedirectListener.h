#pragma once

#include <QTcpServer>
#include <QUrlQuery>

// Where the browser comes back to from a sign-in: a port of this computer, open for as long as this object lives. Any
// web page can send the browser there, so only the one request that brings `state` back counts; and only one of this
// user, as others can read `state` from the browser's command line. On the main thread.
class RedirectListener : public QObject {
    Q_OBJECT

public:
    explicit RedirectListener(const QString &state);

    // The address to send the browser to; empty when no port could be opened.
    QString address() const;

Q_SIGNALS:
    // Emitted once.
    void redirected(const QUrlQuery &query);

private:
    void read(QTcpSocket &browser);

    const QString state;
    QTcpServer server;
};

#pragma once

#include "Platform/Network/Web.h"

#include <QEventLoop>
#include <QNetworkAccessManager>
#include <QNetworkReply>

namespace Web {

// One request and its answer, on a thread that waits for it. It doesn't follow redirects.
class Exchange {
public:
    explicit Exchange(const QNetworkRequest &request, const QByteArray &method = "GET", const QByteArray &body = {});

    // Returns when the answer is whole, has failed or is broken off.
    Answer wait(std::stop_token stop);
    // Of several reasons, the first is told.
    void breakOff(const QString &reason);

private:
    QEventLoop loop;
    QNetworkAccessManager manager;
    QString whyBrokenOff;

public:
    QNetworkReply &reply;
};

} // namespace Web

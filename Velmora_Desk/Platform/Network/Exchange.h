#pragma once

#include "Platform/Network/Web.h"

#include <QEventLoop>
#include <QNetworkAccessManager>
#include <QNetworkReply>

namespace Web {

// One request and its answer, on a thread that waits for it. A redirect is an answer like any.
class Exchange {
public:
    explicit Exchange(const QNetworkRequest &request, const QByteArray &method = "GET", const QByteArray &body = {});

    // Until the answer is whole, has failed or is broken off.
    Answer wait(std::stop_token stop);
    // The first reason stands.
    void breakOff(const QString &reason);

private:
    QEventLoop loop;
    QNetworkAccessManager manager;
    QString whyBrokenOff;

public:
    QNetworkReply &reply;
};

} // namespace Web

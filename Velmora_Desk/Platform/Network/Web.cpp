#include "Platform/Network/Web.h"

#include <QEventLoop>
#include <QHostAddress>
#include <QNetworkAccessManager>
#include <QNetworkReply>

namespace Web {
namespace {

constexpr int longestSilence = 60'000; // milliseconds
constexpr int mostUnwritten = 4 << 20; // bytes, where the network is faster than the disk

} // namespace

bool isSafe(const QUrl &url) {
    const QString host = url.host();
    const bool isHere = host == "localhost" || QHostAddress(host).isLoopback();
    return url.isValid() && !host.isEmpty() && (url.scheme() == "https" || (url.scheme() == "http" && isHere));
}

Answer get(const QUrl &url, QIODevice &target, std::stop_token stop,
           const std::function<void(double fraction)> &progress) {
    if (!isSafe(url))
        return {.error = "not a safe address"};
    QNetworkRequest request(url);
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::UserVerifiedRedirectPolicy);
    request.setTransferTimeout(longestSilence);
    QNetworkAccessManager manager;
    QNetworkReply &reply = *manager.get(request);
    reply.setReadBufferSize(mostUnwritten);
    QString error;
    const auto fail = [&](const QString &reason) {
        error = reason;
        reply.abort();
    };

    QObject::connect(&reply, &QNetworkReply::redirected, [&](const QUrl &next) {
        const bool isDowngrade = url.scheme() == "https" && next.scheme() == "http";
        if (isSafe(next) && !isDowngrade)
            Q_EMIT reply.redirectAllowed();
        else
            fail("led to an address that is not safe");
    });
    QObject::connect(&reply, &QNetworkReply::readyRead, [&] {
        if (const QByteArray bytes = reply.readAll(); target.write(bytes) != bytes.size())
            fail(qt_error_string());
    });
    QObject::connect(&reply, &QNetworkReply::downloadProgress, [&](qint64 received, qint64 total) {
        // Without a known length, Qt takes what has come for the total in the end.
        if (total > 0 && reply.header(QNetworkRequest::ContentLengthHeader).isValid())
            progress(double(received) / double(total));
    });
    QEventLoop loop;
    QObject::connect(&reply, &QNetworkReply::finished, &loop, &QEventLoop::quit);
    const std::stop_callback interrupt(
        stop, [&] { QMetaObject::invokeMethod(&reply, &QNetworkReply::abort, Qt::QueuedConnection); });
    loop.exec();

    const int status = reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    if (error.isEmpty() && reply.error() != QNetworkReply::NoError && status < 400)
        error = reply.errorString();
    return {status, error};
}

} // namespace Web

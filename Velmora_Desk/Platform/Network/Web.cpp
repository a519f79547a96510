#include "Platform/Network/Web.h"

#include "Platform/Network/Exchange.h"

#include <QHostAddress>

namespace Web {
namespace {

constexpr int longestSilence = 60'000; // milliseconds
constexpr int mostRedirects = 20;
constexpr int mostUnwritten = 1 << 20; // bytes, where the network is faster than the disk

// One request. A redirect writes nothing and puts its address into `next`. Qt could follow it by itself, but would then
// hold any amount of the answer in memory.
Answer getOnce(const QUrl &url, QUrl &next, QIODevice &target, std::stop_token stop,
               const std::function<void(double fraction)> &progress) {
    QNetworkRequest request(url);
    request.setTransferTimeout(longestSilence);
    request.setRawHeader("Accept-Encoding", "identity"); // the length of a compressed answer tells nothing
    Exchange exchange(request);
    QNetworkReply &reply = exchange.reply;
    reply.setReadBufferSize(mostUnwritten);

    QObject::connect(&reply, &QNetworkReply::metaDataChanged, [&] {
        next = reply.attribute(QNetworkRequest::RedirectionTargetAttribute).toUrl();
        const QByteArray encoding = reply.rawHeader("Content-Encoding").toLower();
        if (!encoding.isEmpty() && encoding != "identity")
            exchange.breakOff("the server sent it packed, which was not asked for");
    });
    QObject::connect(&reply, &QNetworkReply::readyRead, [&] {
        if (const QByteArray bytes = reply.readAll(); next.isEmpty() && target.write(bytes) != bytes.size())
            exchange.breakOff(qt_error_string());
    });
    QObject::connect(&reply, &QNetworkReply::downloadProgress, [&](qint64 received, qint64 total) {
        // Where the server names no length, Qt reports in the end what has come as the total.
        const bool isKnown = total > 0 && reply.header(QNetworkRequest::ContentLengthHeader).isValid();
        if (next.isEmpty())
            progress(isKnown ? double(received) / double(total) : 0);
    });
    return exchange.wait(stop);
}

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
    QUrl current = url;
    for (int redirects = 0; redirects <= mostRedirects; ++redirects) {
        QUrl next;
        const Answer answer = getOnce(current, next, target, stop, progress);
        if (next.isEmpty() || !answer.error.isEmpty())
            return answer;
        next = current.resolved(next);
        const bool isDowngrade = current.scheme() == "https" && next.scheme() == "http";
        if (!isSafe(next) || isDowngrade)
            return {answer.status, "led to an address that is not safe"};
        current = next;
    }
    return {.error = "led on too often"};
}

} // namespace Web

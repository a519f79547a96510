#include "Platform/Network/WebRequest.h"

#include "Platform/Network/Web.h"

#include <QEventLoop>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QTimer>

namespace Web {

Reply send(const Request &request, std::stop_token stop) {
    if (!isSafe(request.url))
        return {.error = "not a safe address"};
    if (stop.stop_requested())
        return {.error = "broken off"};
    QNetworkRequest question(request.url);
    question.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
    for (const auto &[name, value] : request.headers)
        question.setRawHeader(name, value);
    QEventLoop loop;
    QNetworkAccessManager manager;
    QNetworkReply &reply = *manager.sendCustomRequest(question, request.method, request.body);

    QObject::connect(&reply, &QNetworkReply::finished, &loop, &QEventLoop::quit);
    QTimer::singleShot(request.timeout, &loop, &QEventLoop::quit);
    const std::stop_callback interrupt(
        stop, [&] { QMetaObject::invokeMethod(&loop, &QEventLoop::quit, Qt::QueuedConnection); });
    loop.exec();
    if (!reply.isFinished())
        return {.error = stop.stop_requested() ? "broken off" : "no answer in time"};

    // Qt counts a status of 400 or more as an error too, though the answer is whole.
    const int status = reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    if (reply.error() != QNetworkReply::NoError && status < 400)
        return {.error = reply.errorString()};
    return {status, reply.readAll()};
}

QByteArray formEncoded(const Fields &fields) {
    QByteArrayList pairs;
    for (const auto &[name, value] : fields)
        pairs += QUrl::toPercentEncoding(name) + '=' + QUrl::toPercentEncoding(value);
    return pairs.join('&');
}

QUrl withQuery(QUrl url, const Fields &fields) {
    const QString before = url.hasQuery() ? QString(url.query(QUrl::FullyEncoded) + '&') : QString();
    url.setQuery(before + QString::fromLatin1(formEncoded(fields)));
    return url;
}

} // namespace Web

#include "Platform/Network/Exchange.h"

namespace Web {
namespace {

QNetworkReply &start(QNetworkAccessManager &manager, const QNetworkRequest &request, const QByteArray &method,
                     const QByteArray &body) {
    manager.setRedirectPolicy(QNetworkRequest::ManualRedirectPolicy);
    return *(method == "GET" ? manager.get(request) : manager.sendCustomRequest(request, method, body));
}

} // namespace

Exchange::Exchange(const QNetworkRequest &request, const QByteArray &method, const QByteArray &body)
    : reply(start(manager, request, method, body)) {}

Answer Exchange::wait(std::stop_token stop) {
    QObject::connect(&reply, &QNetworkReply::finished, &loop, &QEventLoop::quit);
    const std::stop_callback interrupt(stop,
                                       [this] { QMetaObject::invokeMethod(&loop, "quit", Qt::QueuedConnection); });
    loop.exec();
    if (!reply.isFinished())
        breakOff("broken off");
    if (!whyBrokenOff.isEmpty())
        return {.error = whyBrokenOff};
    if (reply.error() == QNetworkReply::OperationCanceledError) // by nobody but Qt
        return {.error = "the server does not answer"};

    // Qt counts a status of 400 or more as an error too, though the answer is whole.
    const int status = reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    if (reply.error() != QNetworkReply::NoError && status < 400)
        return {.error = reply.errorString()};
    return {status};
}

void Exchange::breakOff(const QString &reason) {
    if (whyBrokenOff.isEmpty())
        whyBrokenOff = reason;
    reply.abort();
}

} // namespace Web

#include "Platform/Network/WebRequest.h"

#include "Platform/Network/Exchange.h"

#include <QTimer>

namespace Web {

Reply send(const Request &request, std::stop_token stop) {
    if (!isSafe(request.url))
        return {.error = "not a safe address"};
    if (stop.stop_requested())
        return {.error = "broken off"};
    QNetworkRequest question(request.url);
    for (const auto &[name, value] : request.headers)
        question.setRawHeader(name, value);
    Exchange exchange(question, request.method, request.body);
    QTimer::singleShot(request.timeout, &exchange.reply, [&] { exchange.breakOff("no answer in time"); });
    const auto [status, error] = exchange.wait(stop);
    return error.isEmpty() ? Reply{status, exchange.reply.readAll()} : Reply{.error = error};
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

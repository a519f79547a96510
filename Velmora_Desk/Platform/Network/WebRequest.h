#pragma once

#include <QUrl>

#include <chrono>
#include <stop_token>

namespace Web {

// A question to a web service, with a short answer.
struct Request {
    QByteArray method = "GET";
    QUrl url;
    QList<std::pair<QByteArray, QByteArray>> headers;
    QByteArray body;
    std::chrono::milliseconds timeout = std::chrono::seconds(60); // for all of it
};

struct Reply {
    int status = 0; // of HTTP; 0 without a whole answer
    QByteArray body;
    QString error; // why there is no whole answer

    bool isSuccess() const { return status >= 200 && status < 300; }
};

// Only to an address that `isSafe`, and to no other: a redirect is an answer like any, for the request may hold a
// credential. Waits for the end, so not on the main thread; `stop` breaks off.
Reply send(const Request &request, std::stop_token stop);

using Fields = QList<std::pair<QString, QString>>;

// As a form's body or an address's query has them, with everything percent-encoded.
QByteArray formEncoded(const Fields &fields);
// After those that the address has already.
QUrl withQuery(QUrl url, const Fields &fields);

} // namespace Web

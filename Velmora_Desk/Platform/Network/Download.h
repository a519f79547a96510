#pragma once

#include <QUrl>

#include <functional>
#include <stop_token>

namespace Web {

struct Download {
    QString error;         // empty when the file is there
    int refusedStatus = 0; // of HTTP, when the server has answered with something else than the file
};

// Makes what the address gives the file at `path`, without ever holding all of it in memory. Only a whole answer of
// success that isn't empty counts, and only with this checksum if one is given; after any other, `path` is as it was.
// Otherwise like `get`.
Download download(
    const QUrl &url, const QString &path, std::stop_token stop,
    const std::function<void(double fraction)> &progress = [](double) {}, const QString &sha256 = {});

// What the address calls its file, provided that this is a plain name; else `fallback`.
QString fileNameOf(const QUrl &url, const QString &fallback);

} // namespace Web

#pragma once

#include <QUrl>

#include <functional>
#include <stop_token>

namespace Web {

struct Download {
    QString error;         // empty when the file is there
    int refusedStatus = 0; // of HTTP, when the server has answered with something else than the file
};

// Saves what the address gives as the file at `path`, without ever holding all of it in memory. The answer must be a
// success, whole and not empty, and have this checksum if one is given; otherwise `path` stays as it was. The rest is
// as for `get`.
Download download(
    const QUrl &url, const QString &path, std::stop_token stop,
    const std::function<void(double fraction)> &progress = [](double) {}, const QString &sha256 = {});

// What the address calls its file, provided that this is a plain name; else `fallback`.
QString fileNameOf(const QUrl &url, const QString &fallback);

} // namespace Web

#pragma once

#include <QIODevice>
#include <QUrl>

#include <functional>
#include <stop_token>

// Fetches things from the web.
namespace Web {

// Whether nobody on the way can read or change what this address gives: https, or http on this computer.
bool isSafe(const QUrl &url);

struct Answer {
    int status = 0; // of HTTP
    QString error;  // empty when the whole answer has come, whatever its status
};

// Writes what the address gives to `target`. Follows it to other addresses that are as safe. Waits for the end, so not
// on the main thread; `stop` breaks off. `progress` hears of each part that comes, with the fraction done: 0 where the
// length isn't known.
Answer get(
    const QUrl &url, QIODevice &target, std::stop_token stop,
    const std::function<void(double fraction)> &progress = [](double) {});

} // namespace Web

#pragma once

#include <QMap>
#include <QStringList>

#include <functional>
#include <optional>

// What was copied, by the MIME types of its forms. A text is "text/plain", in UTF-8.
using Copied = QMap<QString, QByteArray>;

// Password managers put this beside a text, and whoever keeps what was copied leaves such a "secret" out.
constexpr auto secrecyHint = "x-kde-passwordManagerHint";

// Stands beside all that this program puts on the clipboard itself: nobody has copied it.
constexpr auto ownHint = "application/x-velmora";

// Stands there, too, where that had been copied before a text took its place: the device knows it already.
constexpr auto givenBackHint = "application/x-velmora-given-back";

inline Copied copiedText(const QString &text) { return {{"text/plain", text.toUtf8()}, {ownHint, "1"}}; }

constexpr qsizetype mostCopiedBytes = 64 << 20;
// In milliseconds. Only now a program may convert a photo that was copied there, which takes it seconds.
constexpr int longestConversion = 5000;

// Reads as many of the forms that somebody offers as are needed to give the same back later. `read` returns none when
// it fails, and so does this, also where all of it is too much.
std::optional<Copied> readCopied(const QStringList &offered,
                                 const std::function<std::optional<QByteArray>(const QString &form)> &read);

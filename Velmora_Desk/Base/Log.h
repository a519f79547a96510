#pragma once

#include <QByteArray>
#include <QString>

#include <functional>
#include <tuple>

// The program's console. Every line that it prints goes through here, so that tests can read it.
//
//     logLine("✅ Stored ", count, " rows");
//
// A line never holds what a person typed, copied or dictated, not even a name, nor a key or token: say its kind and
// size.
namespace Log {

// Gets each whole line, without its line feed, on the thread that wrote it.
using Sink = std::function<void(const QByteArray &)>;

// Sends all further lines to `sink` instead of standard output; without one, back to standard output.
// Returns the sink that had them until now.
Sink setSink(Sink sink);

void write(const QByteArray &line);

inline void append(QByteArray &line, const char *text) { line += text; }
inline void append(QByteArray &line, const QByteArray &text) { line += text; }
inline void append(QByteArray &line, const QString &text) { line += text.toUtf8(); }
inline void append(QByteArray &line, QLatin1StringView text) { line.append(text.data(), text.size()); }
inline void append(QByteArray &line, bool value) { line += value ? "true" : "false"; }
// Whole values keep their fraction, as in "70.0".
void append(QByteArray &line, double value);
void append(QByteArray &line, float value);
template <std::integral Number>
void append(QByteArray &line, Number value) {
    line += QByteArray::number(qint64(value));
}
template <class... Parts>
void append(QByteArray &line, const std::tuple<Parts...> &parts) {
    std::apply([&](const auto &...part) { (append(line, part), ...); }, parts);
}

} // namespace Log

template <class... Parts>
void logLine(const Parts &...parts) {
    QByteArray line;
    (Log::append(line, parts), ...);
    Log::write(line);
}

// Several parts where one is asked for, such as phrase("✅ Deleted task ", id). They are put together only when they are
// written, so hand them on at once.
template <class... Parts>
std::tuple<const Parts &...> phrase(const Parts &...parts) {
    return {parts...};
}

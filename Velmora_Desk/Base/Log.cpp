#include "Base/Log.h"

#include <charconv>
#include <cstdio>
#include <mutex>
#include <utility>

namespace Log {
namespace {

std::mutex mutex;
Sink currentSink;

template <class Number>
void appendShortest(QByteArray &line, Number value) {
    char text[40];
    const auto end = std::to_chars(text, text + sizeof text, value).ptr;
    const QByteArrayView digits(text, end - text);
    line.append(digits);
    if (std::all_of(digits.begin(), digits.end(), [](char c) { return c == '-' || (c >= '0' && c <= '9'); }))
        line += ".0";
}

} // namespace

Sink setSink(Sink sink) {
    const std::lock_guard lock(mutex);
    return std::exchange(currentSink, std::move(sink));
}

void write(const QByteArray &line) {
    const std::lock_guard lock(mutex);
    if (currentSink) {
        currentSink(line);
        return;
    }
    std::fwrite(line.constData(), 1, size_t(line.size()), stdout);
    std::fputc('\n', stdout);
    std::fflush(stdout);
}

void append(QByteArray &line, double value) { appendShortest(line, value); }
void append(QByteArray &line, float value) { appendShortest(line, value); }

} // namespace Log

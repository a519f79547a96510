#pragma once

#include "Base/Log.h"

#include <QList>

#include <mutex>

// Reads the console for as long as it lives. Nothing is printed meanwhile.
class CapturedLog {
public:
    CapturedLog() {
        Log::setSink([this](const QByteArray &line) {
            const std::lock_guard lock(mutex);
            captured += line;
            if (former)
                former(line);
        });
    }
    ~CapturedLog() { Log::setSink(former); }

    // The lines since the last call.
    QList<QByteArray> take() {
        const std::lock_guard lock(mutex);
        return std::exchange(captured, {});
    }

private:
    const Log::Sink former = Log::setSink({});
    std::mutex mutex;
    QList<QByteArray> captured;
};

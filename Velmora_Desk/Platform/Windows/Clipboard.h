#pragma once

#include "Platform/BackgroundReading.h"

#include <QObject>

// What was copied last, by any program. Create it on the main thread.
class Clipboard {
public:
    Clipboard();

    // Empty when it is no text, more than a megabyte, or a secret. From any thread; never waits.
    QString text() const { return current.get(); }
    // How often something has been copied since the program started.
    int changeCount() const { return count; }

    // Hear of it when something has been copied, and can be read here.
    Listeners changes;

private:
    std::atomic<int> count = 0;
    QObject whileAlive;
    BackgroundReading<QString> current;
};

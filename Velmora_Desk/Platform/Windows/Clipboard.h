#pragma once

#include "Platform/BackgroundReading.h"

#include <QObject>

#include <chrono>

// What was copied last, by any program. Create it on the main thread.
class Clipboard {
public:
    // How long a text has to stay after the keys for pasting, until the program in front has fetched it.
    static constexpr std::chrono::milliseconds pasteTime{150};

    Clipboard();

    // Empty when it is no text. From any thread; never waits.
    QString text() const { return current.get(); }
    // How often something has been copied since the program started.
    int changeCount() const { return count; }

    // On the main thread.
    void setText(const QString &text);

    // Hear of it when something has been copied, and can be read here.
    Listeners changes;

private:
    std::atomic<int> count = 0;
    QObject whileAlive;
    BackgroundReading<QString> current;
};

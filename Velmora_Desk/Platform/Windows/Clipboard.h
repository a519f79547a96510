#pragma once

#include "Platform/BackgroundReading.h"
#include "Platform/Windows/WaylandClipboard.h"

#include <QObject>

// What was copied last, by any program. Create it on the main thread.
class Clipboard {
public:
    Clipboard();

    // Empty when it is no text, more than a megabyte, or a secret. From any thread; never waits.
    QString text() const { return current.get(); }
    // How often anybody has copied something since the program started. What this puts there itself doesn't count.
    int changeCount() const { return count; }

    // Leaves a text there for the person. From any thread.
    void put(const QString &text);

    // Hear of it when something has been copied, and can be read here.
    Listeners changes;

private:
    std::atomic<int> count = 0;
    std::atomic<bool> isStarted = false; // what lay there before is no news
    QObject whileAlive;
    std::unique_ptr<WaylandClipboard> ofWayland; // where there is one
    BackgroundReading<QString> current;
};

#pragma once

#include "Base/Listeners.h"
#include "Base/SerialQueue.h"

#include <QObject>

// What was copied last, by any program. Create it on the main thread.
class Clipboard {
public:
    Clipboard();

    // Empty when it is no text. From any thread; never waits.
    QString text() const;
    // How often something has been copied since the program started.
    int changeCount() const { return count; }

    // On the main thread.
    void setText(const QString &text);

    // Hear of it when something has been copied, and can be read here.
    Listeners changes;

private:
    void read();

    std::atomic<int> count = 0;
    mutable std::mutex mutex;
    QString current;

    QObject whileAlive;
    SerialQueue queue{"clipboard"}; // the program that something was copied in may be slow to hand it over, or hang
};

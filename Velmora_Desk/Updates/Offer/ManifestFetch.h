#pragma once

#include "Base/Clock.h"
#include "Models/Record.h"

#include <thread>

// Fetches a small JSON document in the background. Main thread only.
class ManifestFetch {
public:
    ManifestFetch(Clock &clock, Queue &main) : clock(clock), main(main) {}

    // Takes the place of a fetch that is under way. `done` gets the record, or none and the reason, within a few
    // seconds whatever the server does.
    template <RecordType Manifest>
    void start(const QString &address, std::function<void(std::optional<Manifest>, const QString &error)> done) {
        fetch(address, [done](const QByteArray &body, QString error) {
            const auto manifest = error.isEmpty() ? fromLine<Manifest>(body, &error) : std::nullopt;
            done(manifest, error);
        });
    }

    // `done` is not called.
    void cancel();

private:
    using Done = std::function<void(const QByteArray &body, QString error)>;
    void fetch(const QString &address, Done done);

    Clock &clock;
    Queue &main;
    Timer deadline;
    std::jthread thread; // only while there is something to fetch
};

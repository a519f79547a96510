#pragma once

#include <QProcessEnvironment>

#include <functional>
#include <stop_token>

// Another program, run for what it prints.
struct Tool {
    QString program;
    QString workingDirectory;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();

    struct Result {
        int exitCode = -1;   // also when a signal has ended it
        QString launchError; // empty when it has run
    };

    // Waits for its end, however long that takes: not on the main thread. `onLine` gets each line of its output and its
    // errors that isn't empty, whole; a carriage return ends a line too. Nothing but `stop` ends it early, not even the
    // Ctrl-C that is meant for this program.
    Result run(const QStringList &arguments, const std::function<void(const QString &line)> &onLine,
               std::stop_token stop = {}) const;
};

// Whether this computer runs programs that were built for x86-64.
bool canRunX64Tools();

#pragma once

#include <QProcessEnvironment>

#include <functional>
#include <stop_token>

// Another program, run for what it prints. It goes on when this program crashes or is killed.
struct Tool {
    QString program;
    QString workingDirectory; // its output lies there too; for one run at a time
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();

    struct Result {
        int exitCode = -1;   // -1 also when a signal has ended it; 0 where it could not be heard
        QString launchError; // empty when it has run
    };

    // Waits for its end, however long that takes: not on the main thread. `onLine` gets each line of its output and its
    // errors that isn't empty, whole; a carriage return ends a line too. Nothing but `stop` ends it early, not even the
    // Ctrl-C that is meant for this program. If the tool is at work already, it isn't started again:
    // this reads the output of that run from its first line.
    Result run(const QStringList &arguments, const std::function<void(const QString &line)> &onLine,
               std::stop_token stop = {}) const;

    // Whether a run in this folder goes on, perhaps one that an earlier process of this program has begun.
    bool isAtWork() const;

private:
    QString outputFile() const { return workingDirectory + "/output"; }
    QString groupFile() const { return workingDirectory + "/process-group"; }
};

// Whether this computer runs programs that were built for x86-64.
bool canRunX64Tools();

#pragma once

#include <QProcessEnvironment>

#include <functional>
#include <stop_token>

class QProcess;

// Another program, run for what it prints.
struct Tool {
    QString program;
    QString workingDirectory; // its output lies there too; for one run at a time
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();

    struct Result {
        int exitCode = -1;   // -1 also when a signal has ended it; 0 where it could not be heard
        QString launchError; // empty when it has run
    };

    // Waits for its end: not on the main thread. `onLine` gets each line of its output and its errors that isn't empty,
    // whole; a carriage return ends a line too.
    //
    // Whatever can be stopped is on a leash: it also ends with this program, however that ends, until `letGo`. Without
    // `stop` it goes on by itself. If it does so already, it isn't started again: this reads its output from the first
    // line. What `isHanging` finds is ended in any case. However much it says, only the end of that stays on the disk.
    Result run(
        const QStringList &arguments, const std::function<void(const QString &line)> &onLine, std::stop_token stop = {},
        const std::function<bool()> &isHanging = [] { return false; }) const;

    // Both for `onLine`, which hears how far the tool has come. `letGo` when it begins to change something: it then
    // finishes whatever becomes of this program, as half of the change would be worse than none. `putOnLeash` when it
    // waits again for what it is to change: it then ends with this program, as nobody would know of it.
    void letGo() const;
    QString putOnLeash() const; // empty on success, else the reason

    // Whether a run in this folder goes on, perhaps one that an earlier process of this program has begun.
    bool isAtWork() const;
    // Whether that run has a file of this folder open which is still there.
    bool hasOpen(const QString &folder) const;

    // Keeps room on the disk for all that the tool may say: it would end at its next line without it. Empty on success,
    // else the reason. Each run does so by itself; ask before something begins that must be finished.
    QString makeRoom() const;

private:
    QString start(QProcess &guard, QProcess &process, const QStringList &arguments, bool isOnLeash) const;

    QString outputFile() const { return workingDirectory + "/output"; }
    QString leashFile() const { return workingDirectory + "/leash"; }
};

// Whether this computer runs programs that were built for x86-64.
bool canRunX64Tools();

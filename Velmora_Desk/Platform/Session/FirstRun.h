#pragma once

#include <QString>

class Queue;

// The first run of a version that has taken the place of another. The former one still lies beside it, and comes back
// if this one ends by itself before `succeed`. Any other run has nothing to prove.
class FirstRun {
public:
    // First of all in `main`, before any other thread: a process that watches this one branches off here. The former
    // version is started with the same `arguments`, as `main` gets them.
    explicit FirstRun(char **arguments);
    FirstRun(const FirstRun &) = delete;

    // The new version stays, and `worker` deletes the former one.
    void succeed(Queue &worker);

    // The program ends because it was told to: this says nothing of the new version, which is watched again at its next
    // start. Nor does a display that is gone, which the watcher sees for itself.
    void dismissWatcher();

    // Whether this process has ended.
    static bool hasEnded(qint64 process);

    // With the first argument, the program only finds out whether it can run here: it says why not, and its status
    // tells. With the second, it is the former version that has come back; the version that has failed comes next.
    static constexpr auto trialArgument = "--try", returnArgument = "--new-version-failed";

private:
    const QString bundle;
    int watcher = -1, news = -1; // the process, and the pipe on which it hears of us
};

#include "Platform/Programs/ProcessGroup.h"

#include "Platform/Session/FirstRun.h"

#include <QDir>

#include <unistd.h>

// Not every session collects the processes that have ended: they would count for good if the group were asked.
QList<qint64> processesIn(qint64 group) {
    QList<qint64> running;
    for (const QString &process : QDir("/proc").entryList({"[1-9]*"}, QDir::Dirs)) {
        if (group > 0 && getpgid(process.toInt()) == group && !FirstRun::hasEnded(process.toInt()))
            running += process.toInt();
    }
    return running;
}

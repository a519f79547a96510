#include "Platform/Programs/ProcessGroup.h"

#include "Platform/Session/FirstRun.h"

#include <QFile>

#include <filesystem>
#include <unistd.h>

// Not every session collects the processes that have ended: they would count for good if the group were asked.
QList<qint64> processesIn(qint64 group) {
    QList<qint64> running;
    if (group <= 0)
        return running;
    std::error_code unread;
    for (const auto &entry : std::filesystem::directory_iterator("/proc", unread)) {
        const pid_t process = atoi(entry.path().filename().c_str()); // 0 for what is no process
        if (process > 0 && getpgid(process) == group && !FirstRun::hasEnded(process))
            running += process;
    }
    return running;
}

QString programOf(qint64 process) {
    return QFile::symLinkTarget(QString("/proc/%1/exe").arg(process)).section('/', -1);
}

#include "App/DebugLog.h"

#include "Base/Log.h"
#include "Platform/Files/Places.h"

#include <QDateTime>
#include <QDir>

void writeDebugLog(const QString &message) {
    const QString folder = Places::dataFolder() + "/QuelbrinKeyboard";
    QDir().mkpath(folder);
    QFile file(folder + "/debug.log");
    if (file.open(QFile::Append))
        file.write("[" + QDateTime::currentDateTimeUtc().toString(Qt::ISODate).toUtf8() + "] " + message.toUtf8() + "\n");
    logLine("##### ", message);
}

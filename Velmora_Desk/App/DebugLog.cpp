/*
 * Appends one line with the UTC time to a file, and logs the message even when that file can't be
 * opened.
 */
#include "App/DebugLog.h"

#include "Base/Log.h"
#include "Platform/Files/Places.h"

#include <QDateTime>
#include <QFile>

void writeDebugLog(const QString &message) {
    QFile file(Places::dataFolder() + "/debug.log");
    if (file.open(QFile::Append))
        file.write("[" + QDateTime::currentDateTimeUtc().toString(Qt::ISODate).toUtf8() + "] " + message.toUtf8() +
                   "\n");
    logLine("##### ", message);
}

#include "State/InstallationSettings.h"

#include "Base/Log.h"
#include "Platform/Files/Places.h"

#include <QFile>
#include <QJsonDocument>

InstallationSettings::InstallationSettings() {
    for (const QString &path : {QString(":/settings.json"), Places::settingsFile()}) {
        QFile file(path);
        if (!file.open(QFile::ReadOnly))
            continue;
        QJsonParseError error;
        const QJsonObject object = QJsonDocument::fromJson(file.readAll(), &error).object();
        if (error.error != QJsonParseError::NoError)
            logLine("❌ ", path, " can't be read: ", error.errorString());
        for (auto entry = object.begin(); entry != object.end(); ++entry)
            entries.insert(entry.key(), entry.value());
    }
}

QString InstallationSettings::text(const QString &key, const char *feature) const {
    const QString value = text(key);
    if (value.isEmpty())
        logLine("ℹ️ No ", key, " in the settings: ", feature, " is off");
    return value;
}

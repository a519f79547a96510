#include "Models/Resource.h"

#include <QFile>

std::optional<QByteArray> readResource(const QString &name) {
    QFile file(":/" + name + ".json");
    if (file.open(QFile::ReadOnly))
        return file.readAll();
    logLine("❌ Failed to find ", name, " in bundle.");
    return std::nullopt;
}

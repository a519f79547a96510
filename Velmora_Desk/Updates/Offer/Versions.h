#pragma once

#include <QList>
#include <QString>

#include <optional>

bool isVersionMissing(const QString &version);

// The two to four numbers of a version such as "1.10.2"; none for any other text.
std::optional<QList<qint64>> parseVersion(const QString &version);

// Whether `latest` comes after `current`; never when one of them can't be read. `label` is for the console.
bool isNewVersion(const QString &latest, const QString &current, const QString &label);

#pragma once

#include <QJsonObject>

// What whoever installs the program decides: addresses, identifiers and keys. The program brings harmless values;
// `Velmora_Desk/settings.json` in the person's configuration folder overrides single entries and is the only place for
// secrets. No reset touches either file.
class InstallationSettings {
public:
    InstallationSettings();

    // Empty without an entry.
    QString text(const QString &key) const { return entries.value(key).toString(); }
    // The same, and then a console line says that `feature` is off.
    QString text(const QString &key, const char *feature) const;

private:
    QJsonObject entries;
};

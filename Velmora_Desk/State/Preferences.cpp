#include "State/Preferences.h"

#include "Base/Files.h"

#include <QSettings>

void Preferences::load() {
    const std::lock_guard lock(mutex);
    const QSettings stored(path, QSettings::IniFormat);
    values.clear();
    for (const QString &key : stored.allKeys())
        values.insert(key, stored.value(key));
}

bool Preferences::setValue(const QString &key, const QVariant &value) {
    const std::lock_guard lock(mutex);
    values.insert(key, value);
    return store();
}

void Preferences::clear() {
    const std::lock_guard lock(mutex);
    erase_if(values, [](QVariantMap::iterator entry) { return !entry.key().startsWith(ofTheComputer); });
    store();
}

// Writes what QSettings reads. By itself it would empty the file when the disk is full.
bool Preferences::store() const {
    QString text = "[General]\n";
    for (auto entry = values.begin(); entry != values.end(); ++entry) {
        QString value = entry->toString();
        value.replace('\\', "\\\\").replace('"', "\\\"").replace('\n', "\\n");
        text += QString(entry.key()).replace('/', '\\') + "=\"" + (value.startsWith('@') ? "@" : "") + value + "\"\n";
    }
    return saveFile(path, text.toUtf8()).isEmpty();
}

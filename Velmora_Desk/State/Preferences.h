#pragma once

#include <QSettings>

#include <mutex>

// Small settings of the program itself, by key; a missing one reads as the fallback. Usable from any thread.
class Preferences {
public:
    explicit Preferences(const QString &path) : settings(path, QSettings::IniFormat) {}

    template <class T>
    T value(const QString &key, const T &fallback = T()) const {
        const std::lock_guard lock(mutex);
        return settings.value(key, QVariant::fromValue(fallback)).template value<T>();
    }

    void setValue(const QString &key, const QVariant &value) {
        const std::lock_guard lock(mutex);
        settings.setValue(key, value);
    }

    // Forgets every setting, and has the file say so when this returns.
    void clear() {
        const std::lock_guard lock(mutex);
        settings.clear();
        settings.sync();
    }

private:
    mutable std::mutex mutex;
    QSettings settings;
};

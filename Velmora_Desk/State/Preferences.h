#pragma once

#include <QSettings>

#include <mutex>

// Small settings of the program itself, by key; a missing one reads as the fallback. What has been set is in the file
// when the function returns. Usable from any thread.
class Preferences {
public:
    explicit Preferences(const QString &path) : settings(path, QSettings::IniFormat) {}

    template <class T>
    T value(const QString &key, const T &fallback = T()) const {
        const std::lock_guard lock(mutex);
        return settings.value(key, QVariant::fromValue(fallback)).template value<T>();
    }

    // False when the file could not be written: the value then lasts only as long as the program runs.
    bool setValue(const QString &key, const QVariant &value) {
        const std::lock_guard lock(mutex);
        settings.setValue(key, value);
        settings.sync();
        // `settings` tells of its first failure for good. A new one tells whether anything is unwritten now.
        return QSettings(settings.fileName(), QSettings::IniFormat).status() != QSettings::AccessError;
    }

    // A key that begins so is about this computer, whoever's device is attached.
    static constexpr QLatin1StringView ofTheComputer{"computer/"};

    // Forgets every setting but those.
    void clear() {
        const std::lock_guard lock(mutex);
        for (const QString &key : settings.allKeys())
            if (!key.startsWith(ofTheComputer))
                settings.remove(key);
        settings.sync();
    }

private:
    // Changes are written at once, under the lock. The class's own event would do so again, later and without it.
    struct File : QSettings {
        using QSettings::QSettings;
        bool event(QEvent *) override { return true; }
    };

    mutable std::mutex mutex;
    File settings;
};

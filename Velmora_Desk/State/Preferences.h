#pragma once

#include <QVariant>

#include <mutex>

// Small settings of the program itself, by key; a missing one reads as the fallback. What has been set is in the file
// when the function returns. Usable from any thread.
class Preferences {
public:
    explicit Preferences(const QString &path) : path(path) { load(); }

    // Reads the file anew: another one is there.
    void load();

    template <class T>
    T value(const QString &key, const T &fallback = T()) const {
        const std::lock_guard lock(mutex);
        return values.value(key, QVariant::fromValue(fallback)).template value<T>();
    }

    // False when the file could not be written: the value then lasts only as long as the program runs.
    bool setValue(const QString &key, const QVariant &value);

    // A key that begins so is about this computer, whoever's device is attached.
    static constexpr QLatin1StringView ofTheComputer{"computer/"};

    // Forgets every setting but those.
    void clear();

private:
    bool store() const;

    const QString path;
    mutable std::mutex mutex;
    QVariantMap values;
};

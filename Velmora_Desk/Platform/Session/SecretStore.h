#pragma once

#include <QString>

#include <functional>
#include <memory>
#include <optional>

// The desktop's store for passwords and tokens. It answers later, in the order in which it was asked, and may first
// have the person unlock it. On the main thread.
class SecretStore {
public:
    struct Answer {
        std::optional<QString> secret; // of a read; none when there is no such entry
        QString error;                 // empty when the store has done as asked
        bool isLocked = false;         // the error is that the person has not unlocked it
    };
    using Done = std::function<void(const Answer &)>;

    // The real one.
    static std::unique_ptr<SecretStore> create();

    virtual ~SecretStore() = default;

    virtual void read(const QString &key, Done done) = 0;
    virtual void write(const QString &key, const QString &secret, Done done) = 0;
    virtual void remove(const QString &key, Done done) = 0;
};

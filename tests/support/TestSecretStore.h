/*
 * Keeps secrets in a map and gives the outcome of a read, write or removal through a job posted to
 * the main queue, after counting it in `questions`.
 */
#pragma once

#include "Base/Queue.h"
#include "Platform/Session/SecretStore.h"

#include <QMap>

// Secrets in memory.
class TestSecretStore : public SecretStore {
public:
    explicit TestSecretStore(Queue &main) : main(main) {}

    void read(const QString &key, Done done) override {
        if (isLocked)
            return answer(done, {.error = "locked", .isLocked = true});
        // An unknown key gives no secret and an empty error, while `readError` withholds even a
        // secret that is there.
        answer(done,
               {entries.contains(key) && readError.isEmpty() ? std::optional(entries[key]) : std::nullopt, readError});
    }
    void write(const QString &key, const QString &secret, Done done) override {
        if (writeError.isEmpty())
            entries[key] = secret;
        answer(done, {.error = writeError});
    }
    void remove(const QString &key, Done done) override {
        if (writeError.isEmpty())
            entries.remove(key);
        answer(done, {.error = writeError});
    }

    QMap<QString, QString> entries;
    QString readError, writeError;
    bool isLocked = false;
    int questions = 0;

private:
    void answer(const Done &done, const Answer &given) {
        ++questions;
        // The job needs its own copies, since both references may be gone when it runs.
        main.post([=] { done(given); });
    }

    Queue &main;
};

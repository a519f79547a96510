/*
 * Runs each request as a QtKeychain job and turns its outcome into an Answer. Reads take one more
 * step: an empty result is checked against the store's lock before it is passed on. Callbacks are
 * bound to the Keychain object, so none comes after it is destroyed.
 */
#include "Platform/Session/SecretStore.h"

#include "Base/Log.h"
#include "Platform/DBus.h"

#include <QDBusPendingReply>

#include <qt6keychain/keychain.h>

namespace {

using namespace QKeychain;

const QString service = "Velmora_Desk";

class Keychain : public QObject, public SecretStore {
public:
    void read(const QString &key, Done done) override {
        run(new ReadPasswordJob(service), key, [this, done = std::move(done)](const Answer &answer) {
            // A secret or an error is final. Neither of them may mean that there is no entry, or
            // that the store is locked.
            answer.secret || !answer.error.isEmpty() ? done(answer) : tellEmptyFromLocked(done);
        });
    }

    void write(const QString &key, const QString &secret, Done done) override {
        const auto job = new WritePasswordJob(service);
        job->setTextData(secret);
        run(job, key, std::move(done));
    }

    void remove(const QString &key, Done done) override { run(new DeletePasswordJob(service), key, std::move(done)); }

private:
    // A job deletes itself when it is finished.
    void run(Job *job, const QString &key, Done done) {
        job->setKey(key);
        // The answer is taken while the job still exists, as its deletion comes later through the
        // event loop.
        connect(job, &Job::finished, this, [job, done = std::move(done)] { done(answerOf(*job)); });
        job->start();
    }

    // A store that the person leaves locked seems empty.
    void tellEmptyFromLocked(const Done &done) {
        QDBusMessage question =
            DBus::methodCall("org.freedesktop.secrets", "/org/freedesktop/secrets/aliases/default", DBus::properties,
                             "Get", {"org.freedesktop.Secret.Collection", "Locked"});
        // A question about the lock should not start a service that isn't running.
        question.setAutoStartService(false);
        const auto answer = new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(question), this);
        connect(answer, &QDBusPendingCallWatcher::finished, this, [=] {
            answer->deleteLater();
            // A failed call yields an invalid value, which reads as false: the answer is then that
            // there is no entry.
            done(QDBusPendingReply<QVariant>(*answer).value().toBool() ? locked() : Answer());
        });
    }

    static Answer locked() { return {.error = "the desktop's secret store is locked", .isLocked = true}; }

    static Answer answerOf(const Job &job) {
        // Both refusals are reported as a locked store, and are not logged as failures.
        if (job.error() == AccessDeniedByUser || job.error() == AccessDenied)
            return locked();
        // A missing entry is no error: a read gives no secret, and a removal has reached its aim.
        if (job.error() != NoError && job.error() != EntryNotFound) {
            logLine("❌ The secret store has failed: ", job.errorString());
            return {.error = "the desktop's secret store can't be used"};
        }
        // Null for writing and deleting, whose answer is empty on success.
        const auto reading = qobject_cast<const ReadPasswordJob *>(&job);
        return reading && job.error() == NoError ? Answer{reading->textData()} : Answer{};
    }
};

} // namespace

std::unique_ptr<SecretStore> SecretStore::create() { return std::make_unique<Keychain>(); }

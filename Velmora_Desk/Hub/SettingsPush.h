#pragma once

#include "Hub/SharedList.h"
#include "Hub/StoredMessages.h"

#include <QSet>

// Gives the device what is changed on this computer: at once, and again at the next connection if the device has left
// before it can have taken it in. Whoever changes something only says so, best in the transaction that stores it:
//
//     const bool isDeleted = tables.db.transaction([&] {
//         return tables.rapidActions.deleteCategory(taskId, userId) && settingsPush.changed("RapidData", userId);
//     });
class SettingsPush : public QObject {
    Q_OBJECT

public:
    // Works on `worker`.
    SettingsPush(DeviceSync::Needs needs, DeviceSync &sync, MainDisplay &display, SoundOutput &output);

    // `dataType` is that of the message which carries what has changed. It is sent with what is stored by then, once
    // for several changes in a row. `userId` is 0 for what belongs to all users, `appId` for what isn't about one of
    // the user's applications. False when the change can't be noted. From any thread.
    bool changed(const QByteArray &dataType, qint64 userId, qint64 appId = 0);
    bool changed(const QByteArrayList &dataTypes, qint64 userId, qint64 appId = 0);

    // Sends a state that the stored one takes the place of at once: it comes before that, or not at all. From any
    // thread.
    void sendPassing(const QByteArray &text) { needs.hub.sendAtOnce(text); }

    // Sends what the device has not got yet. On `worker`.
    void sendUnsent();

private:
    bool send(const Unsent &unsent);
    bool send(const QByteArray &dataType, const Unsent &unsent);
    void finishDelivery(const QSet<qint64> &delivered);
    void beginConnection();
    void noteWhatBothHave();

    bool storeReceived(const Message &message, const DeviceSync::Store &store);
    bool storeTheirs(const Message &message, const DeviceSync::Store &store);
    bool storeBoth(const Message &message, const DeviceSync::Store &store, const QList<Unsent> &unsent);
    Rows<Unsent> unsentOf(const QByteArray &dataType);
    SharedList &listOf(const QByteArray &dataType);

    const DeviceSync::Needs needs;
    DeviceSync &sync;
    const StoredMessages messages;
    QSet<qint64> sent; // in this connection, by their ids; on `worker`, like the next two
    Timer delivery;    // while the device takes it in
    Timer lastWord;    // until both sides are quiet

    // By the device and the `dataType`; only within transactions, for which other threads wait.
    QHash<std::pair<QString, QByteArray>, SharedList> lists;
};

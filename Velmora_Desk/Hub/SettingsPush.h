#pragma once

#include "Hub/CrossedLists.h"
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
    SettingsPush(DeviceSync::Needs needs, DeviceSync &sync, MainDisplay &display, SoundOutput &output, Queue &worker);

    // `dataType` is that of the message which carries what has changed. It is sent with what is stored by then, once
    // for several changes in a row. `userId` is 0 for what belongs to all users. False when the change can't be noted.
    // From any thread.
    bool changed(const QByteArray &dataType, qint64 userId);
    bool changed(const QByteArrayList &dataTypes, qint64 userId);

    // Sends what the device has not got yet. On `worker`.
    void sendUnsent();

private:
    // What the device has not got yet of a list that it changes, too.
    struct Missing {
        QList<Unsent> unsent;
        CrossedLists::State ours; // all that is stored here
        CrossedLists list;
    };

    bool send(const Unsent &unsent);
    std::optional<QByteArray> textToSend(const QByteArray &dataType, qint64 userId);
    void finishDelivery(const QSet<qint64> &delivered);
    void beginConnection();

    void followDevice();
    void noteWhatBothHave();
    bool noteSent(const QByteArray &dataType);
    bool storeReceived(const Message &message, const DeviceSync::Store &store);
    bool makeRoom(const std::function<bool()> &reset);
    Rows<Unsent> onItsWay(const QByteArray &dataType);
    std::optional<Missing> missing(const QByteArray &dataType);

    const DeviceSync::Needs needs;
    DeviceSync &sync;
    const StoredMessages messages;
    Queue &worker;
    QSet<qint64> sent; // in this connection, by their ids; on `worker`, like the next one
    Timer delivery;    // while the device takes it in

    std::mutex mutex;                      // for all below; it is taken before that of the database
    QString device;                        // that is there, or was there last
    QHash<QByteArray, CrossedLists> lists; // by `dataType`
    QHash<QByteArray, Clock::Duration> lastSent;
    QHash<QByteArray, Missing> deleted; // for a sync, until it has ended
};

#pragma once

#include "Base/Queue.h"
#include "Hub/Message.h"

#include <QHash>
#include <QObject>
#include <QSet>

#include <mutex>

// The ways to the device. Only `usb` is in use.
enum class ReceiverType { bluetooth, usb };

// The list, as the console shows it.
QByteArray namesOf(const QList<ReceiverType> &receivers);

// What the console says of a message, which may hold names and texts that a person has written: its type and size.
QByteArray loggable(const QByteArray &text);

// The middle of the program: every line from the device comes in here and goes to the one handler of its `dataType`;
// every message to the device goes out here.
//
// Who answers a message says so when the program starts, before the first line arrives:
//
//     hub.on("volume_check", [&](const Message &) { reportVolume(); });
//     hub.onMain("BatteryDetailsData", [&](const Message &message) { showBattery(message.as<BatteryDetails>()); });
//
// Sending and the receivers are usable from any thread.
class DataCentralManager : public QObject {
    Q_OBJECT

public:
    using Handler = std::function<void(const Message &)>;
    using LineSender = std::function<void(const QByteArray &)>;

    // `sendLine` takes a text for the link, from any thread, and returns at once.
    DataCentralManager(Queue &main, LineSender sendLine);

    // `handler` runs within `processReceivedMessage`: the link looks at no further byte before it is done.
    void on(const QString &dataType, Handler handler);
    // `handler` runs on the main thread, one message after another. Fast input goes this way.
    void onMain(const QString &dataType, Handler handler);

    // A line from the device: on the link's receive queue, or on the thread of whoever has held it back.
    void processReceivedMessage(const QByteArray &line);

    // Sends a message, or holds it while a picture, package or recording is under way, and sends it afterwards, in
    // order. False when there is nobody to send it to.
    bool sendDataToDevice(const QByteArray &text);
    template <RecordType T>
    bool send(const T &message) {
        return sendDataToDevice(toLine(message));
    }

    // The same for a message that is of no use later, or is made anew then: instead of being held it is dropped, and
    // the result is false.
    bool sendAtOnce(const QByteArray &text);

    // Messages of these kinds are dropped from now on, unless they report a passing state.
    void withhold(const QSet<QByteArray> &dataTypes);

    // Between a begin and its end, messages wait. The end must come, whatever becomes of the transfer.
    void beginImageTransfer();
    void endImageTransfer();
    void beginRecording();
    void endRecording();
    // Something that was sent has not gone to the link yet.
    bool isHoldingMessages() const;
    // Sends them now. The link still doesn't write them into the middle of a picture or package.
    void sendHeldMessages();

    QList<ReceiverType> currentReceivers() const;
    bool hasReceiver() const { return !currentReceivers().isEmpty(); }
    // Takes effect in a later turn of the main thread.
    void setReceiverActive(ReceiverType receiver, bool active);

Q_SIGNALS:
    // On the main thread.
    void receiverAdded(ReceiverType receiver);
    void receiverRemoved(ReceiverType receiver);
    // No picture, package or recording is under way any more.
    void freeAgain();
    // The device has gone, or its application has begun anew: it will not release the keys and buttons that it holds.
    void inputEnded();

private:
    struct Route {
        Handler handler;
        bool onMain;
    };

    bool isHeld() const { return imageTransfers + recordings > 0; }
    void hold(const QByteArray &text);
    void change(int &counter, int by);
    void releaseHeld();
    void sendNow(const QByteArray &text);
    void addReceiver(ReceiverType receiver);
    void removeReceiver(ReceiverType receiver);

    Queue &main;
    const LineSender sendLine;
    QHash<QString, Route> routes;

    mutable std::mutex mutex; // for all below
    QList<ReceiverType> receivers;
    int imageTransfers = 0;
    int recordings = 0;
    QList<std::pair<QByteArray, QByteArray>> held; // dataType, text
    QSet<QByteArray> withheld;                     // by their `dataType`
};

/*
 * Passes lines from the device to the handler of their `dataType`, and messages to the device on
 * to the link. Outgoing ones are sent, held or dropped under one mutex, depending on the
 * receivers, the withheld kinds and the two counters of transfers and recordings. When both
 * counters are back at zero, what was held goes out in order, and then `freeAgain` is posted.
 * Receivers change on the main queue. The routes have no lock, so they must be complete before the
 * first line arrives.
 */
#include "Hub/DataCentralManager.h"

#include "Base/Log.h"

namespace {

constexpr auto name = "#####-----DataCentralManager----";
constexpr auto spp = "#####-----DataCentralManager-----SPP----";
constexpr qsizetype mostHeld = 1000;

// Reports of a passing moment: they come again by themselves, so none waits, and the console doesn't tell of them.
bool isMomentary(const QByteArray &dataType) { return dataType == "systemMetrics" || dataType == "IdelDialogState"; }

// Of these only the latest state matters to the device.
bool isState(const QByteArray &dataType) {
    static const QList<QByteArray> types = {"ApplicationCurrentData", "MusicPlayerMediaData", "VolumeData",
                                            "WidgetShortcutsData",    "BrightnessData",       "calcState"};
    return types.contains(dataType);
}

// The value of the first `dataType` key, without parsing the text.
QByteArray dataTypeOf(const QByteArray &text) {
    // The key is matched literally, without a space after the colon, so texts must be written
    // compactly. Without a match the type is empty.
    constexpr QByteArrayView key = "\"dataType\":\"";
    const qsizetype at = text.indexOf(key);
    return at < 0 ? QByteArray() : text.mid(at + key.size(), text.indexOf('"', at + key.size()) - at - key.size());
}

const char *nameOf(ReceiverType receiver) { return receiver == ReceiverType::usb ? "USB" : "BLUETOOTH"; }

} // namespace

QByteArray namesOf(const QList<ReceiverType> &receivers) {
    QByteArrayList names;
    for (const ReceiverType receiver : receivers)
        names += nameOf(receiver);
    return '[' + names.join(", ") + ']';
}

QByteArray loggable(const QByteArray &text) {
    return dataTypeOf(text) + ", " + QByteArray::number(text.size()) + " bytes";
}

DataCentralManager::DataCentralManager(Queue &main, LineSender sendLine) : main(main), sendLine(std::move(sendLine)) {}

void DataCentralManager::on(const QString &dataType, Handler handler) {
    routes.insert(dataType, {std::move(handler), false});
}

void DataCentralManager::onMain(const QString &dataType, Handler handler) {
    routes.insert(dataType, {std::move(handler), true});
}

void DataCentralManager::processReceivedMessage(const QByteArray &line) {
    Message message{.line = line.trimmed()};
    // A cheap look that spares parsing what can't be a whole object.
    if (!message.line.startsWith('{') || !message.line.endsWith('}'))
        return;
    message.json = parseJson(message.line).toObject();
    const QJsonValue dataType = message.json["dataType"];
    if (!dataType.isString())
        return;
    message.dataType = dataType.toString();

    // No lock is held here, so a handler may send. The posted job copies the message but only
    // refers to the handler within `routes`: a later insertion could move it.
    const auto route = routes.constFind(message.dataType);
    if (route == routes.constEnd())
        logLine(spp, "Unknown dataType: ", message.dataType);
    else if (route->onMain)
        main.post([message, &handler = route->handler] { handler(message); });
    else
        route->handler(message);
}

bool DataCentralManager::sendDataToDevice(const QByteArray &text) {
    // Held until `sendLine` has returned, so that messages from several threads reach the link in
    // the order of their turn here. `sendLine` must not call back into this class, as the mutex
    // can't be locked twice.
    const std::lock_guard lock(mutex);
    if (!isMomentary(dataTypeOf(text)))
        logLine(name, "sendDataToDevice---currentReceivers---", namesOf(receivers));
    if (text.isEmpty() || !receivers.contains(ReceiverType::usb))
        return false;
    // A state passes even if its kind is withheld; `sendAtOnce` makes no such exception.
    if (const QByteArray dataType = dataTypeOf(text); withheld.contains(dataType) && !isState(dataType)) {
        logLine(name, "⏭️ Not sent during a sync: ", dataType);
        return false;
    }
    // The result is true as well for a message that is only held, or that `hold` drops as
    // momentary.
    isHeld() ? hold(text) : sendNow(text);
    return true;
}

bool DataCentralManager::sendAtOnce(const QByteArray &text) {
    const std::lock_guard lock(mutex);
    if (isHeld() || !receivers.contains(ReceiverType::usb) || withheld.contains(dataTypeOf(text)))
        return false;
    sendNow(text);
    return true;
}

void DataCentralManager::withhold(const QSet<QByteArray> &dataTypes) {
    const std::lock_guard lock(mutex);
    // Replaces the earlier set; an empty one lifts the restriction.
    withheld = dataTypes;
}

// The caller has locked the mutex, as for `sendNow` and `releaseHeld`.
void DataCentralManager::hold(const QByteArray &text) {
    const QByteArray dataType = dataTypeOf(text);
    const char *reason = imageTransfers > 0 ? "outbound data while image transfer is in progress: "
                                            : "outbound data while audio recording is in progress: ";
    const bool dropped = isMomentary(dataType);
    logLine(name, dropped ? "⏭️ Skipping " : "⏸️ Holding ", reason, loggable(text));
    if (dropped)
        return;

    // The new state goes to the end of the line, not to the place of the one that it replaces.
    if (isState(dataType))
        held.removeIf([&](const auto &waiting) { return waiting.first == dataType; });
    held.emplaceBack(dataType, text);
    // The 1001st message pushes out the first, so that a transfer that doesn't end can't fill the
    // memory.
    if (held.size() > mostHeld) {
        logLine(name, "❌ Too much is waiting: dropped the oldest, ", held.constFirst().first);
        held.removeFirst();
    }
}

void DataCentralManager::sendNow(const QByteArray &text) {
    if (!isMomentary(dataTypeOf(text)))
        logLine("#####-----UsbCentralManager----📤 Sending message: ", loggable(text));
    sendLine(text);
}

void DataCentralManager::beginImageTransfer() { change(imageTransfers, +1); }
void DataCentralManager::endImageTransfer() { change(imageTransfers, -1); }
void DataCentralManager::beginRecording() { change(recordings, +1); }
void DataCentralManager::endRecording() { change(recordings, -1); }

bool DataCentralManager::isHoldingMessages() const {
    const std::lock_guard lock(mutex);
    return !held.isEmpty();
}

// Transfers may overlap, so they are counted: two begins need two ends. A surplus end stays at 0
// instead of -1, or the next begin would only lead back to 0 and hold nothing.
void DataCentralManager::change(int &counter, int by) {
    const std::lock_guard lock(mutex);
    counter = std::max(0, counter + by);
    if (isHeld())
        return;
    // Still under the lock, so that no new message overtakes the held ones.
    releaseHeld();
    // Posted, not emitted here: whoever listens may send, which would need the mutex again.
    main.post([this] { Q_EMIT freeAgain(); });
}

void DataCentralManager::sendHeldMessages() {
    const std::lock_guard lock(mutex);
    // The counters stay as they are: messages that come after this are held again.
    releaseHeld();
}

void DataCentralManager::releaseHeld() {
    // `held` is emptied first, and the loop runs over what was in it.
    for (const auto &[dataType, text] : std::exchange(held, {}))
        sendNow(text);
}

QList<ReceiverType> DataCentralManager::currentReceivers() const {
    const std::lock_guard lock(mutex);
    return receivers;
}

void DataCentralManager::setReceiverActive(ReceiverType receiver, bool active) {
    main.post([this, receiver, active] { active ? addReceiver(receiver) : removeReceiver(receiver); });
}

void DataCentralManager::addReceiver(ReceiverType receiver) {
    {
        // The lock ends with this block, before the signal, because its listeners may call back
        // in. A receiver that is already there is not announced twice.
        const std::lock_guard lock(mutex);
        if (receivers.contains(receiver))
            return;
        receivers += receiver;
    }
    Q_EMIT receiverAdded(receiver);
    logLine("####-----DataCentralManager-----SPP----✅ Added receiver: ", nameOf(receiver));
}

void DataCentralManager::removeReceiver(ReceiverType receiver) {
    {
        const std::lock_guard lock(mutex);
        receivers.removeAll(receiver);
        // Messages are dropped only with the last receiver. The counters stay, since each transfer
        // still reports its own end.
        if (receivers.isEmpty() && !held.isEmpty()) {
            logLine(name, "⏭️ Dropped ", held.size(), " waiting messages: the device is gone");
            held.clear();
        }
    }
    Q_EMIT inputEnded();
    Q_EMIT receiverRemoved(receiver);
    logLine("####-----DataCentralManager-----SPP----✅ Removed receiver: ", nameOf(receiver));
}

#include "Hub/SettingsPush.h"

#include "Base/Log.h"

namespace {

// A device that stays for so long has got all that was on its way: else the link would have ended.
constexpr auto longestDelivery = 10s;
// What was sent longer before the end of a connection is hardly ever lost. It goes out again, but if the device has
// something else by then, it has changed that.
constexpr auto usualDelivery = 1s;

} // namespace

SettingsPush::SettingsPush(DeviceSync::Needs given, DeviceSync &sync, MainDisplay &display, SoundOutput &output,
                           Queue &worker)
    : needs(std::move(given)), sync(sync), messages(needs, display, output), worker(worker) {
    sync.storeThrough = [this](const Message &message, const auto &store) { return storeReceived(message, store); };
    sync.resetThrough = [this](const auto &reset) { return makeRoom(reset); };
    connect(&sync, &DeviceSync::connectionBegun, this, [this] { this->worker.post([this] { beginConnection(); }); });
    connect(&sync, &DeviceSync::deviceDataReceived, this, [this] {
        this->worker.post([this] {
            noteWhatBothHave();
            sendUnsent();
        });
    });
}

void SettingsPush::beginConnection() {
    sent.clear();
    delivery.cancel();
    const std::lock_guard lock(mutex);
    for (const auto &[dataType, list] : lists.asKeyValueRange())
        if (needs.clock.elapsed() - lastSent.value(dataType) > usualDelivery)
            list.settle();
}

bool SettingsPush::changed(const QByteArray &dataType, qint64 userId) {
    return changed(QByteArrayList{dataType}, userId);
}

bool SettingsPush::changed(const QByteArrayList &dataTypes, qint64 userId) {
    const bool isNoted = needs.tables.db.transaction([&, device = needs.deviceIdentity()] {
        return std::ranges::all_of(
            dataTypes, [&](const QByteArray &dataType) { return needs.tables.unsent.add(device, dataType, userId); });
    });
    // It can't read the tables before the transaction that this may be called from has ended.
    worker.post([this] { sendUnsent(); });
    return isNoted;
}

void SettingsPush::sendUnsent() {
    // What is here during a sync is only a part of what the device has, and would replace it.
    if (!needs.hub.hasReceiver() || sync.syncPhase() == DeviceSyncPhase::syncing)
        return;
    const Rows<Unsent> all = needs.tables.unsent.fetchAll(needs.deviceIdentity());
    for (const Unsent &unsent : all)
        if (!sent.contains(unsent.id) && send(unsent))
            sent += unsent.id;
    if (!all.isEmpty() && !delivery.isActive())
        delivery = needs.clock.after(longestDelivery, worker, [this, delivered = sent] { finishDelivery(delivered); });
}

bool SettingsPush::send(const Unsent &unsent) {
    if (unsent.userId != 0) {
        const auto user = needs.tables.users.getUserById(unsent.userId);
        if (!user)
            return !user.failed(); // he has been deleted since
    }
    for (const QByteArray &dataType :
         unsent.dataType.isEmpty() ? StoredMessages::ofProfile() : QByteArrayList{unsent.dataType}) {
        const auto text = textToSend(dataType, unsent.userId);
        if (!text || (!text->isEmpty() && !needs.hub.sendDataToDevice(*text)))
            return false;
    }
    return true;
}

std::optional<QByteArray> SettingsPush::textToSend(const QByteArray &dataType, qint64 userId) {
    if (!StoredMessages::ofBothSides().contains(dataType))
        return messages.text(dataType, userId);
    const std::lock_guard lock(mutex);
    followDevice();
    std::optional<QByteArray> text;
    const bool isNoted = needs.tables.db.transaction([&] { // a screen may be changing it
        text = messages.text(dataType, userId);
        return text && noteSent(dataType);
    });
    return isNoted ? text : std::nullopt;
}

bool SettingsPush::noteSent(const QByteArray &dataType) {
    const auto state = messages.ofAllUsers(dataType);
    if (state) {
        lists[dataType].send(*state);
        lastSent[dataType] = needs.clock.elapsed();
    }
    return state.has_value();
}

void SettingsPush::finishDelivery(const QSet<qint64> &delivered) {
    const auto forget = [&] {
        if (!std::ranges::all_of(delivered, [this](qint64 id) { return needs.tables.unsent.remove(id); }))
            return false;
        for (const auto &[dataType, list] : lists.asKeyValueRange())
            if (onItsWay(dataType).isEmpty())
                list.settle();
        return true;
    };
    if (!needs.hub.isHoldingMessages()) {
        const std::lock_guard lock(mutex);
        if (needs.tables.db.transaction(forget))
            sent -= delivered;
    }
    sendUnsent(); // what has come since, and what could not be read
}

// Another device has got other lists.
void SettingsPush::followDevice() {
    const QString now = needs.deviceIdentity();
    if (now.isEmpty() || now == std::exchange(device, now))
        return;
    lists.clear();
    deleted.clear();
}

Rows<Unsent> SettingsPush::onItsWay(const QByteArray &dataType) {
    auto all = needs.tables.unsent.fetchAll(device);
    all.removeIf([&](const Unsent &each) { return each.dataType != dataType && !each.dataType.isEmpty(); });
    return all;
}

void SettingsPush::noteWhatBothHave() {
    if (sync.syncPhase() == DeviceSyncPhase::syncing)
        return;
    const std::lock_guard lock(mutex);
    followDevice();
    deleted.clear();
    for (const QByteArray &dataType : StoredMessages::ofBothSides())
        needs.tables.db.transaction([&] {
            if (!lists.contains(dataType) && onItsWay(dataType).isEmpty() && noteSent(dataType))
                lists[dataType].settle();
            return true;
        });
}

// The device is going to send all that it has, or has nothing. What it should have got until now is kept for the first.
bool SettingsPush::makeRoom(const std::function<bool()> &reset) {
    const std::lock_guard lock(mutex);
    followDevice();
    QHash<QByteArray, Missing> kept;
    const bool isReset = needs.tables.db.transaction([&] {
        if (sync.syncPhase() == DeviceSyncPhase::syncing) {
            for (const QByteArray &dataType : lists.keys())
                if (const auto missing = this->missing(dataType); missing && !missing->ours.isEmpty())
                    kept.insert(dataType, *missing);
            kept.insert(deleted); // the last sync has ended too early
        }
        return reset();
    });
    if (isReset) {
        lists.clear();
        deleted = kept;
    }
    return isReset;
}

// None if that can't be read.
std::optional<SettingsPush::Missing> SettingsPush::missing(const QByteArray &dataType) {
    const auto unsent = onItsWay(dataType);
    const auto ours = unsent.isEmpty() ? CrossedLists::State() : messages.ofAllUsers(dataType);
    return unsent.failed() || !ours ? std::nullopt : std::optional(Missing{unsent, *ours, lists.value(dataType)});
}

bool SettingsPush::storeReceived(const Message &message, const DeviceSync::Store &store) {
    const QByteArray dataType = message.dataType.toUtf8();
    if (!StoredMessages::ofBothSides().contains(dataType))
        return store(message);
    const std::lock_guard lock(mutex);
    followDevice();
    CrossedLists list;
    const bool isStored = needs.tables.db.transaction([&] {
        const bool isWhole = sync.syncPhase() == DeviceSyncPhase::syncing; // all that the device has, changed or not
        const auto missing = isWhole ? deleted.value(dataType) : this->missing(dataType);
        if (!missing)
            return false;
        list = missing->list;
        if (missing->unsent.isEmpty()) {
            list.settle();
            return store(message);
        }
        const CrossedLists::Merged merged = list.receive(missing->ours, message.line, isWhole);
        return store({merged.message, parseJson(merged.message).toObject(), message.dataType}) &&
               (!merged.isNews || std::ranges::all_of(missing->unsent, [&](const Unsent &each) {
                   return changed(isWhole ? each.dataType : dataType, each.userId);
               }));
    });
    if (isStored)
        list.note({message.line});
    if (isStored || sync.syncPhase() != DeviceSyncPhase::syncing)
        lists[dataType] = list;
    return isStored;
}

#include "Hub/SettingsPush.h"

#include "Base/Log.h"

namespace {

// A device that stays for so long has got all that was on its way: else the link would have ended.
constexpr auto longestDelivery = 10s;

} // namespace

SettingsPush::SettingsPush(DeviceSync::Needs given, DeviceSync &sync, MainDisplay &display, SoundOutput &output,
                           Queue &worker)
    : needs(std::move(given)), sync(sync), messages(needs, display, output), worker(worker) {
    sync.storeInStep = [this](const Message &message, const auto &store) { return storeReceived(message, store); };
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
    needs.tables.db.transaction([this] { return lists.clear(), true; });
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
        const auto text = messages.text(dataType, unsent.userId);
        if (!text || !noteSent(dataType) || (!text->isEmpty() && !needs.hub.sendDataToDevice(*text)))
            return false;
    }
    return true;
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
    if (!needs.hub.isHoldingMessages() && needs.tables.db.transaction(forget))
        sent -= delivered;
    sendUnsent(); // what has come since, and what could not be read
}

Rows<Unsent> SettingsPush::onItsWay(const QByteArray &dataType) {
    auto all = needs.tables.unsent.fetchAll(needs.deviceIdentity());
    all.removeIf([&](const Unsent &each) { return each.dataType != dataType && !each.dataType.isEmpty(); });
    return all;
}

void SettingsPush::noteWhatBothHave() {
    if (sync.syncPhase() == DeviceSyncPhase::syncing)
        return;
    for (const QByteArray &dataType : StoredMessages::ofBothSides())
        needs.tables.db.transaction([&] {
            if (!lists.contains(dataType) && onItsWay(dataType).isEmpty() && noteSent(dataType))
                lists[dataType].settle();
            return true;
        });
}

bool SettingsPush::noteSent(const QByteArray &dataType) {
    return !StoredMessages::ofBothSides().contains(dataType) || needs.tables.db.transaction([&] {
        const auto state = messages.ofAllUsers(dataType);
        if (state)
            lists[dataType].send(*state);
        return state.has_value();
    });
}

bool SettingsPush::storeReceived(const Message &message, const DeviceSync::Store &store) {
    const QByteArray dataType = message.dataType.toUtf8();
    if (!StoredMessages::ofBothSides().contains(dataType))
        return store(message);
    return needs.tables.db.transaction([&] {
        CrossedLists &list = lists[dataType];
        const auto unsent = onItsWay(dataType);
        if (unsent.isEmpty()) {
            list.settle({message.line});
            return !unsent.failed() && store(message);
        }
        const auto ours = messages.ofAllUsers(dataType);
        if (!ours)
            return false;
        const CrossedLists::Merged merged = list.receive(*ours, message.line);
        return store({merged.message, parseJson(merged.message).toObject(), message.dataType}) &&
               (!merged.isNews ||
                std::ranges::all_of(unsent, [&](const Unsent &each) { return changed(dataType, each.userId); }));
    });
}

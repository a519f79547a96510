#include "Hub/SettingsPush.h"

#include "Base/Log.h"

namespace {

// A device that stays for so long has got all that was on its way: else the link would have ended.
constexpr auto longestDelivery = 10s;

} // namespace

SettingsPush::SettingsPush(DeviceSync::Needs given, DeviceSync &sync, MainDisplay &display, SoundOutput &output)
    : needs(std::move(given)), sync(sync), messages(needs, display, output) {
    sync.storeThrough = [this](const Message &message, const auto &store) { return storeReceived(message, store); };
    const auto onWorker = [this](auto work) {
        return [this, work] { needs.worker.post([this, work] { (this->*work)(); }); };
    };
    connect(&sync, &DeviceSync::connectionBegun, this, onWorker(&SettingsPush::beginConnection));
    connect(&sync, &DeviceSync::deviceDataReceived, this, onWorker(&SettingsPush::noteWhatBothHave));
    connect(&sync, &DeviceSync::deviceDataReceived, this, onWorker(&SettingsPush::sendUnsent));
    connect(&needs.hub, &DataCentralManager::freeAgain, this, onWorker(&SettingsPush::sendUnsent));
}

void SettingsPush::beginConnection() {
    sent.clear();
    delivery.cancel();
    needs.tables.db.transaction([&] {
        for (SharedList &list : lists)
            list.forgetOnTheirWay(needs.clock.elapsed());
        return true;
    });
}

bool SettingsPush::changed(const QByteArray &dataType, qint64 userId, qint64 appId) {
    return changed(QByteArrayList{dataType}, userId, appId);
}

bool SettingsPush::changed(const QByteArrayList &dataTypes, qint64 userId, qint64 appId) {
    const bool isNoted = needs.tables.db.transaction([&, device = needs.deviceIdentity()] {
        return std::ranges::all_of(dataTypes, [&](const QByteArray &dataType) {
            return needs.tables.unsent.add(device, dataType, userId, appId);
        });
    });
    // It can't read the tables before the transaction that this may be called from has ended.
    needs.worker.post([this] { sendUnsent(); });
    return isNoted;
}

void SettingsPush::sendUnsent() {
    // What is here before the end of a sync is only a part of what the device has, and would replace it.
    if (!needs.hub.hasReceiver() || sync.syncPhase() == DeviceSyncPhase::syncing || !needs.tables.db.isWhole())
        return;
    const Rows<Unsent> all = needs.tables.unsent.fetchAll(needs.deviceIdentity());
    for (const Unsent &unsent : all)
        if (!sent.contains(unsent.id) && send(unsent))
            sent += unsent.id;
    if (!all.isEmpty() && !delivery.isActive())
        delivery =
            needs.clock.after(longestDelivery, needs.worker, [this, delivered = sent] { finishDelivery(delivered); });
}

bool SettingsPush::send(const Unsent &unsent) {
    if (unsent.userId != 0 && unsent.dataType != "UserData") {
        const auto user = needs.tables.users.getUserById(unsent.userId);
        if (!user)
            return !user.failed(); // he has been deleted since, which UserData tells
    }
    return std::ranges::all_of(unsent.dataType.isEmpty() ? StoredMessages::ofProfile()
                                                         : QByteArrayList{unsent.dataType},
                               [&](const QByteArray &dataType) { return send(dataType, unsent); });
}

bool SettingsPush::send(const QByteArray &dataType, const Unsent &unsent) {
    return needs.tables.db.transaction([&] { // a screen may be changing it
        const auto text = messages.text(dataType, unsent.userId, unsent.appId);
        const auto ours =
            StoredMessages::ofBothSides().contains(dataType) ? messages.ofAllUsers(dataType) : QByteArrayList();
        if (!text || !ours || (!text->isEmpty() && !needs.hub.sendAtOnce(*text)))
            return false;
        if (!ours->isEmpty())
            listOf(dataType).addSent(*ours, needs.clock.elapsed());
        return true;
    });
}

void SettingsPush::finishDelivery(const QSet<qint64> &delivered) {
    const auto forget = [&] {
        for (SharedList &list : lists)
            list.forgetArrived(needs.clock.elapsed());
        return std::ranges::all_of(delivered, [this](qint64 id) { return needs.tables.unsent.remove(id); });
    };
    if (needs.tables.db.transaction(forget))
        sent -= delivered;
    sendUnsent(); // what has come since, and what could not be read
}

// When the device is in step, it has what is stored here.
void SettingsPush::noteWhatBothHave() {
    for (const QByteArray &dataType : StoredMessages::ofBothSides())
        needs.tables.db.transaction([&] {
            if (sync.syncPhase() != DeviceSyncPhase::syncing && unsentOf(dataType).isEmpty())
                listOf(dataType) = {messages.ofAllUsers(dataType).value_or(QByteArrayList())};
            return true;
        });
}

// The device's list takes the place of ours. But if something has been changed here since both had the same, the two
// are put together. In a sync, only what the device has counts.
bool SettingsPush::storeReceived(const Message &message, const DeviceSync::Store &store) {
    const QByteArray dataType = message.dataType.toUtf8();
    if (!StoredMessages::ofBothSides().contains(dataType) || sync.syncPhase() == DeviceSyncPhase::syncing)
        return store(message);
    return needs.tables.db.transaction([&] {
        const Rows<Unsent> unsent = unsentOf(dataType);
        return unsent.isEmpty() ? !unsent.failed() && storeTheirs(message, store) : storeBoth(message, store, unsent);
    });
}

bool SettingsPush::storeTheirs(const Message &message, const DeviceSync::Store &store) {
    const QByteArray dataType = message.dataType.toUtf8();
    SharedList &list = listOf(dataType);
    list = {{message.line}};
    if (!store(message))
        return false;
    // A task may have got another number. For the device, which is about to hear of it, it is the same one.
    if (!unsentOf(dataType).isEmpty())
        list.both = messages.ofAllUsers(dataType).value_or(list.both);
    needs.worker.post([this] {
        if (!lastWord.isActive())
            sendUnsent();
    });
    return true;
}

bool SettingsPush::storeBoth(const Message &message, const DeviceSync::Store &store, const QList<Unsent> &unsent) {
    const QByteArray dataType = message.dataType.toUtf8();
    const auto stored = messages.ofAllUsers(dataType);
    if (!stored)
        return false;
    const Clock::Duration now = needs.clock.elapsed();
    const CrossedLists crossed(StoredMessages::rulesOf(dataType));
    const QJsonObject ours = crossed.contentOf(*stored), theirs = crossed.contentOf({message.line});
    SharedList &list = listOf(dataType);
    list.forgetArrived(now);
    const SharedList::Origin origin = list.originOf(theirs, crossed, now);
    const QJsonObject merged = crossed.merge(origin.list, ours, theirs);
    if (merged != ours && !store({.json = merged, .dataType = message.dataType}))
        return false;
    list = {{message.line}, list.sent.sliced(origin.arrived), now};
    if (merged == theirs && merged != ours) // here, too
        list.both = messages.ofAllUsers(dataType).value_or(list.both);
    if (merged == theirs && list.sent.isEmpty()) // it has all that has been changed here
        return std::ranges::all_of(unsent, [&](const Unsent &each) {
            return each.dataType != dataType || needs.tables.unsent.remove(each.id);
        });
    if (merged == theirs && crossed.contentOf(list.sent.last().list) == theirs)
        return true;
    // What is on its way will replace what the device has. Once both sides are quiet, it gets the result.
    needs.worker.post(
        [this] { lastWord = needs.clock.after(SharedList::usualDelivery, needs.worker, [this] { sendUnsent(); }); });
    return std::ranges::all_of(unsent, [&](const Unsent &each) {
        return needs.tables.unsent.add(needs.deviceIdentity(), each.dataType.isEmpty() ? dataType : each.dataType,
                                       each.userId);
    });
}

// With a macro's number, its attachments may change.
Rows<Unsent> SettingsPush::unsentOf(const QByteArray &dataType) {
    auto all = needs.tables.unsent.fetchAll(needs.deviceIdentity());
    all.removeIf([&](const Unsent &each) {
        if (each.dataType.isEmpty())
            return !StoredMessages::ofProfile().contains(dataType);
        return each.dataType != dataType && !(dataType == "MacrosData" && each.dataType == "UserAppMacroData");
    });
    return all;
}

SharedList &SettingsPush::listOf(const QByteArray &dataType) { return lists[{needs.deviceIdentity(), dataType}]; }

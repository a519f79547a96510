#include "Hub/SettingsPush.h"

#include "Base/Log.h"

namespace {

// A device that stays for so long has got all that was on its way: else the link would have ended.
constexpr auto longestDelivery = 10s;

} // namespace

SettingsPush::SettingsPush(DeviceSync::Needs given, DeviceSync &sync, MainDisplay &display, SoundOutput &output,
                           Queue &worker)
    : needs(std::move(given)), sync(sync), messages(needs, display, output), worker(worker) {
    connect(&sync, &DeviceSync::deviceDataReceived, this, [this] { this->worker.post([this] { sendUnsent(); }); });
    connect(&sync, &DeviceSync::connectionBegun, this, [this] {
        this->worker.post([this] {
            sent.clear();
            delivery.cancel();
        });
    });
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
        if (!text || (!text->isEmpty() && !needs.hub.sendDataToDevice(*text)))
            return false;
    }
    return true;
}

void SettingsPush::finishDelivery(const QSet<qint64> &delivered) {
    const auto forget = [&] {
        return std::ranges::all_of(delivered, [this](qint64 id) { return needs.tables.unsent.remove(id); });
    };
    if (!needs.hub.isHoldingMessages() && needs.tables.db.transaction(forget))
        sent -= delivered;
    sendUnsent(); // what has come since, and what could not be read
}

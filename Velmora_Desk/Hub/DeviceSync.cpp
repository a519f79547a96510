#include "Hub/DeviceSync.h"

#include "Base/Log.h"
#include "Hub/ApplicationAvailability.h"
#include "Hub/DeviceImages.h"
#include "Hub/StoredMessages.h"
#include "Models/DeviceState.h"
#include "Models/DeviceVersions.h"
#include "Platform/Files/ImageFolder.h"

#include <QRegularExpression>

namespace {

constexpr auto name = "#####-----DataCentralManager----";
constexpr auto pauseBetweenLooks = 2s;

const char *nameOf(DeviceSyncPhase phase) {
    switch (phase) {
    case DeviceSyncPhase::idle:
        return "idle";
    case DeviceSyncPhase::syncing:
        return "syncing";
    case DeviceSyncPhase::completed:
        return "completed";
    case DeviceSyncPhase::newDevice:
        return "newDevice";
    }
    return "";
}

DeviceSyncPhase phaseFor(const DeviceDataModel &device) {
    if (!device.dataAvailable)
        return DeviceSyncPhase::newDevice;
    return device.dataSyncDone ? DeviceSyncPhase::completed : DeviceSyncPhase::syncing;
}

// "V3.1" becomes "3.1": the search for updates compares digits. A text without any stays.
QString withoutPrefix(const QString &version) {
    static const QRegularExpression digit("[0-9]");
    return version.mid(std::max<qsizetype>(0, version.indexOf(digit)));
}

bool haveUsed(const QList<UserModel> &users, const QString &device) {
    return std::ranges::any_of(users, [&](const UserModel &user) {
        return std::ranges::count(user.deviceList, device, &UserDeviceModel::deviceID) > 0;
    });
}

} // namespace

DeviceSync::DeviceSync(Needs given) : needs(std::move(given)) {
    needs.hub.on("DeviceData", [this](const Message &message) { handleDeviceData(message); });
    for (const QByteArray &dataType : StoredMessages::ofBothSides())
        if (dataType != "UserData")
            onData(
                dataType, [this](const Message &message) { return StoredMessages::store(needs.tables, message); },
                dataType == "PersonalizeData");
    onData("UserData", [this](const Message &message) { return storeUsers(message); });
    onData("DeviceVersionData", [this](const Message &message) { return storeDeviceVersions(message); });
    connect(&needs.hub, &DataCentralManager::receiverRemoved, this, [this] {
        setPhase(DeviceSyncPhase::idle);
        beginConnection();
        forgetHeldMessages();
    });
}

void DeviceSync::beginConnection() {
    clearedForSync = clearedForNewDevice = hasFailed = refusesData = false;
    Q_EMIT connectionBegun();
}

void DeviceSync::onData(const QString &dataType, Store store, bool needsUsers) {
    dataTypes += dataType.toUtf8();
    needs.hub.on(dataType, [=, this, store = std::move(store)](const Message &message) {
        if (refusesData) {
            logLine(name, "⏭️ Not stored: ", message.dataType);
        } else if (isForFormerProgram()) {
            hold(message);
            return;
        } else if (needsUsers && holdUntilUsersCome(message)) {
            return;
        } else if (storeThrough(message, store)) {
            needs.main.post([this, dataType] { Q_EMIT dataStored(dataType); });
        } else {
            noteFailure();
        }
        if (dataType == "UserData")
            handleHeldMessages();
    });
}

void DeviceSync::noteFailure() {
    hasFailed = true;
    needs.tables.db.setWhole(false);
    // During a sync, the device's next report tells of it.
    if (phase == DeviceSyncPhase::completed || phase == DeviceSyncPhase::newDevice) {
        setPhase(DeviceSyncPhase::syncing);
        needs.worker.post([this] { lookForRoom(); });
    }
}

// The device sends again what is missing here only if it begins anew. On a full disk, that would be in vain.
void DeviceSync::lookForRoom() {
    if (needs.tables.db.setWhole(false))
        needs.main.post([this] { Q_EMIT missedDataCanCome(); });
    else
        nextLook = needs.clock.after(pauseBetweenLooks, needs.worker, [this] { lookForRoom(); });
}

void DeviceSync::handleDeviceData(const Message &message) {
    auto device = message.read<DeviceDataModel>("#####-----DataCentralManager----DeviceData---Error: ");
    if (!device || isForFormerProgram())
        return;
    settleErasures(!device->dataAvailable); // which knows one that has lost its number
    needs.main.post([this, identity = needs.deviceIdentity()] { needs.constants.setDevice(identity); });
    if (!device->dataAvailable && !clearedForNewDevice && isEverythingOnItsWay()) {
        device->dataAvailable = device->dataSyncDone = true;
        needs.tables.db.setWhole(true); // the device has no more
    }
    if (const QString version = device->deviceDetails.appVersion.trimmed(); !version.isEmpty()) {
        const std::lock_guard lock(mutex);
        appVersion = version;
    }

    const DeviceSyncPhase now = phaseFor(*device);
    if (!hasFailed)
        enterPhase(now);
    if (hasFailed)
        return reportFailure();

    needs.main.post([this, device = *device, line = message.line] {
        latest = device;
        latestJson = line;
        Q_EMIT deviceDataReceived(line);
    });
}

// The device has not met this one yet. What it still sends may be the rest of a sync that nobody has heard the
// beginning of.
bool DeviceSync::isForFormerProgram() const { return !needs.hub.hasReceiver(); }

// What a flash has erased gets everything that is here. It may have lost its number as well: then it is the one that
// nobody has seen before, and an empty one may even have come to another port. While the flash is unfinished, that may
// be another device, too: it gets everything as well, and the note of the erasure stays. If the flashed one still has
// its data, the note goes, but not before the device has been away: until then, it may yet be erased.
void DeviceSync::settleErasures(bool isEmpty) {
    const QString device = needs.deviceIdentity();
    const BusPlace place = needs.devicePlace();
    Rows<Erasure> settled;
    const bool isStored = needs.tables.db.transaction([&] {
        const auto users = needs.tables.users.getAllUsers();
        const bool isNew = device.isEmpty() || !haveUsed(users, device);
        const auto isBack = [&](const Erasure &each) {
            const bool isSamePort = !place.port.isEmpty() && each.place.port == place.port;
            const bool isIt = each.device == device || (isNew && isSamePort) ||
                              (isEmpty && (each.device.isEmpty() || (isNew && !needs.isBeingFlashed(each.device))));
            return isIt && (isEmpty || each.place.visit != place.visit);
        };
        const auto all = needs.tables.erasures.fetchAll();
        settled = all;
        settled.removeIf(std::not_fn(isBack));
        const bool getsEverything = isEmpty && !(isNew ? all : settled).isEmpty();
        const auto mayYetCome = [&](const Erasure &each) {
            return isEmpty && each.device != device && needs.isBeingFlashed(each.device);
        };
        return !users.failed() && !all.failed() && (!getsEverything || noteEverything(device, users)) &&
               std::ranges::all_of(settled, [&](const Erasure &each) {
                   return mayYetCome(each) || needs.tables.erasures.remove(each.device);
               });
    });
    if (isStored && !settled.isEmpty())
        recordDevice();
    for (const Erasure &each : std::as_const(settled))
        if (each.device != device)
            needs.main.post([this, before = each.device, device] { Q_EMIT deviceRenamed(before, device); });
    if (!isStored && isEmpty)
        hasFailed = true; // it would pass for a new one, for which everything here goes
}

bool DeviceSync::noteEverything(const QString &device, const QList<UserModel> &users) {
    DeviceImages::makeAllDue();
    bool isNoted = true;
    for (const UserModel &user : users)
        isNoted &= needs.tables.unsent.add(device, {}, *user.id);
    for (const QByteArray &dataType : StoredMessages::ofBothSides())
        if (!StoredMessages::ofProfile().contains(dataType))
            isNoted &= needs.tables.unsent.add(device, dataType, 0);
    return isNoted;
}

// The device is empty only because this program has erased it, or because the program or the cable has ended before it
// got the profile that was made for it.
bool DeviceSync::isEverythingOnItsWay() {
    const auto unsent = needs.tables.unsent.fetchAll(needs.deviceIdentity());
    if (unsent.failed())
        hasFailed = true;
    return std::ranges::any_of(unsent, [](const Unsent &each) { return each.dataType.isEmpty(); });
}

void DeviceSync::enterPhase(DeviceSyncPhase now) {
    setPhase(now);
    // What was deleted for this connection may have been filled again meanwhile: a repeated report deletes nothing.
    if (now == DeviceSyncPhase::completed)
        takeUpSyncedDevice();
    else if (now == DeviceSyncPhase::syncing && !clearedForSync.exchange(true))
        makeRoomForDeviceData();
    else if (now == DeviceSyncPhase::newDevice && !clearedForNewDevice.exchange(true))
        forgetUsers();
}

// What is here is not what the device holds, so none of it may go there. The next connection begins from the start.
void DeviceSync::reportFailure() {
    logLine(name, "❌ The device's data could not be stored: the sync stays unfinished");
    setPhase(DeviceSyncPhase::syncing);
    needs.tables.db.setWhole(false);
    needs.main.post([this] {
        latest.reset();
        latestJson.clear();
        Q_EMIT syncFailed();
    });
}

// When that fails, the former owner's data is still here, and nothing of this device may be mixed with it.
bool DeviceSync::resetForDevice(bool isWhole, bool sameUsersReturn) {
    if (!reset(isWhole, sameUsersReturn))
        hasFailed = refusesData = true;
    return !hasFailed;
}

void DeviceSync::makeRoomForDeviceData() {
    const bool isKnown = isKnownDevice(needs.deviceIdentity()); // and still to get the pictures that are due
    // If the last sync has ended at once, there are none.
    const auto users = needs.tables.users.getAllUsers();
    if (!resetForDevice(false, users.isEmpty() || haveUsed(users, needs.deviceIdentity())))
        return;
    DeviceImages::clear(isKnown);
    forgetHeldMessages();
    needs.main.post([this] { Q_EMIT imagesCleared(); });
}

void DeviceSync::forgetUsers() {
    if (!resetForDevice(true, false))
        return;
    DeviceImages::clear(false);
    needs.main.post([this] {
        needs.constants.setCurrentUser(std::nullopt);
        needs.constants.editUser.reset();
        Q_EMIT imagesCleared();
    });
}

void DeviceSync::takeUpSyncedDevice() {
    needs.tables.deviceVersions.deleteAllBut(needs.deviceIdentity());
    handleHeldMessages();
    const QByteArray now = toLine(DateTimeDataModel{"update", "DateTimeData", DateTimeData::of(needs.clock.now())});
    needs.hub.sendDataToDevice(now);
    logLine("##### DateTimeData synced on dataAvailable: ", now);
    recordDevice();
    // Without its beginning it was an earlier one: the device has not heard yet that it must begin anew.
    if (clearedForSync && !needs.tables.db.isWhole())
        needs.main.post([this] {
            needs.worker.post([this, userId = needs.constants.currentUserId(),
                               here = ApplicationsHere(needs.constants)] { finishSync(userId, here); });
            Q_EMIT syncedDataArrived();
        });
}

// Notes with the default profile that it has been used with this device.
void DeviceSync::recordDevice() {
    const QString identity = needs.deviceIdentity();
    std::optional<UserModel> user;
    needs.tables.db.transaction([&] { // a screen may be changing the profile, too
        user = defaultUserOf(needs.tables.users.getAllUsers());
        if (!user || identity.isEmpty())
            return true;
        const UserDeviceModel device{"mac", needs.computerName, "usb", identity, "Velmora"};
        const auto known = std::ranges::find(user->deviceList, identity, &UserDeviceModel::deviceID);
        if (known == user->deviceList.end())
            user->deviceList += device;
        else
            *known = device;
        return needs.tables.users.updateUser(*user);
    });
    if (!user)
        return;
    needs.main.post([this, user = *user] {
        if (!needs.constants.currentUser())
            needs.constants.setCurrentUser(user);
    });
}

// Behind all that has come in the sync. The device learns which of its applications are here.
void DeviceSync::finishSync(const std::optional<qint64> &userId, const ApplicationsHere &here) {
    Tables &tables = needs.tables;
    const QString device = needs.deviceIdentity();
    const bool isStored = tables.db.transaction([&] { // if a message fails right now, that is noted after this
        if (userId &&
            !(storeAvailability(*userId, here, tables) && tables.unsent.add(device, "ApplicationData", *userId) &&
              tables.unsent.add(device, "SystemAppData", 0)))
            return false;
        return phase != DeviceSyncPhase::completed || hasFailed || tables.db.setWhole(true);
    });
    if (!isStored)
        noteFailure();
}

bool DeviceSync::isKnownDevice(const QString &identity) {
    return !identity.isEmpty() && needs.tables.db.isWhole() && haveUsed(needs.tables.users.getAllUsers(), identity);
}

bool DeviceSync::storeImage(const QByteArray &bytes, const QString &fileName) {
    if (refusesData)
        return false;
    const bool isStored = saveImageToSoftwareFolder(bytes, fileName).has_value();
    if (!isStored && phase == DeviceSyncPhase::syncing)
        noteFailure();
    return isStored;
}

bool DeviceSync::storeUsers(const Message &message) {
    const auto before = needs.tables.users.getAllUsers();
    if (!StoredMessages::store(needs.tables, message))
        return false;
    const auto users = needs.tables.users.getAllUsers();
    if (users.failed())
        return false;
    if (phase == DeviceSyncPhase::completed)
        recordDevice(); // it may have deleted the profile that knew it
    needs.main.post([this, before, users, isSync = phase == DeviceSyncPhase::syncing] {
        // Without a serial number, only its profiles tell a device from another one.
        const std::optional<UserModel> current = needs.constants.currentUser();
        const auto isCurrent = [&](const UserModel &user) {
            return user.id == current->id && user.name == current->name;
        };
        if (isSync && current && needs.deviceIdentity().isEmpty() && std::ranges::none_of(users, isCurrent))
            needs.constants.forgetOwner();
        needs.constants.setCurrentUser(defaultUserOf(users));
        // Only now is it certain who is no more: the transaction that this was called from may have failed.
        for (const UserModel &each : before)
            if (const auto known = needs.tables.users.getUserById(*each.id); !known && !known.failed())
                DeviceImages::deleteThoseOf(*each.id);
    });
    return true;
}

bool DeviceSync::storeDeviceVersions(const Message &message) {
    const auto versions =
        message.read<DeviceVersionDataModel>("#####-----DataCentralManager----DeviceVersionData---Error: ");
    Rows<UserModel> users;
    const auto hasNoUser = [&] { return (users = needs.tables.users.getAllUsers()).isEmpty(); };
    if (!versions || holdIf(hasNoUser, message))
        return !users.failed();
    const std::optional<UserModel> user = defaultUserOf(users);
    const QString device = needs.deviceIdentity();
    QList<DeviceVersionRecord> records;
    for (const DeviceVersionEntry &entry : versions->deviceVersionData) {
        const qint64 userId = entry.userId < 1 ? user->id.value_or(0) : entry.userId;
        const auto known = needs.tables.deviceVersions.fetchVersions(userId);
        const auto orKnown = [&](const QString &value, QString DeviceVersionRecord::*member) {
            const QString trimmed = value.trimmed();
            return trimmed.isEmpty() && known && known->device == device ? *known.*member : trimmed;
        };
        records +=
            {.userId = userId,
             .androidVersion = orKnown(entry.androidVersion, &DeviceVersionRecord::androidVersion),
             .mouseVersion = orKnown(entry.mouseVersion, &DeviceVersionRecord::mouseVersion),
             .firmwareVersion =
                 withoutPrefix(orKnown(entry.androidFirmwareVersion, &DeviceVersionRecord::firmwareVersion)),
             .firmwareName = orKnown(entry.androidFirmwareName.value_or(QString()), &DeviceVersionRecord::firmwareName),
             .device = device};
    }
    if (records.isEmpty())
        return true;
    const bool isStored = needs.tables.deviceVersions.replaceAll(records);
    if (isStored)
        needs.main.post([this] { Q_EMIT deviceVersionDataUpdated(); });
    return isStored;
}

bool DeviceSync::holdUntilUsersCome(const Message &message) {
    const auto haveNotCome = [this] {
        const auto users = needs.tables.users.getAllUsers();
        return phase == DeviceSyncPhase::syncing && users.isEmpty() && !users.failed();
    };
    return holdIf(haveNotCome, message);
}

// Keeps a message that has come too early until there are profiles that it can belong to; of each kind only the latest.
// The profile that it waits for may be made right now: it is looked for under the lock. The database's lock comes
// first, as wherever profiles are stored and the held messages follow.
bool DeviceSync::holdIf(const std::function<bool()> &isTooEarly, const Message &message) {
    return needs.tables.db.transaction([&] { return isTooEarly() && (hold(message), true); });
}

void DeviceSync::hold(const Message &message) {
    const std::lock_guard lock(mutex);
    held.removeIf([&](const Message &earlier) { return earlier.dataType == message.dataType; });
    held += message;
}

void DeviceSync::forgetHeldMessages() {
    const std::lock_guard lock(mutex);
    held.clear();
}

void DeviceSync::handleHeldMessages() {
    QList<Message> messages;
    {
        const std::lock_guard lock(mutex);
        messages.swap(held);
    }
    for (const Message &message : std::as_const(messages)) {
        logLine(name, message.dataType, ": flushing held packet now that a user exists");
        needs.hub.processReceivedMessage(message.line);
    }
}

void DeviceSync::setPhase(DeviceSyncPhase newPhase) {
    if (phase.exchange(newPhase) == newPhase)
        return;
    logLine(name, "🔄 Sync phase → ", nameOf(newPhase));
    needs.hub.withhold(newPhase == DeviceSyncPhase::syncing ? dataTypes : QSet<QByteArray>());
}

void DeviceSync::clearLatestDeviceData() {
    needs.main.post([this] {
        latest.reset();
        latestJson.clear();
    });
}

QString DeviceSync::reportedDeviceAppVersion() const {
    const std::lock_guard lock(mutex);
    return appVersion;
}

// `isWhole`: nothing will come from the device.
bool DeviceSync::reset(bool isWhole, bool sameUsersReturn) {
    const bool isEmpty = needs.tables.db.transaction(
        [&] { return needs.tables.reset(sameUsersReturn) && needs.tables.db.setWhole(isWhole); });
    if (isEmpty && !sameUsersReturn)
        needs.preferences.clear();
    return isEmpty;
}

bool DeviceSync::prepareErasure(const QString &identity) {
    return needs.tables.erasures.add({identity, needs.devicePlace()});
}

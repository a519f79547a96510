#include "Hub/StoredSettings.h"

#include "Base/Log.h"
#include "Hub/DefaultRapidTasksManager.h"
#include "Models/Calendar.h"
#include "Models/DeviceState.h"
#include "Models/MultiSwitch.h"
#include "Models/RapidSync.h"
#include "Models/Shortcuts.h"

namespace {

constexpr auto pauseBetweenLooks = 2s;

// Hands what a message of this kind carries to `take`, on the receive queue. One that can't be read changes nothing.
template <class Model, class Payload>
void store(DeviceSync &sync, const char *dataType, Payload Model::*payload, auto take) {
    sync.onData(dataType, [payload, take](const Message &message) {
        const auto model = message.read<Model>();
        return !model || take(*model.*payload);
    });
}

// The same, where all there is to do is to replace a table. Of two rows for one user, the later one counts.
template <class Model, class Record>
void replace(DeviceSync &sync, const char *dataType, QList<Record> Model::*list, auto &table) {
    store(sync, dataType, list, [&table](const QList<Record> &items) {
        QMap<qint64, Record> byUser;
        for (const Record &item : items)
            byUser.insert(item.userId, item);
        return table.replaceAll(byUser.values());
    });
}

bool storeApplicationSwitches(Tables &tables, const QList<ShortcutEnableData> &items) {
    return tables.db.transaction([&] { // each of them alone would wait for the disk
        for (const ShortcutEnableData &item : items) {
            if (item.isEnabled)
                tables.shortcutEnable.upsert(item.userId, item.appId, item.appName, true);
            else
                tables.shortcutEnable.remove(item.userId, item.appId);
        }
        return true;
    });
}

// A ready-made task that is not among them has been deleted on the device.
bool storeRapidTasks(Tables &tables, Preferences &preferences, const QList<RapidData> &users) {
    QList<RapidTask> tasks;
    for (const RapidData &user : users)
        tasks += rapidTasksIn(user);
    if (!tables.rapidTasks.replaceAll(tasks))
        return false;
    for (const UserModel &user : tables.users.getAllUsers())
        if (const QString marker = DefaultRapidTasksManager::markerOf(*user.id); !preferences.value<bool>(marker))
            preferences.setValue(marker, true);
    return true;
}

// Of these two messages only the first element counts.

bool storeTasks(Tables &tables, const CalendarTaskDetails &user) {
    const bool stored = tables.db.transaction([&] {
        return tables.calendarTasks.deleteAll() &&
               tables.calendarTasks.insertOrUpdateAll(user.userId, user.taskDetails);
    });
    logLine("##### CalendarTaskData --- deleteResult: ", stored);
    logLine("##### CalendarTaskData --- insertResult: ", stored);
    return stored;
}

bool storeComputers(Tables &tables, const Message &message) {
    const auto model = message.read<MultiSwitchDataModel>("❌ JSON Decode Error: ");
    if (!model)
        return true;
    const auto computers = model->multiSwitchData.value(0).availablePcs;
    const bool stored = tables.multiSwitch.replaceAll(computers);
    if (stored && !model->multiSwitchData.isEmpty())
        logLine("✅ Inserted MultiSwitchData------ ", computers.size(), " available PCs");
    return stored;
}

} // namespace

StoredSettings::StoredSettings(const DeviceSync::Needs &needs, DeviceSync &sync, MainDisplay &display,
                               SoundOutput &output, Queue &worker)
    : needs(needs), sync(sync), display(display), output(output), worker(worker) {
    Tables &tables = needs.tables;
    Queue &main = needs.main;
    replace(sync, "TrackpadData", &TrackpadDataModel::trackpadData, tables.navigations.trackpad);
    replace(sync, "CornerSwipeData", &CornerSwipeDataModel::cornerSwipeData, tables.navigations.cornerSwipe);
    replace(sync, "NavigationBarData", &NavigationBarDataModel::navigationBarData, tables.navigations.navigationBar);
    replace(sync, "GyroscopeData", &GyroscopeDataModel::gyroscopeData, tables.navigations.gyroscope);
    replace(sync, "DeviceSettingsData", &DeviceSettingsDataModel::deviceSettingsData, tables.deviceSettings);
    replace(sync, "UnintentionalTouchBlockerData", &TouchBlockerModel::unintentionalTouchBlockerData,
            tables.touchBlocker);
    replace(sync, "DPIData", &DpiDataModel::dpiData, tables.dpi);
    replace(sync, "MouseClickData", &MouseClickModel::mouseClickData, tables.mouseClick);
    replace(sync, "KeyboardData", &KeyboardDataModel::keyboardData, tables.keyboard);
    replace(sync, "MicData", &MicDataModel::micData, tables.mic);
    store(sync, "HyperKeyData", &HyperKeyDataModel::hyperKeyData, [this, &tables, &main](const auto &users) {
        const bool isStored = tables.navigations.hyperKey.replaceAll(users);
        main.post([this] { Q_EMIT hyperKeysChanged(); });
        return isStored;
    });

    store(sync, "ApplicationData", &ApplicationBTModel::applicationDBModel,
          [&tables](const auto &users) { return tables.applications.upsertAll(users); });
    store(sync, "SystemAppData", &SystemAppModel::systemAppData, [this, &tables, &main](const auto &users) {
        QMap<QString, qint64> ids;
        for (const SystemAppData &user : users)
            for (const ApplicationData &application : user.systemAppDetails)
                ids.insert(application.name, application.id);
        const bool isStored = tables.db.transaction([&] {
            if (!tables.systemApps.replaceAll(users))
                return false;
            tables.otherApplications.syncAppIds(ids); // an id that can't be taken over costs nobody his applications
            return true;
        });
        if (isStored)
            main.post([this] { Q_EMIT systemAppDataUpdated(); });
        return isStored;
    });
    store(sync, "AppShortcutEnableData", &ShortcutEnableBTModel::appShortcutEnableData,
          [&tables](const auto &items) { return storeApplicationSwitches(tables, items); });
    store(sync, "MacrosData", &ShortcutBTModel::shortcutDataModel,
          [&tables](const ShortcutDataModel &macros) { return tables.macros.replaceAllMacros(macros.shortcuts); });
    store(sync, "UserAppMacroData", &UserAppMacroSyncModel::userAppMacroModel,
          [&tables](const auto &attachments) { return tables.macros.replaceAllUserAppMacros(attachments); });
    store(sync, "RapidData", &RapidDataSyncModel::rapidData,
          [&tables, &preferences = needs.preferences](const auto &users) {
              return storeRapidTasks(tables, preferences, users);
          });
    sync.onData("MultiSwitchData", [&tables](const Message &message) { return storeComputers(tables, message); });
    sync.onData("CalendarTaskData", [&, this](const Message &message) {
        const auto model = message.read<CalendarTaskDataModel>("❌ CalendarTaskData decode error: ");
        if (model && model->calendarTaskDetails.isEmpty())
            logLine("❌ No calendarTaskDetails found");
        if (!model || model->calendarTaskDetails.isEmpty())
            return true;
        const CalendarTaskDetails &user = model->calendarTaskDetails[0];
        main.post([this, tasks = user.taskDetails] { Q_EMIT calendarTasksReceived(tasks); });
        return storeTasks(tables, user);
    });

    // These two also set this computer, which may take a while. The change is then told to the device like any other.
    // They pass the main thread, where the user whose they are may be about to come.
    const auto takeLevels = [this, &main](const char *dataType, bool (StoredSettings::*take)(const Message &)) {
        const auto store = [this, &main, take](const Message &message) {
            main.post([this, take, message] {
                this->worker.post([this, take, message] {
                    if (!(this->*take)(message))
                        this->sync.noteFailure();
                });
            });
            return true;
        };
        this->sync.onData(dataType, store, true);
    };
    connect(&sync, &DeviceSync::fellBehind, this, [this] { this->worker.post([this] { lookForRoom(); }); });
    takeLevels("BrightnessData", &StoredSettings::storeBrightness);
    takeLevels("VolumeData", &StoredSettings::storeVolume);

    needs.hub.onMain("BatteryDetailsData", [this](const Message &message) {
        const auto battery = message.as<BatteryDetailsDataRequest>();
        if (!battery) {
            logLine("JSON decoding error for message: ", message.dataType);
            return;
        }
        batteryLevel = float(battery->batterPercentage) / 100;
        logLine("#####----CentralManager----Battery Percentage Updated: ", batteryLevel.value());
    });
}

// Any row will do: the sync that follows deletes it.
void StoredSettings::lookForRoom() {
    if (needs.tables.unsent.add(needs.deviceIdentity(), "DateTimeData", 0))
        needs.main.post([this] { Q_EMIT missedDataCanCome(); });
    else
        nextLook = needs.clock.after(pauseBetweenLooks, worker, [this] { lookForRoom(); });
}

bool StoredSettings::storeBrightness(const Message &message) {
    const auto model = message.read<BrightnessDataModel>();
    if (!model || model->method != "create")
        return true;
    if (!model->brightnessData.isEmpty()) {
        needs.hub.deviceBrightness = model->brightnessData[0].deviceBrightness;
        logLine("device----brightness------ ", needs.hub.deviceBrightness.load());
    }
    return saveAndApply(model->brightnessData);
}

// The display gets the brightness of the current user's last item, also when nothing can be stored.
bool StoredSettings::saveAndApply(const QList<BrightnessData> &items) {
    const auto userId = needs.constants.currentUserId();
    if (!userId) {
        logLine("❌ No current user ID found, cannot set brightness");
        return true;
    }
    const auto own =
        std::find_if(items.crbegin(), items.crend(), [&](const auto &item) { return item.userId == userId; });
    if (own == items.crend()) {
        logLine("❌ No brightness data found for current user ID: ", *userId);
    } else {
        setDisplayBrightness(display, own->lapBrightness);
        logLine("✅ Applied brightness ", double(own->lapBrightness), "% for current user ID: ", *userId);
    }
    return needs.tables.brightness.saveAll(items);
}

// The last item counts, whoever's it is.
bool StoredSettings::storeVolume(const Message &message) {
    const auto model = message.read<VolumeDataModel>();
    if (!model || model->method != "create" || model->volumeData.isEmpty())
        return true;
    setSystemOutputVolume(output, model->volumeData.constLast().lapVolume);
    setSystemOutputMute(output, model->volumeData.constLast().lapMuted);
    return needs.tables.volume.saveAll(model->volumeData);
}

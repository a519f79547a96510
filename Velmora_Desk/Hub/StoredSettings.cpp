#include "Hub/StoredSettings.h"

#include "Base/Log.h"
#include "Models/Calendar.h"
#include "Models/DeviceState.h"
#include "Models/MultiSwitch.h"
#include "Models/RapidSync.h"
#include "Models/Shortcuts.h"

namespace {

// Hands what a message of this kind carries to `take`, on the receive queue. One that can't be read changes nothing.
template <class Model, class Payload>
void store(DataCentralManager &hub, const char *dataType, Payload Model::*payload, auto take) {
    hub.onData(dataType, [payload, take](const Message &message) {
        if (const auto model = message.read<Model>())
            take(*model.*payload);
    });
}

// The same, where all there is to do is to replace a table.
template <class Model, class List>
void replace(DataCentralManager &hub, const char *dataType, List Model::*list, auto &table) {
    store(hub, dataType, list, [&table](const List &items) { table.replaceAll(items); });
}

// Of these two messages only the first element counts.

// Returns them, stored or not.
QList<TaskDetail> storeTasks(Tables &tables, const Message &message) {
    const auto model = message.read<CalendarTaskDataModel>("❌ CalendarTaskData decode error: ");
    if (!model)
        return {};
    if (model->calendarTaskDetails.isEmpty()) {
        logLine("❌ No calendarTaskDetails found");
        return {};
    }
    const CalendarTaskDetails &user = model->calendarTaskDetails[0];
    const bool stored = tables.db.transaction([&] {
        return tables.calendarTasks.deleteAll() &&
               tables.calendarTasks.insertOrUpdateAll(user.userId, user.taskDetails);
    });
    logLine("##### CalendarTaskData --- deleteResult: ", stored);
    logLine("##### CalendarTaskData --- insertResult: ", stored);
    return user.taskDetails;
}

void storeComputers(Tables &tables, const Message &message) {
    const auto model = message.read<MultiSwitchDataModel>("❌ JSON Decode Error: ");
    if (!model)
        return;
    const auto computers = model->multiSwitchData.value(0).availablePcs;
    if (tables.multiSwitch.replaceAll(computers) && !model->multiSwitchData.isEmpty())
        logLine("✅ Inserted MultiSwitchData------ ", computers.size(), " available PCs");
}

void storeBrightness(DataCentralManager &hub, Tables &tables, const Message &message) {
    const auto model = message.read<BrightnessDataModel>();
    if (!model || model->method != "create")
        return;
    tables.brightness.saveAndApply(model->brightnessData);
    if (model->brightnessData.isEmpty())
        return;
    hub.deviceBrightness = model->brightnessData[0].deviceBrightness;
    logLine("device----brightness------ ", hub.deviceBrightness.load());
}

void storeVolume(Tables &tables, const Message &message) {
    const auto model = message.read<VolumeDataModel>();
    if (model && model->method == "create")
        tables.volume.saveAll(model->volumeData);
}

} // namespace

StoredSettings::StoredSettings(DataCentralManager &hub, Tables &tables, Queue &main, Queue &worker) {
    replace(hub, "TrackpadData", &TrackpadDataModel::trackpadData, tables.navigations.trackpad);
    replace(hub, "CornerSwipeData", &CornerSwipeDataModel::cornerSwipeData, tables.navigations.cornerSwipe);
    replace(hub, "NavigationBarData", &NavigationBarDataModel::navigationBarData, tables.navigations.navigationBar);
    replace(hub, "GyroscopeData", &GyroscopeDataModel::gyroscopeData, tables.navigations.gyroscope);
    replace(hub, "DeviceSettingsData", &DeviceSettingsDataModel::deviceSettingsData, tables.deviceSettings);
    replace(hub, "UnintentionalTouchBlockerData", &TouchBlockerModel::unintentionalTouchBlockerData,
            tables.touchBlocker);
    replace(hub, "DPIData", &DpiDataModel::dpiData, tables.dpi);
    replace(hub, "MouseClickData", &MouseClickModel::mouseClickData, tables.mouseClick);
    replace(hub, "KeyboardData", &KeyboardDataModel::keyboardData, tables.keyboard);
    replace(hub, "MicData", &MicDataModel::micData, tables.mic);
    store(hub, "HyperKeyData", &HyperKeyDataModel::hyperKeyData, [this, &tables, &main](const auto &users) {
        tables.navigations.hyperKey.replaceAll(users);
        main.post([this] { Q_EMIT hyperKeysChanged(); });
    });

    store(hub, "ApplicationData", &ApplicationBTModel::applicationDBModel,
          [&tables](const auto &users) { tables.applications.upsertAll(users); });
    store(hub, "SystemAppData", &SystemAppModel::systemAppData, [this, &tables, &main](const auto &users) {
        QMap<QString, qint64> ids;
        for (const SystemAppData &user : users)
            for (const ApplicationData &application : user.systemAppDetails)
                ids.insert(application.name, application.id);
        if (tables.db.transaction(
                [&] { return tables.systemApps.replaceAll(users) && tables.otherApplications.syncAppIds(ids); }))
            main.post([this] { Q_EMIT systemAppDataUpdated(); });
    });
    store(hub, "AppShortcutEnableData", &ShortcutEnableBTModel::appShortcutEnableData, [&tables](const auto &items) {
        tables.db.transaction([&] { // each of them alone would wait for the disk
            for (const ShortcutEnableData &item : items) {
                if (item.isEnabled)
                    tables.shortcutEnable.upsert(item.userId, item.appId, item.appName, true);
                else
                    tables.shortcutEnable.remove(item.userId, item.appId);
            }
            return true;
        });
    });
    store(hub, "MacrosData", &ShortcutBTModel::shortcutDataModel,
          [&tables](const ShortcutDataModel &macros) { tables.macros.replaceAllMacros(macros.shortcuts); });
    store(hub, "UserAppMacroData", &UserAppMacroSyncModel::userAppMacroModel,
          [&tables](const auto &attachments) { tables.macros.replaceAllUserAppMacros(attachments); });
    store(hub, "RapidData", &RapidDataSyncModel::rapidData, [&tables](const QList<RapidData> &users) {
        QList<RapidTask> tasks;
        for (const RapidData &user : users)
            tasks += rapidTasksIn(user);
        tables.rapidTasks.replaceAll(tasks);
    });

    hub.onData("CalendarTaskData", [&, this](const Message &message) {
        main.post([this, tasks = storeTasks(tables, message)] { Q_EMIT calendarTasksReceived(tasks); });
    });
    hub.onData("MultiSwitchData", [&tables](const Message &message) { storeComputers(tables, message); });

    // These two also set this computer, which may take a while. The change is then told to the device like any other.
    // They pass the main thread, where the user whose they are may be about to come.
    hub.onMain("BrightnessData",
               [&](const Message &message) { worker.post([&, message] { storeBrightness(hub, tables, message); }); });
    hub.onMain("VolumeData",
               [&](const Message &message) { worker.post([&, message] { storeVolume(tables, message); }); });

    hub.onMain("BatteryDetailsData", [this](const Message &message) {
        const auto battery = message.as<BatteryDetailsDataRequest>();
        if (!battery) {
            logLine("JSON decoding error for message: ", message.dataType);
            return;
        }
        batteryLevel = float(battery->batterPercentage) / 100;
        logLine("#####----CentralManager----Battery Percentage Updated: ", batteryLevel.value());
    });
}

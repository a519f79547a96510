#include "Hub/StoredSettings.h"

#include "Base/Log.h"
#include "Hub/StoredMessages.h"
#include "Models/Calendar.h"
#include "Models/DeviceState.h"

namespace {

constexpr auto pauseBetweenLooks = 2s;

bool storeTasks(Tables &tables, const CalendarTaskDetails &user) {
    const bool stored = tables.db.transaction([&] {
        return tables.calendarTasks.deleteAll() &&
               tables.calendarTasks.insertOrUpdateAll(user.userId, user.taskDetails);
    });
    logLine("##### CalendarTaskData --- deleteResult: ", stored);
    logLine("##### CalendarTaskData --- insertResult: ", stored);
    return stored;
}

} // namespace

StoredSettings::StoredSettings(const DeviceSync::Needs &needs, DeviceSync &sync, MainDisplay &display,
                               SoundOutput &output, Queue &worker)
    : needs(needs), sync(sync), display(display), output(output), worker(worker) {
    Tables &tables = needs.tables;
    Queue &main = needs.main;
    for (const QByteArray &dataType : StoredMessages::ofBothSides())
        if (dataType != "UserData") // with which the sync itself has more to do
            sync.onData(
                dataType, [&](const Message &message) { return StoredMessages::store(tables, message); },
                dataType == "PersonalizeData");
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

void StoredSettings::lookForRoom() {
    if (needs.tables.db.setWhole(false))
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

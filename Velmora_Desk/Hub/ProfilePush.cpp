#include "Hub/ProfilePush.h"

#include "Base/Log.h"
#include "Models/Resource.h"
#include "Models/Shortcuts.h"

namespace {

// The applications that a new profile begins with, by their ids in the catalogue.
const std::pair<qint64, const char *> firstApplications[] = {
    {1, "Google Chrome"}, {2, "Safari"}, {3, "Microsoft Word"}};
constexpr qsizetype shortcutsPerApplication = 6;

// A device that stays for so long has got all that was on its way: else the link would have ended.
constexpr auto longestDelivery = 10s;

// The preference that has the id of the profile of which this device may lack a part.
QString unfinishedPush(const QString &device) { return "unfinishedPush/" + device; }

// Sends what there is of one kind, unless it can't be read.
template <class Model, class Record>
void sendFound(DataCentralManager &hub, const char *dataType, const Found<Record> &record) {
    if (record)
        hub.send(Model{"create", dataType, {*record}});
}

// The home screen that a new profile begins with.
PersonalizeDataModel firstHomeScreen(qint64 userId) {
    PersonalizeDataModel home{.userId = userId, .bgImage = "prism", .font = "Roboto"};
    const auto add = [&](const QString &type, const QString &size, const QString &name, const QList<qint64> &cells,
                         const QList<AppShortcutModel> &applications = {}) {
        home.layouts += {.id = home.layouts.size() + 1,
                         .userId = userId,
                         .layoutId = cells,
                         .widgetType = type,
                         .widgetSize = size,
                         .widgetName = name,
                         .applications = applications};
    };
    add("widget", "2x2", "Calendar2x2Widget", {1, 2, 5, 6});
    add("appWidget", "1x1", "Safari", {3}, {{.position = 1, .appId = 2}});
    add("appWidget", "1x1", "Microsoft Word", {4}, {{.position = 1, .appId = 3}});
    qint64 cell = 7;
    for (const char *name : {"Audio", "Microphone", "DesktopLock", "Snapshot", "Calculator", "Download", "Bluetooth",
                             "Settings", "EscKey", "PlayPauseKey"})
        add("widget", "1x1", QString(name) + "1x1Widget", {cell++});
    return home;
}

} // namespace

ProfilePush::ProfilePush(DeviceSync::Needs given, DeviceSync &sync, MainDisplay &display, SoundOutput &output,
                         Queue &worker)
    : needs(std::move(given)), sync(sync), display(display), output(output), worker(worker) {
    connect(&sync, &DeviceSync::syncedDataArrived, this, &ProfilePush::sendApplicationsAfterSync);
    connect(&sync, &DeviceSync::deviceDataReceived, this, &ProfilePush::finishPush);
    connect(&sync, &DeviceSync::connectionBegun, this, [this] { delivery.cancel(); });
}

void ProfilePush::syncDummyData(const QString &name, std::function<void(bool)> done) {
    if (std::exchange(isRunning, true)) {
        needs.main.post([done] { done(false); });
        return;
    }
    worker.post([this, name, done, here = applicationsHere()] {
        const std::optional<UserModel> user = makeProfile(name, here);
        needs.main.post([this, done, user] {
            if (!user) {
                isRunning = false;
                return done(false);
            }
            needs.constants.setCurrentUser(user);
            awaitDelivery();
            worker.post([this, done, user] {
                sync.handleHeldMessages();
                push(*user->id, true);
                logLine("##### ✅ syncDummyData complete for user: ", user->name, " userId:", *user->id);
                needs.main.post([this, done] {
                    isRunning = false;
                    done(true);
                });
            });
        });
    });
}

std::optional<UserModel> ProfilePush::makeProfile(const QString &name, const ApplicationsHere &here) {
    UserDBManager &users = needs.tables.users;
    const QString device = needs.deviceIdentity();
    logLine("dummy---data----macname------ ", needs.computerName);
    UserModel user{
        .name = name, .isDefaultUser = true, .deviceList = {{"mac", needs.computerName, "ble", device, "Velmora"}}};
    const bool made = needs.tables.db.transaction([&] {
        for (UserModel other : users.getAllUsers()) {
            if (!other.isDefaultUser)
                continue;
            other.isDefaultUser = false;
            if (!users.updateUser(other))
                return false;
        }
        user.id = users.insertUser(user);
        if (!user.id || !storeFirstSettings(*user.id, here))
            return false;
        needs.preferences.setValue(unfinishedPush(device), *user.id);
        return true;
    });
    if (!made)
        logLine("❌ syncDummyData — failed to upsert user");
    return made ? std::optional(user) : std::nullopt;
}

bool ProfilePush::storeFirstSettings(qint64 userId, const ApplicationsHere &here) {
    Tables &tables = needs.tables;
    NavigationsDBManager &gestures = tables.navigations;
    return storeApplications(userId, here) && tables.personalize.savePersonalizeData({firstHomeScreen(userId)}) &&
           tables.rapidTasks.insertDefaultTasks(userId).isComplete &&
           tables.mic.upsert({.userId = userId, .speechToText = true, .instantMic = true}) &&
           gestures.trackpad.initializeSettings(userId) && gestures.hyperKey.initializeSettings(userId) &&
           gestures.cornerSwipe.initializeSettings(userId) && gestures.gyroscope.initializeSettings(userId) &&
           tables.touchBlocker.upsert(userId, true) &&
           std::ranges::all_of(firstApplications, [&](const auto &application) {
               return tables.shortcutEnable.upsert(userId, application.first, application.second, true);
           });
}

void ProfilePush::awaitDelivery() {
    if (needs.hub.hasReceiver())
        delivery = needs.clock.after(longestDelivery, needs.main,
                                     [this] { needs.preferences.setValue(unfinishedPush(needs.deviceIdentity()), 0); });
}

// A device that has left too early holds a part of the new profile, and takes that for all. It gets what the person has
// made of the profile since.
void ProfilePush::finishPush() {
    const auto userId = needs.preferences.value<qint64>(unfinishedPush(needs.deviceIdentity()));
    if (userId == 0 || delivery.isActive() || sync.syncPhase() != DeviceSyncPhase::completed)
        return;
    awaitDelivery();
    worker.post([this, userId] {
        if (needs.tables.users.getUserById(userId))
            push(userId, false);
    });
}

void ProfilePush::push(qint64 id, bool isNew) {
    DataCentralManager &hub = needs.hub;
    Tables &tables = needs.tables;

    if (const auto users = tables.users.getAllUsers(); !users.failed())
        hub.send(UserBTModel{"create", "UserData", users});
    sendApplications(id);
    sendFound<PersonalizeSyncDataModel>(hub, "PersonalizeData",
                                        isNew ? Found<PersonalizeDataModel>{firstHomeScreen(id)}
                                              : tables.personalize.fetchPersonalizeData(id));
    sendRapidData(id);

    sendFound<MouseClickModel>(hub, "MouseClickData", tables.mouseClick.fetchRecord(id));
    if (auto dpi = tables.dpi.fetchRecord(id); dpi && !needs.deviceIdentity().isEmpty()) {
        dpi->deviceId = needs.deviceIdentity();
        hub.send(DpiDataModel{"create", "DPIData", {*dpi}});
    }
    sendFound<DeviceSettingsDataModel>(hub, "DeviceSettingsData", tables.deviceSettings.fetchRecord(id));
    if (const auto keyboard = tables.keyboard.fetch(id); !keyboard.failed())
        hub.send(KeyboardDataModel{"create", "KeyboardData", {keyboard.value_or(KeyboardData{id, true})}});
    sendFound<MicDataModel>(hub, "MicData", tables.mic.fetch(id));
    if (isNew)
        sendLevels(id);

    sendFound<TrackpadDataModel>(hub, "TrackpadData", tables.navigations.trackpad.fetchRecord(id));
    sendFound<HyperKeyDataModel>(hub, "HyperKeyData", tables.navigations.hyperKey.fetchRecord(id));
    sendFound<CornerSwipeDataModel>(hub, "CornerSwipeData", tables.navigations.cornerSwipe.fetchRecord(id));
    sendFound<GyroscopeDataModel>(hub, "GyroscopeData", tables.navigations.gyroscope.fetchRecord(id));

    sync.sendDateTime("##### DateTimeData synced: ");
    if (const auto isOn = isNew ? Found<bool>{true} : tables.appShortcuts.fetchIsEnabled(id); !isOn.failed())
        hub.send(AppShortcutBTModel{"update", "AppShortcutData", {{id, *isOn}}});
    sendFound<TouchBlockerModel>(hub, "UnintentionalTouchBlockerData", tables.touchBlocker.fetchRecord(id));
    sendShortcutSwitches(id);
}

void ProfilePush::sendShortcutSwitches(qint64 userId) {
    ShortcutEnableBTModel shortcuts{"create", "AppShortcutEnableData"};
    for (const auto &[appId, appName] : firstApplications) {
        const Found<bool> isOn = needs.tables.shortcutEnable.fetchIsEnabled(userId, appId);
        if (isOn.failed())
            return;
        shortcuts.appShortcutEnableData += {userId, appId, appName, *isOn};
    }
    needs.hub.send(shortcuts);
}

// Later changes are told by those who watch them.
void ProfilePush::sendLevels(qint64 userId) {
    needs.hub.send(BrightnessDataModel{
        "create",
        "BrightnessData",
        {{.userId = userId, .deviceBrightness = 50, .lapBrightness = toPercent(display.brightness())}}});
    logLine("##### BrightnessData synced");
    needs.hub.send(
        VolumeDataModel{"create", "VolumeData", {{userId, toPercent(output.volume().value_or(0)), output.isMuted()}}});
    logLine("##### VolumeData synced");
}

bool ProfilePush::storeApplications(qint64 userId, const ApplicationsHere &here) {
    const auto catalogue = loadResourceJSON<ApplicationDataModel>("applicationData");
    return std::ranges::all_of(firstApplications, [&](const auto &first) {
        const qint64 appId = first.first;
        ApplicationDB application{.isAvailable = here.installed.contains(appId), .applicationId = appId};
        for (const ApplicationData &known : catalogue ? catalogue->applications : QList<ApplicationData>())
            if (known.id == appId)
                application.shortCuts =
                    known.shortCuts.first(std::min(shortcutsPerApplication, known.shortCuts.size()));
        return needs.tables.applications.upsertApplication(application, userId);
    });
}

void ProfilePush::sendApplications(qint64 userId) {
    if (const auto applications = needs.tables.applications.fetchApplications(userId))
        needs.hub.send(ApplicationBTModel{"create", "ApplicationData", {*applications}});
}

bool ProfilePush::sendRapidData(qint64 userId) {
    const auto tasks = needs.tables.rapidActions.fetchTasks(userId, 0);
    if (tasks.failed()) // the device would take an empty list for all there is
        return false;
    RapidDataSyncModel message{"create", "RapidData"};
    for (const RapidTask &task : tasks)
        message.rapidData += toRapidData(task.category, task.steps());
    return needs.hub.send(message);
}

// Looks up first which applications are here.
void ProfilePush::sendApplicationsAfterSync() {
    const auto userId = needs.constants.currentUserId();
    if (!userId)
        return;
    worker.post([this, userId = *userId, here = applicationsHere()] {
        Tables &tables = needs.tables;
        const auto stored = tables.applications.fetchApplications(userId);
        for (const ApplicationDB &application : stored ? stored->applications : QList<ApplicationDB>()) {
            const bool isHere =
                computeApplicationAvailability(application.applicationId, here, tables.systemApps, userId);
            if (application.isAvailable != isHere)
                tables.applications.updateIsAvailable(application.applicationId, userId, isHere);
        }
        sendApplications(userId);

        const Rows<SystemAppData> added = tables.systemApps.getAllSystemAppData();
        if (added.isEmpty())
            logLine("#####-----DataCentralManager----No SystemAppData to send");
        else
            needs.hub.send(SystemAppModel{"create", "SystemAppData", added});
    });
}

ApplicationsHere ProfilePush::applicationsHere() const {
    ApplicationsHere here{.others = needs.constants.allSystemInstalledApp};
    for (const ApplicationData &application : needs.constants.installedApps)
        here.installed += application.id;
    return here;
}

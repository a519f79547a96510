#include "Hub/ProfilePush.h"

#include "Base/Log.h"
#include "Models/Resource.h"
#include "Models/Shortcuts.h"

namespace {

// The applications that a new profile begins with, by their ids in the catalogue.
const std::pair<qint64, const char *> firstApplications[] = {{1, "Google Chrome"}, {2, "Safari"}, {3, "Microsoft Word"}};
constexpr qsizetype shortcutsPerApplication = 6;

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

ProfilePush::ProfilePush(DeviceSync::Needs given, DeviceSync &sync, MainDisplay &display, SoundOutput &output, Queue &worker)
    : needs(std::move(given)), sync(sync), display(display), output(output), worker(worker) {
    connect(&sync, &DeviceSync::syncedDataArrived, this, &ProfilePush::sendApplicationsAfterSync);
}

void ProfilePush::syncDummyData(const QString &name, std::function<void(bool)> done) {
    if (std::exchange(isRunning, true)) {
        needs.main.post([done] { done(false); });
        return;
    }
    worker.post([this, name, done, here = applicationsHere()] {
        const std::optional<UserModel> user = makeProfile(name);
        needs.main.post([this, done, here, user] {
            if (!user) {
                isRunning = false;
                return done(false);
            }
            needs.constants.setCurrentUser(user);
            worker.post([this, done, here, user] {
                sync.handleHeldMessages();
                push(*user, here);
                needs.main.post([this, done] {
                    isRunning = false;
                    done(true);
                });
            });
        });
    });
}

std::optional<UserModel> ProfilePush::makeProfile(const QString &name) {
    UserDBManager &users = needs.tables.users;
    logLine("dummy---data----macname------ ", needs.computerName);
    UserModel user{.name = name,
                   .isDefaultUser = true,
                   .deviceList = {{"mac", needs.computerName, "ble", needs.deviceIdentity(), "Velmora"}}};
    const bool made = needs.tables.db.transaction([&] {
        for (UserModel other : users.getAllUsers()) {
            if (!other.isDefaultUser)
                continue;
            other.isDefaultUser = false;
            if (!users.updateUser(other))
                return false;
        }
        user.id = users.insertUser(user);
        return user.id.has_value();
    });
    if (!made)
        logLine("❌ syncDummyData — failed to upsert user");
    return made ? std::optional(user) : std::nullopt;
}

void ProfilePush::push(const UserModel &user, const ApplicationsHere &here) {
    DataCentralManager &hub = needs.hub;
    Tables &tables = needs.tables;
    const qint64 id = user.id.value_or(0);

    hub.send(UserBTModel{"create", "UserData", tables.users.getAllUsers()});
    storeApplications(id, here);
    sendApplications(id);

    const PersonalizeDataModel home = firstHomeScreen(id);
    tables.personalize.savePersonalizeData({home});
    hub.send(PersonalizeSyncDataModel{"create", "PersonalizeData", {home}});
    tables.rapidTasks.insertDefaultTasks(id);
    sendRapidData(id);

    hub.send(MouseClickModel{"create", "MouseClickData", {{id, {.leftClick = true}}}});
    if (const QString identity = needs.deviceIdentity(); !identity.isEmpty())
        hub.send(DpiDataModel{"create", "DPIData", {{.userId = id, .deviceId = identity, .dpiValue = 2400}}});
    hub.send(DeviceSettingsDataModel{"create",
                                     "DeviceSettingsData",
                                     {{.userId = id,
                                       .displayAutoOff = true,
                                       .displayOffSettings = {.oneMin = true},
                                       .hapticSettings = {true, {true, true, true, true}}}}});
    hub.send(KeyboardDataModel{"create", "KeyboardData", {{id, true}}});
    const MicData mic{.userId = id, .speechToText = true, .instantMic = true};
    tables.mic.upsert(mic);
    hub.send(MicDataModel{"create", "MicData", {mic}});

    hub.send(BrightnessDataModel{
        "create", "BrightnessData", {{.userId = id, .deviceBrightness = 50, .lapBrightness = toPercent(display.brightness())}}});
    logLine("##### BrightnessData synced");
    hub.send(VolumeDataModel{"create", "VolumeData", {{id, toPercent(output.volume().value_or(0)), output.isMuted()}}});
    logLine("##### VolumeData synced");

    const TrackpadData trackpad{id, true, {true, true, true, true}, {true, true}};
    tables.navigations.trackpad.insertOrUpdateAll({trackpad});
    hub.send(TrackpadDataModel{"create", "TrackpadData", {trackpad}});
    const HyperKeyData hyperKeys{.userId = id};
    tables.navigations.hyperKey.insertOrUpdateAll({hyperKeys});
    hub.send(HyperKeyDataModel{"create", "HyperKeyData", {hyperKeys}});
    needs.main.post([this] { Q_EMIT hyperKeysChanged(); });
    const CornerSwipeData corners{id, true, {.openMediaControl = true}, {true}, {.takeSnapShot = true}, {true}};
    tables.navigations.cornerSwipe.insertOrUpdateAll({corners});
    hub.send(CornerSwipeDataModel{"create", "CornerSwipeData", {corners}});
    const GyroscopeData gyroscope{id, true, {.fileNavigation = true, .sensitivityValue = 50}};
    tables.navigations.gyroscope.insertOrUpdateAll({gyroscope});
    hub.send(GyroscopeDataModel{"create", "GyroscopeData", {gyroscope}});

    sync.sendDateTime("##### DateTimeData synced: ");
    hub.send(AppShortcutBTModel{"update", "AppShortcutData", {{id, true}}});
    tables.touchBlocker.upsert(id, true);
    hub.send(TouchBlockerModel{"create", "UnintentionalTouchBlockerData", {{id, true}}});

    ShortcutEnableBTModel shortcuts{"create", "AppShortcutEnableData"};
    for (const auto &[appId, appName] : firstApplications) {
        tables.shortcutEnable.upsert(id, appId, appName, true);
        shortcuts.appShortcutEnableData += {id, appId, appName, true};
    }
    hub.send(shortcuts);
    logLine("##### ✅ syncDummyData complete for user: ", user.name, " userId:", id);
}

void ProfilePush::storeApplications(qint64 userId, const ApplicationsHere &here) {
    const auto catalogue = loadResourceJSON<ApplicationDataModel>("applicationData");
    for (const auto &[appId, appName] : firstApplications) {
        ApplicationDB application{.isAvailable = here.installed.contains(appId), .applicationId = appId};
        for (const ApplicationData &known : catalogue ? catalogue->applications : QList<ApplicationData>())
            if (known.id == appId)
                application.shortCuts = known.shortCuts.first(std::min(shortcutsPerApplication, known.shortCuts.size()));
        needs.tables.applications.upsertApplication(application, userId);
    }
}

void ProfilePush::sendApplications(qint64 userId) {
    if (const auto applications = needs.tables.applications.fetchApplications(userId))
        needs.hub.send(ApplicationBTModel{"create", "ApplicationData", {*applications}});
}

void ProfilePush::sendRapidData(qint64 userId) {
    RapidDataSyncModel message{"create", "RapidData"};
    for (const CategoryCreateModel &task : needs.tables.rapidActions.fetchCategories(userId, 0))
        message.rapidData += toRapidData(task, needs.tables.rapidActions.fetchActions(userId, task.id));
    needs.hub.send(message);
}

// Looks up first which applications are here.
void ProfilePush::sendApplicationsAfterSync() {
    const auto userId = needs.constants.currentUserId();
    if (!userId)
        return;
    worker.post([this, userId = *userId, here = applicationsHere()] {
        Tables &tables = needs.tables;
        const auto stored = tables.applications.fetchApplications(userId);
        for (ApplicationDB application : stored ? stored->applications : QList<ApplicationDB>()) {
            const bool isHere =
                computeApplicationAvailability(application.applicationId, here, tables.systemApps, userId);
            if (std::exchange(application.isAvailable, isHere) != isHere)
                tables.applications.upsertApplication(application, userId);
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

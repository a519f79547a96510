/*
 * Creates a user with a starting set of settings and makes it the current one. Work alternates
 * between two queues: the worker stores the user and its settings in one transaction, the main
 * queue sets the current user, the worker then handles what had waited for a profile and sends
 * what is unsent, and the main queue reports the result. A flag held from the first step to the
 * last lets one run through at a time.
 */
#include "Hub/ProfilePush.h"

#include "Base/Log.h"
#include "Models/Resource.h"
#include "Models/Shortcuts.h"

namespace {

// The applications that a new profile begins with, by their ids in the catalogue.
const std::pair<qint64, const char *> firstApplications[] = {
    {1, "Google Chrome"}, {2, "Safari"}, {3, "Microsoft Word"}};
constexpr qsizetype shortcutsPerApplication = 6;

// The home screen that a new profile begins with.
PersonalizeDataModel firstHomeScreen(qint64 userId) {
    PersonalizeDataModel home{.userId = userId, .bgImage = "prism", .font = "Roboto"};
    // Ids count from 1 in the order of the calls, since the size is read before the item is
    // appended: the calendar gets 1, the last key 13.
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
    // The appId here and in the next call has to match the ids in firstApplications, as those are
    // the applications stored for the user.
    add("appWidget", "1x1", "Safari", {3}, {{.position = 1, .appId = 2}});
    add("appWidget", "1x1", "Microsoft Word", {4}, {{.position = 1, .appId = 3}});
    // The calls above fill cells 1 to 6; the ten names below take one each, from Audio in 7 to
    // PlayPauseKey in 16.
    qint64 cell = 7;
    for (const char *name : {"Audio", "Microphone", "DesktopLock", "Snapshot", "Calculator", "Download", "Bluetooth",
                             "Settings", "EscKey", "PlayPauseKey"})
        add("widget", "1x1", QString(name) + "1x1Widget", {cell++});
    return home;
}

} // namespace

void ProfilePush::syncDummyData(const QString &name, std::function<void(bool)> done) {
    // The flag is a plain value that is cleared on the main queue, so calls have to come from the
    // main thread too.
    if (std::exchange(isRunning, true)) {
        needs.main.post([done] { done(false); });
        return;
    }
    // ApplicationsHere is built before the hop, on the calling thread; the worker only uses the
    // captured result.
    needs.worker.post([this, name, done, here = ApplicationsHere(needs.constants)] {
        const std::optional<UserModel> user = makeProfile(name, here);
        needs.main.post([this, done, user] {
            if (!user) {
                // Cleared before the answer, so that `done` may start another attempt at once.
                isRunning = false;
                return done(false);
            }
            // Has to come before the held messages: takeBrightness, for one, applies nothing
            // without a current user ID.
            needs.constants.setCurrentUser(user);
            needs.worker.post([this, done, user] {
                sync.handleHeldMessages();
                settings.sendUnsent();
                logLine("##### ✅ syncDummyData complete for userId:", *user->id);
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
    UserModel user{
        .name = name, .isDefaultUser = true, .deviceList = {{"mac", needs.computerName, "ble", device, "Velmora"}}};
    // One transaction, so that a failed step can't leave the former default user without its flag
    // and no new one in its place.
    const bool made = needs.tables.db.transaction([&] {
        for (UserModel other : users.getAllUsers()) {
            if (!other.isDefaultUser)
                continue;
            other.isDefaultUser = false;
            if (!users.updateUser(other))
                return false;
        }
        user.id = users.insertUser(user);
        // An empty id means that the insert failed and ends the chain; a user that is returned
        // therefore has an id, which syncDummyData dereferences unchecked.
        return user.id && storeFirstSettings(*user.id, here) && needs.tables.unsent.add(device, {}, *user.id);
    });
    if (!made)
        logLine("❌ syncDummyData — failed to upsert user");
    return made ? std::optional(user) : std::nullopt;
}

bool ProfilePush::storeFirstSettings(qint64 userId, const ApplicationsHere &here) {
    Tables &tables = needs.tables;
    NavigationsDBManager &gestures = tables.navigations;
    // The chain stops at the first failure, and its false makes the surrounding transaction fail.
    return storeApplications(userId, here) && tables.personalize.savePersonalizeData({firstHomeScreen(userId)}) &&
           tables.rapidTasks.insertDefaultTasks(userId) &&
           tables.mic.upsert({.userId = userId, .speechToText = true, .instantMic = true}) &&
           gestures.trackpad.initializeSettings(userId) && gestures.hyperKey.initializeSettings(userId) &&
           gestures.cornerSwipe.initializeSettings(userId) && gestures.gyroscope.initializeSettings(userId) &&
           tables.touchBlocker.upsert(userId, true) && tables.appShortcuts.upsertIsEnabled(userId, true) &&
           std::ranges::all_of(firstApplications, [&](const auto &application) {
               return tables.shortcutEnable.upsert(userId, application.first, application.second, true);
           });
}

bool ProfilePush::storeApplications(qint64 userId, const ApplicationsHere &here) {
    const auto catalogue = loadResourceJSON<ApplicationDataModel>("applicationData");
    return std::ranges::all_of(firstApplications, [&](const auto &first) {
        const qint64 appId = first.first;
        ApplicationDB application{.isAvailable = here.hasKnown(appId), .applicationId = appId};
        // Without a readable catalogue the loop has nothing to go through, and the application is
        // stored without shortcuts instead of failing the profile.
        for (const ApplicationData &known : catalogue ? catalogue->applications : QList<ApplicationData>())
            if (known.id == appId)
                application.shortCuts =
                    known.shortCuts.first(std::min(shortcutsPerApplication, known.shortCuts.size()));
        // The upsert's result decides whether all_of goes on to the next application.
        return needs.tables.applications.upsertApplication(application, userId);
    });
}

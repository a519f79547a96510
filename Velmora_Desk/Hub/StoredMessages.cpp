/*
 * Translates between the tables and the messages exchanged with the device. Two lists of entries
 * pair a data type with a function that makes its text from what is stored, one that stores what
 * has come, and the rules by which two lists are merged. text(), store() and rulesOf() look up the
 * entry and use its part, while ofAllUsers() gathers the texts of all users. A text has three
 * outcomes: none when it can't be made, an empty one when there is nothing to send, or else the
 * line itself.
 */
#include "Hub/StoredMessages.h"

#include "Models/DeviceState.h"
#include "Models/MultiSwitch.h"
#include "Models/Personalize.h"
#include "Models/Resource.h"
#include "Models/Shortcuts.h"

namespace {

using Text = std::optional<QByteArray>;

// One argument for all text functions, so that they fit the same function pointer. It borrows the
// tables and devices and lives only for the call. A userId or appId of 0 names no particular user
// or application.
struct Question {
    const DeviceSync::Needs &needs;
    Tables &tables;
    MainDisplay &display;
    SoundOutput &output;
    QString dataType;
    qint64 userId, appId;
};

template <class Model, class Record>
Text all(const Question &about, const Rows<Record> &records) {
    // After a failed read the rows may be incomplete, and the device would take them for the whole
    // list. No text makes SettingsPush keep the change as unsent and try again.
    return records.failed() ? Text() : toLine(Model{"create", about.dataType, records});
}

template <class Model, class Record>
Text one(const Question &about, const Found<Record> &record) {
    // A failed read and a missing row must stay apart: the first gives no text and is tried again,
    // the second an empty text, which counts as done.
    if (record.failed())
        return std::nullopt;
    return record.has_value() ? toLine(Model{"create", about.dataType, {*record}}) : QByteArray();
}

// Of all users, or with an empty list of one who has none.
Text applications(const Question &about) {
    if (about.userId == 0)
        return all<ApplicationBTModel>(about, about.tables.applications.fetchAllApplications());
    return one<ApplicationBTModel>(about, about.tables.applications.fetchApplications(about.userId));
}

// The device keeps the tasks of a user who isn't named.
Text rapidTasks(const Question &about) {
    const auto tasks = about.tables.rapidActions.fetchTasks(about.userId, 0);
    // The error of the read goes along into the new list, since all() looks for it there and not
    // in `tasks`.
    Rows<RapidData> list{{}, tasks.error};
    for (const RapidTask &task : tasks)
        list += toRapidData(task.category, task.steps());
    // When the last task has been deleted, an entry with nothing but the userId goes out, so that
    // the user is named all the same. A failed read adds none, as it says nothing about the tasks.
    if (list.isEmpty() && !list.failed())
        list += RapidData{.userId = about.userId};
    return all<RapidDataSyncModel>(about, list);
}

Text dpi(const Question &about) {
    auto record = about.tables.dpi.fetchRecord(about.userId);
    if (record) {
        // The row goes out under the identity of the present device and with the switch off,
        // whatever is stored. Both fields are among the incidental ones in the rules for DPIData.
        record->deviceId = about.needs.deviceIdentity();
        record->isDpiSettingsEnable = false;
        // Without an identity the row can't be addressed. The empty text means that there is
        // nothing to send, not that something has failed.
        if (record->deviceId.isEmpty())
            return QByteArray();
    }
    return one<DpiDataModel>(about, record);
}

// Until the user chooses, the keyboard lies over the desktop.
Text keyboards(const Question &about) {
    // The rows of all users go out, and only the user asked for gets a default one if he has none.
    // That isn't stored. After a failed read it is added as well, but the error stays with the
    // rows and all() gives no text.
    auto rows = about.tables.keyboard.fetchAll();
    if (std::ranges::count(rows, about.userId, &KeyboardData::userId) == 0)
        rows += {about.userId, true};
    return all<KeyboardDataModel>(about, rows);
}

// The table makes the message with the display's present brightness in percent. If it gives none,
// that counts as a failure and not as nothing to send.
Text brightness(const Question &about) {
    const auto message = about.tables.brightness.message(about.userId, toPercent(about.display.brightness()));
    return message ? toLine(*message) : Text();
}

// Comes from the sound output as it is now, not from a table. Where it has no volume to tell, 0 is
// sent.
Text volume(const Question &about) {
    return toLine(volumeMessage(about.userId, toPercent(about.output.volume().value_or(0)), about.output.isMuted()));
}

Text shortcutSwitch(const Question &about) {
    const Found<bool> isOn = about.tables.appShortcuts.fetchIsEnabled(about.userId);
    if (isOn.failed())
        return std::nullopt;
    return toLine(AppShortcutBTModel{"update", about.dataType, {{about.userId, *isOn}}});
}

// Of the catalogue's applications and those that the user has added, here or on another computer.
QHash<qint64, QString> applicationNames(const Question &about) {
    // Loaded at the first call and kept for the later ones.
    static const auto catalogue = loadResourceJSON<ApplicationDataModel>("applicationData");
    QHash<qint64, QString> names;
    const auto added = about.tables.systemApps.getByUserId(about.userId);
    for (const ApplicationData &known : added ? added->systemAppDetails : QList<ApplicationData>())
        names.insert(known.id, known.name);
    // The catalogue comes last because insert() replaces what is there: for an id that is in both,
    // its name counts.
    for (const ApplicationData &known : catalogue ? catalogue->applications : QList<ApplicationData>())
        names.insert(known.id, known.name);
    return names;
}

// An application that isn't switched on, or has just been deleted, has no row of its own there.
Text shortcutSwitches(const Question &about) {
    auto switches = about.tables.shortcutEnable.fetchAll(about.userId);
    const auto applications = about.tables.applications.fetchApplications(about.userId);
    if (!applications)
        return std::nullopt;
    QList<qint64> appIds;
    // The application asked for comes first, whether or not it is still among the user's. One that
    // has just been deleted thus gets a row, too, and the device hears that it is off.
    if (about.appId != 0)
        appIds += about.appId;
    for (const ApplicationDB &application : applications->applications)
        appIds += application.applicationId;
    const QHash<qint64, QString> names = applicationNames(about);
    // With the applications 3 and 5 and a stored row for 3 only, 5 is added as switched off, named
    // "App 5" if no name is known. An id that is in `appIds` twice is added once, because the
    // second check finds the row from the first.
    for (const qint64 id : std::as_const(appIds))
        if (!std::ranges::count(switches, id, &ShortcutEnableData::appId))
            switches += {about.userId, id, names.value(id, "App " + QString::number(id)), false};
    // Without an appId the whole list goes out as "create". With one, only its row does, as
    // "update".
    if (about.appId == 0)
        return all<ShortcutEnableBTModel>(about, switches);
    switches.removeIf([&](const ShortcutEnableData &each) { return each.appId != about.appId; });
    return toLine(ShortcutEnableBTModel{"update", about.dataType, switches});
}

Text addedApplications(const Question &about) {
    auto added = about.tables.systemApps.getAllSystemAppData();
    added.removeIf([&](const SystemAppData &user) { return about.userId != 0 && user.userId != about.userId; });
    // A failed read may look like an empty list. It goes to all(), which makes no text of it, so
    // that only a list that is really empty ends as nothing to send.
    if (!added.isEmpty() || added.failed())
        return all<SystemAppModel>(about, added);
    logLine("#####-----DataCentralManager----No SystemAppData to send");
    return QByteArray();
}

Text macros(const Question &about) {
    const auto macros = about.tables.macros.fetchAllMacros();
    // All macros go into a single ShortcutDataModel, which one() treats like a found row. The
    // error of the read is handed on with it, or a failed read would pass for a list without
    // macros.
    return one<ShortcutBTModel>(about, Found<ShortcutDataModel>{{{macros}}, macros.error});
}

Text computers(const Question &about) {
    const auto list = about.tables.multiSwitch.fetchAll();
    if (list.failed())
        return std::nullopt;
    // An empty list is sent as well, so that the device hears when no computer is left.
    return toLine(MultiSwitchDataModel{about.dataType, "create", {{list}}}, Slashes::Plain);
}

Text dateAndTime(const Question &about) {
    return toLine(DateTimeDataModel{"update", about.dataType, DateTimeData::of(about.needs.clock.now())});
}

using Store = bool (*)(Tables &, const Message &);

// Has no body, since it is only named within decltype. It finds the message's class from the
// pointer to its list, so that the entries below need to name only the list.
template <class Model, class Payload>
Model modelOf(Payload Model::*);

// Hands what the message carries under `payload` to `keep`.
template <auto payload, auto keep>
bool store(Tables &tables, const Message &message) {
    const auto model = message.read<decltype(modelOf(payload))>();
    // A message that can't be read changes nothing and still gives true. False is left for what
    // `keep` could not store.
    return !model || keep(tables, *model.*payload);
}

template <auto table>
auto &tableIn(Tables &tables) {
    // A pointer to a member of Tables can be invoked with Tables, while one to a member of
    // NavigationsDBManager can't and is looked up in `navigations`. So the entries name both kinds
    // in the same way.
    if constexpr (std::is_invocable_v<decltype(table), Tables &>)
        return tables.*table;
    else
        return tables.navigations.*table;
}

// The list takes the place of a table with a row for each user. Of two for one user, the later one counts.
template <auto list, auto table>
constexpr Store replaceRows = store<list, [](Tables &tables, const auto &items) {
    // For rows of the users 2, 1 and 2, the table gets two: that of 1 and the last one of 2, in
    // the order of their ids.
    QMap<qint64, std::decay_t<decltype(items[0])>> byUser;
    for (const auto &item : items)
        byUser.insert(item.userId, item);
    return tableIn<table>(tables).replaceAll(byUser.values());
}>;

// The user's row of a table of settings.
template <auto list, auto table>
Text row(const Question &about) {
    return one<decltype(modelOf(list))>(about, tableIn<table>(about.tables).fetchRecord(about.userId));
}

// A task that has got another number is still on its user's home screen, where its name tells which one it is.
bool findTasksOnHomeScreens(Tables &tables) {
    // If no number has changed, nothing is noted and the device isn't bothered. Both callers run
    // this in the transaction that replaces their table, so that new numbers and the note about
    // them are kept or dropped together.
    const Outcome found = tables.personalize.takeUpTaskNumbers();
    return found && (found.changedRows == 0 || tables.unsent.add({}, "PersonalizeData", 0));
}

// The device may still hold the home screen of a deleted profile, or two of one: that must not cost the others theirs.
bool storeHomeScreens(Tables &tables, const QList<PersonalizeDataModel> &all) {
    const auto users = tables.users.getAllUsers();
    QMap<qint64, PersonalizeDataModel> homes;
    for (const PersonalizeDataModel &home : all)
        if (std::ranges::count(users, home.userId, &UserModel::id) > 0)
            homes.insert(home.userId, home);
    // If the users can't be read, every home screen looks like that of a deleted profile, and an
    // empty list would replace them all. Hence the check before anything is written.
    return !users.failed() && tables.db.transaction([&] {
        return tables.personalize.replaceAll(homes.values()) && findTasksOnHomeScreens(tables);
    });
}

// The device counts the tasks of each user by themselves, while here no number is there twice. The later task gets a
// free one, of which the device has to hear.
bool storeRapidTasks(Tables &tables, const QList<RapidData> &users) {
    QList<RapidTask> tasks;
    QSet<qint64> numbers, renumberedUsers;
    for (const RapidData &user : users)
        for (RapidTask task : rapidTasksIn(user)) {
            // If user 1 has the tasks 1 and 2, and user 2 has 1 and 3, the second 1 becomes 0 and
            // user 2 is noted, while 3 stays. 0 stands for a number still to be given, so it may
            // come more than once.
            if (task.category.id > 0 && numbers.contains(task.category.id)) {
                task.category.id = 0;
                renumberedUsers += user.userId;
            }
            numbers += task.category.id;
            tasks += task;
        }
    return tables.db.transaction([&] {
        // The order counts: the home screens can take up the new numbers only when the tasks are
        // stored. If a step fails, the later ones are left out and the transaction gets false.
        return tables.rapidTasks.replaceAll(tasks) && findTasksOnHomeScreens(tables) &&
               std::ranges::all_of(renumberedUsers,
                                   [&](qint64 userId) { return tables.unsent.add({}, "RapidData", userId); });
    });
}

bool storeShortcutSwitches(Tables &tables, const QList<ShortcutEnableData> &items) {
    return tables.db.transaction([&] { // each of them alone would wait for the disk
        for (const ShortcutEnableData &item : items) {
            // The table has rows for what is switched on, and switching off removes the row.
            // shortcutSwitches() puts it back as off when it makes the text. Applications that the
            // message doesn't name keep their rows.
            if (item.isEnabled)
                tables.shortcutEnable.upsert(item.userId, item.appId, item.appName, true);
            else
                tables.shortcutEnable.remove(item.userId, item.appId);
        }
        return true;
    });
}

bool storeAddedApplications(Tables &tables, const QList<SystemAppData> &users) {
    // Gathered by name over all users. If a name comes with two ids, the later one counts.
    QMap<QString, qint64> ids;
    for (const SystemAppData &user : users)
        for (const ApplicationData &application : user.systemAppDetails)
            ids.insert(application.name, application.id);
    return tables.db.transaction([&] {
        if (!tables.systemApps.replaceAll(users))
            return false;
        tables.otherApplications.syncAppIds(ids); // an id that can't be taken over costs nobody his applications
        return true;
    });
}

bool storeComputers(Tables &tables, const QList<MultiSwitchData> &lists) {
    // Only the first list counts. For a message without any, value(0) gives an empty one instead
    // of reading past the end, and the table is replaced with no computers.
    const auto computers = lists.value(0).availablePcs;
    const bool isStored = tables.multiSwitch.replaceAll(computers);
    if (isStored && !lists.isEmpty())
        logLine("✅ Inserted MultiSwitchData------ ", computers.size(), " available PCs");
    return isStored;
}

// Empty parts have a meaning: without `store` a type is left out of ofBothSides(), and without
// `text` it gives an empty text. BrightnessData has only a text, NavigationBarData only a store.
struct StoredMessage {
    QByteArray dataType;
    Text (*text)(const Question &) = nullptr; // with what is stored here; none for one that only the device sends
    Store store = nullptr;                    // none for one that only goes to the device, or is stored elsewhere
    ListRules rules;
};

// For a table with one row per user that goes both ways. The same two pointers serve for reading
// and storing, so that the two can't name different tables.
template <auto list, auto table>
StoredMessage settings(const char *dataType, const QStringList &wholes = {}) {
    return {dataType, row<list, table>, replaceRows<list, table>, {.wholes = wholes}};
}

// The order counts: SettingsPush sends a whole profile in it and stops at the first type that
// fails. UserData comes first, before the types that refer to a user by his id.
const QList<StoredMessage> ofNewProfile = {
    {"UserData",
     [](const Question &about) { return all<UserBTModel>(about, about.tables.users.getAllUsers()); },
     store<&UserBTModel::users, [](Tables &tables, const auto &users) { return tables.users.replaceAll(users); }>,
     {.lists = {{"users", {.identity = {"id"}, .onlyOne = "isDefaultUser"}}},
      .wholes = {"deviceList"},
      .incidental = {"deviceList"}}},
    {"ApplicationData",
     applications,
     store<&ApplicationBTModel::applicationDBModel,
           [](Tables &tables, const auto &users) { return tables.applications.upsertAll(users); }>,
     {.lists = {{"applications", {.identity = {"applicationId"}}}}, .wholes = {"shortCuts"}}},
    {"PersonalizeData",
     [](const Question &about) {
         // The user asked for makes no difference here, so ofAllUsers() gets the same text for
         // each user and keeps it once.
         return all<PersonalizeSyncDataModel>(about, about.tables.personalize.getAllPersonalizeData());
     },
     store<&PersonalizeSyncDataModel::personalizeModel, storeHomeScreens>,
     {.lists = {{"layouts", {.identity = {"widgetType", "widgetName"}, .place = "layoutId"}},
                {"applications", {.identity = {"appId"}}}},
      .wholes = {"layoutId"}}},
    {"RapidData",
     rapidTasks,
     store<&RapidDataSyncModel::rapidData, storeRapidTasks>,
     {.lists = {{"rapidData", {.identity = {"userId", "rapidId"}, .oneEach = "rapidDetails"}},
                {"rapidDetails", {.identity = {"rapidId"}, .isNumbered = true}}},
      .wholes = {"rapidActions"}}},
    settings<&MouseClickModel::mouseClickData, &Tables::mouseClick>("MouseClickData", {"primaryMouseClick"}),
    {"DPIData",
     dpi,
     replaceRows<&DpiDataModel::dpiData, &Tables::dpi>,
     {.incidental = {"deviceId", "isDpiSettingsEnable"}}},
    settings<&DeviceSettingsDataModel::deviceSettingsData, &Tables::deviceSettings>(
        "DeviceSettingsData", {"displayOffSettings", "colorFilterTypes"}),
    {"KeyboardData", keyboards, replaceRows<&KeyboardDataModel::keyboardData, &Tables::keyboard>},
    {"MicData", [](const Question &about) { return all<MicDataModel>(about, about.tables.mic.fetchAll()); },
     replaceRows<&MicDataModel::micData, &Tables::mic>},
    {"BrightnessData", brightness},
    {"VolumeData", volume},
    settings<&TrackpadDataModel::trackpadData, &NavigationsDBManager::trackpad>("TrackpadData"),
    settings<&HyperKeyDataModel::hyperKeyData, &NavigationsDBManager::hyperKey>("HyperKeyData"),
    settings<&CornerSwipeDataModel::cornerSwipeData, &NavigationsDBManager::cornerSwipe>(
        "CornerSwipeData", {"topLeftCornerSwipe", "bottomLeftCornerSwipe"}),
    settings<&GyroscopeDataModel::gyroscopeData, &NavigationsDBManager::gyroscope>("GyroscopeData",
                                                                                   {"gyroScopeSettings"}),
    {"DateTimeData", dateAndTime},
    {"AppShortcutData", shortcutSwitch},
    settings<&TouchBlockerModel::unintentionalTouchBlockerData, &Tables::touchBlocker>("UnintentionalTouchBlockerData"),
    {"AppShortcutEnableData",
     shortcutSwitches,
     store<&ShortcutEnableBTModel::appShortcutEnableData, storeShortcutSwitches>,
     {.lists = {{"appShortcutEnableData", {.identity = {"userId", "appId"}}}}}}};

// These aren't part of what is sent for a whole profile. They go out only when a change is noted
// under their own type.
const QList<StoredMessage> others = {
    {"SystemAppData",
     addedApplications,
     store<&SystemAppModel::systemAppData, storeAddedApplications>,
     {.lists = {{"systemAppDetails", {.identity = {"id"}}}}, .wholes = {"shortCuts"}}},
    {"MacrosData",
     macros,
     store<&ShortcutBTModel::shortcutDataModel,
           [](Tables &tables, const auto &all) { return tables.macros.replaceAllMacros(all.shortcuts); }>,
     {.lists = {{"shortcuts", {.identity = {"id"}, .isNumbered = true}}}}},
    {"UserAppMacroData",
     [](const Question &about) {
         return all<UserAppMacroSyncModel>(about, about.tables.macros.fetchAllUserAppMacros());
     },
     store<&UserAppMacroSyncModel::userAppMacroModel,
           [](Tables &tables, const auto &all) { return tables.macros.replaceAllUserAppMacros(all); }>,
     {.lists = {{"userAppMacroModel", {.identity = {"userId", "applicationId", "keyCode", "type"}}}}}},
    {"MultiSwitchData",
     computers,
     store<&MultiSwitchDataModel::multiSwitchData, storeComputers>,
     {.wholes = {"multiSwitchData"}}},
    {"NavigationBarData", nullptr,
     replaceRows<&NavigationBarDataModel::navigationBarData, &NavigationsDBManager::navigationBar>}};

// An unknown type gives an empty entry rather than an error: its text is empty and its rules are
// the default ones. The entry is static, like the lists, so that the reference stays valid after
// the call.
const StoredMessage &messageOf(const QByteArray &dataType) {
    static const StoredMessage unknown;
    for (const QList<StoredMessage> *messages : {&ofNewProfile, &others})
        for (const StoredMessage &each : *messages)
            if (each.dataType == dataType)
                return each;
    return unknown;
}

} // namespace

QByteArrayList StoredMessages::ofProfile() {
    QByteArrayList types;
    for (const StoredMessage &each : ofNewProfile)
        types += each.dataType;
    return types;
}

QByteArrayList StoredMessages::ofBothSides() {
    QByteArrayList types;
    // Leaves out BrightnessData, VolumeData, DateTimeData and AppShortcutData, which have no
    // `store`. NavigationBarData is included though it has no text, and ofAllUsers() gives an
    // empty list for it.
    for (const StoredMessage &each : ofNewProfile + others)
        if (each.store)
            types += each.dataType;
    return types;
}

const ListRules &StoredMessages::rulesOf(const QByteArray &dataType) { return messageOf(dataType).rules; }

// Only for types from ofBothSides(): the others have no function to call here.
bool StoredMessages::store(Tables &tables, const Message &message) {
    return messageOf(message.dataType.toUtf8()).store(tables, message);
}

std::optional<QByteArrayList> StoredMessages::ofAllUsers(const QByteArray &dataType) const {
    const auto users = needs.tables.users.getAllUsers();
    if (users.failed())
        return std::nullopt;
    QByteArrayList all;
    for (const UserModel &user : users) {
        const auto one = text(dataType, *user.id);
        // One user whose text can't be made leaves the whole without a result. SettingsPush
        // compares these lists with the device's, where a missing user would look like a deletion.
        if (!one)
            return std::nullopt;
        // With two users, TrackpadData gives up to two texts, one for each row, but UserData gives
        // the same one twice, which is kept once.
        if (!one->isEmpty() && !all.contains(*one))
            all += *one;
    }
    return all;
}

std::optional<QByteArray> StoredMessages::text(const QByteArray &dataType, qint64 userId, qint64 appId) const {
    const StoredMessage &message = messageOf(dataType);
    // A type without a text function gives an empty text, not none, so that a sender takes it as
    // done instead of trying again.
    return message.text ? message.text({needs, needs.tables, display, output, dataType, userId, appId}) : QByteArray();
}

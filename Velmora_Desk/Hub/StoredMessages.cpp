#include "Hub/StoredMessages.h"

#include "Models/DeviceState.h"
#include "Models/MultiSwitch.h"
#include "Models/Personalize.h"
#include "Models/Resource.h"
#include "Models/Shortcuts.h"

namespace {

using Text = std::optional<QByteArray>;

constexpr qint64 standardBrightness = 50;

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
    return records.failed() ? Text() : toLine(Model{"create", about.dataType, records});
}

template <class Model, class Record>
Text one(const Question &about, const Found<Record> &record) {
    if (record.failed())
        return std::nullopt;
    return record.has_value() ? toLine(Model{"create", about.dataType, {*record}}) : QByteArray();
}

Text rapidTasks(const Question &about) {
    const auto tasks = about.tables.rapidActions.fetchTasks(about.userId, 0);
    Rows<RapidData> list{{}, tasks.error};
    for (const RapidTask &task : tasks)
        list += toRapidData(task.category, task.steps());
    return all<RapidDataSyncModel>(about, list);
}

Text dpi(const Question &about) {
    auto record = about.tables.dpi.fetchRecord(about.userId);
    if (record) {
        record->deviceId = about.needs.deviceIdentity();
        record->isDpiSettingsEnable = false;
        if (record->deviceId.isEmpty())
            return QByteArray();
    }
    return one<DpiDataModel>(about, record);
}

// Until the user chooses, the keyboard lies over the desktop.
Text keyboards(const Question &about) {
    auto rows = about.tables.keyboard.fetchAll();
    if (std::ranges::count(rows, about.userId, &KeyboardData::userId) == 0)
        rows += {about.userId, true};
    return all<KeyboardDataModel>(about, rows);
}

Text brightness(const Question &about) {
    const qint64 known = about.needs.hub.deviceBrightness;
    return toLine(BrightnessDataModel{"create",
                                      about.dataType,
                                      {{.userId = about.userId,
                                        .deviceBrightness = known > 0 ? known : standardBrightness,
                                        .lapBrightness = toPercent(about.display.brightness())}}});
}

Text volume(const Question &about) {
    return toLine(
        VolumeDataModel{"create",
                        about.dataType,
                        {{about.userId, toPercent(about.output.volume().value_or(0)), about.output.isMuted()}}});
}

Text shortcutSwitch(const Question &about) {
    const Found<bool> isOn = about.tables.appShortcuts.fetchIsEnabled(about.userId);
    if (isOn.failed())
        return std::nullopt;
    return toLine(AppShortcutBTModel{"update", about.dataType, {{about.userId, *isOn}}});
}

// Of the catalogue's applications and those that the user has added, here or on another computer.
QHash<qint64, QString> applicationNames(const Question &about) {
    static const auto catalogue = loadResourceJSON<ApplicationDataModel>("applicationData");
    QHash<qint64, QString> names;
    const auto added = about.tables.systemApps.getByUserId(about.userId);
    for (const ApplicationData &known : added ? added->systemAppDetails : QList<ApplicationData>())
        names.insert(known.id, known.name);
    for (const ApplicationData &known : catalogue ? catalogue->applications : QList<ApplicationData>())
        names.insert(known.id, known.name);
    return names;
}

// An application that isn't switched on has no row of its own there.
Text shortcutSwitches(const Question &about) {
    auto switches = about.tables.shortcutEnable.fetchAll(about.userId);
    const auto applications = about.tables.applications.fetchApplications(about.userId);
    if (!applications)
        return std::nullopt;
    const QHash<qint64, QString> names = applicationNames(about);
    for (const ApplicationDB &application : applications->applications)
        if (const qint64 id = application.applicationId; !std::ranges::count(switches, id, &ShortcutEnableData::appId))
            switches += {about.userId, id, names.value(id, "App " + QString::number(id)), false};
    if (about.appId == 0)
        return all<ShortcutEnableBTModel>(about, switches);
    switches.removeIf([&](const ShortcutEnableData &each) { return each.appId != about.appId; });
    return toLine(ShortcutEnableBTModel{"update", about.dataType, switches});
}

Text addedApplications(const Question &about) {
    auto added = about.tables.systemApps.getAllSystemAppData();
    added.removeIf([&](const SystemAppData &user) { return about.userId != 0 && user.userId != about.userId; });
    if (!added.isEmpty() || added.failed())
        return all<SystemAppModel>(about, added);
    logLine("#####-----DataCentralManager----No SystemAppData to send");
    return QByteArray();
}

Text macros(const Question &about) {
    const auto macros = about.tables.macros.fetchAllMacros();
    return one<ShortcutBTModel>(about, Found<ShortcutDataModel>{{{macros}}, macros.error});
}

Text computers(const Question &about) {
    const auto list = about.tables.multiSwitch.fetchAll();
    if (list.failed())
        return std::nullopt;
    return toLine(MultiSwitchDataModel{about.dataType, "create", {{list}}}, Slashes::Plain);
}

Text dateAndTime(const Question &about) {
    return toLine(DateTimeDataModel{"update", about.dataType, DateTimeData::of(about.needs.clock.now())});
}

// A message that carries the user's row of a table of settings.
template <class Model, auto Table>
Text settings(const Question &about) {
    return one<Model>(about, std::invoke(Table, about.tables).fetchRecord(about.userId));
}
template <class Model, auto Table>
Text gestures(const Question &about) {
    return one<Model>(about, std::invoke(Table, about.tables.navigations).fetchRecord(about.userId));
}

using Kinds = QList<std::pair<QByteArray, Text (*)(const Question &)>>;

const Kinds ofNewProfile = {
    {"UserData", [](const Question &about) { return all<UserBTModel>(about, about.tables.users.getAllUsers()); }},
    {"ApplicationData",
     [](const Question &about) {
         return all<ApplicationBTModel>(about, about.tables.applications.fetchAllApplications());
     }},
    {"PersonalizeData",
     [](const Question &about) {
         return all<PersonalizeSyncDataModel>(about, about.tables.personalize.getAllPersonalizeData());
     }},
    {"RapidData", rapidTasks},
    {"MouseClickData", settings<MouseClickModel, &Tables::mouseClick>},
    {"DPIData", dpi},
    {"DeviceSettingsData", settings<DeviceSettingsDataModel, &Tables::deviceSettings>},
    {"KeyboardData", keyboards},
    {"MicData", [](const Question &about) { return all<MicDataModel>(about, about.tables.mic.fetchAll()); }},
    {"BrightnessData", brightness},
    {"VolumeData", volume},
    {"TrackpadData", gestures<TrackpadDataModel, &NavigationsDBManager::trackpad>},
    {"HyperKeyData", gestures<HyperKeyDataModel, &NavigationsDBManager::hyperKey>},
    {"CornerSwipeData", gestures<CornerSwipeDataModel, &NavigationsDBManager::cornerSwipe>},
    {"GyroscopeData", gestures<GyroscopeDataModel, &NavigationsDBManager::gyroscope>},
    {"DateTimeData", dateAndTime},
    {"AppShortcutData", shortcutSwitch},
    {"UnintentionalTouchBlockerData", settings<TouchBlockerModel, &Tables::touchBlocker>},
    {"AppShortcutEnableData", shortcutSwitches}};

const Kinds others = {{"SystemAppData", addedApplications},
                      {"MacrosData", macros},
                      {"UserAppMacroData",
                       [](const Question &about) {
                           return all<UserAppMacroSyncModel>(about, about.tables.macros.fetchAllUserAppMacros());
                       }},
                      {"MultiSwitchData", computers}};

} // namespace

QByteArrayList StoredMessages::ofProfile() {
    QByteArrayList types;
    for (const auto &[dataType, text] : ofNewProfile)
        types += dataType;
    return types;
}

QByteArrayList StoredMessages::ofBothSides() {
    QByteArrayList types;
    for (const Kinds *kinds : {&ofNewProfile, &others})
        for (const auto &[dataType, text] : *kinds)
            if (!QByteArrayList{"BrightnessData", "VolumeData", "DateTimeData", "AppShortcutData"}.contains(dataType))
                types += dataType;
    return types;
}

std::optional<QByteArrayList> StoredMessages::ofAllUsers(const QByteArray &dataType) const {
    const auto users = needs.tables.users.getAllUsers();
    if (users.failed())
        return std::nullopt;
    QByteArrayList all;
    for (const UserModel &user : users) {
        const auto one = text(dataType, *user.id);
        if (!one)
            return std::nullopt;
        if (!one->isEmpty() && !all.contains(*one))
            all += *one;
    }
    return all;
}

std::optional<QByteArray> StoredMessages::text(const QByteArray &dataType, qint64 userId, qint64 appId) const {
    for (const Kinds *kinds : {&ofNewProfile, &others})
        for (const auto &[name, text] : *kinds)
            if (name == dataType)
                return text({needs, needs.tables, display, output, dataType, userId, appId});
    return QByteArray();
}

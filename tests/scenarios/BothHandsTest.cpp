/*
 * Changes things at random, through the window and through the messages of a virtual device, and
 * remembers the last value wanted for each. An act picks something still untouched in the round,
 * notes it in `wishes` and `story`, and carries it out on its side. After the round, `faults`
 * holds three views against each other: what the stored tables would send, what the device has,
 * and which switches are on screen. Messages are compared as flat facts, a path with slashes that
 * ends in `=` and the value. The tables must be open before the first comparison.
 */
#include "Base/MainQueue.h"
#include "device/AnsweringDevice.h"
#include "Facts.h"
#include "Hub/StoredMessages.h"
#include "Program.h"
#include "scenarios/driver/ScreenReader.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"
#include "support/TestDisplay.h"
#include "support/TestSound.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QRandomGenerator>
#include <QRegularExpression>

using namespace std::chrono_literals;

namespace {

// A variable that is set but holds no number gives 0 and not `otherwise`: with WALK_ROUNDS=many
// there would be no round at all.
int setting(const char *variable, int otherwise) {
    return qEnvironmentVariableIsSet(variable) ? qEnvironmentVariableIntValue(variable) : otherwise;
}

// A switch that moves no other one, on its screen here and in its message to and from the device.
struct Setting {
    Control screen;
    // `card` is null where the switch lies on the page itself. The other names are keys in the
    // message and must be spelled as there.
    const char *card, *name, *dataType, *list, *group, *field; // `group` has a slash for each level

    // For Keyboard Typing and user 1 this is
    // `DeviceSettingsData/deviceSettingsData/1/hapticSettings/hapticDetails/keyboardTypeing=`, to
    // which the caller adds `true` or `false`.
    QString fact(qint64 userId) const {
        return QString("%1/%2/%3/%4%5=").arg(dataType, list).arg(userId).arg(group, field);
    }
};
const QList<Setting> switches = {
    {"Settings", nullptr, "Keyboard Typing", "DeviceSettingsData", "deviceSettingsData",
     "hapticSettings/hapticDetails/", "keyboardTypeing"},
    {"Settings", nullptr, "Gyroscope Trigger", "DeviceSettingsData", "deviceSettingsData",
     "hapticSettings/hapticDetails/", "gyroscopeTrigger"},
    {ListItem("Nav Swipe"), "Track Pad Gestures", "2 Finger double tap", "TrackpadData", "trackpadData",
     "twoFingerGesture/", "twoFingerDoubleTap"},
    {ListItem("Nav Swipe"), "Track Pad Gestures", "2 Finger triple tap", "TrackpadData", "trackpadData",
     "twoFingerGesture/", "twoFingerTripleTap"},
    {ListItem("Nav Swipe"), "Corner Swipes", "Application Drawer", "CornerSwipeData", "cornerSwipeData",
     "topRightCornerSwipe/", "applicationDrawer"},
    {ListItem("Accessibility"), nullptr, "Unintentional Touch Blocker", "UnintentionalTouchBlockerData",
     "unintentionalTouchBlockerData", "", "isEnabled"},
};

// The value with what lies at this path changed.
QJsonValue changed(QJsonValue value, const QStringList &path, const std::function<QJsonValue(QJsonValue)> &change) {
    // The path is used up, so this is the value to change. For the path a, b the calls go into a,
    // then into b, and end here with the old value of b.
    if (path.isEmpty())
        return change(value);
    // What is not an object becomes an empty one, so a level that is missing is created on the
    // way.
    QJsonObject object = value.toObject();
    object[path[0]] = changed(object[path[0]], path.sliced(1), change);
    return object;
}

// The message with the entries of its list changed that have this value under this key.
void changeEntry(QJsonObject &message, const QString &list, const QString &key, const QJsonValue &value,
                 const std::function<void(QJsonObject &)> &change) {
    QJsonArray entries = message[list].toArray();
    for (QJsonValueRef entry : entries) {
        // Qt gives out copies of objects and arrays: the changed entry has to go back into the
        // array, and the array into the message, or the change is lost. If several entries match,
        // each is changed.
        QJsonObject object = entry.toObject();
        if (object[key] == value)
            change(object);
        entry = object;
    }
    message[list] = entries;
}

} // namespace

// The person at the computer and the one at the device, who may be the same, change the same lists and records at once,
// while the cable is pulled, the window is closed and writes fail. In each round, neither touches what the other has
// touched. When it has settled, the tables, the device and the screen must agree, and hold what was changed last. A
// long walk, or one through some of the families:
//
//     WALK_ROUNDS=500 WALK_SEED=7 WALK_FAMILIES=settings,tasks build/bin/ScenariosTests --gtest_filter='BothHands*'
class BothHandsTest : public testing::Test {
protected:
    using Act = void (BothHandsTest::*)();
    // Two acts on the same list, one through the window and one through a message of the device.
    struct Family {
        const char *name;
        Act person, device;
    };

    static QByteArray messageOf(const DeviceMemory &memory, const QString &dataType) {
        // The first line of that kind counts. Without one the result is empty, which parses to a
        // null document and so gives `factsOf` an empty object.
        for (const QByteArray &line : memory.messages)
            if (QJsonDocument::fromJson(line)["dataType"].toString() == dataType)
                return line;
        return {};
    }
    QStringList deviceFacts(const QString &dataType) const {
        return factsOf(QJsonDocument::fromJson(messageOf(device.memory(), dataType)).object());
    }

    // What the program would tell the device now, of each of its users.
    QStringList storedFacts(const QByteArray &dataType) {
        const CapturedLog quiet;
        const StoredMessages messages(
            {hub, *tables, constants, preferences, clock, main, main, [] { return "D1"; }, {}}, display, output);
        QStringList facts;
        // The text is used without a check, so ask only for kinds of message that exist for every
        // user.
        for (const UserModel &user : tables->users.getAllUsers())
            facts += factsOf(QJsonDocument::fromJson(*messages.text(dataType, *user.id)).object());
        // The messages of two users may share records. Sorted and without duplicates, their facts
        // form one list to hold against that of the device.
        facts.sort();
        facts.removeDuplicates();
        return facts;
    }

    // Of the profile in use: the other one may have a task or a widget of the same name.
    QStringList currentFacts(const QString &dataType) const { return deviceFacts(dataType).filter(ofCurrentUser()); }

    QRegularExpression ofCurrentUser() const {
        // A fact has the user as its third part, as in `RapidData/rapidData/1/`. The slash after
        // the number keeps user 1 from matching user 12.
        return QRegularExpression(QString("^\\w+/\\w+/%1/").arg(currentUser()));
    }
    qint64 currentUser() const {
        // Taken from what the device holds, not from the tables. The result is 0 as long as no
        // user there is marked as the default.
        for (const QJsonValue &user :
             QJsonDocument::fromJson(messageOf(device.memory(), "UserData"))["users"].toArray())
            if (user["isDefaultUser"].toBool())
                return user["id"].toInteger();
        return 0;
    }

    // Something that nobody has touched in this round.
    template <class T>
    std::optional<T> anyUntouched(const QList<T> &things, const std::function<QString(const T &)> &nameOf) {
        // The choice is marked as touched at once, so a later act of the same round can't get it.
        // When nothing is free, the result is empty and the act is left out, without a draw from
        // `random`.
        QList<T> free;
        for (const T &thing : things)
            if (!touched.contains(nameOf(thing)))
                free += thing;
        if (free.isEmpty())
            return std::nullopt;
        const T chosen = free[random.bounded(free.size())];
        touched += nameOf(chosen);
        return chosen;
    }
    std::optional<Setting> anySwitch() {
        return anyUntouched<Setting>(switches, [this](const Setting &each) { return each.fact(currentUser()); });
    }
    std::optional<QString> anyOf(const QStringList &names) {
        return anyUntouched<QString>(names, [](const QString &name) { return name; });
    }

    // A setting that the device doesn't hold counts as off.
    bool isOn(const Setting &each) const {
        return deviceFacts(each.dataType).contains(each.fact(currentUser()) + "true");
    }
    // From now on, and until somebody changes it again.
    void expect(const QString &dataType, const QString &thing, const QString &value) {
        // There is one wish for each thing, so a later one replaces the earlier. A thing that
        // starts with a slash is only the tail of a fact, such as `/rapidName=Made 3`, and is
        // looked for in the profile in use alone.
        story += thing + value;
        wishes.insert(thing, {dataType, value, thing.startsWith('/')});
    }

    // The settings have a menu of their own. Neither menu is shown until the device and the window are back.
    void open(const Control &screen) {
        const char *way = screen.name == "Accessibility" ? "Settings" : "Back";
        bool isShown = false;
        // Waits for either of the two and notes which it was. `isShown` is set anew at each try,
        // since only the last look tells whether the other menu has to be opened first.
        const auto seesWay = [&] {
            isShown = !reader.find(screen).isEmpty();
            return isShown || !reader.find(way).isEmpty();
        };
        if (eventually(seesWay) && !isShown)
            program.click(way);
        program.click(screen);
    }

    void personSwitches() {
        const auto chosen = anySwitch();
        if (!chosen)
            return;
        // Read before the click, as the device will have the new value soon after it.
        const bool wasOn = isOn(*chosen);
        story += "person:";
        open(chosen->screen);
        // The card may still be open from before; it is clicked only while the switch is out of
        // sight.
        if (chosen->card && reader.find(Switch(chosen->name)).isEmpty())
            program.click(chosen->card);
        // Asking for the old state makes sure that the click turns the switch the way that is
        // expected below.
        program.click(Switch(chosen->name).checked(wasOn));
        expect(chosen->dataType, chosen->fact(currentUser()), wasOn ? "false" : "true");
    }
    void deviceSwitches() {
        const auto chosen = anySwitch();
        if (!chosen)
            return;
        // The local hides the method of the same name, hence `this->`.
        const bool isOn = !this->isOn(*chosen);
        story += "device:";
        expect(chosen->dataType, chosen->fact(currentUser()), isOn ? "true" : "false");
        device.change(chosen->dataType, [&](QJsonObject &message) {
            changeEntry(message, chosen->list, "userId", currentUser(), [&](QJsonObject &entry) {
                // `hapticSettings/hapticDetails/` and `keyboardTypeing` give three steps. An empty
                // group leaves the field alone, as one step.
                const QStringList path = QString("%1%2").arg(chosen->group, chosen->field).split('/');
                entry = changed(entry, path, [&](const QJsonValue &) { return isOn; }).toObject();
            });
        });
    }

    // The names of the rapid tasks, as the device holds them.
    QStringList tasks() const {
        QStringList names;
        for (const QString &fact : currentFacts("RapidData"))
            if (fact.contains("/rapidName="))
                names += fact.section('=', 1);
        return names;
    }
    void expectTask(const QString &name, bool isThere) {
        // The name is part of the thing and not its value, so every task has a wish of its own. `
        // (gone)` is no text to look for: `lostOf` takes it as a sign that the task must be
        // missing.
        expect("RapidData", "/rapidName=" + name, isThere ? "" : " (gone)");
    }
    void personChangesTasks() {
        const QStringList all = tasks();
        const auto chosen = anyOf(all);
        if (!chosen)
            return;
        story += "person:";
        open(ListItem("Rapid Tasks"));
        program.hover(Control("Options of " + *chosen));
        // The person deletes when there are more than four tasks and copies otherwise; the device
        // removes one only from more than six. So the list neither runs dry nor grows without end.
        if (all.size() > 4) {
            program.click(Control("Delete " + *chosen));
            program.click("DELETE");
            expectTask(*chosen, false);
            return;
        }
        program.click(Control("Copy " + *chosen));
        // The name that the program will give the copy has to be foreseen. A copy of `Made 3
        // (Copy1)` is counted from `Made 3` again, and is `Made 3 (Copy2)` if that is the first
        // free number.
        const QString base = chosen->section(" (Copy", 0, 0);
        for (int number = 1;; ++number) {
            const QString copy = QString("%1 (Copy%2)").arg(base).arg(number);
            if (!all.contains(copy) && !touched.contains(copy)) {
                // The copy counts as touched too, or the device might remove it in the same round.
                touched += copy;
                return expectTask(copy, true);
            }
        }
    }
    void deviceChangesTasks() {
        story += "device:";
        const auto chosen = tasks().size() > 6 ? anyOf(tasks()) : std::nullopt;
        // `value_or` has its argument worked out in any case, so `made` goes up even when a task
        // is removed. Numbers may be skipped, but none is used twice.
        const QString name = chosen.value_or(QString("Made %1").arg(++made));
        touched += name;
        expectTask(name, !chosen);
        device.change("RapidData", [&](QJsonObject &message) {
            QJsonArray users = message["rapidData"].toArray(), kept;
            // Looked for among the tasks of every user, so that the new number is free in the
            // other profile too. Without any task the first gets 1.
            qint64 highest = 0;
            for (const QJsonValue &user : std::as_const(users)) {
                for (const QJsonValue &task : user["rapidDetails"].toArray())
                    highest = std::max(highest, task["rapidId"].toInteger());
                // An entry is judged by its first task alone: the list has an entry for each task,
                // as the one added below, and dropping it drops just that task. A new name matches
                // none, so then everything is kept.
                if (user["userId"] != currentUser() || user["rapidDetails"][0]["rapidName"] != name)
                    kept += user;
            }
            if (!chosen)
                kept += QJsonObject{{"userId", currentUser()},
                                    {"rapidDetails", QJsonArray{QJsonObject{{"rapidId", highest + 1},
                                                                            {"rapidName", name},
                                                                            {"rapidCategoryId", 1},
                                                                            {"rapidActions", QJsonArray()}}}}};
            message["rapidData"] = kept;
        });
    }

    // The widgets that come and go, by their titles here and their names there.
    static inline const QMap<QString, QString> widgets = {{"Audio", "Audio1x1Widget"},
                                                          {"Lock", "DesktopLock1x1Widget"},
                                                          {"Calculator", "Calculator1x1Widget"},
                                                          {"Esc", "EscKey1x1Widget"}};
    bool isPlaced(const QString &title) const {
        // The title must be a key of `widgets`: any other gives an empty name, which would match
        // whatever widget there is.
        return !currentFacts("PersonalizeData").filter("/widgetName=" + widgets[title]).isEmpty();
    }
    void expectWidget(const QString &title, bool isThere) {
        expect("PersonalizeData", "/widgetName=" + widgets[title], isThere ? "" : " (gone)");
    }
    void personChangesHome() {
        const auto title = anyOf(widgets.keys());
        if (!title)
            return;
        story += "person:";
        // Asked before the click, because it decides between adding and deleting and also what is
        // expected afterwards.
        const bool wasPlaced = isPlaced(*title);
        open(ListItem("Personalize"));
        if (wasPlaced) {
            program.hover(Control(*title + " on grid"));
            program.click(Control("Delete " + *title));
        } else {
            program.click("Widgets");
            program.click(Control("Add " + *title));
        }
        expectWidget(*title, !wasPlaced);
    }
    void deviceChangesHome() {
        const auto title = anyOf(widgets.keys());
        if (!title)
            return;
        story += "device:";
        const bool wasPlaced = isPlaced(*title);
        expectWidget(*title, !wasPlaced);
        device.change("PersonalizeData", [&](QJsonObject &message) {
            changeEntry(message, "personalizeModel", "userId", currentUser(), [&](QJsonObject &home) {
                // Cells are gathered from every widget of this home, as a large one covers
                // several.
                QList<qint64> taken;
                QJsonArray kept;
                for (const QJsonValue &item : home["layouts"].toArray()) {
                    for (const QJsonValue &cell : item["layoutId"].toArray())
                        taken += cell.toInteger();
                    if (item["widgetName"] != widgets[*title])
                        kept += item;
                }
                // The lowest cell that is free, counted from 1: with 1, 2 and 4 taken it is 3. It
                // is used only when the widget is added.
                qint64 free = 1;
                while (taken.contains(free))
                    ++free;
                if (!wasPlaced)
                    kept += QJsonObject{{"layoutId", QJsonArray{free}}, {"widgetType", "widget"},
                                        {"widgetSize", "1x1"},          {"widgetName", widgets[*title]},
                                        {"applications", QJsonArray()}, {"userId", currentUser()}};
                home["layouts"] = kept;
            });
        });
    }

    // The applications whose shortcuts the device shows or not.
    void personSwitchesApplication() {
        const auto name = anyOf({"Google Chrome", "Safari", "Microsoft Word"});
        if (!name)
            return;
        story += "person:";
        const QString thing = applicationFact(*name);
        const bool wasOn = deviceFacts("AppShortcutEnableData").contains(thing + "true");
        open(ListItem("Applications"));
        program.click(ListItem(*name));
        // As with the other switches, only one that still shows the old state will do.
        program.click(Switch("Enable Control / Shortcut").checked(wasOn));
        expect("AppShortcutEnableData", thing, wasOn ? "false" : "true");
    }
    void deviceSwitchesApplication() {
        const auto name = anyOf({"Google Chrome", "Safari", "Microsoft Word"});
        if (!name)
            return;
        story += "device:";
        const QString thing = applicationFact(*name);
        const bool isOn = !deviceFacts("AppShortcutEnableData").contains(thing + "true");
        expect("AppShortcutEnableData", thing, isOn ? "true" : "false");
        device.change("AppShortcutEnableData", [&](QJsonObject &message) {
            // The same application may be listed for several users, so the user is checked inside;
            // the entries of the others go back as they were.
            changeEntry(message, "appShortcutEnableData", "appName", *name, [&](QJsonObject &entry) {
                if (entry["userId"] == currentUser())
                    entry["isEnabled"] = isOn;
            });
        });
    }
    QString applicationFact(const QString &name) const {
        // The application's own fact serves to find its entry: the last part, `appName=Safari`, is
        // cut off and `isEnabled=` put in its place. The device must know the application, or no
        // path is left in front.
        const QString fact = deviceFacts("AppShortcutEnableData").filter("/appName=" + name).value(0);
        return fact.section('/', 0, -2) + "/isEnabled=";
    }

    // The person renames Alice, who is there from the start, and the device renames Bob.
    void makeSecondProfile() {
        program.click("User Profile");
        program.click("New");
        program.type("Your Name", "Bob");
        program.press("Return");
        program.click("User Profile");
        program.click(ListItem("Alice"));
        // The rounds work in Alice's profile, so she has to be in use again before the first one.
        EXPECT_TRUE(program.sees("Home Screen"));
        EXPECT_TRUE(eventually([this] { return faults().isEmpty(); })) << "The device doesn't get the new profile.";
    }
    void personRenamesProfile() { rename("Alice", true); }
    void deviceRenamesProfile() { rename("Bob", false); }
    void rename(const QString &base, bool byPerson) {
        // Finds the base with or without a number behind it, so no other profile may have a name
        // that begins alike.
        const QStringList names = deviceFacts("UserData").filter("/name=" + base);
        // The base is what gets marked as touched, since the full name changes with each renaming.
        // A profile is thus renamed once in a round at most.
        if (names.isEmpty() || !anyOf({base}))
            return;
        // With `/name=Alice3` on the device and `made` at 4, the old name is `Alice3` and the new
        // one `Alice5`.
        const QString old = names[0].section('=', 1), now = base + QString::number(++made);
        story += byPerson ? "person:" : "device:";
        if (byPerson) {
            open("User Profile");
            program.click(Control("Edit " + old));
            // The field has to show the old name before it is typed over, and the whole new one
            // before Return takes it.
            EXPECT_TRUE(program.reads("Your Name", old));
            program.type("Your Name", now);
            EXPECT_TRUE(program.reads("Your Name", now));
            program.press("Return");
        } else {
            device.change("UserData", [&](QJsonObject &message) {
                changeEntry(message, "users", "name", old, [&](QJsonObject &user) { user["name"] = now; });
            });
        }
        // The part before `=` stays the same when the name changes, so the next renaming replaces
        // this wish.
        expect("UserData", names[0].section('=', 0, 0) + '=', now);
    }

    static inline const QList<Family> families = {
        {"settings", &BothHandsTest::personSwitches, &BothHandsTest::deviceSwitches},
        {"tasks", &BothHandsTest::personChangesTasks, &BothHandsTest::deviceChangesTasks},
        {"home", &BothHandsTest::personChangesHome, &BothHandsTest::deviceChangesHome},
        {"applications", &BothHandsTest::personSwitchesApplication, &BothHandsTest::deviceSwitchesApplication},
        {"profiles", &BothHandsTest::personRenamesProfile, &BothHandsTest::deviceRenamesProfile},
    };

    // Both hands, or only one and then a disturbance: what two sides have changed while they were apart, they can't
    // both keep.
    void round(const QList<Family> &walked) {
        touched.clear();
        // If the device takes something back that it has only just got, that looks like an echo from before.
        std::this_thread::sleep_for(1500ms);
        const Family family = walked[random.bounded(walked.size())];
        story += QString("\n%1:").arg(family.name);
        // Of a hundred, 60 are for both hands, and 10 each for a change by the person and a pulled
        // cable, one by the device and a pulled cable, one by the device and a closed window, and
        // a failing write. A 75, for example, lets the device change something and then pulls the
        // cable.
        const int chance = random.bounded(100);
        if (chance < 60) {
            // One to three turns, with the device first in each. The person's click thus often
            // meets a change that is still on its way.
            for (int acts = 1 + random.bounded(3); acts > 0; --acts) {
                (this->*family.device)();
                (this->*family.person)();
            }
        } else if (chance < 70) {
            (this->*family.person)();
            EXPECT_TRUE(eventually([this] { // until then, the click may be lost with the screen
                return lostOf([this](const QString &dataType) { return storedFacts(dataType.toUtf8()); }).isEmpty();
            }));
            pullCable();
        } else if (chance < 80) {
            (this->*family.device)();
            pullCable();
        } else if (chance < 90) {
            (this->*family.device)();
            closeWindow();
        } else {
            story += "a write fails";
            // Takes SQLite's write lock on a second connection, so the program can read but not
            // write. It must be held before the device changes anything and until the program
            // reports that it is syncing, or the write might just succeed. Only the rollback lets
            // the sync complete.
            ASSERT_TRUE(db->run("BEGIN IMMEDIATE;"));
            (this->*family.device)();
            EXPECT_TRUE(program.says("Sync phase → syncing"));
            EXPECT_TRUE(db->run("ROLLBACK;"));
            EXPECT_TRUE(program.says("Sync phase → completed"));
        }
    }
    void pullCable() {
        story += "the cable is pulled";
        device.unplug();
        // From 0 to 1499 ms, so the device may be back almost at once.
        std::this_thread::sleep_for(std::chrono::milliseconds(random.bounded(1500))); // a real cable, a real hand
        device.plug();
        // Until the program notices, the old window still takes clicks.
        EXPECT_TRUE(program.says("Connection status = false"));
        EXPECT_TRUE(program.says("Connection status = true"));
        // The round may be judged only after this, when both sides have exchanged what they hold.
        EXPECT_TRUE(program.says("Sync phase → completed"));
    }
    void closeWindow() {
        story += "the window is closed and opened";
        program.closeWindow();
        // Closing the window doesn't end the program, which goes on in the background. Opened
        // before that is reported, the window might not have been gone at all.
        EXPECT_TRUE(program.says("Background mode ON"));
        EXPECT_TRUE(program.startAgain());
    }

    // Which of the changes are not there. `allFacts` tells what there is, by the kind of message.
    QStringList lostOf(const std::function<QStringList(const QString &dataType)> &allFacts) const {
        const QRegularExpression ofProfile = ofCurrentUser();
        QStringList lost;
        for (const auto &[thing, wish] : wishes.asKeyValueRange()) {
            // For a task that is gone, the fact is `/rapidName=Made 3` without the mark; for a
            // switch it is the path with `true` or `false` behind it.
            const bool isGone = wish.value == " (gone)";
            const QString fact = thing + (isGone ? QString() : wish.value);
            QStringList facts = allFacts(wish.dataType);
            if (wish.isOfProfile)
                facts = facts.filter(ofProfile);
            // A wish is lost in two cases: the fact is there though it should be gone, or missing
            // though it should be there. As the fact includes the key, `/rapidName=Made 3` is not
            // met by a task called `Made 13`.
            if (std::ranges::any_of(facts, [&](const QString &each) { return each.endsWith(fact); }) == isGone)
                lost += "lost: " + thing + wish.value;
        }
        return lost;
    }

    // What is not as it should be; empty when all is well.
    QStringList faults() {
        QStringList all;
        for (const char *dataType :
             {"UserData", "ApplicationData", "PersonalizeData", "RapidData", "DeviceSettingsData", "TrackpadData",
              "CornerSwipeData", "HyperKeyData", "GyroscopeData", "UnintentionalTouchBlockerData", "MouseClickData",
              "DPIData", "MicData", "KeyboardData", "AppShortcutEnableData"})
            all += differences(storedFacts(dataType), deviceFacts(dataType));
        // Both sides may agree on an old value, which the comparison above can't tell; the wishes
        // can.
        all += lostOf([this](const QString &dataType) { return deviceFacts(dataType); });
        // Looks for the switch in the wrong state, because most are not on the page that is open,
        // and one out of sight is no fault.
        for (const Setting &each : switches)
            if (reader.find(Switch(each.name).checked(!isOn(each))).size() == 1)
                all += QString("shown wrongly: ") + each.name;
        return all;
    }

    struct Wish {
        // `value` is what follows the `=` of the fact, or ` (gone)`. It is empty where the thing
        // already has the whole fact in it.
        QString dataType, value;
        bool isOfProfile = false; // the thing is named alike in every profile
    };

    // By default, both hands are at four of the families, with a pulled cable in between.
    QRandomGenerator random{quint32(setting("WALK_SEED", 8))};
    QStringList touched; // in this round
    // Unlike `touched`, these stay from round to round: what was changed in the first must still
    // stand after the last.
    QMap<QString, Wish> wishes;
    QStringList story;
    // Counts on through the whole walk, for tasks and profiles alike, so that a name made up here
    // is new.
    int made = 0;

    // For the messages that tell what is stored.
    TestClock clock;
    MainQueue main;
    TestDisplay display;
    TestSoundOutput output;
    // Stands before the preferences, whose path is made from it, and so outlives them.
    const QTemporaryDir folder;
    AppConstants constants;
    Preferences preferences{folder.filePath("preferences.ini")};
    DataCentralManager hub{main, [](const QByteArray &) {}};

    VirtualBus bus;
    AnsweringDevice device{bus};
    Program program;
    const ScreenReader reader;

    // The program's own. To close it would lock it for a moment, in which a change of the person fails.
    std::optional<DBCentralManager> db;
    // Built on `db` and declared after it, so that it goes first. Both stay empty until the
    // program has started and its database can be opened.
    std::optional<Tables> tables;
};

TEST_F(BothHandsTest, KeepWhatEitherHasChanged) {
    const QStringList names =
        qEnvironmentVariable("WALK_FAMILIES", "settings,tasks,home,applications,profiles").split(',');
    // Names that are not known are passed over; the walk fails only when none is left.
    QList<Family> walked;
    for (const Family &family : families)
        if (names.contains(family.name))
            walked += family;
    ASSERT_FALSE(walked.isEmpty()) << "There is no such family.";

    program.startAtHome(device);
    {
        const CapturedLog quiet;
        // The database is opened after the program has started, and before the second profile is
        // made, since the wait there already reads the tables.
        db.emplace(program.database());
        tables.emplace(*db, clock);
    }
    makeSecondProfile();
    // Ends with the first failure, as later rounds would only stumble over what that one has left
    // behind.
    for (int rounds = setting("WALK_ROUNDS", 5); rounds > 0 && !HasFailure(); --rounds) {
        round(walked);
        // Keeps the faults of the last try, so that the message tells what was still wrong when
        // the time was up.
        QStringList left;
        if (!eventually([&] { return (left = faults()).isEmpty(); }))
            ADD_FAILURE() << qUtf8Printable(left.join('\n')) << "\nafter:" << qUtf8Printable(story.join("\n  "));
    }
    EXPECT_TRUE(program.quit());
}

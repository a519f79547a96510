/*
 * Plays a device against the hub, its tables and the classes that keep the two sides alike. Lines
 * go in through the hub, what it sends is gathered in sent, and time passes when a test advances
 * the clock. A connection begins when the receiver becomes active; a DeviceData report then tells
 * whether the device has data and whether it is in step, and the lists between two such reports
 * make up a sync. A device is known once such a sync has been stored completely. The tests pull
 * the cable, let stores fail, empty or flash the device and change both sides at once, to show
 * what is kept, deleted or sent again.
 */
#include "Base/MainQueue.h"
#include "Base/SerialQueue.h"
#include "Hub/DefaultRapidTasksManager.h"
#include "Hub/DeviceImages.h"
#include "Hub/LevelsFromDevice.h"
#include "Hub/ProfilePush.h"
#include "Models/DeviceState.h"
#include "Platform/Files/Places.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"
#include "support/TestDatabase.h"
#include "support/TestDisplay.h"
#include "support/TestSound.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QJsonDocument>

#include <future>

// The hub with its tables, and a device that is played by the test.
class SyncTest : public testing::Test {
protected:
    SyncTest() {
        hub.setReceiverActive(ReceiverType::usb, true);
        settle();
    }

    // What a line has queued is settled before the caller goes on. A test that needs two lines
    // without a pause between them calls the hub itself.
    void receive(const QByteArray &line) {
        hub.processReceivedMessage(line);
        settle();
    }
    // The receiver goes off first, so that one connection ends before the next begins. The
    // identity changes in between, while no device is there to be asked for it.
    void connectAnew(const QString &device) {
        hub.setReceiverActive(ReceiverType::usb, false);
        settle();
        identity = device;
        hub.setReceiverActive(ReceiverType::usb, true);
        settle();
    }
    // The place on the bus stays the same here, so the device counts as one that has merely
    // reconnected; comeBack() is for one that was away. With inStep "false" it is about to send
    // everything again.
    void replug(const QString &device, const char *inStep = "true") {
        connectAnew(device);
        deviceHolds("true", inStep);
    }
    // It has been away from the bus meanwhile.
    void comeBack(const QString &device, const char *hasData) {
        // The higher number of the visit tells a device that was away from the bus from one that
        // has stayed there. One argument serves for both flags, so an empty device is also one
        // that is not in step.
        ++place.visit;
        connectAnew(device);
        deviceHolds(hasData, hasData);
    }
    // The two flags are put in as bare JSON words, so they are passed as the texts "true" and
    // "false". The version has blanks around it, and a test expects it without them.
    static QByteArray report(const char *available, const char *inStep) {
        return QByteArray(R"({"method":"update","dataType":"DeviceData","dataAvailable":AVAILABLE,"dataSyncDone":DONE,)"
                          R"("deviceDetails":{"deviceId":"D1","deviceName":"Velmora","appVersion":" 2.1 "}})")
            .replace("AVAILABLE", available)
            .replace("DONE", inStep);
    }
    void deviceHolds(const char *available, const char *inStep) { receive(report(available, inStep)); }
    // Takes the messages out of sent, so each call tells what has gone out since the one before.
    // Whoever wants to look into the messages must do so before calling this.
    QStringList sentTypes() {
        QStringList types;
        for (const QByteArray &line : std::exchange(sent, {}))
            types += QJsonDocument::fromJson(line)["dataType"].toString();
        return types;
    }

    // User 7, the default one, whose list still calls this computer "Old desk". Some tests edit
    // this text, so they depend on its last two brackets and on ":7" standing in it just once.
    const QByteArray alice = R"({"method":"create","dataType":"UserData","users":[{"id":7,"name":"Alice",)"
                             R"("isDefaultUser":true,"deviceList":[{"pcType":"mac","pcName":"Old desk",)"
                             R"("connectivityType":"ble","deviceID":"D1","deviceName":"Velmora"}]}]})";

    TestDatabase file;
    CapturedLog log;
    TestClock clock;
    MainQueue main;
    AppConstants constants;
    TestDisplay display;
    TestSoundOutput output;
    DBCentralManager db{file.path};
    Tables tables{db, clock};
    Preferences preferences{file.folder.filePath("preferences.ini")};
    // The functions in needs read identity, place and flashed whenever they are called. A test
    // plays another device by assigning these fields, and nothing has to be built again.
    QString identity = "D1";
    BusPlace place{"1-2", 1};
    QString flashed = "none";
    QList<QByteArray> sent;
    DataCentralManager hub{main, [this](const QByteArray &line) { sent += line; }};
    const DeviceSync::Needs needs{.hub = hub,
                                  .tables = tables,
                                  .constants = constants,
                                  .preferences = preferences,
                                  .clock = clock,
                                  .main = main,
                                  .worker = worker,
                                  .deviceIdentity = [this] { return identity; },
                                  .computerName = "Desk",
                                  .devicePlace = [this] { return place; },
                                  .isBeingFlashed = [this](const QString &device) { return device == flashed; }};
    DeviceSync sync{needs};
    SerialQueue worker{"test"};
    // These three get a reference to sync, so they are declared after it and destroyed before it.
    LevelsFromDevice levels{needs, sync, display, output};
    SettingsPush changes{needs, sync, display, output};
    ProfilePush push{needs, sync, changes};
};

TEST_F(SyncTest, ADeviceWithDataReplacesWhatWasHere) {
    // Leaves something of four kinds behind: a user, a row of user 1, a preference and a picture.
    // The first report of a device with data that is not in step must delete them all before its
    // own rows arrive.
    tables.users.insertUser({.name = "Old"});
    tables.touchBlocker.upsert(1, true);
    preferences.setValue("selectedAccuracy", "Accurate");
    QFile picture(Places::imageFolder() + "/1-wallpaper-old.png");
    ASSERT_TRUE(picture.open(QFile::WriteOnly));

    deviceHolds("true", "false");
    EXPECT_EQ(sync.syncPhase(), DeviceSyncPhase::syncing);
    EXPECT_FALSE(picture.exists());
    EXPECT_EQ(preferences.value<QString>("selectedAccuracy"), "");
    EXPECT_EQ(tables.touchBlocker.recordExists(1), false);

    // The home screen comes before the user that it belongs to, so it waits. It comes with one of a deleted profile.
    receive(R"({"method":"create","dataType":"PersonalizeData","personalizeModel":[)"
            R"({"userId":6,"bgImage":"prism","font":"Roboto","layouts":[]},)"
            R"({"userId":7,"bgImage":"prism","font":"Roboto","layouts":[]}]})");
    receive(alice);
    receive(
        R"({"method":"create","dataType":"KeyboardData","keyboardData":[{"userId":7,"desktopKeyboardOverlay":true}]})");
    deviceHolds("true", "false"); // a repetition deletes nothing
    EXPECT_EQ(constants.currentUser()->name, "Alice");
    EXPECT_FALSE(sync.isKnownDevice("D1")) << "if the cable is pulled now, the device must send everything again";
    EXPECT_TRUE(tables.keyboard.fetch(7));
    EXPECT_EQ(tables.personalize.fetchPersonalizeData(7)->bgImage, "prism");

    // The report of being in step ends the sync. Now the device gets the time and the
    // applications, "Old desk" is replaced by the name of this computer, and D1 becomes known, so
    // it need not send everything again next time.
    sent.clear();
    deviceHolds("true", "true");
    EXPECT_EQ(sync.syncPhase(), DeviceSyncPhase::completed);
    EXPECT_EQ(sentTypes(), QStringList({"DateTimeData", "ApplicationData"}));
    EXPECT_EQ(tables.users.getUserById(7)->deviceList[0].pcName, "Desk");
    EXPECT_TRUE(sync.isKnownDevice("D1"));
    EXPECT_EQ(sync.reportedDeviceAppVersion(), "2.1");
    EXPECT_TRUE(sync.latestDeviceData()->dataSyncDone);

    constants.setCurrentUser(std::nullopt); // as when the program starts
    deviceHolds("true", "true");
    // The report has brought back the current user from the tables, without any list being sent
    // again.
    EXPECT_EQ(constants.currentUserId(), 7);
}

TEST_F(SyncTest, WhatIsThisComputersOwnStaysWhileAProfileDoes) {
    // A preference and a minute of screen time stand for what belongs to this computer. A sync
    // that begins anew replaces the rows of the device, but must spare these two as long as one of
    // the profiles remains.
    const auto isThere = [&] {
        return preferences.value<QString>("selectedAccuracy") == "Standard" &&
               tables.screenTime.dayReport("2026-03-14")->active_seconds == 60;
    };
    const auto users = [](const QByteArray &list) -> QByteArray {
        return R"({"method":"create","dataType":"UserData","users":[)" + list + "]}";
    };
    const QByteArray bob = R"({"id":9,"name":"Bob","isDefaultUser":false,"deviceList":[]})";
    // Chopping two characters takes the closing brackets off the message, so that Bob can follow
    // Alice in the same list.
    receive(alice.chopped(2) + ',' + bob + "]}");
    deviceHolds("true", "true");
    preferences.setValue("selectedAccuracy", "Standard");
    tables.screenTime.addActiveSeconds("2026-03-14", 9, 60);

    receive(users(bob)); // the device has deleted Alice, who alone had been used with it
    EXPECT_TRUE(sync.isKnownDevice("D1"));
    replug("D1", "false");
    receive(users(bob));
    deviceHolds("true", "true");
    EXPECT_TRUE(isThere());

    // D1 is to be flashed, but first it reconnects and syncs once more with its data. When D2 then
    // appears on a later visit, it is taken for D1 under a new number, so what is this computer's
    // own stays.
    ASSERT_TRUE(sync.prepareErasure("D1"));
    replug("D1", "false");
    receive(users(bob));
    deviceHolds("true", "true");
    ++place.visit;
    replug("D2", "false");
    EXPECT_TRUE(isThere()) << "a flash has erased its number, but not its data";
    receive(users(bob));
    deviceHolds("true", "true");

    // No flash explains D3, so it is another device, and what belonged to this computer alone goes
    // as well.
    replug("D3", "false");
    EXPECT_FALSE(isThere());
}

TEST_F(SyncTest, PicturesGoWithTheirUserAndThoseThatAreDueWaitForTheirDevice) {
    // The test compares the content of the whole folder, so it must begin empty.
    DeviceImages::clear(false);
    const auto pictures = [] { return QDir(Places::imageFolder()).entryList(QDir::Files, QDir::Name).join(' '); };
    const auto add = [this](const QStringList &names) {
        for (const QString &name : names)
            sync.storeImage("picture", name);
    };
    deviceHolds("true", "true");
    receive(R"({"method":"create","dataType":"UserData","users":[{"id":1,"name":"Bob","isDefaultUser":true,)"
            R"("deviceList":[]},{"id":7,"name":"Alice","isDefaultUser":false,"deviceList":[]}]})");
    // The first three names belong to user 1 and go once the list holds Alice alone. The fourth
    // begins with a 1 too, but its number is 17: the number must be compared up to its separator,
    // not as a beginning of the name.
    add({"1-wallpaper-a.png", "1-appIcon-7.png", "1_7.png", "17-wallpaper-a.png", "7-wallpaper-a.png"});
    receive(alice);
    EXPECT_EQ(pictures(), "17-wallpaper-a.png 7-wallpaper-a.png");

    // A file ending in .due marks the picture beside it as one that the device still has to get. A
    // sync that begins anew spares such a pair, as the device can't send that picture. An empty
    // device clears the folder completely.
    add({"7-wallpaper-new.png", "7-wallpaper-new.png.due"});
    deviceHolds("true", "false");
    EXPECT_EQ(pictures(), "7-wallpaper-new.png 7-wallpaper-new.png.due") << "the device sends all others again";
    deviceHolds("false", "false");
    EXPECT_EQ(pictures(), "") << "a new profile would get them";
}

TEST_F(SyncTest, AUserWhoCannotBeDeletedKeepsTheirPictures) {
    DeviceImages::clear(false);
    receive(alice);
    ASSERT_TRUE(sync.storeImage("picture", "7-wallpaper-a.png"));
    // The comma runs the store and then returns false, so the transaction is rolled back and Alice
    // is in the table again. Her picture is a file, which no rollback brings back, so it may be
    // deleted only once the deletion of its user is certain.
    sync.storeThrough = [this](const Message &message, const auto &store) {
        return tables.db.transaction([&] { return store(message), false; });
    };
    receive(R"({"method":"create","dataType":"UserData","users":[]})");
    EXPECT_TRUE(tables.users.getUserById(7));
    EXPECT_TRUE(QFile::exists(Places::imageFolder() + "/7-wallpaper-a.png"));
}

TEST_F(SyncTest, AStoreThatFailsKeepsTheSyncUnfinished) {
    // Three ways to lose something during a sync: a list that the read-only database refuses,
    // levels that it refuses at a later moment, and a picture whose name of more than 300
    // characters is longer than common file systems take.
    const std::function<void()> failures[] = {
        [&] {
            db.run("PRAGMA query_only = 1;");
            receive(R"({"method":"create","dataType":"KeyboardData","keyboardData":[]})");
            db.run("PRAGMA query_only = 0;");
        },
        [&] {
            db.run("PRAGMA query_only = 1;"); // the levels are stored later than the rest
            receive(R"({"method":"create","dataType":"VolumeData","volumeData":[{"userId":7,"lapVolume":20,)"
                    R"("lapMuted":false}]})");
            db.run("PRAGMA query_only = 0;");
        },
        [&] { EXPECT_FALSE(sync.storeImage("picture", QString(300, 'x') + ".png")); }};
    for (const auto &fail : failures) {
        // Each round is a connection of its own, so the failure of one isn't carried into the
        // next.
        sync.beginConnection();
        deviceHolds("true", "false");
        receive(alice);
        fail();
        // The report comes twice, since repeating it must not finish a sync in which something was
        // lost. The phase stays at syncing, nothing is sent and D1 stays unknown.
        deviceHolds("true", "true");
        deviceHolds("true", "true");
        EXPECT_EQ(sync.syncPhase(), DeviceSyncPhase::syncing);
        EXPECT_EQ(sentTypes(), QStringList());
        EXPECT_FALSE(sync.isKnownDevice("D1"));
    }
    // The same messages without a failure do finish the sync, so it was the lost store that held
    // back the rounds above.
    sync.beginConnection();
    deviceHolds("true", "false");
    receive(alice);
    deviceHolds("true", "true");
    EXPECT_TRUE(sync.isKnownDevice("D1"));
}

// The device has something that is not here: what is here must not replace it.
TEST_F(SyncTest, AfterAStoreThatFailsInStepNothingIsSentBackAndTheDeviceGivesEverythingAgain) {
    int toldToBeginAnew = 0;
    QObject::connect(&sync, &DeviceSync::missedDataCanCome, [&] { ++toldToBeginAnew; });
    receive(alice);
    deviceHolds("true", "true");
    EXPECT_TRUE(sync.isKnownDevice("D1"));
    sent.clear();

    // D1 is in step when this list fails to be stored. The signal to begin anew doesn't come at
    // once but within the next two seconds, when the database can be written again.
    db.run("PRAGMA query_only = 1;");
    receive(R"({"method":"create","dataType":"RapidData","rapidData":[]})");
    EXPECT_EQ(toldToBeginAnew, 0);
    db.run("PRAGMA query_only = 0;");
    clock.advance(2s);
    EXPECT_EQ(toldToBeginAnew, 1);
    EXPECT_FALSE(sync.isKnownDevice("D1"));
    // D1 is no longer known, so neither a change nor a message given straight to the hub goes out.
    // Otherwise the list here, which lacks what failed, would replace the better one on the
    // device.
    changes.changed("RapidData", 7);
    settle();
    EXPECT_FALSE(hub.send(UserBTModel{"create", "UserData"}));
    EXPECT_EQ(sentTypes(), QStringList());

    // A new connection that brings everything lifts this. The tables then match the device, and it
    // gets the two usual messages at the end of a sync.
    hub.setReceiverActive(ReceiverType::usb, false);
    hub.setReceiverActive(ReceiverType::usb, true);
    settle();
    deviceHolds("true", "false");
    receive(alice);
    deviceHolds("true", "true");
    EXPECT_TRUE(sync.isKnownDevice("D1"));
    EXPECT_EQ(sentTypes(), QStringList({"DateTimeData", "ApplicationData"}));
}

TEST_F(SyncTest, DataFromABackupGivesWayToThatOfTheDevice) {
    receive(alice);
    deviceHolds("true", "true");
    // This row stands for data that the device lacks. Once the database is marked as not whole, D1
    // is unknown and changes stay here. The next full sync deletes the row, and no list from the
    // device brings it back.
    tables.keyboard.upsert({7, true});
    db.setWhole(false); // so it finds the file when it opens it
    EXPECT_FALSE(sync.isKnownDevice("D1"));
    sent.clear();
    changes.changed("KeyboardData", 7);
    settle();
    EXPECT_EQ(sentTypes(), QStringList()) << "the device may have a later one";
    replug("D1", "false");
    receive(alice);
    deviceHolds("true", "true");
    EXPECT_TRUE(sync.isKnownDevice("D1"));
    EXPECT_FALSE(tables.keyboard.fetch(7));
}

// The program was ended in the middle of a sync, and has been started again.
TEST_F(SyncTest, TheRestOfAnEarlierSyncEndsNoneAndTheDeviceBeginsAnew) {
    // The receiver is off, so these lines are the end of a sync that an earlier run had begun. Its
    // beginning is missing here, and the report of being in step must therefore finish nothing.
    hub.setReceiverActive(ReceiverType::usb, false);
    settle();
    receive(alice);
    deviceHolds("true", "true");
    EXPECT_EQ(sentTypes(), QStringList()) << "the device has not met this program yet";
    EXPECT_FALSE(sync.isKnownDevice("D1"));

    hub.setReceiverActive(ReceiverType::usb, true);
    settle();
    deviceHolds("true", "false");
    receive(alice);
    // Another connection begins after the users have come, which cuts this sync off. The next
    // report still belongs to the old one, so it gets the time but doesn't make D1 known. That
    // takes a report that opens a sync, the lists, and one that ends it.
    sync.beginConnection();
    deviceHolds("true", "true");
    EXPECT_EQ(sentTypes(), QStringList({"DateTimeData"})) << "it has not heard yet that it must begin anew";
    EXPECT_FALSE(sync.isKnownDevice("D1"));

    deviceHolds("true", "false");
    receive(alice);
    deviceHolds("true", "true");
    EXPECT_TRUE(sync.isKnownDevice("D1"));

    // Now D1 is known. Its lines may arrive before the receiver becomes active, and they must be
    // kept: a device in step sends its changes and not everything, so it would not repeat them.
    hub.setReceiverActive(ReceiverType::usb, false);
    settle();
    receive(
        R"({"method":"create","dataType":"KeyboardData","keyboardData":[{"userId":7,"desktopKeyboardOverlay":true}]})");
    hub.setReceiverActive(ReceiverType::usb, true);
    settle();
    deviceHolds("true", "true");
    EXPECT_TRUE(tables.keyboard.fetch(7)) << "what a device in step has changed meanwhile";

    // Six rounds with the users 11 to 16, each replacing the one before. User and home screen both
    // arrive while the receiver is off, and the home screen must still be there after the
    // connection has begun.
    for (qint64 id = 11; id < 17; ++id) { // a new profile, and then its home screen
        hub.setReceiverActive(ReceiverType::usb, false);
        settle();
        receive(QByteArray(alice).replace(":7", QByteArray(":" + QByteArray::number(id))));
        receive(R"({"method":"create","dataType":"PersonalizeData","personalizeModel":[{"userId":)" +
                QByteArray::number(id) + R"(,"bgImage":"prism","font":"Roboto","layouts":[]}]})");
        hub.setReceiverActive(ReceiverType::usb, true);
        settle();
        deviceHolds("true", "true");
        EXPECT_EQ(tables.personalize.fetchPersonalizeData(id)->bgImage, "prism");
    }
}

TEST_F(SyncTest, TasksOfTwoProfilesMayHaveTheSameNumberOnTheDevice) {
    receive(R"({"method":"create","dataType":"UserData","users":[)"
            R"({"id":7,"name":"Alice","isDefaultUser":true,"deviceList":[]},)"
            R"({"id":8,"name":"Bob","isDefaultUser":false,"deviceList":[]}]})");
    deviceHolds("true", "true");
    // The home screen of Bob points to his task 3 through appId, and it is stored before the tasks
    // arrive. When the task gets another number, this reference has to change with it.
    receive(R"({"method":"create","dataType":"PersonalizeData","personalizeModel":[{"userId":8,"bgImage":"prism",)"
            R"("font":"Roboto","layouts":[{"id":1,"userId":8,"layoutId":[1,2],"widgetType":"rapidWidget",)"
            R"("widgetSize":"1x2","widgetName":"His","applications":[{"id":1,"layoutForeignKey":1,"position":1,)"
            R"("appId":3}]}]}]})");
    sent.clear();
    // Both users bring a task 3. Alice keeps hers, and Bob's can't take 4 either, although that
    // number comes later in the list, for it is Alice's second task. So his becomes 5.
    receive(
        R"({"method":"create","dataType":"RapidData","rapidData":[)"
        R"({"userId":7,"rapidDetails":[{"rapidId":3,"rapidName":"Hers","rapidCategoryId":1,"rapidActions":[]}]},)"
        R"({"userId":8,"rapidDetails":[{"rapidId":3,"rapidName":"His","rapidCategoryId":1,"rapidActions":[]}]},)"
        R"({"userId":7,"rapidDetails":[{"rapidId":4,"rapidName":"More","rapidCategoryId":1,"rapidActions":[]}]}]})");
    EXPECT_EQ(tables.rapidActions.fetchCategoryById(3, 7)->rapidTask, "Hers");
    EXPECT_EQ(tables.rapidActions.fetchCategoryById(4, 7)->rapidTask, "More");
    EXPECT_EQ(tables.rapidActions.fetchCategoryById(5, 8)->rapidTask, "His");
    EXPECT_TRUE(sent.join().contains(R"("rapidId":5,"rapidName":"His")")) << "it has to hear of the new number";
    EXPECT_TRUE(sent.join().contains(R"("appId":5)")) << "as the home screen has";
    receive(
        R"({"method":"create","dataType":"RapidData","rapidData":[)"
        R"({"userId":7,"rapidDetails":[{"rapidId":3,"rapidName":"Hers","rapidCategoryId":1,"rapidActions":[]}]},)"
        R"({"userId":7,"rapidDetails":[{"rapidId":4,"rapidName":"More","rapidCategoryId":1,"rapidActions":[]}]}]})");
    EXPECT_FALSE(tables.rapidActions.fetchCategoryById(5, 8)) << "it has been deleted there under either number";
}

TEST_F(SyncTest, WhoHasNeverHadATaskGetsTheReadyMadeOnesOnceAndTheDeviceWithHim) {
    DefaultRapidTasksManager defaults(tables, constants, sync, changes);
    // Does more than count: it makes the user the current one and lets the ready-made tasks be
    // created if they are due. So each expectation below also triggers what it checks.
    const auto countOf = [&](qint64 userId) {
        constants.setCurrentUser(*tables.users.getUserById(userId));
        defaults.createDefaultTasks();
        settle();
        return tables.rapidActions.fetchCategories(userId, 0).size();
    };
    const QByteArray none = R"({"method":"create","dataType":"RapidData","rapidData":[]})";
    const QByteArray both = R"({"method":"create","dataType":"UserData","users":[)"
                            R"({"id":7,"name":"Alice","isDefaultUser":true,"deviceList":[]},)"
                            R"({"id":8,"name":"Bob","isDefaultUser":false,"deviceList":[]}]})";
    deviceHolds("true", "false");
    receive(both);
    receive(R"({"method":"create","dataType":"RapidData","rapidData":[{"userId":7,"rapidDetails":[{"rapidId":3,)"
            R"("rapidName":"Hers","rapidCategoryId":1,"rapidActions":[]}]}]})");
    deviceHolds("true", "true");
    sent.clear();
    // Alice came with one task and keeps just that. Bob came without any and gets six, which go to
    // the device in one message.
    EXPECT_EQ(countOf(7), 1);
    EXPECT_EQ(sentTypes(), QStringList());
    EXPECT_EQ(countOf(8), 6);
    EXPECT_EQ(sentTypes(), QStringList({"RapidData"})) << "he may put one on his home screen now";
    // After ten seconds the six tasks count as taken in. The empty list that follows is then a
    // deletion on the device, and not an older list that has crossed ours on the way.
    clock.advance(10s);

    receive(none); // they have been deleted on the device
    EXPECT_EQ(countOf(7) + countOf(8), 0);
    const auto syncWith = [&](const QString &device) {
        replug(device, "false");
        receive(both);
        receive(none);
        deviceHolds("true", "true");
    };
    // The screen time shows beside the tasks whether a sync counts as one with the same device: it
    // stays with D1 and goes with D2.
    tables.screenTime.addActiveSeconds("2026-03-14", 9, 60);
    const auto screenTime = [this] { return tables.screenTime.dayReport("2026-03-14")->active_seconds; };
    syncWith("D1");
    EXPECT_EQ(countOf(7) + countOf(8), 0) << "they come back with a sync";
    EXPECT_EQ(screenTime(), 60);
    // The list without Bob deletes him and the memory that he has had tasks. The next list brings
    // a user 8 again, who counts as a new person and gets the six.
    receive(alice);
    receive(both);
    EXPECT_EQ(countOf(8), 6) << "another one with his number";
    syncWith("D2");
    EXPECT_EQ(countOf(7), 6) << "another one on another device";
    EXPECT_EQ(screenTime(), 0);
}

// A program that is killed before then asks for everything again.
TEST_F(SyncTest, ASyncIsFinishedOnlyWhenItsLastRowsAreStored) {
    std::promise<void> goOn;
    deviceHolds("true", "false");
    // This message comes before the user that it belongs to.
    receive(R"({"method":"create","dataType":"BrightnessData","brightnessData":[{"userId":7,"deviceBrightness":60,)"
            R"("deviceAutoBrightness":false,"lapBrightness":80,"lapAutoBrightness":false}]})");
    EXPECT_TRUE(display.asked.isEmpty());
    // Keeps the worker busy until goOn is set, so the levels that are to be stored there have to
    // wait.
    worker.post([&] { goOn.get_future().wait(); });
    // The worker is held, so both lines go straight to the hub and the events of this thread are
    // run by hand.
    hub.processReceivedMessage(alice);
    hub.processReceivedMessage(report("true", "true"));
    QCoreApplication::processEvents();
    // The phase is already completed, but D1 isn't known while a row is still waiting for the
    // worker.
    EXPECT_EQ(sync.syncPhase(), DeviceSyncPhase::completed);
    EXPECT_FALSE(sync.isKnownDevice("D1"));

    sent.clear();
    goOn.set_value();
    settle();
    EXPECT_EQ(display.asked, QList<float>({0.8f}));
    EXPECT_EQ(db.value<qint64>("SELECT lapBrightness FROM BrightnessSettings;"), 80);
    EXPECT_TRUE(sync.isKnownDevice("D1"));

    // The first ApplicationData belongs to the sync that has just finished, since sent was emptied
    // before that. The other two messages come from the reconnection. The clock has not moved, so
    // the applications count as possibly lost and are sent again.
    replug("D1");
    EXPECT_EQ(sentTypes(), QStringList({"ApplicationData", "DateTimeData", "ApplicationData"}))
        << "it left before it can have taken in which applications are here";
}

TEST_F(SyncTest, AfterAFailedResetNothingIsDeletedStoredOrSent) {
    // One thing of each kind that a reset deletes: a user, a row, a preference and a picture. If
    // any step fails, all of them must stay, including the files and preferences that no
    // transaction of the database covers.
    tables.users.insertUser({.name = "Former", .isDefaultUser = true});
    tables.keyboard.upsert({1, true});
    preferences.setValue("kept", true);
    ASSERT_TRUE(sync.storeImage("old", "1-wallpaper-old.png"));
    // One of the last steps fails: a view can't be dropped as a table.
    ASSERT_TRUE(tables.touchBlocker.dropTable() && db.run("CREATE VIEW TouchBlocker AS SELECT 1;"));

    // A reset happens for a device with data as well as for an empty one, so both are tried. What
    // follows the failed reset is refused: the lists, the picture and the end of the sync. Stored
    // beside the former data, they would mix two devices.
    for (const char *hasData : {"true", "false"}) {
        sync.beginConnection();
        deviceHolds(hasData, "false");
        receive(alice);
        receive(R"({"method":"create","dataType":"KeyboardData","keyboardData":[]})");
        EXPECT_FALSE(sync.storeImage("new", "1-wallpaper-old.png"));
        deviceHolds("true", "true");

        EXPECT_EQ(tables.users.getAllUsers().value(0).name, "Former");
        EXPECT_TRUE(tables.keyboard.fetch(1));
        EXPECT_TRUE(preferences.value<bool>("kept"));
        EXPECT_TRUE(QFile::exists(Places::imageFolder() + "/1-wallpaper-old.png"));
        EXPECT_EQ(sentTypes(), QStringList());
        EXPECT_EQ(sync.syncPhase(), DeviceSyncPhase::syncing);
    }
}

TEST_F(SyncTest, OfTwoRowsForOneUserTheLaterCounts) {
    receive(alice);
    receive(R"({"method":"create","dataType":"PersonalizeData","personalizeModel":[)"
            R"({"userId":7,"bgImage":"prism","font":"Roboto","layouts":[]},)"
            R"({"userId":7,"bgImage":"Beach","font":"Roboto","layouts":[]}]})");
    EXPECT_EQ(tables.personalize.fetchPersonalizeData(7)->bgImage, "Beach");

    // The rows are for the users 7, 8 and 7 again, and the third alone has reduceMotion. It wins
    // for user 7, and the row between the two is stored as well, although no user 8 has come.
    DeviceSettingsDataModel settings{"create", "DeviceSettingsData", {{.userId = 7}, {.userId = 8}, {.userId = 7}}};
    settings.deviceSettingsData[2].reduceMotion = true;
    receive(toLine(settings));
    EXPECT_TRUE(tables.deviceSettings.fetchRecord(7)->reduceMotion);
    EXPECT_EQ(tables.deviceSettings.recordExists(8), true);
}

TEST_F(SyncTest, ListsMayMixEntriesWithAndWithoutAnId) {
    // An id of 0 asks for a new number. It stands before the entries that bring 1 and 2, so
    // handing out 1 at once would collide with a later entry, and fewer than three rows would be
    // left.
    EXPECT_TRUE(tables.macros.replaceAllMacros({{.id = 0}, {.id = 1}, {.id = 2}}));
    EXPECT_EQ(tables.macros.fetchAllMacros().size(), 3);
    EXPECT_TRUE(tables.users.replaceAll({{.name = "New"}, {.id = 1, .name = "Old"}}));
    // Here the entry without an id comes first again, and the next one brings 1. Both tasks must
    // be there in the end.
    EXPECT_TRUE(tables.rapidTasks.replaceAll(
        {{{.userId = 1, .rapidTask = "New"}}, {{.id = 1, .userId = 1, .rapidTask = "Old"}}}));
    EXPECT_EQ(tables.rapidActions.fetchCategories(1, 0).size(), 2);
}

TEST_F(SyncTest, OtherApplicationsGetTheIdsThatTheDeviceKnows) {
    tables.otherApplications.insertOtherApplication({.name = "Notes"});
    int announced = 0;
    QObject::connect(&sync, &DeviceSync::dataStored, [&] { ++announced; });
    receive(R"({"method":"create","dataType":"SystemAppData","systemAppData":[{"userId":7,"systemAppDetails":[)"
            R"({"id":1004,"name":"Notes","iconName":"","iconPath":"","shortCuts":[]}]}]})");
    // The name links the two: the application that was added here takes over the number 1004, by
    // which the device will speak of it.
    EXPECT_EQ(tables.otherApplications.appIdForName("Notes"), 1004);
    EXPECT_EQ(announced, 1);
}

TEST_F(SyncTest, SwitchesOfApplicationsAreFollowedInTheirOrder) {
    receive(R"({"method":"update","dataType":"AppShortcutEnableData","appShortcutEnableData":[)"
            R"({"userId":7,"appId":1,"appName":"Google Chrome","isEnabled":true},)"
            R"({"userId":7,"appId":2,"appName":"Safari","isEnabled":false},)"
            R"({"userId":7,"appId":1,"appName":"Google Chrome","isEnabled":false},)"
            R"({"userId":7,"appId":2,"appName":"Safari","isEnabled":true}]})");
    // The entries are applied one after the other. For application 1 the list ends with off, for
    // application 2 with on, and these last words are what is stored.
    EXPECT_EQ(tables.shortcutEnable.fetchIsEnabled(7, 1), false);
    EXPECT_EQ(tables.shortcutEnable.fetchIsEnabled(7, 2), true);
}

TEST_F(SyncTest, OnlyTheFirstListOfComputersCounts) {
    const auto computers = [](const char *lists) {
        return QByteArray(R"({"method":"create","dataType":"MultiSwitchData","multiSwitchData":LISTS})")
            .replace("LISTS", lists);
    };
    // The second list is ignored, so B is not stored. An empty outer list does count, and clears
    // the table.
    receive(computers(R"([{"availablePcs":[{"bleNo":1,"isConnected":true,"isForgot":false,"macAddress":"A"}]},)"
                      R"({"availablePcs":[{"bleNo":2,"isConnected":true,"isForgot":false,"macAddress":"B"}]}])"));
    ASSERT_EQ(tables.multiSwitch.fetchAll().size(), 1);
    EXPECT_EQ(tables.multiSwitch.fetchAll()[0].macAddress, "A");
    receive(computers("[]"));
    EXPECT_TRUE(tables.multiSwitch.fetchAll().isEmpty());
}

TEST_F(SyncTest, ADeviceThatLeavesDuringTheSyncLeavesNothingToTheNext) {
    // D1 leaves before its sync ends. By then a keyboard row has come, and a home screen that
    // waits for a user 7 who has not arrived.
    deviceHolds("true", "false");
    receive(
        R"({"method":"create","dataType":"KeyboardData","keyboardData":[{"userId":7,"desktopKeyboardOverlay":true}]})");
    receive(R"({"method":"create","dataType":"PersonalizeData","personalizeModel":[{"userId":7,"bgImage":"prism",)"
            R"("font":"Roboto","layouts":[]}]})");
    hub.setReceiverActive(ReceiverType::usb, false);
    settle();
    EXPECT_EQ(sync.syncPhase(), DeviceSyncPhase::idle);

    identity = "D2";
    hub.setReceiverActive(ReceiverType::usb, true);
    settle();
    deviceHolds("true", "false");
    receive(alice);
    deviceHolds("true", "true");
    // The Alice of D2 has the number 7 as well, and must not inherit what D1 left behind. She has
    // no keyboard row, and her background is "mirror", not the "prism" that was waiting.
    EXPECT_FALSE(tables.keyboard.fetch(7));
    EXPECT_EQ(tables.personalize.fetchPersonalizeData(7)->bgImage, "mirror");
    EXPECT_TRUE(sync.isKnownDevice("D2"));
}

TEST_F(SyncTest, VersionsAreThoseOfTheDeviceForWhicheverProfileItHasToldThem) {
    // "none" means that there is no row at all. That differs from a row whose version is empty,
    // and the last expectation needs this difference.
    const auto firmwareFor = [&](qint64 userId) {
        const auto found = tables.deviceVersions.fetchVersions(userId);
        return found ? found->firmwareVersion : QString("none");
    };
    const auto tell = [&](const QByteArray &userId, const QByteArray &version) {
        receive(
            R"({"method":"create","dataType":"DeviceVersionData","deviceVersionData":[{"androidFirmwareVersion":")" +
            version + R"(","androidVersion":"2.1","mouseVersion":"1.4","userId":)" + userId + "}]}");
    };
    receive(alice);
    deviceHolds("true", "true");
    EXPECT_EQ(firmwareFor(7), "none");
    // Told for user 7 and found for user 9: the versions describe the device, whoever is using it.
    tell("7", "3.1");
    EXPECT_EQ(firmwareFor(9), "3.1");
    tell("9", "3.2");
    EXPECT_EQ(firmwareFor(7), "3.2") << "it has been updated meanwhile";
    replug("D1");
    EXPECT_EQ(firmwareFor(7), "3.2");
    replug("D2");
    EXPECT_EQ(firmwareFor(7), "none") << "it may have another chip";
    tell("7", "4.0");
    // D1 is connected but has not reported yet when it tells an empty version. An empty one
    // normally leaves the stored version as it was, but here that is the 4.0 of D2, which must not
    // be passed off as D1's.
    connectAnew("D1");
    tell("7", "");
    EXPECT_EQ(firmwareFor(7), "") << "that was the other one's";
}

TEST_F(SyncTest, AVersionThatTheDeviceLeavesOutStaysAsItWas) {
    int announced = 0;
    QObject::connect(&sync, &DeviceSync::deviceVersionDataUpdated, [&] { ++announced; });
    receive(alice);
    // The first entry is for user 0 and is found for user 7 all the same. In the second, the empty
    // firmware and the blank mouse version leave 3.1 and 1.4 in place, while the Android version
    // moves from 2.1 to 2.2.
    for (const char *versions :
         {R"({"androidFirmwareVersion":"3.1","androidVersion":"2.1","mouseVersion":"1.4","userId":0})",
          R"({"androidFirmwareVersion":"","androidVersion":"2.2","mouseVersion":" ","userId":7})", ""})
        receive(QByteArray(R"({"method":"create","dataType":"DeviceVersionData","deviceVersionData":[VERSIONS]})")
                    .replace("VERSIONS", versions));
    const auto stored = tables.deviceVersions.fetchVersions(7);
    EXPECT_EQ(stored->firmwareVersion, "3.1");
    EXPECT_EQ(stored->androidVersion, "2.2");
    EXPECT_EQ(stored->mouseVersion, "1.4");
    EXPECT_EQ(announced, 2) << "an empty list stores nothing";
}

TEST_F(SyncTest, AMessageThatCannotBeReadOrStoredChangesNothing) {
    receive(alice);
    receive(R"({"method":"create","dataType":"MicData","micData":[{"userId":7,"speechToText":true,"instantMic":true,)"
            R"("holdToActivateMic":false}]})");
    // This row lacks its three switches, and the user in the next list lacks two fields. Neither
    // message may pass for an empty list, as that would delete the row of user 7 and Alice
    // herself.
    receive(R"({"method":"create","dataType":"MicData","micData":[{"userId":8}]})");
    receive(R"({"method":"create","dataType":"UserData","users":[{"id":1,"name":"A"}]})");
    EXPECT_TRUE(tables.mic.fetch(7));
    EXPECT_EQ(tables.users.getAllUsers().size(), 1);

    // A list that can be read and is empty does delete the row.
    receive(R"({"method":"create","dataType":"MicData","micData":[]})");
    EXPECT_FALSE(tables.mic.fetch(7));
}

TEST_F(SyncTest, AnEmptyDeviceGetsTheFirstProfileOnceItHasAName) {
    receive(alice);
    deviceHolds("false", "false");
    EXPECT_EQ(sync.syncPhase(), DeviceSyncPhase::newDevice);
    EXPECT_FALSE(constants.currentUser());
    EXPECT_TRUE(tables.users.getAllUsers().isEmpty());
    // The versions come for user 0 before any profile exists. They are found for the new profile
    // later, with "V3.1" stored as "3.1".
    receive(
        R"({"method":"create","dataType":"DeviceVersionData","deviceVersionData":[{"androidFirmwareVersion":"V3.1",)"
        R"("androidVersion":"2.1","mouseVersion":"1.4","userId":0}]})");
    EXPECT_TRUE(sentTypes().isEmpty());

    QList<bool> made;
    // The second call is refused at once, while the first is still at work. So false is reported
    // before the true of the first, and one profile is made.
    push.syncDummyData("Bob", [&](bool success) { made += success; });
    push.syncDummyData("Bob", [&](bool success) { made += success; }); // pressed twice
    settle();
    EXPECT_EQ(made, QList<bool>({false, true}));
    // The user comes first, as the lists after it refer to their number. These nineteen messages
    // are the "19" that other tests count.
    EXPECT_EQ(sentTypes(),
              QStringList({"UserData", "ApplicationData", "PersonalizeData", "RapidData", "MouseClickData", "DPIData",
                           "DeviceSettingsData", "KeyboardData", "MicData", "BrightnessData", "VolumeData",
                           "TrackpadData", "HyperKeyData", "CornerSwipeData", "GyroscopeData", "DateTimeData",
                           "AppShortcutData", "UnintentionalTouchBlockerData", "AppShortcutEnableData"}));
    const qint64 id = constants.currentUserId().value();
    EXPECT_EQ(tables.personalize.fetchPersonalizeData(id)->layouts.size(), 13);
    EXPECT_EQ(tables.rapidActions.fetchCategories(id, 0).size(), 6);
    EXPECT_EQ(tables.deviceVersions.fetchVersions(id)->firmwareVersion, "3.1");

    // A name that is taken makes no profile, and leaves the default one as it is.
    push.syncDummyData(" bob ", [&](bool success) { made += success; });
    // Names are compared without the blanks around them and without regard to capitals, so this
    // one is Bob's.
    settle();
    EXPECT_FALSE(made.constLast());
    EXPECT_TRUE(defaultUserOf(tables.users.getAllUsers())->isDefaultUser);
    EXPECT_TRUE(sentTypes().isEmpty());
}

TEST_F(SyncTest, ADeviceThatIsEmptiedAfterItsSyncIsANewOne) {
    deviceHolds("true", "false");
    receive(alice);
    deviceHolds("true", "true");
    // D1 was known and in step, and now says that it holds nothing. What is here came from it, so
    // it is cleared as for a device that was empty from the start.
    deviceHolds("false", "false");
    EXPECT_FALSE(constants.currentUser());
    EXPECT_TRUE(tables.users.getAllUsers().isEmpty());

    push.syncDummyData("Bob", [](bool) {});
    settle();
    deviceHolds("false", "false"); // a repetition deletes nothing
    EXPECT_EQ(tables.users.getAllUsers().size(), 1);
}

TEST_F(SyncTest, ADeviceThatHasLeftTooEarlyGetsTheProfileAsItIsByThen) {
    receive(alice);
    // The cable is out before the profile is made. The profile is stored, nothing is sent, and D1
    // is owed all of it.
    hub.setReceiverActive(ReceiverType::usb, false);
    push.syncDummyData("Bob", [](bool) {});
    settle();
    EXPECT_TRUE(sentTypes().isEmpty());
    const qint64 id = constants.currentUserId().value();
    // Three changes while D1 is away. It must get the profile as it is stored when it returns, and
    // not as it was when it was made.
    tables.navigations.gyroscope.updateSetting(id, "sensitivityValue", 80);
    tables.mouseClick.insertOrUpdateAll({{id, {.rightClick = true}}});
    tables.personalize.replacePersonalizeData({.userId = id, .bgImage = "Beach", .font = "Roboto"});

    replug("D2");
    EXPECT_EQ(sentTypes(), QStringList({"DateTimeData"})) << "another device has missed nothing";
    replug("D1");
    const QByteArray all = sent.join();
    // One message with the time, as at each reconnection of a device in step, and the nineteen of
    // a new profile.
    EXPECT_EQ(sentTypes().size(), 1 + 19);
    EXPECT_TRUE(all.contains(R"("sensitivityValue":80)"));
    EXPECT_TRUE(all.contains(R"({"leftClick":false,"rightClick":true})"));
    EXPECT_TRUE(all.contains(R"("bgImage":"Beach","font":"Roboto","layouts":[])"));
    EXPECT_TRUE(all.contains(R"("dpiValue":2400)")) << "nobody has changed it";
    deviceHolds("true", "true");
    EXPECT_EQ(sentTypes(), QStringList({"DateTimeData"})) << "it is on its way";

    // No time has passed since the profile was sent, so it may have been lost with the connection
    // and goes out again. After ten seconds it counts as taken in, and a reconnection brings just
    // the time.
    replug("D1");
    EXPECT_EQ(sentTypes().size(), 1 + 19) << "it has left too early again";
    clock.advance(10s);
    replug("D1");
    EXPECT_EQ(sentTypes(), QStringList({"DateTimeData"}));
}

TEST_F(SyncTest, AFirstProfileReachesAnEmptyDeviceAlsoWhenTheProgramEndsAtOnce) {
    // The profile is made while no device is there, as if the program ended before sending it.
    hub.setReceiverActive(ReceiverType::usb, false);
    push.syncDummyData("Bob", [](bool) {});
    settle();

    hub.setReceiverActive(ReceiverType::usb, true);
    settle();
    // An empty device would normally have the tables cleared. A profile that is still owed to it
    // goes out instead, and the report is then kept as one of a device with data, although it said
    // "false".
    deviceHolds("false", "false");
    EXPECT_EQ(sync.syncPhase(), DeviceSyncPhase::completed);
    EXPECT_TRUE(sync.latestDeviceData()->dataAvailable) << "nobody is asked for a name again";
    EXPECT_EQ(constants.currentUser()->name, "Bob");
    EXPECT_EQ(sentTypes().size(), 1 + 19);

    // Ten seconds settle the delivery. The same report now means that the device was emptied
    // afterwards, so Bob goes.
    clock.advance(10s);
    hub.setReceiverActive(ReceiverType::usb, false);
    hub.setReceiverActive(ReceiverType::usb, true);
    settle();
    deviceHolds("false", "false");
    EXPECT_EQ(sync.syncPhase(), DeviceSyncPhase::newDevice) << "it had got everything, and was emptied since";
    EXPECT_TRUE(tables.users.getAllUsers().isEmpty());
}

TEST_F(SyncTest, ADeviceThatThisProgramHasErasedGetsEverythingBack) {
    DeviceImages::clear(false);
    receive(alice);
    deviceHolds("true", "true");
    tables.macros.insertMacro({0, "OLD", "macros", "", "", "", ""});
    sync.storeImage("picture", "7-wallpaper-a.png");
    const QByteArray brightness = R"("deviceBrightness":60,"deviceAutoBrightness":true,"lapBrightness":50,)";
    receive(R"({"method":"create","dataType":"BrightnessData","brightnessData":[{"userId":7,)" + brightness +
            R"("lapAutoBrightness":false}]})");
    // Announces the flash, which turns the next empty report from a reason to delete into a reason
    // to send everything back.
    ASSERT_TRUE(sync.prepareErasure("D1"));
    // The visit is still the same and the device still has its data, so it hasn't been flashed
    // yet. The announcement must outlive this reconnection and the 25 seconds after it.
    replug("D1"); // it takes its time to leave
    clock.advance(25s);
    sent.clear();

    // Now it has been away from the bus and is empty. The user, the macro and the levels go back
    // to it, and the picture is marked as due, to follow later.
    comeBack("D1", "false");
    EXPECT_EQ(sync.syncPhase(), DeviceSyncPhase::completed);
    EXPECT_TRUE(sent.join().contains(R"("name":"Alice")") && sent.join().contains(R"("name":"OLD")"));
    EXPECT_TRUE(sent.join().contains(brightness));
    EXPECT_TRUE(QFile::exists(Places::imageFolder() + "/7-wallpaper-a.png.due"));
    clock.advance(10s);
    // The announcement has been used up by the return before. An empty device is now just that,
    // and counts as a new one.
    comeBack("D1", "false");
    EXPECT_EQ(sync.syncPhase(), DeviceSyncPhase::newDevice) << "the person has emptied it";
}

TEST_F(SyncTest, AnEmptyDeviceThatNobodyKnowsIsTheFlashedOneUntilThatHasComeBack) {
    receive(alice);
    deviceHolds("true", "true");
    // Lets a device come back empty and expects that it gets Alice. The ten seconds at the end let
    // the delivery count as taken in, so nothing is owed when the next device comes.
    const auto expectEverythingFor = [&](const QString &device, const char *why) {
        sent.clear();
        comeBack(device, "false");
        EXPECT_EQ(sync.syncPhase(), DeviceSyncPhase::completed) << why;
        EXPECT_TRUE(sent.join().contains(R"("name":"Alice")")) << why;
        clock.advance(10s);
    };
    ASSERT_TRUE(sync.prepareErasure("D1"));
    // D9 is taken for D1, as it sits in the same port. Next, D8 is taken for D9 although the port
    // has changed as well.
    expectEverythingFor("D9", "it has lost its number, too");
    ASSERT_TRUE(sync.prepareErasure("D9"));
    place.port = "1-3";
    expectEverythingFor("D8", "the person has brought it to another port");

    // From here on the test says that D8 is still being flashed. An empty stranger gets
    // everything, in another port or the same one, since it may be D8 under a new number. That
    // must not use up the announcement, for D8 itself comes back later and needs everything, too.
    flashed = "D8";
    for (const QString port : {"1-4", "1-3"}) {
        ASSERT_TRUE(sync.prepareErasure("D8"));
        place.port = port;
        expectEverythingFor("one in " + port, "it may be that one");
        place.port = "1-3";
        expectEverythingFor("D8", "but it was another one");
    }
    // D8 has returned under its own number, so nobody is waited for, and an empty D6 is a new
    // device.
    comeBack("D6", "false");
    EXPECT_EQ(sync.syncPhase(), DeviceSyncPhase::newDevice);
}

TEST_F(SyncTest, AFlashedDeviceThatIsBackWithItsDataLeavesNothingToAnEmptyOne) {
    receive(alice);
    deviceHolds("true", "true");
    ASSERT_TRUE(sync.prepareErasure("D1"));
    // D1 has come back with its data, which ends the waiting as well. If the announcement stayed,
    // the empty D8 would be given the data of D1.
    comeBack("D1", "true");
    comeBack("D8", "false");
    EXPECT_EQ(sync.syncPhase(), DeviceSyncPhase::newDevice);
}

TEST_F(SyncTest, AChangeReachesTheDeviceOnceItIsStored) {
    receive(alice);
    deviceHolds("true", "true");
    sent.clear();
    // The change is announced inside the transaction, and isWanted decides whether that is
    // committed. With false the value is rolled back, and the message must not go out either.
    const auto change = [&](qint64 value, bool isWanted) {
        tables.db.transaction([&] {
            return tables.navigations.gyroscope.ensureRow(7) &&
                   tables.navigations.gyroscope.updateSetting(7, "sensitivityValue", value) &&
                   changes.changed("GyroscopeData", 7) && isWanted;
        });
        settle();
    };
    change(80, true);
    EXPECT_TRUE(sent.value(0).contains(R"("sensitivityValue":80)"));
    change(90, false);
    EXPECT_EQ(sentTypes(), QStringList({"GyroscopeData"})) << "what was taken back is no change";

    // The cable was pulled before the device can have taken it in: it gets what is stored by then.
    hub.setReceiverActive(ReceiverType::usb, false);
    settle();
    change(70, true);
    replug("D1");
    EXPECT_TRUE(sent.join().contains(R"("sensitivityValue":70)"));
    EXPECT_EQ(sentTypes(), QStringList({"DateTimeData", "GyroscopeData"}));
    // Before this, the message with 70 might have been lost with the cable. After ten seconds it
    // counts as delivered and isn't repeated.
    clock.advance(10s);
    replug("D1");
    EXPECT_EQ(sentTypes(), QStringList({"DateTimeData"}));
}

TEST_F(SyncTest, WhatBothSidesChangeInTheSameMomentIsKept) {
    receive(alice);
    const auto insert = [&](const QString &name) {
        return tables.rapidTasks.insertRapidTask({.userId = 7, .rapidTask = name, .categoryId = 1}, {}).value();
    };
    const qint64 old = insert("Old");
    insert("Kept");
    deviceHolds("true", "true");
    // The list as the device knows it, with Old and Kept, taken before anything changes here.
    const QByteArray list = *StoredMessages(needs, display, output).text("RapidData", 7);
    sent.clear();
    // Old, which was number 1, is deleted here, and the new task gets 3, the next after Kept.
    tables.db.transaction([&] {
        return tables.rapidActions.deleteCategory(old, 7) && insert("Made here") && changes.changed("RapidData", 7);
    });
    settle();
    EXPECT_EQ(sentTypes(), QStringList({"RapidData"}));

    // The device has made a task, too, with the number that the one here has got.
    receive(QByteArray(list).replace(
        R"("rapidData":[)",
        R"("rapidData":[{"userId":7,"rapidDetails":[{"rapidId":3,"rapidName":"Made there","rapidCategoryId":1,)"
        R"("rapidActions":[]}]},)"));
    // The list from the device still has Old and lacks what was made here, yet it undoes neither
    // change. "Made there" keeps the number 3 that the device gave it, and "Made here" moves
    // behind it to another one.
    QStringList names;
    for (const RapidTask &task : tables.rapidActions.fetchTasks(7, 0))
        names += task.category.rapidTask;
    EXPECT_EQ(names, QStringList({"Kept", "Made there", "Made here"}));
    // Within a second of quiet the merged list goes out once, and it is the one that is stored.
    // The device needs it to learn the new number.
    clock.advance(1s); // both sides are quiet
    const QByteArray both = sent.value(0);
    EXPECT_EQ(sentTypes(), QStringList({"RapidData"}));
    EXPECT_EQ(both, StoredMessages(needs, display, output).text("RapidData", 7));

    // The same old list now counts as it stands, with Old and Kept. So what was changed here is
    // defended against the device only for a limited time.
    clock.advance(20s);
    receive(list);
    EXPECT_EQ(tables.rapidActions.fetchTasks(7, 0).size(), 2) << "nothing is on its way any more";
    EXPECT_EQ(sentTypes(), QStringList());
}

TEST_F(SyncTest, MacrosThatGetTheSameNumberInTheSameMomentStayWhereTheyWereAttached) {
    receive(alice);
    deviceHolds("true", "true");
    // HERE gets the number 1 and is attached to application 5. Both lists are announced together,
    // as one refers to the other.
    tables.db.transaction([&] {
        return tables.macros.insertMacro({0, "HERE", "macros", "", "", "", ""}) == 1 &&
               tables.macros.insertUserAppMacros(5, 7, {{1, "macros"}}) &&
               changes.changed({"MacrosData", "UserAppMacroData"}, 0);
    });
    settle();
    sent.clear();
    // The device gives the number 1 to a macro of its own and attaches that to application 3,
    // before it can know of HERE.
    receive(R"({"method":"create","dataType":"MacrosData","shortcutDataModel":{"shortcuts":[{"id":1,"name":"THERE",)"
            R"("type":"macros","iconName":"","iconPath":"","windows":"","mac":""}]}})");
    receive(R"({"method":"create","dataType":"UserAppMacroData","userAppMacroModel":[)"
            R"({"id":1,"keyCode":1,"type":"macros","applicationId":3,"userId":7}]})");
    // THERE keeps the number 1 and HERE gets a new one. The attachment to application 5 has to
    // follow HERE, while that of application 3 goes on meaning THERE. Both lists then go out, so
    // that the device learns the new number.
    const auto macros = tables.macros.fetchAllMacros();
    ASSERT_EQ(macros.size(), 2);
    EXPECT_EQ(macros[0].name + macros[1].name, "THEREHERE");
    EXPECT_TRUE(tables.macros.fetchAppMacros(5, 7).contains(ShortcutType{macros[1].id, "macros"}));
    EXPECT_EQ(tables.macros.fetchAppMacros(3, 7), QList<ShortcutType>({{1, "macros"}}));
    clock.advance(1s);
    EXPECT_EQ(sentTypes(), QStringList({"MacrosData", "UserAppMacroData"}));
}

TEST_F(SyncTest, WhatTheDeviceChangesLaterCountsAndAnEchoUndoesNothing) {
    receive(alice);
    deviceHolds("true", "true");
    const auto list = [this] { return *StoredMessages(needs, display, output).text("RapidData", 7); };
    const auto make = [&](const QString &name) {
        tables.db.transaction([&] {
            return tables.rapidTasks.insertRapidTask({.userId = 7, .rapidTask = name, .categoryId = 1}, {}) &&
                   changes.changed("RapidData", 7);
        });
        settle();
        return list();
    };
    // Three states of the list: with Old alone, with Copy added, and the second with Copy renamed
    // to New, which can only have come from the device.
    const QByteArray before = make("Old"), copied = make("Copy"), renamed = QByteArray(copied).replace("Copy", "New");
    clock.advance(1s);
    sent.clear();
    // Each list differs from what is stored at that moment, so it is a change by the device and is
    // taken as it is. That holds for before and copied as well, although they equal lists that
    // were made here.
    for (const QByteArray &theirs : {renamed, before, copied, before}) {
        receive(theirs);
        EXPECT_EQ(list(), theirs);
    }
    EXPECT_EQ(sentTypes(), QStringList());
    clock.advance(1s);
    EXPECT_EQ(std::exchange(sent, {}), QList<QByteArray>({before})) << "a slow device may still have taken in ours";

    // The device answers both lists in turn. The first answer comes when Two is already stored,
    // and taking it as a change would delete Two again.
    const QByteArray first = make("One"), second = make("Two");
    for (const QByteArray &echo : {first, second}) {
        receive(echo);
        EXPECT_EQ(list(), second);
    }
    // The two lists as they were made, and the last one once more after the quiet second. When the
    // device then returns that same list, both sides agree, and 20 more seconds bring no further
    // message.
    clock.advance(1s);
    EXPECT_EQ(sent, QList<QByteArray>({first, second, second}));
    receive(second);
    clock.advance(20s);
    EXPECT_EQ(sent.size(), 3);
}

TEST_F(SyncTest, ADeviceThatHasAllThatWasChangedHereIsSentNothingAndKeepsItsOwnChanges) {
    receive(alice);
    deviceHolds("true", "true");
    const auto list = [this] { return *StoredMessages(needs, display, output).text("RapidData", 7); };
    // The tasks get the numbers 1, 2 and 3, and one call announces them together.
    for (const char *name : {"One", "Two", "Three"})
        tables.rapidTasks.insertRapidTask({.userId = 7, .rapidTask = name, .categoryId = 1}, {});
    changes.changed("RapidData", 7);
    settle();
    sent.clear();
    clock.advance(1500ms);
    // Each list from the device contains all three tasks and one new name. So it has taken in what
    // was made here, its names are kept, and there is nothing to send back.
    for (const auto &[before, after] : {std::pair("One", "1"), {"Two", "2"}}) {
        receive(QByteArray(list()).replace(before, after));
        clock.advance(1s);
    }
    EXPECT_EQ(sentTypes(), QStringList());

    // Now the device changes something just before it hears of what is changed here, and something else after that.
    const QByteArray before = list();
    // Deletes Three here, so ours is the list with "1" and "2".
    ASSERT_TRUE(tables.rapidActions.deleteCategory(3, 7) && changes.changed("RapidData", 7));
    settle();
    const QByteArray ours = sent.value(0);
    // The first answer is built on the list from before, so it still has Three, and calls the
    // first task First. The second is built on ours, so it calls the first task 1 again and the
    // second one Second. Neither may bring back Three, and the older name in the second must not
    // undo First.
    receive(QByteArray(before).replace(R"("1")", R"("First")"));
    receive(QByteArray(ours).replace(R"("2")", R"("Second")"));
    QStringList names;
    for (const RapidTask &task : tables.rapidActions.fetchTasks(7, 0))
        names += task.category.rapidTask;
    EXPECT_EQ(names, QStringList({"First", "Second"}));
    clock.advance(1s);
    EXPECT_EQ(sent.last(), list());
}

TEST_F(SyncTest, TheDeviceLearnsThatAUserHasNothingLeft) {
    receive(alice);
    deviceHolds("true", "true");
    sent.clear();
    changes.changed({"RapidData", "ApplicationData"}, 7);
    settle();
    // There are no rows to send, but each message still has one entry with the number of the user.
    // That tells the device whose list is empty.
    EXPECT_EQ(sent, QList<QByteArray>({toLine(RapidDataSyncModel{"create", "RapidData", {{.userId = 7}}}),
                                       toLine(ApplicationBTModel{"create", "ApplicationData", {{.userId = 7}}})}));
    receive(sent[0]);
    // Getting this empty entry back doesn't count as having had tasks, so the user may still be
    // given the ready-made ones.
    EXPECT_EQ(tables.rapidTasks.hasHadTasks(7), false);
}

TEST_F(SyncTest, ANewProfileIsNoChangeOfWhatItDoesNotConsistOf) {
    receive(alice);
    // This macro is stored without being announced as a change, and the messages of a new profile
    // don't include macros. So nothing here defends it, and the empty list of the device deletes
    // it.
    tables.macros.insertMacro({0, "OLD", "macros", "", "", "", ""});
    push.syncDummyData("Bob", [](bool) {});
    settle();
    receive(R"({"method":"create","dataType":"MacrosData","shortcutDataModel":{"shortcuts":[]}})");
    EXPECT_EQ(tables.macros.fetchAllMacros().size(), 0);
}

TEST_F(SyncTest, WhatWaitsForAPictureIsNotDelivered) {
    receive(alice);
    deviceHolds("true", "true");
    sent.clear();
    // While a picture is being transferred, other messages wait in the hub.
    hub.beginImageTransfer();
    tables.touchBlocker.upsert(7, true);
    changes.changed("UnintentionalTouchBlockerData", 7);
    // A minute is far longer than the ten seconds after which a sent message counts as delivered.
    // This one hasn't left yet, so it must still be owed when the device reconnects, and it goes
    // out once the transfer has ended.
    clock.advance(1min);
    EXPECT_EQ(sentTypes(), QStringList());
    replug("D1");
    hub.endImageTransfer();
    settle();
    EXPECT_EQ(sentTypes(), QStringList({"DateTimeData", "UnintentionalTouchBlockerData"}));
}

TEST_F(SyncTest, AListThatCannotBeReadIsNotSentAsAnEmptyOne) {
    receive(alice);
    deviceHolds("true", "true");
    sent.clear();
    // Without its table the list can't be read. An empty list in its place would make the device
    // delete its tasks, so nothing goes out.
    ASSERT_TRUE(db.run("ALTER TABLE categories RENAME TO elsewhere;"));
    changes.changed("RapidData", 7);
    settle();
    EXPECT_EQ(sentTypes(), QStringList());
    ASSERT_TRUE(db.run("ALTER TABLE elsewhere RENAME TO categories;"));
    // The change isn't forgotten: within ten seconds the list is read again and sent, without
    // another call of changed().
    clock.advance(10s);
    EXPECT_EQ(sentTypes(), QStringList({"RapidData"}));
}

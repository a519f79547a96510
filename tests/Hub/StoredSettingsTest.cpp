/*
 * Feeds lines of JSON to the hub as the device would, and checks what reaches the tables, the
 * display and the sound output. The fixture logs in user 7 and activates a receiver before each
 * test, and receive() settles after its line, so the expectations see the result and not a step on
 * the way. What was asked of the display and the sound output is read from their lists called
 * asked.
 */
#include "Hub/StoredSettings.h"
#include "Base/MainQueue.h"
#include "Base/SerialQueue.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"
#include "support/TestDatabase.h"
#include "support/TestDisplay.h"
#include "support/TestSound.h"

#include <gtest/gtest.h>

#include <thread>

class StoredSettingsTest : public testing::Test {
protected:
    StoredSettingsTest() {
        // The messages below carry userId 7, so their rows count as those of the current user.
        constants.setCurrentUser(UserModel{.id = 7, .name = "Alice"});
        hub.setReceiverActive(ReceiverType::usb, true);
        settle();
    }

    void receive(const QByteArray &line) {
        hub.processReceivedMessage(line);
        settle();
    }

    // Members are built from top to bottom and destroyed the other way round. So the database file
    // is there before the tables open it, and the hub and sync outlive the settings that are built
    // on them.
    TestDatabase file;
    CapturedLog log;
    TestClock clock;
    MainQueue main;
    TestDisplay display;
    TestSoundOutput output;
    DBCentralManager db{file.path};
    Tables tables{db, clock};
    AppConstants constants;
    Preferences preferences{file.folder.filePath("preferences.ini")};
    DataCentralManager hub{main, [](const QByteArray &) {}};
    const DeviceSync::Needs needs{hub, tables, constants, preferences, clock, main, [] { return "D1"; }, "Desk"};
    DeviceSync sync{needs};
    SerialQueue worker{"test"};
    StoredSettings settings{needs, sync, display, output, worker};
};

TEST_F(StoredSettingsTest, SetThisComputerWhenTheDeviceCreatesLevels) {
    for (const char *method : {"update", "create"}) {
        // In the second round this shows that the update has asked nothing of this computer. The
        // create that follows does.
        EXPECT_TRUE(display.asked.isEmpty() && output.asked.isEmpty());
        receive(QByteArray(R"({"method":"METHOD","dataType":"BrightnessData","brightnessData":[{"userId":7,)"
                           R"("deviceBrightness":60,"deviceAutoBrightness":false,"lapBrightness":80,)"
                           R"("lapAutoBrightness":false}]})")
                    .replace("METHOD", method));
        receive(QByteArray(R"({"method":"METHOD","dataType":"VolumeData","volumeData":[)"
                           R"({"userId":7,"lapVolume":40,"lapMuted":true}]})")
                    .replace("METHOD", method));
    }
    // The levels of this computer are turned from percent into fractions, 80 into 0.8 and 40 into
    // 0.4. The device's own level stays the 60 that it sent.
    EXPECT_EQ(display.asked, QList<float>({0.8f}));
    EXPECT_EQ(output.asked, QStringList({"volume 0.4", "muted true"}));
    EXPECT_EQ(hub.deviceBrightness, 60);
}

TEST_F(StoredSettingsTest, GiveTheDisplayTheBrightnessOfTheCurrentUserAndTheSoundTheLastVolume) {
    const auto brightness = [](const char *userId, const char *percent) {
        return QByteArray(
                   R"({"userId":USER,"deviceBrightness":60,"deviceAutoBrightness":false,"lapBrightness":PERCENT,)"
                   R"("lapAutoBrightness":false})")
            .replace("USER", userId)
            .replace("PERCENT", percent);
    };
    // User 7 has two rows of brightness, 30 and then 80, and user 8 comes last with 10. The
    // display gets 80, the later row of the current user. The sound gets 50 and muted, the last
    // row of the list, although it belongs to user 8.
    const auto receiveLevels = [&] {
        receive(R"({"method":"create","dataType":"BrightnessData","brightnessData":[)" + brightness("7", "30") + ',' +
                brightness("7", "80") + ',' + brightness("8", "10") + "]}");
        receive(R"({"method":"create","dataType":"VolumeData","volumeData":[{"userId":7,"lapVolume":20,)"
                R"("lapMuted":false},{"userId":8,"lapVolume":50,"lapMuted":true}]})");
    };
    const auto rows = [&] {
        return db.value<qint64>("SELECT (SELECT COUNT(*) FROM BrightnessSettings) + (SELECT COUNT(*) FROM "
                                "VolumeSettings);");
    };
    db.run("PRAGMA query_only = 1;"); // they are set also when they can't be stored
    receiveLevels();
    EXPECT_EQ(display.asked, QList<float>({0.8f}));
    EXPECT_EQ(output.asked, QStringList({"volume 0.5", "muted true"}));
    EXPECT_EQ(rows(), 0);

    db.run("PRAGMA query_only = 0;");
    receiveLevels();
    // Two rows in each table: the two that user 7 has for brightness end as one.
    EXPECT_EQ(rows(), 4);
    // Without a current user no row of brightness fits, so the display stays at the two requests
    // of the calls before.
    constants.setCurrentUser(std::nullopt);
    receiveLevels();
    EXPECT_EQ(display.asked.size(), 2);
}

// The desktop tells of a change on a thread of its own, and whoever hears of it may store something.
TEST_F(StoredSettingsTest, SetLevelsWhileOthersMayUseTheDatabase) {
    // Uses the database from a second thread while the volume is being set, and waits for that
    // thread. If the caller held a lock on the database meanwhile, the join would not return and
    // the test would hang.
    struct BusyOutput : TestSoundOutput {
        explicit BusyOutput(DBCentralManager &db) : db(db) {}
        std::error_code setVolume(float) override {
            std::thread([this] { db.run("SELECT 1;"); }).join();
            return {};
        }
        DBCentralManager &db;
    } busy(db);
    StoredSettings other{needs, sync, display, busy, worker}; // takes over the messages
    receive(
        R"({"method":"create","dataType":"VolumeData","volumeData":[{"userId":7,"lapVolume":20,"lapMuted":false}]})");
    // The override of setVolume() records nothing, so the list holds the muting alone.
    EXPECT_EQ(busy.asked, QStringList({"muted false"}));
}

TEST_F(StoredSettingsTest, GiveOtherApplicationsTheIdsThatTheDeviceKnows) {
    tables.otherApplications.insertOtherApplication({.name = "Notes"});
    int announced = 0;
    QObject::connect(&sync, &DeviceSync::dataStored, [&] { ++announced; });
    receive(R"({"method":"create","dataType":"SystemAppData","systemAppData":[{"userId":7,"systemAppDetails":[)"
            R"({"id":1004,"name":"Notes","iconName":"","iconPath":"","shortCuts":[]}]}]})");
    // The application is found by its name, and the number it had here gives way to the 1004 of
    // the device.
    EXPECT_EQ(tables.otherApplications.appIdForName("Notes"), 1004);
    EXPECT_EQ(announced, 1);
}

TEST_F(StoredSettingsTest, FollowTheSwitchesOfApplicationsInTheirOrder) {
    receive(R"({"method":"update","dataType":"AppShortcutEnableData","appShortcutEnableData":[)"
            R"({"userId":7,"appId":1,"appName":"Google Chrome","isEnabled":true},)"
            R"({"userId":7,"appId":2,"appName":"Safari","isEnabled":false},)"
            R"({"userId":7,"appId":1,"appName":"Google Chrome","isEnabled":false},)"
            R"({"userId":7,"appId":2,"appName":"Safari","isEnabled":true}]})");
    // Application 1 goes on and then off, application 2 off and then on. The last entry counts for
    // each; if the first did, both results would be the other way round.
    EXPECT_EQ(tables.shortcutEnable.fetchIsEnabled(7, 1), false);
    EXPECT_EQ(tables.shortcutEnable.fetchIsEnabled(7, 2), true);
}

TEST_F(StoredSettingsTest, TakeOnlyTheFirstListOfComputers) {
    const auto computers = [](const char *lists) {
        return QByteArray(R"({"method":"create","dataType":"MultiSwitchData","multiSwitchData":LISTS})")
            .replace("LISTS", lists);
    };
    // Computer A is in the first list and B in the second, so one row is stored. An empty outer
    // list is no error: it clears the table.
    receive(computers(R"([{"availablePcs":[{"bleNo":1,"isConnected":true,"isForgot":false,"macAddress":"A"}]},)"
                      R"({"availablePcs":[{"bleNo":2,"isConnected":true,"isForgot":false,"macAddress":"B"}]}])"));
    ASSERT_EQ(tables.multiSwitch.fetchAll().size(), 1);
    EXPECT_EQ(tables.multiSwitch.fetchAll()[0].macAddress, "A");
    receive(computers("[]"));
    EXPECT_TRUE(tables.multiSwitch.fetchAll().isEmpty());
}

TEST_F(StoredSettingsTest, TellTheBatteryLevelUntilTheNextReadableReport) {
    for (const char *key : {"batterPercentage", "batteryPercentage"})
        receive(QByteArray(R"({"batteryLeft":"3 h","KEY":85,"batterySaverOn":false,"dataType":"BatteryDetailsData",)"
                           R"("method":"update"})")
                    .replace("KEY", key));
    // This is checked after both spellings of the key have been sent, and 85 percent is told as
    // 0.85.
    EXPECT_EQ(settings.batteryLevel, 0.85f);
}

/*
 * Feeds brightness, volume and battery messages to the hub and checks what the display and the
 * sound output are asked to do and what is stored. A received line goes from the hub to
 * LevelsFromDevice, which sets this computer and fills the tables. Percent arrive at the outputs
 * as fractions, 80 as 0.8. receive() settles after each line, so the effects can be checked right
 * after it.
 */
#include "Hub/LevelsFromDevice.h"
#include "Base/MainQueue.h"
#include "Base/SerialQueue.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"
#include "support/TestDatabase.h"
#include "support/TestDisplay.h"
#include "support/TestSound.h"

#include <gtest/gtest.h>

#include <thread>

class LevelsFromDeviceTest : public testing::Test {
protected:
    LevelsFromDeviceTest() {
        // User 7 is the current one, which decides whose brightness reaches the display.
        constants.setCurrentUser(UserModel{.id = 7, .name = "Alice"});
        hub.setReceiverActive(ReceiverType::usb, true);
        settle();
    }

    void receive(const QByteArray &line) {
        hub.processReceivedMessage(line);
        settle();
    }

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
    const DeviceSync::Needs needs{hub,  tables, constants,           preferences, clock,
                                  main, worker, [] { return "D1"; }, "Desk"};
    DeviceSync sync{needs};
    // Declared after sync and so destroyed before it. needs already refers to it earlier, so
    // nothing may be queued while sync is being built.
    SerialQueue worker{"test"};
    LevelsFromDevice levels{needs, sync, display, output};
};

TEST_F(LevelsFromDeviceTest, SetThisComputerWhenTheDeviceCreatesLevels) {
    for (const char *method : {"update", "create"}) {
        // Checked again at the start of the second round, after the update has been received: that
        // method must not touch the levels.
        EXPECT_TRUE(display.asked.isEmpty() && output.asked.isEmpty());
        receive(QByteArray(R"({"method":"METHOD","dataType":"BrightnessData","brightnessData":[{"userId":7,)"
                           R"("deviceBrightness":60,"deviceAutoBrightness":false,"lapBrightness":80,)"
                           R"("lapAutoBrightness":false}]})")
                    .replace("METHOD", method));
        receive(QByteArray(R"({"method":"METHOD","dataType":"VolumeData","volumeData":[)"
                           R"({"userId":7,"lapVolume":40,"lapMuted":true}]})")
                    .replace("METHOD", method));
    }
    EXPECT_EQ(display.asked, QList<float>({0.8f}));
    EXPECT_EQ(output.asked, QStringList({"volume 0.4", "muted true"}));
    EXPECT_EQ(tables.brightness.fetch(7)->deviceBrightness, 60);
}

TEST_F(LevelsFromDeviceTest, GiveTheDisplayTheBrightnessOfTheCurrentUserAndTheSoundTheLastVolume) {
    const auto brightness = [](const char *userId, const char *percent) {
        return QByteArray(
                   R"({"userId":USER,"deviceBrightness":60,"deviceAutoBrightness":false,"lapBrightness":PERCENT,)"
                   R"("lapAutoBrightness":false})")
            .replace("USER", userId)
            .replace("PERCENT", percent);
    };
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
    // Makes SQLite refuse writes on this connection, while reads such as rows() still work.
    db.run("PRAGMA query_only = 1;"); // they are set also when they can't be stored
    receiveLevels();
    // User 7 comes twice and the later 80 wins over 30, while the 10 of user 8 is ignored. The
    // volume has no such filter: the last row is taken, the 50 of user 8.
    EXPECT_EQ(display.asked, QList<float>({0.8f}));
    EXPECT_EQ(output.asked, QStringList({"volume 0.5", "muted true"}));
    EXPECT_EQ(rows(), 0);

    db.run("PRAGMA query_only = 0;");
    receiveLevels();
    // Two brightness rows, as the two of user 7 become one, and two volume rows.
    EXPECT_EQ(rows(), 4);
    constants.setCurrentUser(std::nullopt);
    receiveLevels();
    // Two from the calls before; without a current user the third call adds none.
    EXPECT_EQ(display.asked.size(), 2);
}

// The desktop tells of a change on a thread of its own, and whoever hears of it may store something.
TEST_F(LevelsFromDeviceTest, SetLevelsWhileOthersMayUseTheDatabase) {
    struct BusyOutput : TestSoundOutput {
        explicit BusyOutput(DBCentralManager &db) : db(db) {}
        std::error_code setVolume(float) override {
            // join waits for the query, so a caller that kept the database locked while it sets
            // the volume would hang here.
            std::thread([this] { db.run("SELECT 1;"); }).join();
            return {};
        }
        DBCentralManager &db;
    } busy(db);
    LevelsFromDevice other{needs, sync, display, busy}; // takes over the messages
    receive(
        R"({"method":"create","dataType":"VolumeData","volumeData":[{"userId":7,"lapVolume":20,"lapMuted":false}]})");
    // The replaced setVolume records nothing, so only the muting is seen.
    EXPECT_EQ(busy.asked, QStringList({"muted false"}));
}

TEST_F(LevelsFromDeviceTest, TellTheBatteryLevelUntilTheNextReadableReport) {
    // The same report with two spellings of the key. 85 percent must read 0.85 after both, so a
    // report that isn't understood must not clear the level.
    for (const char *key : {"batterPercentage", "batteryPercentage"})
        receive(QByteArray(R"({"batteryLeft":"3 h","KEY":85,"batterySaverOn":false,"dataType":"BatteryDetailsData",)"
                           R"("method":"update"})")
                    .replace("KEY", key));
    EXPECT_EQ(levels.batteryLevel, 0.85f);
}

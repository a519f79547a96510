#include "Persistence/BrightnessDBManager.h"
#include "Persistence/VolumeDBManager.h"
#include "SettingsTest.h"
#include "support/TestDisplay.h"
#include "support/TestSound.h"

#include <thread>

class LevelsTest : public SettingsTest {
protected:
    qint64 rows(const QByteArray &table) {
        return db.value<qint64>("SELECT COUNT(*) FROM " + table + ";").value_or(-1);
    }

    TestDisplay display;
    TestSoundOutput output;
    std::optional<qint64> currentUserId = 1;
    BrightnessDBManager brightness{db, display, [this] { return currentUserId; }};
    VolumeDBManager volume{db, output};
};

TEST_F(LevelsTest, GiveTheDisplayTheBrightnessOfTheCurrentUser) {
    log.take();
    EXPECT_TRUE(brightness.saveAndApply(
        {{.userId = 1, .lapBrightness = 30}, {.userId = 2, .lapBrightness = 60}, {.userId = 1, .lapBrightness = 80}}));
    EXPECT_EQ(display.asked, QList<float>({0.8f}));
    EXPECT_TRUE(brightness.saveAndApply({{.userId = 3, .lapBrightness = 10}}));
    currentUserId.reset();
    EXPECT_FALSE(brightness.saveAndApply({{.userId = 4}}));
    EXPECT_EQ(display.asked.size(), 1);
    EXPECT_EQ(rows("BrightnessSettings"), 3);
    EXPECT_EQ(log.take(), QList<QByteArray>({"✅ Brightness set to 80.0% via DisplayServices",
                                             "✅ Applied brightness 80.0% for current user ID: 1",
                                             "❌ No brightness data found for current user ID: 1",
                                             "❌ No current user ID found, cannot set brightness"}));
}

TEST_F(LevelsTest, SetTheSoundOnceToTheLastItem) {
    EXPECT_TRUE(volume.saveAll({{.userId = 1, .lapVolume = 20}, {.userId = 2, .lapVolume = 50, .lapMuted = true}}));
    EXPECT_EQ(output.asked, QStringList({"volume 0.5", "muted true"}));
    EXPECT_TRUE(volume.saveAll({}));
    EXPECT_EQ(output.asked.size(), 2);
}

TEST_F(LevelsTest, AreAppliedAlsoWhenTheyCannotBeStored) {
    for (const char *table : {"BrightnessSettings", "VolumeSettings"})
        ASSERT_TRUE(db.run("CREATE TRIGGER refuse" + QByteArray(table) + " BEFORE INSERT ON " + table +
                           " WHEN NEW.userId = 2 BEGIN SELECT RAISE(ABORT, 'refused'); END;"));
    EXPECT_FALSE(brightness.saveAndApply({{.userId = 1, .lapBrightness = 30}, {.userId = 2}}));
    EXPECT_FALSE(volume.saveAll({{.userId = 1, .lapVolume = 20}, {.userId = 2}}));
    EXPECT_EQ(rows("BrightnessSettings") + rows("VolumeSettings"), 0);
    EXPECT_FALSE(display.asked.isEmpty());
    EXPECT_FALSE(output.asked.isEmpty());
}

// The desktop tells of a change on a thread of its own, and whoever hears of it may store something.
TEST_F(LevelsTest, AreSetWhileOthersMayUseTheDatabase) {
    struct BusyOutput : TestSoundOutput {
        explicit BusyOutput(DBCentralManager &db) : db(db) {}
        std::error_code setVolume(float) override {
            std::thread([this] { db.run("SELECT 1;"); }).join();
            return {};
        }
        DBCentralManager &db;
    } busy(db);
    VolumeDBManager manager(db, busy);
    EXPECT_TRUE(manager.saveAll({{.userId = 1, .lapVolume = 20}}));
}

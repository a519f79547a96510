#include "Persistence/SystemAppDBManager.h"
#include "support/CapturedLog.h"
#include "support/TestDatabase.h"

#include <gtest/gtest.h>

class SystemAppDBManagerTest : public testing::Test {
protected:
    QByteArray stored() { return toColumn<SystemAppData>(applications.getAllSystemAppData()); }

    TestDatabase file;
    CapturedLog log;
    DBCentralManager db{file.path};
    SystemAppDBManager applications{db};
    const ApplicationData files{1001, "Files", "1-appIcon-1001.png", "Files", {{1, "shortcut"}}};
    const ApplicationData maps{1002, "Maps", "1-appIcon-1002.png", "Maps", {}};
};

TEST_F(SystemAppDBManagerTest, AddsOnlyWhatTheUserDoesNotHave) {
    EXPECT_FALSE(applications.getByUserId(1));
    EXPECT_TRUE(applications.insertNewApps(1, {files}));
    EXPECT_TRUE(applications.insertNewApps(2, {files}));
    EXPECT_TRUE(applications.insertNewApps(1, {maps, files}));
    log.take();
    EXPECT_TRUE(applications.insertNewApps(1, {files}));
    EXPECT_EQ(log.take(), QList<QByteArray>({"ℹ️ No new apps to insert for userId 1"}));

    EXPECT_EQ(toLine(*applications.getByUserId(1)), toLine(SystemAppData{1, {files, maps}}));
    EXPECT_EQ(stored(), toColumn<SystemAppData>({{1, {files, maps}}, {2, {files}}}));
}

TEST_F(SystemAppDBManagerTest, ReplacesEveryListOrNone) {
    EXPECT_TRUE(applications.replaceAll({{1, {files}}, {2, {maps}}}));
    const QByteArray before = stored();
    ASSERT_TRUE(db.run("CREATE TRIGGER full BEFORE INSERT ON SystemAppData WHEN NEW.userId = 4 "
                       "BEGIN SELECT RAISE(ABORT, 'disk full'); END;"));
    EXPECT_FALSE(applications.replaceAll({{3, {files}}, {4, {maps}}}));
    EXPECT_EQ(stored(), before);
    EXPECT_TRUE(applications.replaceAll({}));
    EXPECT_EQ(stored(), "[]");
}

TEST_F(SystemAppDBManagerTest, LivesWithAListOfShortcutsThatItCanNotRead) {
    EXPECT_TRUE(applications.insertNewApps(1, {files, maps}));
    for (const char *text : {"'no list'", "NULL", R"('[{"id":"1"}]')"}) {
        ASSERT_TRUE(db.run("UPDATE SystemAppData SET shortcuts = " + QByteArray(text) + " WHERE appId = 1001;"));
        EXPECT_EQ(toLine(*applications.getByUserId(1)), toLine(SystemAppData{1, {maps}}));
        EXPECT_TRUE(applications.getAllSystemAppData()[0].systemAppDetails[0].shortCuts.isEmpty());
    }
}

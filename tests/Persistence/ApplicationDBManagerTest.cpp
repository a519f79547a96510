#include "Persistence/ApplicationDBManager.h"
#include "Persistence/AppShortcutDBManager.h"
#include "Persistence/ShortcutEnableDBManager.h"
#include "support/CapturedLog.h"
#include "support/TestDatabase.h"

#include <gtest/gtest.h>

class ApplicationDBManagerTest : public testing::Test {
protected:
    QByteArray stored(qint64 userId) { return toLine(applications.fetchApplications(userId).value()); }

    TestDatabase file;
    CapturedLog log;
    DBCentralManager db{file.path};
    ApplicationDBManager applications{db};
    const ApplicationDB word{.isAvailable = true, .applicationId = 3, .shortCuts = {{9, "shortcut"}, {2, "macros"}}};
    const ApplicationDB safari{.applicationId = 2, .pinToDrawer = true};
};

TEST_F(ApplicationDBManagerTest, ChangesOneColumnAndLeavesTheRest) {
    ASSERT_TRUE(applications.upsertAll({{1, {word}}, {2, {word}}}));
    const QByteArray before = stored(1), others = stored(2);
    EXPECT_EQ(applications.updatePinToDrawer(3, 1, true).changedRows, 1);
    EXPECT_EQ(applications.updateIsAvailable(3, 1, false).changedRows, 1);
    EXPECT_EQ(applications.updateIsAvailable(2, 1, true).changedRows, 0);
    EXPECT_EQ(
        stored(1),
        QByteArray(before).replace("Available\":true", "Available\":false").replace("Drawer\":false", "Drawer\":true"));
    EXPECT_EQ(stored(2), others);
}

TEST_F(ApplicationDBManagerTest, GivesNoDefaultForASwitchThatCannotBeRead) {
    AppShortcutDBManager control(db);
    ShortcutEnableDBManager switches(db);
    ASSERT_TRUE(db.run("DROP TABLE AppShortcutControl;") && switches.dropTable());
    for (const Found<bool> &read : {control.fetchIsEnabled(1), switches.fetchIsEnabled(1, 3)})
        EXPECT_TRUE(read.failed() && !read.has_value());
}

TEST_F(ApplicationDBManagerTest, KeepsEachUsersApplicationsApart) {
    EXPECT_TRUE(applications.upsertAll({{2, {word, safari, word}}, {1, {word}}}));
    EXPECT_TRUE(applications.upsertApplication({.applicationId = 3, .shortCuts = {{5, "shortcut"}}}, 1));
    EXPECT_FALSE(applications.updateApplication(safari, 1));

    EXPECT_EQ(stored(1), R"({"userId":1,"applications":[{"id":3,"isAvailable":false,"applicationId":3,)"
                         R"("shortCuts":[{"id":5,"type":"shortcut"}],"pinToDrawer":false}]})");
    EXPECT_EQ(stored(2), R"({"userId":2,"applications":[{"id":1,"isAvailable":true,"applicationId":3,)"
                         R"("shortCuts":[{"id":9,"type":"shortcut"},{"id":2,"type":"macros"}],"pinToDrawer":false},)"
                         R"({"id":2,"isAvailable":false,"applicationId":2,"shortCuts":[],"pinToDrawer":true}]})");
    EXPECT_EQ(toColumn<ApplicationDBModel>(applications.fetchAllApplications()),
              "[" + stored(1) + "," + stored(2) + "]");

    EXPECT_TRUE(applications.deleteApplication(3, 2));
    EXPECT_TRUE(applications.deleteApplication(3, 2));
    EXPECT_EQ(applications.fetchApplications(2)->applications.size(), 1);
    EXPECT_EQ(applications.fetchApplications(1)->applications.size(), 1);
    EXPECT_EQ(stored(7), R"({"userId":7,"applications":[]})");
}

TEST_F(ApplicationDBManagerTest, KeepsTheOldShortcutsWhenTheNewCanNotBeStored) {
    ASSERT_TRUE(applications.upsertApplication(word, 1));
    const QByteArray before = stored(1);
    ASSERT_TRUE(db.run("CREATE TRIGGER full BEFORE INSERT ON Shortcuts WHEN NEW.type = 'bad' "
                       "BEGIN SELECT RAISE(ABORT, 'disk full'); END;"));
    const ApplicationDB failing{.applicationId = 3, .shortCuts = {{1, "shortcut"}, {4, "bad"}}};
    log.take();

    EXPECT_FALSE(applications.upsertApplication(failing, 1));
    EXPECT_EQ(log.take(), QList<QByteArray>({"❌ Failed to insert shortcut 4: disk full"}));
    EXPECT_EQ(stored(1), before);

    EXPECT_FALSE(applications.upsertAll({{2, {safari, failing, word}}}));
    EXPECT_EQ(applications.fetchApplications(2)->applications.size(), 1);
}

TEST_F(ApplicationDBManagerTest, OpensAFileFromBeforeApplicationsCouldBePinned) {
    ASSERT_TRUE(db.run("DROP TABLE Applications;"));
    ASSERT_TRUE(db.run("CREATE TABLE Applications (id INTEGER PRIMARY KEY AUTOINCREMENT, applicationId INTEGER, "
                       "userId INTEGER, isAvailable INTEGER DEFAULT 0);"));
    ASSERT_TRUE(db.run("INSERT INTO Applications VALUES (4, 3, 1, 1);"));

    ApplicationDBManager reopened(db);
    EXPECT_EQ(stored(1), R"({"userId":1,"applications":[)"
                         R"({"id":4,"isAvailable":true,"applicationId":3,"shortCuts":[],"pinToDrawer":false}]})");
    EXPECT_TRUE(reopened.upsertApplication(safari, 1));
    EXPECT_TRUE(reopened.fetchApplications(1)->applications[1].pinToDrawer);
}

TEST_F(ApplicationDBManagerTest, TellsAFailedReadFromAUserWithoutApplications) {
    applications.dropTables();
    EXPECT_FALSE(applications.fetchApplications(1));
    EXPECT_TRUE(applications.fetchAllApplications().failed());
    EXPECT_FALSE(applications.upsertApplication(word, 1));
}

TEST_F(ApplicationDBManagerTest, ShowsShortcutsUntilTheUserSwitchesThemOff) {
    AppShortcutDBManager control(db);
    EXPECT_EQ(control.fetchIsEnabled(1), true);
    EXPECT_TRUE(control.upsertIsEnabled(1, false));
    EXPECT_EQ(control.fetchIsEnabled(1), false);
    EXPECT_EQ(control.fetchIsEnabled(2), true);
    EXPECT_TRUE(control.upsertIsEnabled(1, true));
    EXPECT_EQ(control.fetchIsEnabled(1), true);
}

TEST_F(ApplicationDBManagerTest, ShowsTheShortcutsOfAnApplicationOnceTheyAreSwitchedOn) {
    ShortcutEnableDBManager switches(db);
    log.take();
    EXPECT_EQ(switches.fetchIsEnabled(1, 3), false);
    EXPECT_TRUE(switches.upsert(1, 3, "Word", true));
    EXPECT_EQ(switches.fetchIsEnabled(1, 3), true);
    EXPECT_EQ(switches.fetchIsEnabled(2, 3), false);
    EXPECT_TRUE(switches.upsert(1, 3, "Microsoft Word", false));
    EXPECT_EQ(switches.fetchIsEnabled(1, 3), false);
    EXPECT_TRUE(switches.remove(1, 3));
    EXPECT_EQ(
        log.take(),
        QList<QByteArray>({"⚠️ No ShortcutEnable row found for userId=1, appId=3 — defaulting to false",
                           "✅ Upserted ShortcutEnable for userId=1, appId=3, appName=Word, isEnabled=true",
                           "ℹ️ Loaded ShortcutEnable isEnabled = true for userId=1, appId=3",
                           "⚠️ No ShortcutEnable row found for userId=2, appId=3 — defaulting to false",
                           "✅ Upserted ShortcutEnable for userId=1, appId=3, appName=Microsoft Word, isEnabled=false",
                           "ℹ️ Loaded ShortcutEnable isEnabled = false for userId=1, appId=3",
                           "✅ Removed ShortcutEnable for userId=1, appId=3"}));
}

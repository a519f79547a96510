#include "Persistence/OtherApplicationDBManager.h"
#include "support/CapturedLog.h"
#include "support/TestDatabase.h"

#include <gtest/gtest.h>

class OtherApplicationDBManagerTest : public testing::Test {
protected:
    void insert(const QStringList &names) {
        for (const QString &name : names)
            EXPECT_TRUE(applications.insertOtherApplication({.name = name}));
    }

    // Such as "Notes 5, Zoom 1001".
    std::string stored() {
        QStringList entries;
        for (const ApplicationData &application : applications.fetchAllOtherApplications())
            entries += application.name + " " + QString::number(application.id);
        return entries.join(", ").toStdString();
    }

    TestDatabase file;
    CapturedLog log;
    DBCentralManager db{file.path};
    OtherApplicationDBManager::UsedIds used;
    OtherApplicationDBManager applications{db, [this] { return used; }};
};

TEST_F(OtherApplicationDBManagerTest, GivesOutNoIdThatIsOrWasAnothers) {
    used = {{{1002, ""}, {1003, "Not here"}, {1500, "Known"}}};
    insert({"beta2", "Beta"});
    EXPECT_TRUE(applications.deleteOtherApplication("beta2"));
    insert({"alpha", "known"});
    EXPECT_TRUE(applications.insertOtherApplication({.id = 1003, .name = "Wishful"}));
    EXPECT_FALSE(applications.insertOtherApplication({.name = "Beta"}));
    EXPECT_EQ(stored(), "alpha 1005, Beta 1004, known 1500, Wishful 1006");
}

TEST_F(OtherApplicationDBManagerTest, SwapsIdsOrLeavesThemAlone) {
    insert({"A", "B"});
    log.take();
    EXPECT_TRUE(applications.syncAppIds({{"A", 1002}}));
    EXPECT_TRUE(applications.syncAppIds({{"A", 1002}}));
    EXPECT_EQ(log.take(), QList<QByteArray>({"🔁 Swapped appId: 'A' -> 1002, 'B' -> 1001"}));

    ASSERT_TRUE(db.run("CREATE TRIGGER broken BEFORE UPDATE ON OtherApplications WHEN NEW.appId = 1002 "
                       "BEGIN SELECT RAISE(ABORT, 'disk full'); END;"));
    EXPECT_FALSE(applications.syncAppIds({{"A", 1001}}));
    EXPECT_EQ(stored(), "A 1002, B 1001");
}

TEST_F(OtherApplicationDBManagerTest, LeavesTheIdsInPeoplesRowsTheirMeaning) {
    insert({"Mail", "Notes", "Paint"});
    used = {{{1001, "Chess"}, {1002, "Notes"}, {1003, "Notes"}}}; // two people, with ids from two computers
    EXPECT_TRUE(applications.syncAppIds({{"Chess", 1001}, {"Notes", 1003}}));
    EXPECT_EQ(stored(), "Mail 1004, Notes 1002, Paint 1005");
}

TEST_F(OtherApplicationDBManagerTest, KnowsAnApplicationByTheNameThatItHadBeforeAnUpgrade) {
    const QString entry = "/applications/notes.desktop";
    EXPECT_TRUE(applications.keepInStep({{.name = "Zebra", .iconPath = entry}}, true));
    EXPECT_TRUE(applications.keepInStep({{.name = "Okapi", .iconPath = entry}}, true));
    used = {{{1001, "Zebra"}}};
    EXPECT_TRUE(applications.syncAppIds({{"Zebra", 1001}}));
    EXPECT_EQ(stored(), "Okapi 1001");
}

TEST_F(OtherApplicationDBManagerTest, RefusesIdsThatItCouldNotWorkWith) {
    insert({"A"});
    for (const qint64 id : {qint64(0), qint64(-1), qint64(2147483647), std::numeric_limits<qint64>::max()})
        applications.syncAppIds({{"A", id}});
    EXPECT_EQ(stored(), "A 1001");
}

TEST_F(OtherApplicationDBManagerTest, MapsAnIdToTheBestName) {
    const struct {
        QStringList names;
        QMap<QString, qint64> appIds;
        const char *result;
    } cases[] = {
        {{"Best Notes", "Notes"}, {{"notes", 5}}, "Best Notes 1001, Notes 5"},
        {{"Notes Beta"}, {{"notes", 5}}, "Notes Beta 5"},
        {{"Photo Editor"}, {{"Photo Editor Classic", 5}}, "Photo Editor 5"},
        {{"Zoom"}, {{"Zoom", 5}, {"Zoom Workplace", 6}}, "Zoom 5"},
        {{"Zoom"}, {{"Notes", 5}, {"", 6}}, "Zoom 1001"},
        {{"A1", "B2"}, {{"A1", 1002}, {"B2", 5}}, "A1 1002, B2 5"},
    };
    for (const auto &[names, appIds, result] : cases) {
        ASSERT_TRUE(db.run("DELETE FROM OtherApplications;"));
        insert(names);
        applications.syncAppIds(appIds);
        EXPECT_EQ(stored(), result);
    }
}

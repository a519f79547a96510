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
    OtherApplicationDBManager applications{db};
};

TEST_F(OtherApplicationDBManagerTest, GivesOutIdsFromOneThousandAndOneUpward) {
    insert({"beta2", "Beta"});
    EXPECT_TRUE(applications.reassignAppId("beta2", 7));
    EXPECT_TRUE(applications.deleteOtherApplication("Beta"));
    insert({"alpha", "Beta"});
    EXPECT_FALSE(applications.insertOtherApplication({.name = "Beta"}));
    EXPECT_EQ(stored(), "alpha 1001, Beta 1002, beta2 7");
}

TEST_F(OtherApplicationDBManagerTest, SwapsIdsOrLeavesThemAlone) {
    insert({"A", "B"});
    log.take();
    EXPECT_TRUE(applications.reassignAppId("A", 1002));
    EXPECT_TRUE(applications.reassignAppId("A", 1002));
    EXPECT_EQ(log.take(), QList<QByteArray>({"🔁 Swapped appId: 'A' -> 1002, 'B' -> 1001"}));

    ASSERT_TRUE(db.run("CREATE TRIGGER broken BEFORE UPDATE ON OtherApplications WHEN NEW.name = 'B' "
                       "BEGIN SELECT RAISE(ABORT, 'disk full'); END;"));
    EXPECT_FALSE(applications.reassignAppId("A", 1001));
    EXPECT_EQ(stored(), "A 1002, B 1001");
}

TEST_F(OtherApplicationDBManagerTest, RefusesIdsThatItCouldNotWorkWith) {
    insert({"A"});
    for (const qint64 id : {qint64(0), qint64(-1), qint64(2147483647), std::numeric_limits<qint64>::max()})
        EXPECT_FALSE(applications.reassignAppId("A", id));
    EXPECT_TRUE(applications.reassignAppId("A", 2147483646));
    insert({"B"});
    EXPECT_EQ(stored(), "A 2147483646, B 2147483647");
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

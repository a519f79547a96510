#include "Persistence/DeviceVersionDBManager.h"
#include "support/CapturedLog.h"
#include "support/TestDatabase.h"

#include <gmock/gmock.h>

class DeviceVersionDBManagerTest : public testing::Test {
protected:
    TestDatabase file;
    CapturedLog log;
    DBCentralManager db{file.path};
};

TEST_F(DeviceVersionDBManagerTest, KeepsTheLastVersionsOfEachUser) {
    DeviceVersionDBManager versions(db);
    for (const DeviceVersionRecord &record :
         {DeviceVersionRecord{1, "1.0", "2.0", "3.0", "qa"}, DeviceVersionRecord{2, "other"},
          DeviceVersionRecord{1, "1.1", "2.1", "3.1", "eu"}})
        EXPECT_TRUE(versions.upsertVersions(record));
    const auto stored = versions.fetchVersions(1);
    ASSERT_TRUE(stored);
    EXPECT_EQ(
        QStringList({stored->androidVersion, stored->mouseVersion, stored->firmwareVersion, stored->firmwareName}),
        QStringList({"1.1", "2.1", "3.1", "eu"}));
    EXPECT_EQ(versions.fetchVersions(3)->firmwareName, "eu") << "it is the same device";
}

TEST_F(DeviceVersionDBManagerTest, TakesOverTheTableOfAnEarlierVersion) {
    ASSERT_TRUE(db.run("CREATE TABLE DeviceVersionSettings (userId INTEGER PRIMARY KEY, androidVersion TEXT, "
                       "mouseVersion TEXT, firmwareVersion TEXT);"));
    ASSERT_TRUE(db.run("INSERT INTO DeviceVersionSettings VALUES (1, '1.0', NULL, '3.0');"));
    const QByteArray added = "✅ DeviceVersionSettings: firmwareName column added.";
    log.take();

    DeviceVersionDBManager versions(db);
    EXPECT_THAT(log.take(), testing::Contains(added));
    const auto stored = versions.fetchVersions(1);
    ASSERT_TRUE(stored);
    EXPECT_EQ(stored->androidVersion, "1.0");
    EXPECT_EQ(stored->mouseVersion + stored->firmwareName, "");
    EXPECT_TRUE(versions.upsertVersions({1, "1.0", "", "3.0", "eu"}));

    DeviceVersionDBManager again(db);
    EXPECT_THAT(log.take(), testing::Not(testing::Contains(added)));
    EXPECT_EQ(again.fetchVersions(1)->firmwareName, "eu");
}

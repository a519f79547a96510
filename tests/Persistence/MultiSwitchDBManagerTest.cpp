#include "Persistence/MultiSwitchDBManager.h"
#include "support/CapturedLog.h"
#include "support/TestDatabase.h"

#include <gtest/gtest.h>

class MultiSwitchDBManagerTest : public testing::Test {
protected:
    TestDatabase file;
    CapturedLog log;
    DBCentralManager db{file.path};
    MultiSwitchDBManager pcs{db};
};

TEST_F(MultiSwitchDBManagerTest, ReplacesAComputerByItsNumber) {
    EXPECT_TRUE(pcs.saveAll({{.bleNo = 1, .isConnected = true, .macAddress = "AA:BB", .name = "Desk"}, {.bleNo = 3}}));
    EXPECT_TRUE(pcs.saveAll({{.bleNo = 3, .name = "Sofa"}, {.bleNo = 3, .isForgot = true}}));
    EXPECT_EQ(toColumn<AvailablePC>(pcs.fetchAll()),
              toColumn<AvailablePC>({{1, true, false, "AA:BB", "Desk"}, {3, false, true, "", "PC 3"}}));
}

TEST_F(MultiSwitchDBManagerTest, KeepsTheOldListWhenTheNewOneCannotBeStored) {
    pcs.saveAll({{.bleNo = 1}});
    ASSERT_TRUE(db.run("CREATE TRIGGER full BEFORE INSERT ON AvailablePCs WHEN NEW.bleNo = 3 "
                       "BEGIN SELECT RAISE(ABORT, 'full'); END;"));
    log.take();
    EXPECT_FALSE(pcs.replaceAll({{.bleNo = 2}, {.bleNo = 3}}));
    EXPECT_EQ(log.take(), QList<QByteArray>({"❌ Insert failed: full"}));
    ASSERT_EQ(pcs.fetchAll().size(), 1);
    EXPECT_EQ(pcs.fetchAll()[0].bleNo, 1);

    EXPECT_TRUE(pcs.replaceAll({}));
    EXPECT_TRUE(pcs.fetchAll().isEmpty());
}

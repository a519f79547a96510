#include "Persistence/KeyboardDBManager.h"
#include "Persistence/MicDBManager.h"
#include "SettingsTest.h"

class WholeRowTableTest : public SettingsTest {
protected:
    KeyboardDBManager keyboard{db};
    MicDBManager mic{db};
};

TEST_F(WholeRowTableTest, KeepsTheLastRowOfEachUser) {
    const MicData alice{1, true, false, true}, bob{2, false, true, false};
    EXPECT_TRUE(mic.saveAll({{1, false, false, false}, bob, alice}));
    EXPECT_EQ(mic.fetchAll(), QList<MicData>({alice, bob}));
    EXPECT_EQ(mic.fetch(2), bob);
    EXPECT_FALSE(mic.fetch(3));

    EXPECT_TRUE(keyboard.upsert({1, true}));
    EXPECT_EQ(keyboard.fetch(1), KeyboardData({1, true}));
}

TEST_F(WholeRowTableTest, ReplacesAllRowsOrNone) {
    ASSERT_TRUE(keyboard.upsert({1, true}));
    ASSERT_TRUE(db.run("CREATE TRIGGER refuse BEFORE INSERT ON KeyboardSettings WHEN NEW.userId = 3 "
                       "BEGIN SELECT RAISE(ABORT, 'refused'); END;"));
    EXPECT_FALSE(keyboard.replaceAll({{2, true}, {3, true}}));
    EXPECT_EQ(keyboard.fetchAll(), QList<KeyboardData>({{1, true}}));
    EXPECT_TRUE(keyboard.replaceAll({}));
    EXPECT_TRUE(keyboard.fetchAll().isEmpty());
}

TEST_F(WholeRowTableTest, ReadsForeignValuesAsItAlwaysHas) {
    ASSERT_TRUE(db.run("INSERT INTO KeyboardSettings VALUES (1, 2);"));
    ASSERT_TRUE(db.run("INSERT INTO MicSettings VALUES (1, 2, 2, 2);"));
    EXPECT_EQ(keyboard.fetch(1), KeyboardData({1, false}));
    EXPECT_EQ(mic.fetch(1), MicData({1, true, true, true}));
}

#include "Persistence/MacrosDBManager.h"
#include "support/CapturedLog.h"
#include "support/TestDatabase.h"

#include <gtest/gtest.h>

class MacrosDBManagerTest : public testing::Test {
protected:
    TestDatabase file;
    CapturedLog log;
    DBCentralManager db{file.path};
    MacrosDBManager macros{db};
    const ShortcutData copy{0, "COPY", "macros", "tools_action", "tools_action.jpg", "CTRL + C", "55+8"};
};

TEST_F(MacrosDBManagerTest, StoresAMacroUnderItsIdOrANewOne) {
    ShortcutData seventh = copy;
    seventh.id = 7;
    EXPECT_EQ(macros.insertMacro(copy), 1);
    EXPECT_EQ(macros.insertMacro(seventh), 7);
    EXPECT_EQ(macros.insertMacro(seventh), std::nullopt);
    EXPECT_EQ(macros.insertMacro(copy), 8);
    macros.deleteMacro(1);
    macros.deleteMacro(8);
    EXPECT_EQ(toColumn<ShortcutData>(macros.fetchAllMacros()), toColumn<ShortcutData>({seventh}));
}

TEST_F(MacrosDBManagerTest, AttachesMacrosToAnApplicationOfAUser) {
    EXPECT_TRUE(macros.insertUserAppMacros(3, 1, {{7, "macros"}, {8, "macros"}, {7, "macros"}}));
    EXPECT_TRUE(macros.insertUserAppMacros(3, 2, {{7, "macros"}}));
    macros.deleteUserAppMacro(3, 1, 7, "macros");
    EXPECT_EQ(toColumn<ShortcutType>(macros.fetchAppMacros(3, 1)), toColumn<ShortcutType>({{8, "macros"}}));
    EXPECT_EQ(toColumn<UserAppMacroModel>(macros.fetchAllUserAppMacros()),
              toColumn<UserAppMacroModel>({{2, 8, "macros", 3, 1}, {4, 7, "macros", 3, 2}}));
}

TEST_F(MacrosDBManagerTest, ReplacesAllOrNothing) {
    ShortcutData seventh = copy;
    seventh.id = 7;
    EXPECT_TRUE(macros.replaceAllMacros({seventh}));
    EXPECT_FALSE(macros.replaceAllMacros({copy, seventh, seventh}));
    EXPECT_EQ(macros.fetchAllMacros().size(), 1);
    EXPECT_TRUE(macros.replaceAllMacros({}));
    EXPECT_TRUE(macros.fetchAllMacros().isEmpty());

    ASSERT_TRUE(db.run("CREATE TRIGGER full BEFORE INSERT ON UserAppMacros WHEN NEW.keyCode = 9 "
                       "BEGIN SELECT RAISE(ABORT, 'disk full'); END;"));
    EXPECT_TRUE(macros.replaceAllUserAppMacros({{50, 7, "macros", 3, 1}}));
    EXPECT_FALSE(macros.replaceAllUserAppMacros({{1, 8, "macros", 3, 1}, {2, 9, "macros", 3, 1}}));
    EXPECT_EQ(macros.fetchAllUserAppMacros()[0].keyCode, 7);
}

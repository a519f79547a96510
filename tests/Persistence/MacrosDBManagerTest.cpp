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

TEST_F(MacrosDBManagerTest, ReplacesAllButForThoseThatAreRefused) {
    ShortcutData seventh = copy;
    seventh.id = 7;
    EXPECT_TRUE(macros.replaceAllMacros({copy, seventh, seventh}));
    EXPECT_EQ(macros.fetchAllMacros().size(), 2);
    EXPECT_TRUE(macros.replaceAllUserAppMacros({{50, 7, "macros", 3, 1}}));

    // A full disk.
    db.run("PRAGMA max_page_count = 1;");
    const QString large(100'000, 'x');
    EXPECT_FALSE(macros.replaceAllMacros({{.id = 1, .name = "Small"}, {.id = 2, .name = large}}));
    EXPECT_FALSE(macros.replaceAllUserAppMacros({{1, 8, "macros", 3, 1}, {2, 9, large, 3, 1}}));
    EXPECT_EQ(macros.fetchAllMacros().size(), 2);
    EXPECT_EQ(macros.fetchAllUserAppMacros().value(0).keyCode, 7);

    EXPECT_TRUE(macros.replaceAllMacros({}));
    EXPECT_TRUE(macros.fetchAllMacros().isEmpty());
}

#include "Persistence/UserDBManager.h"
#include "Persistence/ApplicationDBManager.h"
#include "support/CapturedLog.h"
#include "support/TestDatabase.h"

#include <gtest/gtest.h>

class UserDBManagerTest : public testing::Test {
protected:
    TestDatabase file;
    CapturedLog log;
    DBCentralManager db{file.path};
    UserDBManager users{db};
};

TEST_F(UserDBManagerTest, ReadsBackWhatItStored) {
    const UserDeviceModel device{"mac", "Desk", "usb", "D1", "Velmora"};
    EXPECT_EQ(users.insertUser({.name = " Alice ", .isDefaultUser = true, .deviceList = {device}}), 1);
    EXPECT_EQ(users.insertUser({.id = 7, .name = ""}), 7);

    const auto all = users.getAllUsers();
    ASSERT_EQ(all.size(), 2);
    EXPECT_EQ(toLine(all[0]), toLine(UserModel{1, "Alice", true, {device}}));
    EXPECT_EQ(toLine(all[1]), toLine(UserModel{7, "", false, {}}));
    EXPECT_FALSE(users.getUserById(2));
}

TEST_F(UserDBManagerTest, RefusesANameThatIsTaken) {
    users.insertUser({.name = "alice"});
    users.insertUser({.name = "Bob"});
    log.take();

    EXPECT_FALSE(users.insertUser({.name = " Alice "}));
    EXPECT_FALSE(users.updateUser({.id = 2, .name = "ALICE"}));
    EXPECT_TRUE(users.updateUser({.id = 2, .name = "BOB"}));
    EXPECT_EQ(log.take(),
              QList<QByteArray>({"❌ Error inserting user: duplicate user name",
                                 "❌ Failed to update user: duplicate user name", "✅ User updated successfully."}));
    EXPECT_EQ(users.getAllUsers().size(), 2);
}

TEST_F(UserDBManagerTest, ReplacesAllUsersButForThoseThatAreRefused) {
    users.insertUser({.name = "Alice"});
    EXPECT_TRUE(users.replaceAll(
        {{.id = 5, .name = "Bob"}, {.id = 5, .name = "Dora"}, {.id = 6, .name = "bob"}, {.id = 7, .name = "Carol"}}));
    ASSERT_EQ(users.getAllUsers().size(), 2);
    EXPECT_EQ(users.getUserById(5)->name, "Bob");
    EXPECT_EQ(users.getUserById(7)->name, "Carol");
}

TEST_F(UserDBManagerTest, WhatBelongsToAUserGoesWithHim) {
    ApplicationDBManager applications(db);
    for (const char *name : {"Alice", "Bob", "Carol"})
        applications.upsertApplication({.applicationId = 2, .shortCuts = {{1, "shortcut"}}},
                                       *users.insertUser({.name = name}));
    EXPECT_TRUE(users.deleteUser(1));
    EXPECT_TRUE(users.replaceAll({{.id = 3, .name = "Carola"}, {.id = 4, .name = "Dora"}}));
    EXPECT_TRUE(
        users.replaceAll({{.id = 1, .name = "Another"}, {.id = 2, .name = "One more"}, {.id = 3, .name = "Carol"}}));
    const auto left = applications.fetchAllApplications();
    ASSERT_EQ(left.size(), 1);
    EXPECT_EQ(left[0].userId, 3);
    EXPECT_EQ(db.value<qint64>("SELECT COUNT(*) FROM Shortcuts;"), 1);
}

TEST_F(UserDBManagerTest, ReadsAnUnreadableDeviceListAsEmpty) {
    for (const char *text : {"null", "{}", R"([{"pcType":"mac"}])"})
        ASSERT_TRUE(
            db.run("INSERT INTO Users (name, isDefaultUser, deviceList) VALUES ('x', 2, ?);", QByteArray(text)));
    for (const UserModel &user : users.getAllUsers()) {
        EXPECT_TRUE(user.deviceList.isEmpty());
        EXPECT_FALSE(user.isDefaultUser);
    }
}

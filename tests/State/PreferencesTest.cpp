/*
 * Checks that preferences survive in an INI file. Each new object on the same path stands for a
 * restart, so a value read through it must have come from the disk.
 */
#include "State/Preferences.h"
#include "support/FullDisk.h"
#include "support/PrintTo.h"
#include "support/TestFiles.h"

#include <gtest/gtest.h>

TEST(Preferences, AreThereAfterARestartUntilTheyAreCleared) {
    const TestFiles files{
        {"preferences.ini", "[General]\nproduct=@ByteArray({\\\"a\\\":1})\n\n[computer]\nkept=true\n"}};
    const QString path = files.path() + "/preferences.ini";
    // These characters have a meaning in INI files or in Qt's escapes, so they come back unchanged
    // only if they are escaped properly.
    const QString text = "@a \"b\"\\n, c;\nd=é%20";
    EXPECT_EQ(Preferences(path).value<QByteArray>("product"), "{\"a\":1}");
    EXPECT_TRUE(Preferences(path).setValue("text", text));
    Preferences preferences(path);
    EXPECT_EQ(preferences.value<QString>("text"), text);
    EXPECT_EQ(preferences.value<QByteArray>("product"), "{\"a\":1}");
    EXPECT_FALSE(preferences.value<bool>("isSocUpdating"));
    preferences.clear();
    EXPECT_EQ(Preferences(path).value<QString>("text", "none"), "none");
    // clear() spares the entries of the computer group.
    EXPECT_TRUE(Preferences(path).value<bool>("computer/kept"));
}

TEST(Preferences, StayInTheFileWhenTheDiskIsFull) {
    const TestFiles files{};
    const QString path = files.path() + "/preferences.ini";
    ASSERT_TRUE(Preferences(path).setValue("selectedAccuracy", "High"));
    {
        const FullDisk disk(500);
        // The value alone has 1000 characters, more than the 500 given to FullDisk, and the
        // earlier content must outlive the failed write.
        EXPECT_FALSE(Preferences(path).setValue("text", QString(1000, 'a')));
    }
    EXPECT_EQ(Preferences(path).value<QString>("selectedAccuracy"), "High");
}

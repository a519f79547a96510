#include "State/Preferences.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

TEST(Preferences, AreThereAfterARestartUntilTheyAreCleared) {
    const QTemporaryDir folder;
    const QString path = folder.filePath("preferences.ini");
    Preferences(path).setValue("selectedAccuracy", "High");
    Preferences preferences(path);
    EXPECT_EQ(preferences.value<QString>("selectedAccuracy"), "High");
    EXPECT_FALSE(preferences.value<bool>("isSocUpdating"));
    preferences.clear();
    EXPECT_EQ(Preferences(path).value<QString>("selectedAccuracy", "none"), "none");
}

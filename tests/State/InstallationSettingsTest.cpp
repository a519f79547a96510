/*
 * Checks how a settings.json in the user's configuration folder combines with entries it does not
 * name, and what is logged for a missing one.
 */
#include "State/InstallationSettings.h"
#include "support/CapturedLog.h"
#include "support/TestFiles.h"

#include <gtest/gtest.h>

#include <QStandardPaths>

TEST(InstallationSettings, TheInstallationOverridesSingleEntries) {
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/Velmora_Desk";
    writeFile(folder + "/settings.json", R"({"musicServiceDomain":"songs.example"})");

    CapturedLog log;
    const InstallationSettings settings;
    EXPECT_EQ(settings.text("musicServiceDomain", "music"), "songs.example");
    EXPECT_TRUE(settings.text("calendarServiceAddress", "the calendar").startsWith("https://"));
    EXPECT_TRUE(log.take().isEmpty());
    // The second argument is no fallback value: it supplies the subject of the logged line, and
    // the result is empty.
    EXPECT_EQ(settings.text("feedbackKey", "feedback"), "");
    EXPECT_EQ(log.take(), QList<QByteArray>({"ℹ️ No feedbackKey in the settings: feedback is off"}));
}

#include "State/ApplicationLists.h"
#include "Base/MainQueue.h"
#include "Base/SerialQueue.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"
#include "support/TestDatabase.h"
#include "support/TestFiles.h"

#include <gtest/gtest.h>

#include <QDir>

class ApplicationListsTest : public testing::Test {
protected:
    ApplicationListsTest() {
        qputenv("XDG_DATA_DIRS", file.folder.filePath("shared").toUtf8());
        qputenv("XDG_DATA_HOME", file.folder.path().toUtf8());
        QDir(file.folder.path()).mkpath("shared/applications");
    }

    QString entry(const QString &name) { return file.folder.filePath("shared/applications/" + name + ".desktop"); }

    void install(const QString &name) {
        writeFile(entry(name), "[Desktop Entry]\nType=Application\nIcon=icon\nName=" + name.toUtf8());
    }

    QStringList others() {
        lists.refresh();
        settle();
        QStringList names;
        for (const ApplicationData &application : constants.allSystemInstalledApp)
            names << application.name + " " + QString::number(application.id);
        return names;
    }

    TestDatabase file;
    CapturedLog log;
    DBCentralManager db{file.path};
    OtherApplicationDBManager table{db};
    AppConstants constants;
    MainQueue main;
    SerialQueue worker{"test"};
    ApplicationLists lists{constants, table, worker, main};
};

TEST_F(ApplicationListsTest, TellsTheCatalogueFromTheOthersAndKeepsTheirIds) {
    install("Google Chrome (beta)");
    install("Zebra Notes");
    EXPECT_EQ(others(), QStringList({"Zebra Notes 1001"}));
    ASSERT_EQ(constants.installedApps.size(), 1);
    EXPECT_EQ(constants.installedApps[0].name, "Google Chrome");
    EXPECT_GE(constants.defaultApp.size(), 12);

    install("Ant Farm");
    EXPECT_EQ(others(), QStringList({"Ant Farm 1002", "Zebra Notes 1001"}));
    QFile::remove(entry("Zebra Notes"));
    EXPECT_EQ(others(), QStringList({"Ant Farm 1002"}));
    install("Bee Hive");
    others();
    install("Zebra Notes");
    EXPECT_EQ(others(), QStringList({"Ant Farm 1002", "Bee Hive 1003", "Zebra Notes 1001"}));
}

TEST_F(ApplicationListsTest, GivesFixedIdsAtFirstSightAndForGood) {
    for (const char *name : {"LibreOffice", "LibreOffice Writer", "Xfce Terminal"})
        install(name);
    const QStringList first{"LibreOffice 9112", "LibreOffice Writer 9111", "Xfce Terminal 9101"};
    EXPECT_EQ(others(), first);
    install("Terminal");
    EXPECT_EQ(others(), QStringList({first[0], first[1], "Terminal 1001", first[2]}));
}

TEST_F(ApplicationListsTest, ForgetsNothingWhileAFolderCannotBeRead) {
    install("Zebra Notes");
    others();
    const QString folder = file.folder.filePath("shared/applications");
    ASSERT_TRUE(QDir().rename(folder, folder + ".away"));
    ASSERT_TRUE(QFile(folder).open(QFile::WriteOnly)); // no folder, but not absent either
    EXPECT_EQ(others(), QStringList({"Zebra Notes 1001"}));
}

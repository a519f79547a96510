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

    void install(const QString &name, const QByteArray &more = {}) {
        writeFile(entry(name), "[Desktop Entry]\nType=Application\nIcon=icon\nName=" + name.toUtf8() + '\n' + more);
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

TEST_F(ApplicationListsTest, TakesNoApplicationForAnotherWhoseNameBeginsLikeIts) {
    for (const char *name : {"Photos", "R", "Firefox ESR", "Firefox Developer Edition"})
        install(name);
    EXPECT_EQ(others(), QStringList({"Firefox Developer Edition 1001", "Photos 1002", "R 1003"}));
    ASSERT_EQ(constants.installedApps.size(), 1);
    EXPECT_EQ(constants.installedApps[0].name, "Firefox");
    EXPECT_EQ(constants.installedApps[0].iconPath, entry("Firefox ESR"));
}

TEST_F(ApplicationListsTest, KnowsAnApplicationByItsEntryWhateverItIsCalled) {
    install("Text Editor", "Name[de]=Texteditor\n");
    install("Files", "Name[de]=Dateien\n");
    install("Notes", "Name[de]=Files\n");
    EXPECT_EQ(others(), QStringList({"Files 1001", "Notes 1002", "Text Editor 9103"}));
    qputenv("LANGUAGE", "de");
    EXPECT_EQ(others(), QStringList({"Dateien 1001", "Files 1002", "Texteditor 9103"}));

    QFile::remove(entry("Notes"));
    EXPECT_EQ(others(), QStringList({"Dateien 1001", "Texteditor 9103"}));
    qunsetenv("LANGUAGE");
    install("Notes", "Icon=other\n");
    EXPECT_EQ(others(), QStringList({"Files 1001", "Notes 1002", "Text Editor 9103"}));
    ASSERT_TRUE(QFile::rename(entry("Files"), entry("org.example.Files"))); // as an upgrade may do
    EXPECT_EQ(others(), QStringList({"Files 1001", "Notes 1002", "Text Editor 9103"}));
}

TEST_F(ApplicationListsTest, GivesAFixedIdToOneApplicationOnly) {
    install("Text Editor Settings");
    install("Photos");
    EXPECT_EQ(others(), QStringList({"Photos 1001", "Text Editor Settings 1002"}));
    install("Text Editor");
    writeFile(entry("fotos"), "[Desktop Entry]\nType=Application\nName=Photos\n");
    EXPECT_EQ(others(),
              QStringList({"Photos 1001", "Photos (fotos) 1003", "Text Editor 9103", "Text Editor Settings 1002"}));
}

TEST_F(ApplicationListsTest, ForgetsNothingWhileAFolderCannotBeRead) {
    install("Zebra Notes");
    others();
    const QString folder = file.folder.filePath("shared/applications");
    ASSERT_TRUE(QDir().rename(folder, folder + ".away"));
    ASSERT_TRUE(QFile(folder).open(QFile::WriteOnly)); // no folder, but not absent either
    EXPECT_EQ(others(), QStringList({"Zebra Notes 1001"}));
}

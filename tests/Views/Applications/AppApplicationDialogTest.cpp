/*
 * Checks the dialog that adds an installed application to the home screen. Adding stores a row at
 * once, then tells the device; an application the device has no icon for has its picture sent and
 * confirmed first. The tests move the clock by hand, read what was sent with takeSent() and look
 * into `written` for the content. They also cover a lost device, a refused database write, a
 * change of user and work by keyboard.
 */
#include "Views/Applications/ApplicationsTest.h"
#include "Views/TestWindow.h"

#include <gmock/gmock.h>

#include <latch>

class AppApplicationDialogTest : public ApplicationsTest {
protected:
    AppApplicationDialog &openDialog() {
        view->appDialog.open();
        return view->appDialog;
    }
    QString iconFile(qint64 appId) { return Places::imageFolder() + u'/' + appIconFileName(userId(), appId); }
};

TEST_F(AppApplicationDialogTest, FindsByAnyPartOfTheName) {
    AppApplicationDialog &dialog = openDialog();
    // Case does not matter, and the text is not trimmed: a space finds the one name that contains
    // a space.
    for (const auto &[text, names] :
         {std::pair{"", "Opera,Ink Pad,Zebra"}, {"RA", "Opera,Zebra"}, {" ", "Ink Pad"}, {" z", ""}}) {
        dialog.text = text;
        EXPECT_EQ(each("name", dialog.rows), names) << text;
    }
    dialog.closeDialog();
    // All three rows are back, so closing has cleared the search text. Opera forms a group of its
    // own, Ink Pad and Zebra another, and each group has its first and last row.
    EXPECT_EQ(each("isFirst", openDialog().rows), "true,true,false");
    EXPECT_EQ(each("isLast", dialog.rows), "true,false,true");
}

TEST_F(AppApplicationDialogTest, ListsWhatIsInstalledWhenItOpens) {
    installEntry("x-Anvil", "Name=Anvil");
    QFile::remove(entryOf("Zebra"));
    AppApplicationDialog &dialog = openDialog();
    settle();
    // Names are sorted within each group, so Anvil comes after Opera but before Ink Pad.
    EXPECT_EQ(each("name", dialog.rows), "Opera,Anvil,Ink Pad");
}

TEST_F(AppApplicationDialogTest, AddsASupportedApplicationOnce) {
    select(word);
    view->confirmDeleteApplication(); // to make room on the home screen
    takeSent();
    AppApplicationDialog &dialog = openDialog();
    dialog.addApplication(idOf("Opera"));
    // Closing has no effect while the application is being synced.
    dialog.closeDialog();
    EXPECT_TRUE(dialog.isShown && dialog.isloading);
    EXPECT_EQ(row(idOf("Opera"))->shortCuts.size(), 6);
    clock.advance(500ms);
    EXPECT_EQ(takeSent(), "PersonalizeData ApplicationData");
    dialog.closeDialog();
    EXPECT_EQ(each("name", view->tiles), "Google Chrome,Safari,Opera");

    select(idOf("Opera"));
    view->grid.deleteShortcut("1_shortcut");
    EXPECT_EQ(each("isAdded", openDialog().rows), "true,false,false");
    dialog.addApplication(idOf("Opera"));
    // Adding it again does not bring back the deleted shortcut: 6 less 1 are still 5.
    EXPECT_EQ(row(idOf("Opera"))->shortCuts.size(), 5);
}

TEST_F(AppApplicationDialogTest, SendsTheIconOfAnotherApplicationAndThenRegistersIt) {
    const qint64 id = idOf("Ink Pad");
    // The same application under another profile's name, which must not reach the device for this
    // user.
    tables.systemApps.insertNewApps(userId() + 1, {{.id = id, .name = "Of another profile"}});
    AppApplicationDialog &dialog = openDialog();
    dialog.addApplication(id);
    clock.advance(1s);
    // Only the announcement of the picture has gone out. The bytes wait for IMAGE_READY, and the
    // registration waits for the device to confirm the picture.
    EXPECT_EQ(takeSent(), "ImageFileData");
    EXPECT_TRUE(
        written.contains(QString(R"("appName":"Ink Pad","imageName":"%1_%2.png")").arg(userId()).arg(id).toUtf8()));
    EXPECT_EQ(QImage(iconFile(id)).size(), QSize(128, 128));
    EXPECT_TRUE(dialog.isloading);

    device.sendLine("IMAGE_READY");
    stayConnected(1s);
    device.sendLine(toLine(ImageReceivedModel{"create", "ImageReceivedData", {true, "appIcon", "icon.png"}}));
    stayConnected(1s);
    written = device.takeWritten();
    // IEND names the last chunk of a PNG. Its 4 letters and the 4 bytes of checksum after them
    // make 8, so the search begins right behind the picture.
    EXPECT_THAT(written.mid(written.indexOf("IEND") + 8).toStdString(), // behind the picture
                testing::ContainsRegex("SystemAppData.*\"ApplicationData"));
    EXPECT_FALSE(written.contains("Of another profile"));
    EXPECT_FALSE(dialog.isloading);
    EXPECT_EQ(toLine(*tables.systemApps.getByUserId(userId())),
              toLine(SystemAppData{userId(), {{id, "Ink Pad", appIconFileName(userId(), id), "Ink Pad"}}}));
}

TEST_F(AppApplicationDialogTest, TellsTheDeviceOfAnApplicationWhoeverUsesItByThen) {
    const qint64 owner = userId();
    AppApplicationDialog dialog(screens, applicationAdder); // as in a task's editor, which stays open
    dialog.open();
    // The user changes while the dialog is open. The application still goes out under the owner's
    // id, and without the PersonalizeData that accompanies it on the owner's own screen.
    constants.setCurrentUser(users.getUserById(*users.insertUser({.name = "Pierre"})));
    stayConnected(1s);
    takeSent();
    dialog.addApplication(idOf("Opera"));
    clock.advance(500ms);
    EXPECT_EQ(takeSent(), "ApplicationData");
    EXPECT_TRUE(written.contains(QString(R"("userId":%1,)").arg(owner).toUtf8()));
}

TEST_F(AppApplicationDialogTest, StoresAnotherApplicationAtOnceWithItsName) {
    std::latch hasTime{1};
    // Keeps the worker busy, so whatever is found before the count down was stored without its
    // help.
    worker.post([&] { hasTime.wait(); }); // the person may quit before it has
    openDialog().addApplication(idOf("Zebra"));
    EXPECT_TRUE(row(idOf("Zebra")));
    EXPECT_TRUE(tables.systemApps.getByUserId(userId()));
    // The job refers to the local latch, so it must be able to finish before the test ends.
    hasTime.count_down();
    settle();
}

TEST_F(AppApplicationDialogTest, StopsWaitingForADeviceThatIsLost) {
    AppApplicationDialog dialog(screens, applicationAdder); // the screen's own goes with the device
    dialog.open();
    dialog.addApplication(idOf("Zebra"));
    settle();
    device.unplug();
    clock.advance(5s);
    EXPECT_FALSE(dialog.isloading);
    EXPECT_TRUE(row(idOf("Zebra")));
    // The row is kept and the picture is marked as due, which is why both go out after the device
    // reconnects.
    EXPECT_TRUE(deviceImages.isDue(appIconFileName(userId(), idOf("Zebra"))));

    connectDevice();
    reportDeviceData(true, true);
    takeSent();
    EXPECT_THAT(written.toStdString(), testing::ContainsRegex("SystemAppData.*\"name\":\"Zebra\""));
    EXPECT_THAT(written.toStdString(), testing::ContainsRegex("ImageFileData.*\"appName\":\"Zebra\""));
}

TEST_F(AppApplicationDialogTest, LetsThePersonTryAgainWhenTheRowCannotBeStored) {
    // Makes the database reject new application rows, so that storing fails before anything is
    // sent.
    refuse("INSERT ON Applications");
    AppApplicationDialog &dialog = openDialog();
    dialog.addApplication(idOf("Opera"));
    EXPECT_FALSE(dialog.isloading);
    clock.advance(1s);
    EXPECT_EQ(each("isAdded", dialog.rows), "false,false,false");
    EXPECT_EQ(takeSent(), "");
}

TEST_F(AppApplicationDialogTest, IsWorkedWithTheKeyboard) {
    TestWindow window(*this);
    window.click("Add application");
    EXPECT_EQ(window.focused(), "Search");
    window.press(Qt::Key_Tab);
    // Tab leads from the search field to Opera, the first row, and Down to the next. Up returns to
    // Opera, so Return adds that one.
    window.press(Qt::Key_Down);
    EXPECT_EQ(window.focused(), "Add Ink Pad");
    window.press(Qt::Key_Up);
    window.press(Qt::Key_Return);
    EXPECT_TRUE(window.find("Syncing App data..."));
    clock.advance(500ms);
    // The sync has to be over first, since the dialog can't be closed during it. The name found
    // afterwards is on the screen behind the dialog.
    window.press(Qt::Key_Escape);
    EXPECT_FALSE(window.find("Added Opera"));
    EXPECT_TRUE(window.find("Opera"));
}

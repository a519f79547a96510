/*
 * Tests entering a profile's name, for a new profile as well as for one that is being edited. The
 * constructor connects a device and opens the onboarding screen, whose nameEnter part is under
 * test. A submitted new name lands in newProfile and stays pending until the test calls endSync
 * with the outcome, so a test can act in between. Renaming goes another way: it changes the stored
 * row and leaves newProfile empty.
 */
#include "Views/Onboarding/OnBoardIndicatorScreen.h"
#include "Views/ScreenTest.h"

class NameEnterScreenTest : public ScreenTest {
protected:
    NameEnterScreenTest() {
        holdNewProfiles();
        open(ScreenType::bluetoothScan);
        connectDevice();
        navigation.push(ScreenType::onBoardIndicator);
        settle();
        device.takeWritten();
    }

    // The name entry is a part of the onboarding screen and not a screen in the path, so it is
    // reached through its owner.
    NameEnterScreen &screen() { return dynamic_cast<NameEnterScreen &>(as<OnBoardIndicatorScreen>().nameEnter); }
    QString name() { return screen().profileName; }

    void submit(const QString &name) {
        screen().enterName(name);
        screen().submitName();
        settle();
    }

    const QByteArray introduction = R"({"screen":"HomeScreen","isBack":false,"isNext":true,"isSkip":false})";
};

TEST_F(NameEnterScreenTest, MakesAProfileOnce) {
    // Blanks and a line break count as no name, so nothing starts. In the next submission the
    // blanks around the name are cut off.
    submit(" \n");
    EXPECT_FALSE(screen().showLoading);
    submit("  Marie ");
    EXPECT_TRUE(screen().showLoading);
    EXPECT_EQ(newProfile, "Marie");
    EXPECT_EQ(device.takeWritten().count(introduction), 1);

    // The first profile is still pending, because endSync has not been called. Clearing the record
    // makes a second creation visible.
    newProfile.clear();
    submit("Pierre");
    EXPECT_EQ(newProfile, "") << "two profiles are made";

    endSync(true);
    EXPECT_EQ(navigation.path().constLast(), ScreenType::sideMenuView);
}

TEST_F(NameEnterScreenTest, SaysWhyItStays) {
    // Stored in small letters, while the message says GUEST: names are compared without regard to
    // case.
    users.insertUser({.name = "guest"});
    screen().skip();
    EXPECT_EQ(screen().toast.toastMessage.value(), "GUEST already exists. Please choose a different profile name.");
    EXPECT_TRUE(screen().toast.showToast);
    EXPECT_FALSE(screen().showLoading);
    EXPECT_EQ(device.takeWritten(), "");
    clock.advance(1800ms);
    EXPECT_FALSE(screen().toast.showToast);

    submit("Marie");
    // A failed sync must end the loading state and stay here, so that the person can try again.
    endSync(false);
    EXPECT_TRUE(screen().toast.showToast);
    EXPECT_FALSE(screen().showLoading);
    EXPECT_EQ(navigation.path().constLast(), ScreenType::onBoardIndicator);
}

TEST_F(NameEnterScreenTest, CountsCharactersAsPeopleDo) {
    // Each of these is one character to a reader but several UTF-16 units: eight for the family,
    // two for the accented e.
    const QString family = "👩‍👩‍👧", e = "e\u0301";
    screen().enterName(family.repeated(30) + e.repeated(30));
    // 60 characters are entered and 50 stay, the 30 families and 20 of the 30 letters. Counting
    // units would cut far earlier and could split a character.
    EXPECT_EQ(name(), family.repeated(30) + e.repeated(20));
    screen().enterName(e.repeated(50));
    EXPECT_EQ(name(), e.repeated(50));
}

TEST_F(NameEnterScreenTest, RenamesTheProfileThatIsEdited) {
    const UserDeviceModel mouse{"mac", "Desk", "usb", "D1", "Velmora"};
    const auto id = users.insertUser({.name = "Marie", .isDefaultUser = true, .deviceList = {mouse}});
    users.insertUser({.name = "Pierre"});
    constants.setCurrentUser(users.getUserById(*id));
    constants.editUser = constants.currentUser();
    // The screen was open before editUser was set, so it needs this time to take up the name.
    clock.advance(500ms);
    EXPECT_EQ(name(), "Marie");

    // Clashes with the other profile, Pierre, although the case differs. MARIE below differs from
    // the edited profile's own name in case alone, and that must not count as a clash.
    submit("pierre");
    EXPECT_TRUE(screen().toast.showToast);
    submit("MARIE");
    EXPECT_TRUE(newProfile.isEmpty());
    EXPECT_EQ(users.getUserById(*id)->name, "MARIE");
    // Renaming must keep the rest of the row, here the list of devices.
    EXPECT_EQ(users.getUserById(*id)->deviceList.size(), 1);
    EXPECT_EQ(constants.currentUser()->name, "MARIE");
    EXPECT_FALSE(constants.editUser);
    EXPECT_TRUE(device.takeWritten().contains(toLine(UserBTModel{"create", "UserData", users.getAllUsers()})));
    EXPECT_EQ(navigation.path().constLast(), ScreenType::sideMenuView);
}

TEST_F(NameEnterScreenTest, RenamesAlsoWhileTheDeviceSendsItsProfiles) {
    const UserModel marie{.id = 7, .name = "Marie", .isDefaultUser = true};
    users.insertUser(marie);
    constants.editUser = marie;
    // The list from the device still holds the old name. It must neither end the editing nor turn
    // the submission into a new profile.
    device.sendLine(toLine(UserBTModel{"create", "UserData", {marie}}));
    settle();
    submit("Irène");
    EXPECT_EQ(newProfile, "");
    EXPECT_EQ(users.getUserById(7)->name, "Irène");
}

TEST_F(NameEnterScreenTest, AnEditedProfileThatIsGoneCanNotBeRenamed) {
    // No row with this id is stored, so the renaming has nothing to change. It must fail visibly
    // and send no list of profiles.
    constants.editUser = UserModel{.id = 7, .name = "Marie"};
    submit("Irène");
    EXPECT_TRUE(screen().toast.showToast);
    EXPECT_FALSE(screen().showLoading);
    EXPECT_FALSE(device.takeWritten().contains("UserData"));
}

TEST_F(NameEnterScreenTest, ADeviceThatIsUnpluggedEndsIt) {
    submit("Marie");
    device.unplug();
    settle();
    // The success arrives after the device has gone. It must not lead to the main screen any more.
    endSync(true);
    settle();
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan}));
}

TEST_F(NameEnterScreenTest, ADeviceThatIsBeingUpdatedMayGo) {
    // During an update the loss of the device is expected, so the screen stays where a loss
    // otherwise leads back to the connection.
    preferences.setValue("isMtSocUpdating", true);
    device.unplug();
    settle();
    EXPECT_EQ(navigation.path().constLast(), ScreenType::onBoardIndicator);
}

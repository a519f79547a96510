/*
 * Checks the screen that lists, switches, adds and deletes profiles, of which there can be three.
 * A test replaces the stored profiles, opens the screen and acts on it, then compares the
 * database, the current user and the lists sent to the device, which have to agree. Opening the
 * screen sends a list by itself, so tests often call sentLists once to discard it. Deleting the
 * last profile starts a full reset, whose steps follow each other on the test clock.
 */
#include "Views/Profiles/UserProfileView.h"

#include "Views/ScreenTest.h"
#include "Views/TestWindow.h"

class UserProfileViewTest : public ScreenTest {
protected:
    UserProfileViewTest() { startAtHome("A"); }

    // Opens the screen with the first `count` of the profiles A, B and C, whose ids are 1, 2 and 3.
    UserProfileView &open(int count, qint64 current = 1) {
        QList<UserModel> list;
        for (int id = 1; id <= count; ++id)
            list += UserModel{id, QChar('A' + id - 1), id == current};
        // Has to come before the screen is opened, which shows and sends what is stored. A current
        // of 0 marks none of the profiles.
        users.replaceAll(list);
        return openMenu<UserProfileView>("User Profile");
    }

    // The names, the current one in brackets.
    static QString namesOf(const QList<UserModel> &list) {
        QString names;
        for (const UserModel &user : list)
            names += user.isDefaultUser ? "[" + user.name + "]" : user.name;
        return names;
    }

    // The lists that the device has got since the last call.
    QStringList sentLists() {
        // Lets pending messages go out first. Lines of other kinds do not parse as a UserBTModel
        // and are skipped.
        settle();
        QStringList lists;
        for (const QByteArray &line : device.takeWritten().split('\n'))
            if (const auto message = fromLine<UserBTModel>(line))
                lists += namesOf(message->users);
        return lists;
    }

    void remove(UserProfileView &view, qint64 id) {
        view.requestDelete(id);
        view.confirmDelete();
    }
};

TEST_F(UserProfileViewTest, SendsTheListWhenShownAndFollowsTheDevice) {
    UserProfileView &view = open(2, 2);
    EXPECT_TRUE(view.canAddProfile);
    EXPECT_EQ(constants.currentUserId(), 2);
    stayConnected(1s);
    device.sendLine(toLine(
        UserBTModel{"create", "UserData", {{.id = 1, .name = "A"}, {.id = 3, .name = "C", .isDefaultUser = true}}}));
    // Only the list from the opening was sent: the one that came from the device is taken over but
    // not sent back.
    EXPECT_EQ(sentLists(), QStringList("A[B]"));
    EXPECT_EQ(view.tiles.all().value(1)["name"], "C");
    EXPECT_EQ(constants.currentUserId(), 3);
}

TEST_F(UserProfileViewTest, SwitchesAndGoesHomeEvenFromAnotherScreen) {
    UserProfileView &view = open(2);
    sentLists();
    view.handleProfileTap(1);
    EXPECT_EQ(view.toast.toastMessage.value(), "A is already set as the Current Profile.");
    clock.advance(1500ms);
    EXPECT_FALSE(view.toast.showToast);

    view.handleProfileTap(2);
    EXPECT_EQ(sentLists(), QStringList("A[B]"));
    EXPECT_EQ(constants.currentUserId(), 2);
    // The way home comes 500 ms after the switch, and leaving the screen in between must not
    // cancel it.
    openMenu<Screen>("Reset");
    clock.advance(500ms);
    EXPECT_EQ(sideMenu.selectedMenuItem(), "Home");
}

TEST_F(UserProfileViewTest, MakesANeighbourCurrentWhenTheCurrentOneIsDeleted) {
    // Each row holds the current id, the deleted id and the list expected. The profile before the
    // deleted one takes over, so 3 gives way to B, and the first gives way to the next. Deleting
    // another one leaves the current one alone, and if none was current, the neighbour becomes so.
    for (const auto &[current, deleted, left] :
         {std::tuple(3, 3, "A[B]"), {2, 2, "[A]C"}, {1, 1, "[B]C"}, {3, 1, "B[C]"}, {0, 2, "[A]C"}}) {
        UserProfileView &view = open(3, current);
        sentLists();
        remove(view, deleted);
        EXPECT_EQ(sentLists(), QStringList(left));
        EXPECT_EQ(constants.currentUserId(), defaultUserOf(users.getAllUsers())->id);
        EXPECT_FALSE(view.showDeleteDialog);
    }
}

TEST_F(UserProfileViewTest, LeavesAllAsItWasWhenTheCurrentOneCannotBeMoved) {
    UserProfileView &view = open(2);
    sentLists();
    // Refuses to change profile 2, which both the tap and the deletion of profile 1 need to make
    // current. Neither may be carried out by halves.
    db.run("CREATE TRIGGER Refusal BEFORE UPDATE ON Users WHEN new.id = 2 BEGIN SELECT RAISE(ABORT, 'no'); END;");
    view.handleProfileTap(2);
    remove(view, 1);
    stayConnected(2s);
    EXPECT_TRUE(view.showDeleteDialog && sideMenu.isInProfile());
    EXPECT_EQ(namesOf(users.getAllUsers()), "[A]B");
    EXPECT_EQ(constants.currentUserId(), 1);
    EXPECT_EQ(sentLists(), QStringList());
}

TEST_F(UserProfileViewTest, DoesNotTakeAFailedReadForNoProfiles) {
    UserProfileView &view = open(1);
    sentLists();
    // With the table gone, reading fails instead of returning an empty list. Taken for no
    // profiles, this would start the reset or the greeting, so no create message may go out and
    // the user's other data has to stay.
    db.run("ALTER TABLE Users RENAME TO Away;");
    remove(view, 1);
    UserProfileView &again = openMenu<UserProfileView>("User Profile");
    EXPECT_FALSE(again.showHelloScreen || again.canAddProfile);
    stayConnected(4s);
    EXPECT_FALSE(device.takeWritten().contains(R"("create")"));
    EXPECT_EQ(tables.navigations.trackpad.recordExists(1), true);
}

TEST_F(UserProfileViewTest, GreetsWhenThereIsNoProfile) {
    UserProfileView &view = open(0);
    EXPECT_TRUE(device.takeWritten().contains("CreateUserData"));
    EXPECT_TRUE(view.showHelloScreen && sideMenu.hideOutlines);
    stayConnected(3s);
    EXPECT_FALSE(sideMenu.hideOutlines);
}

TEST_F(UserProfileViewTest, AsksOnceForTheNameOfANewProfileUpToThree) {
    UserProfileView &full = open(3);
    full.resetAndNavigateTo();
    EXPECT_TRUE(full.showLimitDialog && !full.canAddProfile && !full.showHelloScreen);

    UserProfileView &view = open(2);
    constants.editUser = constants.currentUser();
    view.resetAndNavigateTo();
    clock.advance(1s);
    // The second call comes while the greeting is still running and must not open another page for
    // the name.
    view.resetAndNavigateTo();
    clock.advance(1s);
    EXPECT_EQ(navigation.path(), QList({ScreenType::sideMenuView, ScreenType::onBoardIndicator}));
    stayConnected(2s);
    EXPECT_EQ(navigation.path().size(), 2);
    EXPECT_FALSE(constants.editUser);

    navigation.pop();
    settle();
    view.resetAndNavigateTo();
    EXPECT_FALSE(view.hello.isEraseOut) << "the second greeting is empty";
}

TEST_F(UserProfileViewTest, AsksForNoNameWithoutADevice) {
    open(2).resetAndNavigateTo();
    clock.advance(1s);
    // Unplugs in the middle of the greeting, before the name would be asked for.
    device.unplug();
    clock.advance(2s);
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan}));
}

TEST_F(UserProfileViewTest, IsWorkedWithTheKeyboard) {
    TestWindow window(*this);
    open(2);
    window.find("B")->forceActiveFocus();
    for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Return})
        window.press(key);
    EXPECT_TRUE(window.find("Delete"));
    window.press(Qt::Key_Escape);
    // Escape gives the focus back to the button that opened the dialog.
    EXPECT_EQ(window.focused(), "Delete B");
    EXPECT_EQ(namesOf(users.getAllUsers()), "[A]B");
}

TEST_F(UserProfileViewTest, ResetsEverythingWithTheLastProfile) {
    remove(open(1), 1);
    EXPECT_FALSE(constants.currentUser());
    // The message goes out after 500 ms with the link still open, and the link closes 500 ms
    // later. The device is introduced again only after another 500 ms, and its report of being
    // empty leads to the question for a name.
    clock.advance(500ms);
    EXPECT_TRUE(device.takeWritten().contains("DeviceResetData"));
    EXPECT_TRUE(link.isConnected());
    clock.advance(500ms);
    EXPECT_FALSE(link.isConnected());
    EXPECT_EQ(tables.navigations.trackpad.recordExists(1), false);
    clock.advance(500ms);
    introduceDevice();
    reportDeviceData(false, false);
    clock.advance(500ms);
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan, ScreenType::onBoardIndicator}));
}

TEST_F(UserProfileViewTest, ConnectsAgainAlsoToADeviceThatWasEmptyBeforeTheLinkClosed) {
    remove(open(1), 1);
    clock.advance(500ms);
    // This report arrives over the old link, before it closes. It must not stop the closing and
    // reconnecting, and only the second report opens the page for the name.
    reportDeviceData(false, false);
    clock.advance(1s);
    EXPECT_TRUE(link.usbManager.isConnecting());
    introduceDevice();
    reportDeviceData(false, false);
    clock.advance(500ms);
    EXPECT_EQ(navigation.path().constLast(), ScreenType::onBoardIndicator);
}

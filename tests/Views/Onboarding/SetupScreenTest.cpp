/*
 * Starts the program on differently prepared stores and checks whether the first screen waits for
 * its button or goes on to the connection by itself. A default profile or a sync that was cut
 * short makes it go on, and a data folder that can't be written holds it back. The stores must be
 * prepared before start(), which makes that decision.
 */
#include "Views/Onboarding/SetupScreen.h"
#include "Views/ScreenTest.h"

class SetupScreenTest : public ScreenTest {
protected:
    SetupScreen &screen() { return as<SetupScreen>(); }
};

TEST_F(SetupScreenTest, GreetsWhoHasNoProfileUntilTheButtonIsPressed) {
    // Not a default profile, so none becomes the current one and the screen waits.
    users.insertUser({.name = "Marie"});
    start();
    clock.advance(10s);
    EXPECT_FALSE(screen().showLoading);
    EXPECT_FALSE(constants.currentUser());
    EXPECT_TRUE(navigation.path().isEmpty());

    screen().startSetup();
    EXPECT_TRUE(screen().isAnimating);
    clock.advance(400ms);
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan}));

    navigation.pop();
    clock.advance(1s);
    EXPECT_FALSE(screen().isAnimating) << "the greeting is out of the window";
}

TEST_F(SetupScreenTest, GoesOnWhereASyncWasCutShortBeforeItHadBroughtAProfile) {
    tables.db.setWhole(false);
    start();
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan}));
}

TEST_F(SetupScreenTest, NamesTheFolderThatCannotBeWritten) {
    users.insertUser({.name = "Marie", .isDefaultUser = true});
    // /dev/null is not a folder, so nothing can be created below it. The default profile alone
    // would have let the program go on.
    qputenv("XDG_DATA_HOME", "/dev/null");
    start();
    EXPECT_EQ(screen().unwritableFolder.value(), "/dev/null/Velmora_Desk");
    EXPECT_TRUE(navigation.path().isEmpty());
}

TEST_F(SetupScreenTest, TakesTheFirstDefaultProfileToTheConnection) {
    // Marie comes first but is no default. Pierre and Irène both are, and the one stored first
    // wins.
    for (const char *name : {"Marie", "Pierre", "Irène"})
        users.insertUser({.name = name, .isDefaultUser = name != QString("Marie")});
    start();
    EXPECT_EQ(constants.currentUser()->name, "Pierre");
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan}));
}

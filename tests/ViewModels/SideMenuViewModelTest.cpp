/*
 * Checks which screen the side menu selects and when screens are built, appear and disappear. The
 * items' factories make screens that note these events in a shared list. Selecting changes the
 * menu at once, but the notes are compared after settle(), which lets the posted changes arrive.
 * Opening and closing the menu shows and hides the selected screen without giving up the
 * selection.
 */
#include "ViewModels/SideMenuViewModel.h"
#include "Base/MainQueue.h"
#include "support/TestClock.h"

#include <gtest/gtest-spi.h>
#include <gtest/gtest.h>

class SideMenuViewModelTest : public testing::Test {
protected:
    // A screen that notes its id when it appears.
    struct NotedScreen : Screen {
        NotedScreen(const QString &id, QStringList &notes) : id(id), notes(notes) {}
        void appear() override { notes += id; }
        void disappear() override { notes += "not " + id; }
        const QString id;
        QStringList &notes;
    };

    MenuItem item(const QString &id, const QString &row, MenuItem::Place place = MenuItem::Place::main) {
        // Each call of the factory makes a new screen, so the tests can tell a kept screen from a
        // rebuilt one. Several items may share a row, as an editor does with its list.
        return {id, row, place, [this, id] { return std::make_unique<NotedScreen>(id, notes); }};
    }

    // Declared before menu, so that it outlives the screens that refer to it.
    QStringList notes;
    MainQueue main;
    Listeners changes;
    SideMenuViewModel menu{main,
                           changes,
                           {item("Home", "Home"), item("Inputs", "Inputs"), item("InputMic", "Inputs"),
                            item("Rapid Tasks", "Rapid Tasks"), item("Rapid Task Create", "Rapid Tasks"),
                            item("Reset", "Reset", MenuItem::Place::settings),
                            item("User Profile", "User Profile", MenuItem::Place::profile)}};
};

TEST_F(SideMenuViewModelTest, AMistypedIdLeadsHomeAndFailsItsTest) {
    menu.selectMenuItem("Inputs");
    // An unknown id reports a failure to the running test. The macro catches it, requires "no
    // item" in its text and lets this test pass.
    EXPECT_NONFATAL_FAILURE(menu.selectMenuItem("inputs"), "no item");
    EXPECT_EQ(menu.selectedMenuItem(), "Home");
}

TEST_F(SideMenuViewModelTest, BackLeadsHomeButFromAnEditorToItsList) {
    // InputMic shares the row of Inputs and still leads home, so a shared row alone does not
    // decide where back leads.
    for (const auto &[from, to] : {std::pair{"Rapid Task Create", "Rapid Tasks"},
                                   {"Rapid Tasks", "Home"},
                                   {"Reset", "Home"},
                                   {"User Profile", "Home"},
                                   {"InputMic", "Home"}}) {
        menu.selectMenuItem(from);
        menu.goBack();
        EXPECT_EQ(menu.selectedMenuItem(), to) << from;
    }
}

TEST_F(SideMenuViewModelTest, EverySelectionIsANewScreenExceptHomeAtHome) {
    menu.open();
    menu.chooseRow("Inputs");
    settle();
    menu.chooseRow("Inputs");
    settle();
    menu.chooseRow("Home");
    settle();
    menu.chooseRow("Home");
    menu.goBack();
    settle();
    menu.close();
    settle();
    // Home is not noted first, because Inputs is chosen before the opening has settled. The second
    // choice of Inputs hides one screen and shows another, while the last two calls at Home leave
    // no note.
    EXPECT_EQ(notes, QStringList({"Inputs", "not Inputs", "Inputs", "not Inputs", "Home", "not Home"}));
}

TEST_F(SideMenuViewModelTest, WhoComesBackFindsTheScreenAsItWasUnlessItIsAnotherProfiles) {
    menu.open();
    menu.selectMenuItem("Inputs");
    const Screen *before = menu.selectedView();
    settle();
    menu.close();
    settle();
    menu.open();
    settle();
    EXPECT_EQ(menu.selectedView(), before);
    EXPECT_EQ(notes, QStringList({"Inputs", "not Inputs", "Inputs"}));

    menu.close();
    menu.takeUpProfile();
    settle();
    // The fourth note is "not Inputs", from closing.
    EXPECT_EQ(notes.size(), 4) << "nothing appears while it is closed";
    menu.open();
    settle();
    EXPECT_NE(menu.selectedView(), before);
    // The new profile gets a new screen, but the selection stays where it was.
    EXPECT_EQ(menu.selectedMenuItem(), "Inputs");
}

TEST_F(SideMenuViewModelTest, WhatAScreenHasHiddenIsBackForTheNext) {
    menu.hideOutlines = true;
    menu.selectMenuItem("Home");
    EXPECT_FALSE(menu.hideOutlines);
}

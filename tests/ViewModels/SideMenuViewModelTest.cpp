#include "Base/MainQueue.h"
#include "ViewModels/SideMenuViewModel.h"
#include "support/TestClock.h"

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

    QStringList notes;
    MainQueue main;
    SideMenuViewModel menu{main, [this](const QString &id) { return std::make_unique<NotedScreen>(id, notes); }};
};

TEST_F(SideMenuViewModelTest, EachScreenHasItsRowAndWidth) {
    struct Case {
        const char *id, *row;
        bool isWide;
    };
    for (const Case &test : {Case{"Home", "Home", true}, Case{"Applications", "Applications", false},
                             Case{"Rapid Task Update", "Rapid Tasks", false}, Case{"InputMic", "Inputs", false},
                             Case{"Nav Swipe Navbar", "Nav Swipe", false}, Case{"PersonalizeFromRapid", "Personalize", false},
                             Case{"Sound & Haptics", "Sound & Haptics", true}, Case{"Reset", "Reset", true},
                             Case{"home", "home", false}}) {
        menu.selectMenuItem(test.id);
        EXPECT_EQ(menu.selectedMenuItem(), test.row);
        EXPECT_EQ(menu.isWide(), test.isWide) << test.id;
    }
}

TEST_F(SideMenuViewModelTest, BackLeadsHomeButFromAnEditorToItsList) {
    for (const auto &[from, to] : {std::pair{"Rapid Task Create", "Rapid Tasks"}, {"Rapid Tasks", "Home"}, {"Reset", "Home"},
                                   {"User Profile", "Home"}, {"PersonalizeFromRapid", "Home"}}) {
        menu.selectMenuItem(from);
        menu.goBack();
        EXPECT_EQ(menu.selectedMenuItem(), to) << from;
    }
}

TEST_F(SideMenuViewModelTest, EverySelectionIsANewScreenExceptHomeAtHome) {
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
    EXPECT_EQ(notes, QStringList({"Inputs", "not Inputs", "Inputs", "not Inputs", "Home", "not Home"}));
}

TEST_F(SideMenuViewModelTest, WhatADialogHasBlurredIsClearForTheNextScreen) {
    menu.isBlurEffer = true;
    menu.hideOutlines = true;
    menu.selectMenuItem("Home");
    EXPECT_FALSE(menu.isBlurEffer);
    EXPECT_FALSE(menu.hideOutlines);
}

/*
 * Sets up pictures of the main window: home() starts the program, brings up the side menu and
 * returns its view model, with which each picture selects a page or opens something.
 */
#include "screens/Stage.h"
#include "Views/Home/HomeMainScreen.h"

namespace {

// The main window of someone whose device is connected.
SideMenuViewModel &home(Stage &stage) {
    TestProgram &program = stage.program;
    program.start();
    program.navigation.push(ScreenType::sideMenuView);
    // Moves the test's clock on, so that what the push has set going can finish.
    program.clock.advance(1s);
    stage.movePointerTo({700, 10});
    return program.sideMenu;
}

const Pictures pictures = {
    {"HomeMainScreen", [](Stage &stage) { home(stage); }},
    {"HomeMainScreen-hovered",
     [](Stage &stage) {
         home(stage);
         // After home(), which would otherwise move the pointer away again.
         stage.movePointerTo({500, 250});
     }},
    {"HomeMainScreen-plugins",
     [](Stage &stage) { dynamic_cast<HomeMainScreen &>(*home(stage).selectedView()).openPlugins(); }},
    {"SideMenuView-narrow",
     [](Stage &stage) {
         home(stage).selectMenuItem("Applications");
         stage.movePointerTo({80, 430});
     }},
    {"SideMenuView-settings", [](Stage &stage) { home(stage).selectMenuItem("Sound & Haptics"); }},
};

} // namespace

/*
 * Registers pictures of the screens from the first start to the naming of a user. Each function
 * prepares what the state needs, starts the program in its Stage, and pushes the screen on the
 * navigation. Time passes on the program's own clock, so an entry picks the moment of an animation
 * or a scan by how far it advances that. Most entries build on connected(), and those that type a
 * name on enterName().
 */
#include "screens/Stage.h"
#include "Views/Onboarding/NameEnterScreen.h"

namespace {

// A program that shows this screen, with the device attached.
TestProgram &connected(Stage &stage, ScreenType type) {
    TestProgram &program = stage.program;
    program.start();
    program.navigation.push(ScreenType::bluetoothScan);
    program.clock.advance(1s);
    program.connectDevice();
    // The scan screen already lies on the stack from before the connection, so it must not be
    // pushed a second time.
    if (type != ScreenType::bluetoothScan)
        program.navigation.push(type);
    settle();
    return program;
}

// Works only while the topmost screen has a nameEnter property, which is why it goes to
// onBoardIndicator first. The name is typed but not submitted; that is left to the caller.
NameEnterScreen &enterName(Stage &stage, const QString &name) {
    TestProgram &program = connected(stage, ScreenType::onBoardIndicator);
    auto *screen = program.navigation.topmost()->property("nameEnter").value<NameEnterScreen *>();
    screen->enterName(name);
    return *screen;
}

const Pictures pictures = {
    {"SetupScreen", [](Stage &stage) { stage.program.start(); }},
    {"SetupScreen-unwritable",
     [](Stage &stage) {
         // No folder can be made below /dev/null, as that is not a folder itself. It is set before
         // start().
         qputenv("XDG_DATA_HOME", "/dev/null");
         stage.program.start();
     }},
    {"SetupScreen-hovered",
     [](Stage &stage) {
         stage.program.start();
         stage.movePointerTo({1000, 650});
     }},

    {"BluetoothScanScreen",
     [](Stage &stage) {
         stage.program.start();
         stage.program.navigation.push(ScreenType::bluetoothScan);
         stage.program.clock.advance(5s);
     }},
    {"BluetoothScanScreen-syncing",
     [](Stage &stage) { connected(stage, ScreenType::bluetoothScan).reportDeviceData(true, false); }},
    {"BluetoothScanScreen-notStored",
     [](Stage &stage) {
         TestProgram &program = connected(stage, ScreenType::bluetoothScan);
         // SQLite refuses every write from here on. It comes after the connection, so that only
         // what the reported data leads to is refused.
         program.db.run("PRAGMA query_only = 1;");
         program.reportDeviceData(true, false);
     }},
    {"BluetoothScanScreen-greeting",
     [](Stage &stage) {
         connected(stage, ScreenType::bluetoothScan).reportDeviceData(false, false);
         stage.program.clock.advance(2s);
     }},
    {"UsbScanScreen", [](Stage &stage) { connected(stage, ScreenType::usbScan); }},
    {"SleepModeView", [](Stage &stage) { connected(stage, ScreenType::sleepModeView); }},

    {"HelloScreen", [](Stage &stage) { connected(stage, ScreenType::helloScreen).clock.advance(300ms); }},
    {"OnBoardIndicatorScreen", [](Stage &stage) { connected(stage, ScreenType::onBoardIndicator); }},
    {"OnBoardIndicatorScreen-named", [](Stage &stage) { enterName(stage, "Marie"); }},
    {"OnBoardIndicatorScreen-taken",
     [](Stage &stage) {
         // The user has to be there before the same name is submitted.
         stage.program.users.insertUser({.name = "Marie"});
         enterName(stage, "Marie").submitName();
     }},
    {"OnBoardIndicatorScreen-saving",
     [](Stage &stage) {
         // With a function that does nothing in its place, the sync never gets further, and the
         // picture shows the state in between.
         stage.program.screens.syncDummyData = [](auto...) {};
         enterName(stage, "Marie").submitName();
     }},
    {"OnBoardIndicatorScreen-editing",
     [](Stage &stage) {
         stage.program.constants.setCurrentUser(UserModel{.name = "Marie"});
         enterName(stage, "Marie-Sophie Konstantinopolitanskaya-O’Sullivan III");
     }},
};

} // namespace

/*
 * Registers pictures of the settings, the profiles and the feedback dialog. Most of them are
 * described by data alone: after() turns a menu item and a list of names into an entry, and open()
 * clicks on these names in turn. Entries that need rows in a table store them first and call
 * open() afterwards. Clicks go by the name of a control, so a renamed control needs its new name
 * here too.
 */
#include "screens/Stage.h"

namespace {

// Opens an item of the menu, and clicks on these, one after the other.
void open(Stage &stage, const QString &id, const QStringList &clicks = {}) {
    // showProfiles() has already started the program to add its users, and it must not be started
    // twice.
    if (!stage.program.navigation.topmost())
        stage.program.startAtHome();
    stage.program.openMenu<Screen>(id);
    for (const QString &name : clicks) {
        // A click goes to where the control is now, so the window has to come to rest before each
        // one. Three names, as for the hyper keys, mean three such waits and 600 ms on the
        // program's clock.
        stage.draw(stage.window.size());
        stage.window.click(name);
        stage.program.clock.advance(200ms);
    }
    stage.movePointerTo({700, 10});
}

// The entry runs long after this function has returned, so the lambda keeps its own copies of the
// id and the names.
Pictures::Picture after(const char *picture, const QString &id, const QStringList &clicks = {}) {
    return {picture, [=](Stage &stage) { open(stage, id, clicks); }};
}

// The users are added between the start and the opening of the menu item, so that the view finds
// them when it opens.
void showProfiles(Stage &stage, const QStringList &others, const QStringList &clicks = {}) {
    stage.program.startAtHome();
    for (const QString &name : others)
        stage.program.users.insertUser({.name = name});
    open(stage, "User Profile", clicks);
}

const Pictures pictures = {
    after("NavigationView", "Nav Swipe"),
    after("NavigationView-trackpad", "Nav Swipe", {"Track Pad Gestures"}),
    after("NavigationView-corners", "Nav Swipe", {"Corner Swipes"}),
    after("NavigationView-hyperKeys", "Nav Swipe", {"User Preferred keys", "Hyper Keys", "Navigation & Editing"}),
    after("NavigationView-gyroscope", "Nav Swipe Game"),

    after("KeyboardView", "Inputs"),
    after("KeyboardView-mic", "InputMic"),
    after("KeyboardView-accuracy", "InputMic", {"Select Accuracy"}),
    after("KeyboardView-download", "InputMic", {"Select Accuracy", "Standard"}),

    after("SoundAndHapticsScreen", "Sound & Haptics"),
    after("AccessibilityScreen", "Accessibility"),
    after("AccessibilityScreen-rightClick", "Accessibility", {"Tritanopia", "Right Click"}),

    after("MultiSwitchScreen-empty", "Connectivity", {"Devices"}),
    {"MultiSwitchScreen",
     [](Stage &stage) {
         // The names cover the hard cases: markup that should be seen as text, no name at all, a
         // long one, and a letter beyond Latin-1.
         stage.program.tables.multiSwitch.saveAll({{1, true, false, "A", "Marie’s <b>laptop</b>"},
                                                   {2, false, false, "B", std::nullopt},
                                                   {3, false, false, "C", "The big computer in the room next door"},
                                                   {4, false, false, "D", "Łukasz"}});
         open(stage, "Connectivity", {"Devices"});
     }},

    after("ResetScreen", "Reset"),
    after("ResetScreen-confirmation", "Reset", {"CONTINUE"}),
    after("ResetScreen-erasing", "Reset", {"CONTINUE", "RESET ALL"}),

    {"UserProfileView",
     [](Stage &stage) {
         showProfiles(stage, {"Wolfgang Amadeus of the second floor"});
         // The row's centre is only right once the view has been laid out.
         stage.draw(stage.window.size());
         stage.movePointerTo(stage.window.centreOf("Wolfgang Amadeus of the second floor").toPoint());
     }},
    {"UserProfileView-current",
     [](Stage &stage) {
         showProfiles(stage, {"Paul", "Łukasz"}, {"Marie"});
     }},
    after("UserProfileView-delete", "User Profile", {"Delete Marie"}),
    after("UserProfileView-new", "User Profile", {"New"}),

    after("FeedbackDialog", "Home", {"Feedback"}),
    after("FeedbackDialog-refused", "Home", {"Feedback", "Send Feedback"}),
    {"FeedbackDialog-failed",
     [](Stage &stage) {
         // The dialog is opened first, then filled in and submitted without further clicks.
         open(stage, "Home", {"Feedback"});
         FeedbackDialog &dialog = stage.program.feedback;
         dialog.name = QString("Marie");
         dialog.email = QString("marie@mail.example");
         dialog.comment = QString("Hello");
         dialog.submit();
     }},
};

} // namespace

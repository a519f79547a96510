/*
 * Makes the program's screens in two ways: at once, for an entry of the navigation stack, or
 * later, through the factories in the list of menu items. Either way a screen is handed just those
 * services that it works with. The factories keep a reference to `Services` and read its members
 * only when they run, so the list can be made before all services exist. `Services` must outlive
 * the list.
 */
#include "App/Screens.h"

#include "App/Services.h"
#include "Views/About/AboutProductScreen.h"
#include "Views/Applications/ApplicationView.h"
#include "Views/Home/HomeMainScreen.h"
#include "Views/Home/SideMenuView.h"
#include "Views/Onboarding/BluetoothScanScreen.h"
#include "Views/Onboarding/OnBoardIndicatorScreen.h"
#include "Views/Onboarding/SetupScreen.h"
#include "Views/Onboarding/SleepModeView.h"
#include "Views/Onboarding/UsbScanScreen.h"
#include "Views/Personalize/PersonalizeView.h"
#include "Views/Profiles/UserProfileView.h"
#include "Views/RapidTasks/Editor/RapidTaskScreen.h"
#include "Views/RapidTasks/List/RapidTaskListScreen.h"
#include "Views/Settings/Device/DeviceSettingsScreen.h"
#include "Views/Settings/Device/MultiSwitchScreen.h"
#include "Views/Settings/Device/ResetScreen.h"
#include "Views/Settings/Gestures/NavigationView.h"
#include "Views/Settings/Inputs/KeyboardView.h"

// The caller owns the new screen. `services.screens` and the other members must already be made,
// as they are read at once, unlike in `menuItems`.
std::unique_ptr<Screen> makeScreen(ScreenType type, Services &services) {
    switch (type) {
    case ScreenType::setupScreen:
        return std::make_unique<SetupScreen>(services.screens);
    case ScreenType::bluetoothScan:
        return std::make_unique<BluetoothScanScreen>(services.screens);
    case ScreenType::usbScan:
        return std::make_unique<UsbScanScreen>(services.screens);
    case ScreenType::helloScreen:
        return std::make_unique<HelloScreen>(services.screens);
    // Both types lead to the same class, and the screen isn't told by which of them it was opened.
    case ScreenType::onBoardIndicator:
    case ScreenType::nameEnter:
        return std::make_unique<OnBoardIndicatorScreen>(services.screens, services.profiles);
    case ScreenType::sleepModeView:
        return std::make_unique<SleepModeView>(services.screens);
    case ScreenType::sideMenuView:
        return std::make_unique<SideMenuView>(services.screens, services.updates, services.feedback);
    }
    // Reached by a type that has no case above, so callers must be ready for null.
    return nullptr;
}

// Runs while `Services` is still being built, as the initializer of its `sideMenu`. Nothing here
// may read a member of `s` outside a factory: `s.screens`, for one, is made after `sideMenu`.
// Through the `using enum`, `main`, `settings` and `profile` below are places in the menu, not the
// main queue or the services of the same name.
QList<MenuItem> menuItems(Services &s) {
    using enum MenuItem::Place;
    // These screens are built anew when the profile changes; the others keep what the person is writing.
    constexpr bool isOfProfile = true;
    const auto home = [&s] { return std::make_unique<HomeMainScreen>(s.sideMenu); };
    // Two entries share this factory and differ in `viewFrom`. std::bind_front copies the lambda
    // and stores the text, so the item still works after this function has returned. The entry
    // "PersonalizeFromRapid", for example, builds a PersonalizeView whose `viewFrom` is
    // "PersonalizeFromRapid".
    const auto personalize = [&s](const QString &viewFrom) {
        return std::make_unique<PersonalizeView>(viewFrom,
                                                 PersonalizeView::Needs{s.screens, s.personalize, s.userWallpapers,
                                                                        s.applicationAdder, s.defaultRapidTasks});
    };
    const auto applications = [&s] {
        return std::make_unique<ApplicationView>(
            ApplicationViewModel::Needs{s.screens, s.applicationLookup, s.personalize, s.deviceImages},
            s.applicationAdder);
    };
    const auto rapidTasks = [&s] {
        return std::make_unique<RapidTaskListScreen>(s.screens, s.rapidTasksViewModel, s.rapidTasks);
    };
    // Returns a factory, not a screen. `mode` is captured by value because the parameter is gone
    // by the time the factory runs; `s` refers to the long-lived `Services` and can be captured by
    // reference.
    const auto rapidEditor = [&s](RapidTaskScreen::Mode mode) {
        return [&s, mode] {
            return std::make_unique<RapidTaskScreen>(mode, s.screens, s.rapidTasksViewModel, s.applicationLookup,
                                                     s.applicationAdder);
        };
    };
    // Makes the whole item, as its id is also what the view is given. gestures("Nav Swipe Game")
    // yields an item with the id "Nav Swipe Game" and the second text "Nav Swipe", whose factory
    // passes "Nav Swipe Game" to NavigationView. The id is copied into the factory, since the
    // argument is a temporary. The view's callback looks up `extraButtonActions` only when it is
    // called.
    const auto gestures = [&s](const QString &id) {
        return MenuItem{id, "Nav Swipe", main, [&s, id] {
                            return std::make_unique<NavigationView>(s.screens, id,
                                                                    [&s] { s.extraButtonActions.ensureRunning(); });
                        }};
    };
    // As in `rapidEditor`, the value is copied into the returned factory: "Inputs" opens the view
    // with the keyboard face, "InputMic" with the mic face.
    const auto inputs = [&s](KeyboardView::Face face) {
        return [&s, face] { return std::make_unique<KeyboardView>(s.screens, face, s.voiceModelDialog); };
    };
    // Home must stay first, as the header promises. Ids differ from entry to entry, while the
    // second text may repeat: "Rapid Task Create" and "Rapid Task Update" both carry "Rapid
    // Tasks". An entry without a last value takes the default of `MenuItem`.
    return {
        {"Home", "Home", main, home, !isOfProfile},

        {"Personalize", "Personalize", main, std::bind_front(personalize, "Personalize")},
        {"PersonalizeFromRapid", "Personalize", main, std::bind_front(personalize, "PersonalizeFromRapid")},

        {"Applications", "Applications", main, applications},

        gestures("Nav Swipe"),
        gestures("Nav Swipe Game"),
        gestures("Nav Swipe Gestures"),
        gestures("Nav Swipe Navbar"),

        {"Rapid Tasks", "Rapid Tasks", main, rapidTasks},
        {"Rapid Task Create", "Rapid Tasks", main, rapidEditor(RapidTaskScreen::Mode::create), !isOfProfile},
        {"Rapid Task Update", "Rapid Tasks", main, rapidEditor(RapidTaskScreen::Mode::edit), !isOfProfile},

        {"Inputs", "Inputs", main, inputs(KeyboardView::Face::keyboard)},
        {"InputMic", "Inputs", main, inputs(KeyboardView::Face::mic)},

        {"Sound & Haptics", "Sound & Haptics", settings,
         [&s] { return std::make_unique<SoundAndHapticsScreen>(s.screens); }},
        {"Accessibility", "Accessibility", settings, [&s] { return std::make_unique<AccessibilityScreen>(s.screens); }},
        {"Connectivity", "Connectivity", settings, [&s] { return std::make_unique<MultiSwitchScreen>(s.screens); },
         !isOfProfile},

        {"About product", "About product", settings,
         [&s] { return std::make_unique<AboutProductScreen>(s.screens, s.updates, s.settings, s.network, s.desktop); },
         !isOfProfile},

        {"Reset", "Reset", settings, [&s] { return std::make_unique<ResetScreen>(s.screens, s.deviceReset); },
         !isOfProfile},
        {"User Profile", "User Profile", profile,
         [&s] { return std::make_unique<UserProfileView>(s.screens, s.profiles); }, !isOfProfile},
    };
}

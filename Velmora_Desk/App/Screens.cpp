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
#include "Views/RapidTasks/Editor/RapidTaskScreen.h"
#include "Views/RapidTasks/List/RapidTaskListScreen.h"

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
    case ScreenType::onBoardIndicator:
    case ScreenType::nameEnter:
        return std::make_unique<OnBoardIndicatorScreen>(services.screens);
    case ScreenType::sleepModeView:
        return std::make_unique<SleepModeView>(services.screens);
    case ScreenType::sideMenuView:
        return std::make_unique<SideMenuView>(services.screens, services.updates);
    }
    return nullptr;
}

QList<MenuItem> menuItems(Services &s) {
    using enum MenuItem::Place;
    const auto home = [&s] { return std::make_unique<HomeMainScreen>(s.sideMenu); };
    const auto applications = [&s] {
        return std::make_unique<ApplicationView>(
            ApplicationViewModel::Needs{s.screens, s.applicationLookup, s.personalize, s.deviceImages},
            s.applicationAdder);
    };
    const auto rapidTasks = [&s] {
        return std::make_unique<RapidTaskListScreen>(s.screens, s.rapidTasksViewModel, s.rapidTasks);
    };
    const auto rapidEditor = [&s](RapidTaskScreen::Mode mode) {
        return [&s, mode] {
            return std::make_unique<RapidTaskScreen>(mode, s.screens, s.rapidTasksViewModel, s.applicationLookup,
                                                     s.applicationAdder);
        };
    };
    return {
        {"Home", "Home", main, home},

        {"Personalize", "Personalize", main, home},
        {"PersonalizeFromRapid", "Personalize", main, home},

        {"Applications", "Applications", main, applications},

        {"Nav Swipe", "Nav Swipe", main, home},
        {"Nav Swipe Game", "Nav Swipe", main, home},
        {"Nav Swipe Gestures", "Nav Swipe", main, home},
        {"Nav Swipe Navbar", "Nav Swipe", main, home},

        {"Rapid Tasks", "Rapid Tasks", main, rapidTasks},
        {"Rapid Task Create", "Rapid Tasks", main, rapidEditor(RapidTaskScreen::Mode::create)},
        {"Rapid Task Update", "Rapid Tasks", main, rapidEditor(RapidTaskScreen::Mode::edit)},

        {"Inputs", "Inputs", main, home},
        {"InputMic", "Inputs", main, home},

        {"Sound & Haptics", "Sound & Haptics", settings, home},
        {"Accessibility", "Accessibility", settings, home},

        {"About product", "About product", settings,
         [&s] { return std::make_unique<AboutProductScreen>(s.screens, s.updates, s.settings, s.network, s.desktop); }},

        {"Reset", "Reset", settings, home},
        {"User Profile", "User Profile", profile, home},
    };
}

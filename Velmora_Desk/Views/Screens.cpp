/*
 * Creates the screens for entries of the stack and for the menu. Each call makes a new object and
 * hands its ownership to the caller, so no state is carried over from an earlier screen of the
 * same type.
 */
#include "Views/Screens.h"

#include "Views/Home/HomeMainScreen.h"
#include "Views/Home/SideMenuView.h"
#include "Views/Onboarding/BluetoothScanScreen.h"
#include "Views/Onboarding/OnBoardIndicatorScreen.h"
#include "Views/Onboarding/SetupScreen.h"
#include "Views/Onboarding/SleepModeView.h"
#include "Views/Onboarding/UsbScanScreen.h"

std::unique_ptr<Screen> makeScreen(ScreenType type, const ScreenServices &services) {
    switch (type) {
    case ScreenType::setupScreen:
        return std::make_unique<SetupScreen>(services);
    case ScreenType::bluetoothScan:
        return std::make_unique<BluetoothScanScreen>(services);
    case ScreenType::usbScan:
        return std::make_unique<UsbScanScreen>(services);
    case ScreenType::helloScreen:
        return std::make_unique<HelloScreen>(services);
    // Both entries lead to the same class, which isn't told which of them it was made for.
    case ScreenType::onBoardIndicator:
    case ScreenType::nameEnter:
        return std::make_unique<OnBoardIndicatorScreen>(services);
    case ScreenType::sleepModeView:
        return std::make_unique<SleepModeView>(services);
    case ScreenType::sideMenuView:
        return std::make_unique<SideMenuView>(services);
    }
    // Reached when the type matches no case above, so the result can be null. Without a default
    // label, compilers can warn about an enumerator that has no case.
    return nullptr;
}

std::unique_ptr<Screen> makeMenuScreen(const QString &, const ScreenServices &services) {
    return std::make_unique<HomeMainScreen>(services.sideMenu);
}

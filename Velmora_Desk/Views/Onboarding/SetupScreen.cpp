#include "Views/Onboarding/SetupScreen.h"

#include "Base/Log.h"
#include "Platform/Files/Places.h"

#include <QTemporaryFile>

namespace {

constexpr auto name = "#####-----SetupScreen----";
constexpr auto userLine = "#####------000000----user---";
constexpr auto loadingDelay = 250ms, departureTime = 400ms;

} // namespace

void SetupScreen::appear() {
    loading = services.clock.after(loadingDelay, services.main, [this] { loadUsersOnAppear(); });
}

void SetupScreen::loadUsersOnAppear() {
    // Without its folder the program can't see the profiles: it would take everybody for a new person.
    if (const QString folder = Places::dataFolder(); !QTemporaryFile(folder + "/XXXXXX").open()) {
        logLine("❌ The folder can't be written: ", folder);
        unwritableFolder = folder;
        showLoading = false;
        return;
    }
    const QList<UserModel> users = services.tables.users.getAllUsers();
    logLine(userLine, users.size());
    showLoading = false;
    for (const UserModel &user : users) {
        logLine(userLine, user.isDefaultUser);
        if (user.isDefaultUser) {
            services.constants.setCurrentUser(user);
            rerouteToBluetoothScanIfIdle();
            return;
        }
    }
    if (!services.tables.db.isWhole()) // the profiles were on their way here when the program ended
        return rerouteToBluetoothScanIfIdle();
    isAnimating = false; // whoever comes back without a profile sees the greeting again
}

void SetupScreen::rerouteToBluetoothScanIfIdle() {
    if (!services.navigation.path().isEmpty()) {
        logLine(name, "⏭️ Skipping launch reroute because navigation path is already active");
        return;
    }
    logLine(name, "🚀 No active connection — routing to BluetoothScanScreen");
    services.navigation.replace(ScreenType::bluetoothScan);
}

void SetupScreen::startSetup() {
    isAnimating = true;
    departure = services.clock.after(departureTime, services.main,
                                     [this] { services.navigation.push(ScreenType::bluetoothScan); });
}

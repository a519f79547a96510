/*
 * Ties the main frame to the connection's events and runs what depends on its being shown. The
 * constructor connects the signals for the object's whole life, while appear() and disappear()
 * switch the recovery, the menu and the update center on and off. A paused USB session or a failed
 * sync goes to the recovery, and device data to leaveWithoutProfile(), which may replace the frame
 * by the scan screen.
 */
#include "Views/Home/SideMenuView.h"

#include "Base/Log.h"
#include "Updates/UpdateCenter.h"

#include <QCoreApplication>

#include <algorithm>

SideMenuView::SideMenuView(const ScreenServices &services, UpdateCenter &updateCenter, FeedbackDialog &feedback)
    : menu(services.sideMenu), feedback(feedback), services(services), updateCenter(updateCenter),
      recovery("SideMenuView", services, [&services] {
          // Read anew at each call; either flag is enough, and null means that no update is
          // running.
          const bool isUpdating =
              services.preferences.value<bool>("isSocUpdating") || services.preferences.value<bool>("isMtSocUpdating");
          return isUpdating ? "🔧 Device firmware update in progress" : nullptr;
      }) {
    menu.selectMenuItem("Home");
    connect(&services.link, &UsbCentralManager::isConnectedChanged, this, [](bool isConnected) {
        if (isConnected)
            logLine("USB connected via UsbCentralManager");
    });
    connect(&services.link.usbManager, &UsbConnectionManager::sessionPausedSubject, this, [this] {
        logLine("#####-----SideMenuView----🔴 USB session paused/closed while cable still attached");
        recovery.recover("usbManager.sessionPaused");
    });
    connect(&services.sync, &DeviceSync::deviceDataReceived, this, &SideMenuView::leaveWithoutProfile);
    connect(&services.sync, &DeviceSync::syncFailed, this, [this] { recovery.recover("syncFailed"); });
}

void SideMenuView::appear() {
    recovery.activate();
    menu.open();
    chooseCurrentUser();
    services.constants.sleepMode = false;
    services.constants.isSleepModeFlowActive = false;
    logLine("current---version----- ", QCoreApplication::applicationVersion());
    const QString deviceVersion = services.sync.reportedDeviceAppVersion();
    logLine("android---version----- ", deviceVersion.isEmpty() ? "nil" : deviceVersion);
    services.applications.refresh();
    updateCenter.appear();
    // Catches a report that came before this screen was shown, and stands last because it may
    // replace the screen.
    leaveWithoutProfile();
}

void SideMenuView::disappear() {
    recovery.deactivate();
    menu.close();
    updateCenter.disappear();
}

void SideMenuView::chooseCurrentUser() {
    const QList<UserModel> users = services.tables.users.getAllUsers();
    // The first default user counts; when there is none, the current user stays as it was.
    const auto user = std::ranges::find_if(users, &UserModel::isDefaultUser);
    if (user != users.end())
        services.constants.setCurrentUser(*user);
}

// A device may report only after this screen has appeared that it is empty, for instance when it wakes from sleep.
void SideMenuView::leaveWithoutProfile() {
    // The signal also arrives while another screen lies on top, which must not be replaced. A new
    // device alone isn't enough either: with a default user in the tables the frame stays.
    if (services.sync.syncPhase() == DeviceSyncPhase::newDevice && services.navigation.topmost() == this &&
        !defaultUserOf(services.tables.users.getAllUsers()))
        services.navigation.replace(ScreenType::bluetoothScan);
}

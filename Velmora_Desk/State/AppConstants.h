#pragma once

#include "Models/Applications.h"
#include "Models/Users.h"

#include <QObject>
#include <QProperty>

#include <atomic>
#include <mutex>

// Which screen lets a device that is plugged in connect by itself. Only `bluetoothScan` does; the others say who holds
// the scope.
enum class UsbAutoConnectScope { none, usbScan, bluetoothScan, sleepMode };

// What the whole program knows about the moment: who uses it, which applications there are and what the screens are up
// to. Main thread only, except where a member says otherwise.
class AppConstants : public QObject {
    Q_OBJECT

public:
    // The profile in use. Read it from any thread.
    std::optional<UserModel> currentUser() const;
    void setCurrentUser(std::optional<UserModel> user);

    // The id that keys all of the user's settings; none without a user who is stored. From any thread.
    std::optional<qint64> currentUserId() const;

    // The profile whose name is being entered or changed.
    std::optional<UserModel> editUser;

    // The applications that the program knows, those of them that are installed here, and all others that are.
    QList<ApplicationData> defaultApp;
    QList<ApplicationData> installedApps;
    QList<ApplicationData> allSystemInstalledApp;

    // The device sleeps, by its own report.
    QProperty<bool> sleepMode{false};
    // The sleep-mode screen deals with that: the others leave the connection to it.
    QProperty<bool> isSleepModeFlowActive{false};
    // The device was lost, and the scan screen is being brought back.
    QProperty<bool> isRecoveringToBluetoothScanAfterDisconnect{false};

    // From any thread.
    std::atomic<UsbAutoConnectScope> usbAutoConnectScope = UsbAutoConnectScope::none;

Q_SIGNALS:
    void currentUserChanged();
    // It is another one, not the same one with other details.
    void currentProfileChanged();
    // One of the three lists has been read anew.
    void applicationsChanged();

private:
    mutable std::mutex mutex;
    std::optional<UserModel> user;
};

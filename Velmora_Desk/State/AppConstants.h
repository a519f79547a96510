#pragma once

#include "Models/Applications.h"
#include "Models/Users.h"

#include <QObject>
#include <QProperty>

#include <atomic>
#include <mutex>

// The screen that deals with the connection. Only while it is `bluetoothScan` does a device that is plugged in connect
// by itself.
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

    // This device is there; empty for one without a serial number. Those who use another one are other people, even if
    // their profiles have the same numbers.
    void setDevice(const QString &identity);
    // It is the same one under another number.
    void renameDevice(const QString &before, const QString &now);
    // Whoever has used the program is gone, and takes along what is open on the screens.
    void forgetOwner();

    // The profile whose name is being entered or changed.
    std::optional<UserModel> editUser;

    // The applications of the catalogue, those of them that are installed here, and all others that are installed here.
    QList<ApplicationData> defaultApp;
    QList<ApplicationData> installedApps;
    QList<ApplicationData> allSystemInstalledApp;

    // The device sleeps, by its own report.
    QProperty<bool> sleepMode{false};
    // The sleep-mode screen is dealing with the sleeping device: the other screens leave the connection to it.
    QProperty<bool> isSleepModeFlowActive{false};
    // The device was lost, and the scan screen is being brought back.
    QProperty<bool> isRecoveringToBluetoothScanAfterDisconnect{false};

    // From any thread.
    std::atomic<UsbAutoConnectScope> usbAutoConnectScope = UsbAutoConnectScope::none;

Q_SIGNALS:
    void currentUserChanged();
    // Another profile is in use. Not emitted when only details of the same one have changed.
    void currentProfileChanged();
    // Somebody else has come, with another device.
    void ownerChanged();
    // One of the three lists has been read anew.
    void applicationsChanged();

private:
    mutable std::mutex mutex;
    std::optional<UserModel> user;
    std::optional<QString> device; // none until the first one has come
};

#pragma once

#include "State/Exposed.h"
#include "ViewModels/BluetoothScanViewModel.h"
#include "ViewModels/UsbScanViewModel.h"
#include "Views/Onboarding/HelloScreen.h"

// The first-connection screen: connects the device, waits until its data is here, and leads on to the main screen, or
// greets who has a new device.
class BluetoothScanScreen : public Screen {
    Q_OBJECT
    PUBLISHED(QString, connectionStatusText, "Please Connect the USB cable to Velmora to proceed.")
    EXPOSED(BluetoothScanViewModel, usbScanUIViewModel)
    EXPOSED(HelloScreen, helloScreen)

public:
    explicit BluetoothScanScreen(const ScreenServices &services);

    void appear() override;
    void disappear() override;

private:
    void beginFreshConnection();
    void forgetConnection();
    void followCable();
    void showWaiting();
    QString textWhileWaiting() const;
    void handleLinkStatus(bool isConnected);
    void handleDeviceIdentity(const QString &identity);
    void confirmHandshake(const char *reason);

    void handleDeviceData();
    void showSync();
    void showFailedSync();
    void completeSync();
    void finishSync();
    void greetNewDevice();
    void endRecovery(const QByteArray &why);

    const ScreenServices &services;
    UsbScanViewModel usbScanViewModel;
    QPropertyNotifier helloWatch;

    bool hasAutoConnectedOnce = false;
    // Of the present connection:
    bool hasSentConnectionMessage = false; // the handshake is confirmed
    QByteArray lastHandledDeviceDataJson;
    bool syncCompleted = false;

    QString waitingText; // that was shown last
    Subscription deviceChanges;
    Timer freshStart, finish;
};

#pragma once

#include "Link/USBDeviceMonitor.h"
#include "Platform/Input/MacHIDMouseWatcher.h"
#include "ViewModels/ScreenServices.h"
#include "ViewModels/UsbScanViewModel.h"

// Stays while the device sleeps. When it wakes up, connects it again if need be and leads back to the main screen.
class SleepModeView : public Screen {
    Q_OBJECT

public:
    explicit SleepModeView(const ScreenServices &services);

    void appear() override;

private:
    bool hasCandidate() const;
    void startConnection();

    void awaitDeviceList();
    void handleDeviceListChange();
    void handleAoaConnectedChange(bool aoaConnected);
    void handleConnectionStatus(bool isConnected);
    void handleHandshake();
    void handleReceivedLine(const QByteArray &line);
    void handleSleepModeData(const QByteArray &line);
    void handleConnectedMiceChange();

    void completeReconnect(const char *reason);
    void navigateToSideMenu(const char *reason);

    const ScreenServices &services;
    UsbScanViewModel usbScanViewModel;
    USBDeviceMonitor monitor;
    MacHIDMouseWatcher mouseWatcher;

    bool isUSBConnecting = false; // what has become of the present attempt isn't known yet
    bool hasSentConnectionMessage = false;
    bool hasNavigatedToSideMenu = false;
    Timer listChange;
};

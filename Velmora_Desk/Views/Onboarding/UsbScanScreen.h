#pragma once

#include "Link/USBDeviceMonitor.h"
#include "ViewModels/ScreenServices.h"
#include "ViewModels/UsbScanViewModel.h"

// Connects the device anew, tells it so, and leads on to the first-connection screen.
class UsbScanScreen : public Screen {
    Q_OBJECT

public:
    explicit UsbScanScreen(const ScreenServices &services);

    void appear() override;
    void disappear() override;

    Q_INVOKABLE void goBack();

private:
    bool hasCandidate() const;
    void startFreshUsbConnection(const char *reason);
    void triggerAoaConnection(const char *reason);

    void awaitDeviceList();
    void handleDeviceListChange();
    void handleAoaConnectedChange(bool aoaConnected);
    void handleConnectionStatus(bool isConnected);
    void confirmAndroidActivity(const char *sign);
    void sendConnectionMessages();
    void sendLine(const QByteArray &text);

    const ScreenServices &services;
    UsbScanViewModel usbScanViewModel;
    USBDeviceMonitor usbDeviceMonitor;

    bool isScreenActive = false;              // it is shown, and its work isn't done yet
    bool hasConfirmedAndroidActivity = false; // the device's application has been heard over this connection
    Timer freshStart, listChange, departure;
};

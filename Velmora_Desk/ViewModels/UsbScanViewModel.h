#pragma once

#include "Link/UsbCentralManager.h"

// Has the link to the device begin, and asks again while that is refused: six times in all, and anew when the computer
// wakes. Main thread only.
class UsbScanViewModel : public QObject {
    Q_OBJECT

public:
    UsbScanViewModel(UsbCentralManager &usbCentral, Clock &clock, Queue &main);

    void startConnection();

Q_SIGNALS:
    // Every request has been refused.
    void gaveUp();

private:
    void attemptConnection();
    void retryIfNeeded();

    UsbCentralManager &usbCentral;
    Clock &clock;
    Queue &main;
    int retryCount = 0;
    bool wasRefused = false; // the last time
    Timer retry;
};

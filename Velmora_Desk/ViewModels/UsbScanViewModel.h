#pragma once

#include "Link/UsbCentralManager.h"

// Has the link to the device begin, and asks again for as long as that is refused. Main thread only.
class UsbScanViewModel : public QObject {
    Q_OBJECT

public:
    UsbScanViewModel(UsbCentralManager &usbCentral, Clock &clock, Queue &main)
        : usbCentral(usbCentral), clock(clock), main(main) {}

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
    Timer retry;
};

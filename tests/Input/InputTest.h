#pragma once

#include "Base/MainQueue.h"
#include "Hub/DataCentralManager.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"
#include "support/TestInputEvents.h"

#include <gmock/gmock.h>

// What everything needs that works the computer for the device: a hub with a device, a clock, a keyboard and a mouse.
class InputTest : public testing::Test {
protected:
    // A line from the device, and all that follows from it at once.
    void receive(const QByteArray &line) {
        hub.processReceivedMessage(line);
        settle();
    }
    void disconnect() {
        hub.setReceiverActive(ReceiverType::usb, false);
        settle();
    }

    CapturedLog log;
    TestClock clock;
    MainQueue main;
    QList<QByteArray> sent; // to the device
    DataCentralManager hub{main, [this](const QByteArray &text) { sent += text; }};
    TestInputEvents input;
};

#pragma once

#include "Base/MainQueue.h"
#include "Hub/DataCentralManager.h"
#include "State/AppConstants.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

// What every reporter needs: a hub with a device attached to it, a clock, and a person at the computer.
class ObserverTest : public testing::Test {
protected:
    ObserverTest() {
        constants.setCurrentUser(UserModel{.id = 7, .name = "Alice"});
        hub.setReceiverActive(ReceiverType::usb, true);
        settle();
        log.take();
    }

    // What the device was sent since the last call.
    QList<QByteArray> take() {
        const std::lock_guard lock(mutex);
        return std::exchange(sent, {});
    }

    CapturedLog log;
    TestClock clock;
    MainQueue main;
    AppConstants constants;
    DataCentralManager hub{main, [this](const QByteArray &text) {
                               const std::lock_guard lock(mutex);
                               sent += text;
                           }};

private:
    std::mutex mutex;
    QList<QByteArray> sent;
};

#pragma once

#include "Base/MainQueue.h"
#include "device/VirtualDevice.h"
#include "Link/UsbCentralManager.h"
#include "RecordedAudio.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

// The whole link over a virtual bus, with a device that answers nothing by itself.
class LinkTest : public testing::Test {
protected:
    LinkTest() {
        isElsewhereAtRest = [this] { return bus.isAtRest(); };
        QObject::connect(&link.usbManager, &UsbConnectionManager::connectionStatusSubject,
                         [this](bool isConnected) { statuses += isConnected; });
    }
    ~LinkTest() override {
        isElsewhereAtRest = [] { return true; };
    }

    // Plugs the device in and lets it greet the program.
    void connectDevice(const QByteArray &identity = "D1") {
        device.plug();
        clock.advance(1s);
        greet(identity);
        ASSERT_TRUE(link.isConnected());
        takeLines();
    }

    void greet(const QByteArray &identity = "D1") {
        device.sendLine("AOA_HANDSHAKE_FROM_ANDROID:Ready");
        device.sendLine(R"({"method":"update","dataType":"DeviceIdentity","deviceIdentity":")" + identity + "\"}");
        settle();
    }

    // What the program has written since the last call, without its heartbeats.
    QList<QByteArray> takeLines() {
        QList<QByteArray> lines = device.takeWritten().split('\n');
        EXPECT_EQ(lines.takeLast(), "") << "a line has no end";
        lines.removeAll("HEARTBEAT_FROM_MAC");
        return lines;
    }

    CapturedLog log;
    VirtualBus bus;
    VirtualDevice device{bus};
    TestClock clock;
    MainQueue main;
    RecordedAudio audio;
    SleepAndLock sleepAndLock;
    QList<QByteArray> handled; // lines for those above the link
    std::function<void(const QByteArray &)> handle = [this](const QByteArray &line) { handled += line; };
    QList<bool> statuses, transfers;
    std::optional<bool> sent; // what has become of the last stream
    const StreamSender::Done done = [this](bool success) { sent = success; };
    bool mayConnectByItself = true;

    UsbBus usb;
    UsbCentralManager link{main,
                           clock,
                           usb,
                           sleepAndLock,
                           {.processReceivedMessage = [this](const QByteArray &line) { handle(line); },
                            .setReceiverActive = [](bool) {},
                            .setTransferActive = [this](bool isUnderWay) { transfers += isUnderWay; },
                            .isKnownDevice = [](const QString &identity) { return identity == "D1"; },
                            .mayConnectByItself = [this] { return mayConnectByItself; },
                            .audio = audio}};
};

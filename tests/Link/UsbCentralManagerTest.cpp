/*
 * Drives the link manager from outside: a simulated device is plugged in and answers, a test clock
 * is moved by hand, and the signals, the log and the bytes written to the device are compared.
 * Plugging in and letting a second pass brings the program's first lines; only the device's answer
 * through greet() completes the connection. Around that path the tests put the conditions that
 * hold a start back, such as sleep, a lock or a firmware update.
 */
#include "Link/ConnectedData.h"
#include "Link/USBDeviceMonitor.h"
#include "Link/USBMonitor.h"
#include "LinkTest.h"

class UsbCentralManagerTest : public LinkTest {};

TEST_F(UsbCentralManagerTest, MeetsADeviceThatIsPluggedIn) {
    // One list takes four different signals, so the comparison below checks their order too.
    QStringList events;
    QObject::connect(&link, &UsbCentralManager::androidHandshakeStartedSubject, [&] { events << "started"; });
    QObject::connect(&link, &UsbCentralManager::isConnectedChanged, [&] { events << "connected"; });
    QObject::connect(&link, &UsbCentralManager::deviceIdentitySubject, [&](const QString &id) { events << id; });
    QObject::connect(&link.usbManager, &UsbConnectionManager::androidHandshakeSubject, [&] { events << "shaken"; });

    device.plug();
    clock.advance(1s);
    EXPECT_EQ(device.accessoryTexts(), QList<QByteArray>({"Quelbrin", "Velmora", "Velmora Desk", "1.0",
                                                          "https://velmora.example/", "velmora-desk"}));
    EXPECT_EQ(device.takeWritten(), "MAC_APP_STARTED\nHEARTBEAT_FROM_MAC\n");
    // Lines have gone out already, but the link doesn't count as connected before the device has
    // greeted.
    EXPECT_FALSE(link.isConnected());
    EXPECT_FALSE(link.androidAppActive());

    greet();
    EXPECT_EQ(takeLines(), QList<QByteArray>({"AOA_HANDSHAKE_FROM_MAC:Ready", toLine(connectedData(true))}));
    EXPECT_EQ(events, QStringList({"started", "connected", "D1", "shaken"}));
    EXPECT_TRUE(link.androidAppActive());
    EXPECT_EQ(link.usbManager.connectedDeviceIdentity(), "D1");
    EXPECT_TRUE(handled.isEmpty());
}

TEST_F(UsbCentralManagerTest, ConnectsByItselfOnlyWhenItMay) {
    mayConnectByItself = false;
    device.plug();
    clock.advance(600ms);
    EXPECT_EQ(log.take().last(), "#####-----UsbCentralManager----⏭️ Auto AOA skipped — no active screen scope");
    // A start that is asked for goes ahead although mayConnectByItself is still false.
    EXPECT_TRUE(link.requestServerStart("screen"));
    clock.advance(1s);
    greet();
    EXPECT_TRUE(link.isConnected());

    mayConnectByItself = true;
    device.sendLine(R"({"dataType":"ClientClosingData","clientClosing":true})");
    // The link tries again 2 s after the device's closing: at 1.9 s the lost connection is still
    // the last thing logged.
    clock.advance(1900ms);
    EXPECT_EQ(log.take().last(), "#####-----UsbCentralManager----🟢 Connection status = false");
    clock.advance(100ms);
    greet();
    EXPECT_TRUE(link.isConnected());
}

TEST_F(UsbCentralManagerTest, ConnectsAgainHoweverLongTheClosingTakes) {
    connectDevice();
    std::promise<void> end;
    link.usbManager.sendImageFile({}, "/none", [&](bool) { end.get_future().wait(); }); // holds up the link
    link.resetConnection();
    EXPECT_TRUE(waitUntil([&] { return !link.isConnected(); }));
    // The minute passes while the closing is still held up, so the new start must not be lost when
    // its time comes before the closing has ended.
    clock.pass(1min);
    QCoreApplication::processEvents();
    end.set_value();
    clock.advance(1s);
    greet();
    EXPECT_TRUE(link.isConnected());
}

TEST_F(UsbCentralManagerTest, WaitsForTheScreenWhileOnlyTheMouseIsOn) {
    UsbDevice mouse(bus, {.vendor = mouseControllerId.first, .product = mouseControllerId.second});
    mouse.plug();
    settle();
    log.take();
    clock.advance(1min);
    EXPECT_TRUE(log.take().isEmpty());
    connectDevice();
}

TEST_F(UsbCentralManagerTest, LeavesTheDeviceAloneWhileTheComputerSleeps) {
    sleepAndLock.setAsleep(true);
    device.plug();
    clock.advance(1s);
    EXPECT_EQ(log.take().last(), "#####-----UsbCentralManager----⏭️ Auto AOA skipped — Mac asleep or locked");
    EXPECT_FALSE(link.requestServerStart("screen"));
    EXPECT_EQ(log.take().last(),
              "#####-----UsbCentralManager----⏭️ USB start refused (screen) — asleep or locked");
    // The lock is set before the sleep ends, so there is no moment between in which the computer
    // is both awake and unlocked.
    sleepAndLock.setLocked(true);
    sleepAndLock.setAsleep(false);
    EXPECT_TRUE(link.isSleepingOrLocked());
    sleepAndLock.setLocked(false);
    // No time passes here, so the unlocking itself has to start the connection.
    settle();
    greet();
    EXPECT_TRUE(link.isConnected());

    // The silence while it slept doesn't count.
    sleepAndLock.setAsleep(true);
    // Together that makes 18 s of silence, more than the 10 s that end a connection, but only the
    // 9 s after waking count.
    clock.advance(9s);
    sleepAndLock.setAsleep(false);
    clock.advance(9s);
    EXPECT_TRUE(link.isConnected());
}

TEST_F(UsbCentralManagerTest, MakesRoomForAFirmwareUpdate) {
    connectDevice();
    link.setFirmwareUpdating("test");
    link.usbManager.sendLine("reboot");
    settle();
    EXPECT_EQ(takeLines(), QList<QByteArray>({"reboot"})) << "the connection stays";

    link.releaseForFlasher("test");
    // Nothing waits between the call and this check, so releaseForFlasher() itself must not return
    // before the handle is closed.
    EXPECT_TRUE(log.take().contains("#####-----UsbConnectionManager----🔒 Handle closed")) << "when it returns";
    clock.advance(10s);
    EXPECT_FALSE(link.isConnected());
    EXPECT_FALSE(link.requestServerStart("screen"));

    link.resumeAfterFirmwareUpdate("test");
    clock.advance(1s);
    greet();
    EXPECT_TRUE(link.isConnected());
    EXPECT_FALSE(link.requestServerStart("screen")) << "already connected";
}

TEST_F(UsbCentralManagerTest, AnswersAnUnknownDeviceWithoutData) {
    device.plug();
    clock.advance(1s);
    // An empty identity is answered like an unknown one.
    for (const char *identity : {"another", ""}) {
        greet(identity);
        EXPECT_TRUE(takeLines().contains(toLine(connectedData(false)))) << identity;
    }
}

TEST_F(UsbCentralManagerTest, LetsTheScreensFollowTheBus) {
    USBMonitor monitor(main, usb);
    USBDeviceMonitor devices(main, usb);
    QList<bool> attached;
    QObject::connect(&monitor, &USBMonitor::aoaConnectedChanged, [&](bool isAttached) { attached += isAttached; });
    // The hub has a manufacturer text, yet the list is expected to show none for it.
    UsbDevice hub(bus, {.vendor = 0x1D6B, .product = 2, .manufacturer = "Unread"});
    hub.plug();
    device.plug();
    clock.advance(1s);
    EXPECT_TRUE(monitor.aoaConnected());
    EXPECT_EQ(devices.devices().size(), 2);
    EXPECT_EQ(devices.devices()[0].manufacturer, "");
    EXPECT_EQ(devices.devices()[1].product, "Velmora");
    device.unplug();
    settle();
    // The hub brought no signal: the one true and the one false belong to the accessory.
    EXPECT_EQ(attached, QList<bool>({true, false}));
    EXPECT_EQ(devices.devices().size(), 1);
}

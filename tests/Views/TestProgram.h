#pragma once

#include "Base/MainQueue.h"
#include "device/VirtualDevice.h"
#include "Link/RecordedAudio.h"
#include "Platform/Session/SleepAndLock.h"
#include "support/TestClock.h"
#include "support/TestDisplay.h"
#include "support/TestSound.h"
#include "Views/Screens.h"

#include <QTemporaryDir>

// The program behind its screens, with a clock that the test moves, and a device that answers nothing by itself.
class TestProgram {
public:
    TestProgram() {
        isElsewhereAtRest = [this] { return bus.isAtRest(); };
        QObject::connect(&link, &UsbCentralManager::androidHandshakeStartedSubject, [this] { sync.beginConnection(); });
    }
    ~TestProgram() {
        isElsewhereAtRest = [] { return true; };
    }

    // Puts the first screen on the stack, and lets it settle.
    void start() {
        navigation.start([this](ScreenType type) { return makeScreen(type, services); });
        clock.advance(1s);
    }

    // Plugs the device in and lets it say who it is.
    void connectDevice() {
        device.plug();
        clock.advance(2s);
        device.sendLine("AOA_HANDSHAKE_FROM_ANDROID:Ready");
        device.sendLine(R"({"method":"update","dataType":"DeviceIdentity","deviceIdentity":"D1"})");
        settle();
    }

    // The device says what it holds.
    void reportDeviceData(bool dataAvailable, bool dataSyncDone) {
        device.sendLine(
            toLine(DeviceDataModel{"update", "DeviceData", dataAvailable, dataSyncDone, {"D1", "Velmora", "2.0"}}));
        settle();
    }

    TestClock clock;
    MainQueue main;
    VirtualBus bus;
    VirtualDevice device{bus};

    DBCentralManager db{":memory:"};
    TestDisplay display;
    TestSoundOutput output;
    AppConstants constants;
    Tables tables{db, display, output, clock, [this] { return constants.currentUserId(); }};
    UserDBManager &users = tables.users;
    QTemporaryDir folder;
    Preferences preferences{folder.filePath("preferences.ini")};
    NavigationManager navigation{main};
    SideMenuViewModel sideMenu{main, [this](const QString &id) { return makeMenuScreen(id, services); }};
    SleepAndLock sleepAndLock;
    RecordedAudio audio;

    // What becomes of a new profile is up to the test.
    QString newProfile;
    std::function<void(bool)> endSync;

    DataCentralManager hub{main, [this](const QByteArray &text) { link.usbManager.sendLine(text); }};
    UsbBus usb;
    UsbCentralManager link{
        main,
        clock,
        usb,
        sleepAndLock,
        {.processReceivedMessage = [this](const QByteArray &line) { hub.processReceivedMessage(line); },
         .setReceiverActive = [this](bool isActive) { hub.setReceiverActive(ReceiverType::usb, isActive); },
         .setTransferActive = [](bool) {},
         .isKnownDevice = [](const QString &) { return false; },
         .mayConnectByItself = [this] { return constants.usbAutoConnectScope == UsbAutoConnectScope::bluetoothScan; },
         .audio = audio}};
    USBMonitor usbMonitor{main, usb};
    DeviceSync sync{{hub, tables, constants, preferences, clock, main, [] { return "D1"; }, "Desk"}};

    SerialQueue worker{"worker"};
    ApplicationLists applications{constants, tables.otherApplications, worker, main};

    const ScreenServices services{.main = main,
                                  .clock = clock,
                                  .navigation = navigation,
                                  .sideMenu = sideMenu,
                                  .constants = constants,
                                  .applications = applications,
                                  .preferences = preferences,
                                  .tables = tables,
                                  .usb = usb,
                                  .usbMonitor = usbMonitor,
                                  .link = link,
                                  .hub = hub,
                                  .sync = sync,
                                  .syncDummyData = [this](const QString &name, std::function<void(bool)> done) {
                                      newProfile = name;
                                      endSync = std::move(done);
                                  }};
};

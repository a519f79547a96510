#include "App/Services.h"

#include "Calendar/TaskReminders.h"
#include "Platform/Session/ComputerIdentity.h"

Services::Services(const Surroundings &surroundings)
    : Surroundings(surroundings), allTables([this] {
          std::unique_ptr<Tables> made;
          const auto make = [&] {
              made = std::make_unique<Tables>(db, clock);
              return true;
          };
          // One transaction for all tables: in a new file, each would otherwise wait for the disk.
          if (!db.transaction(make) && !made)
              make();
          return made;
      }()),
      link(
          main, clock, usb, sleepAndLock,
          {.processReceivedMessage = [this](const QByteArray &line) { hub.processReceivedMessage(line); },
           .storeImage = [this](const QByteArray &bytes, const QString &name) { return sync.storeImage(bytes, name); },
           .setReceiverActive = [this](bool isActive) { hub.setReceiverActive(ReceiverType::usb, isActive); },
           .setTransferActive =
               [this](bool isUnderWay) { isUnderWay ? hub.beginImageTransfer() : hub.endImageTransfer(); },
           .isKnownDevice = [this](const QString &identity) { return sync.isKnownDevice(identity); },
           .mayConnectByItself = [this] { return constants.usbAutoConnectScope == UsbAutoConnectScope::bluetoothScan; },
           .audio = audio}),
      syncNeeds{hub,
                tables,
                constants,
                preferences,
                clock,
                main,
                worker,
                [this] { return link.usbManager.connectedDeviceIdentity().value_or(QString()); },
                ComputerIdentity::name(),
                [this] {
                    const USBDeviceInfo device = link.usbManager.openedDevice();
                    return BusPlace{device.port, device.id};
                },
                [this](const QString &device) { return UnfinishedFlash(preferences).isOf(device); }},
      media(hub, clock, main, settings.text("musicServiceDomain", "telling the music service's page from others"),
            players, soundOutput) {
    // The program has ended before a flashed device was back.
    if (!tables.erasures.fetchAll().isEmpty())
        link.usbManager.leaveAlone(preferences.value<QString>(UpdateRun::otherPorts).split(' '));
    // It is back, or the person has gone on with another.
    QObject::connect(&link, &UsbCentralManager::deviceIdentitySubject, &link, [this] {
        if (!preferences.value<QString>(UpdateRun::otherPorts).isEmpty())
            preferences.setValue(UpdateRun::otherPorts, QString());
    });

    // Each time the device's application begins anew, its report counts in full.
    QObject::connect(&link, &UsbCentralManager::androidHandshakeStartedSubject, &sync,
                     [this] { sync.beginConnection(); });
    QObject::connect(&link, &UsbCentralManager::androidHandshakeStartedSubject, &hub, &DataCentralManager::inputEnded);
    QObject::connect(&link.usbManager, &UsbConnectionManager::androidHandshakeSubject, &hub, [this] {
        focus.tellAnew();
        media.tellAnew();
    });
    QObject::connect(&sync, &DeviceSync::missedDataCanCome, &link, [this] { link.resetConnection(); });
    // The next connection finds a computer that knows only what is in the new file.
    QObject::connect(&databaseWatch, &DatabaseWatch::renewed, &link, [this] {
        preferences.load();
        constants.setCurrentUser(std::nullopt);
        applications.refresh();
        if (link.isConnected())
            link.resetConnection();
    });

    // Screens also show what is not in the tables: who uses the program, its applications and pictures.
    const auto notifyScreens = [this] { db.changes.notify(); };
    QObject::connect(&constants, &AppConstants::currentUserChanged, &constants, notifyScreens);
    QObject::connect(&constants, &AppConstants::applicationsChanged, &constants, notifyScreens);
    QObject::connect(&sync, &DeviceSync::syncedDataArrived, &constants, notifyScreens);
    QObject::connect(&constants, &AppConstants::currentProfileChanged, &sideMenu, &SideMenuViewModel::takeUpProfile);
    QObject::connect(&constants, &AppConstants::currentProfileChanged, &navigation,
                     &NavigationManager::forgetInterrupted);
    QObject::connect(&sync, &DeviceSync::deviceRenamed, &constants, &AppConstants::renameDevice);
    QObject::connect(&constants, &AppConstants::ownerChanged, &navigation, [this] {
        navigation.forgetInterrupted();
        sideMenu.selectMenuItem("Home");
        feedback.cancel();
    });

    // An upgrade may have renamed some of those that the device knows.
    QObject::connect(&constants, &AppConstants::applicationsChanged, &constants, [this] {
        worker.post([this] {
            tables.db.transaction([this] {
                const Outcome renamed = tables.systemApps.takeUpNames();
                return renamed && (renamed.changedRows == 0 || settingsPush.changed("SystemAppData", 0));
            });
        });
    });

    const auto refreshImages = [this] {
        images.revision = images.revision + 1;
        db.changes.notify();
    };
    QObject::connect(&link.usbManager, &UsbConnectionManager::imageFileSaved, &images, refreshImages);
    QObject::connect(&sync, &DeviceSync::imagesCleared, &images, refreshImages);
    QObject::connect(&databaseWatch, &DatabaseWatch::renewed, &images, refreshImages);

    QObject::connect(&sync, &DeviceSync::deviceDataReceived, &deviceImages, [this] {
        if (sync.syncPhase() == DeviceSyncPhase::completed)
            worker.post([this] { deviceImages.sendAllDue(); });
    });

    hub.on("calendarOpen", [this](const Message &) { launcher.open("Calendar"); });
    takeTasksFromDevice(sync, tables, taskList, main);

    QObject::connect(&sync, &DeviceSync::dataStored, &constants, [this](const QString &dataType) {
        if (dataType == "HyperKeyData")
            extraButtonActions.ensureRunning();
        if (dataType == "SystemAppData") // with the ids that the device knows
            applications.refresh();
    });
}

// The workers' running jobs may use every other service, so they end first. Jobs that haven't begun are dropped.
Services::~Services() {
    slowWorker.end();
    worker.dropPending();
    worker.end();
}

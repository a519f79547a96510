#pragma once

#include "Hub/ApplicationAvailability.h"
#include "Hub/DeviceSync.h"

// Makes a profile on this computer and gives the device all that belongs to it.
class ProfilePush : public QObject {
    Q_OBJECT

public:
    // Works on `worker`, so that the screens go on.
    ProfilePush(DeviceSync::Needs needs, DeviceSync &sync, MainDisplay &display, SoundOutput &output, Queue &worker);

    // The new profile becomes the default one and the current user. `done`, on the main thread, hears whether it has
    // been made; false also while another one is being made. Call it on the main thread.
    void syncDummyData(const QString &name, std::function<void(bool)> done);

    // Sends the user's rapid tasks. False when they can't be read, or there is no device. From any thread.
    bool sendRapidData(qint64 userId);

private:
    std::optional<UserModel> makeProfile(const QString &name, const ApplicationsHere &here);
    bool storeFirstSettings(qint64 userId, const ApplicationsHere &here);
    bool storeApplications(qint64 userId, const ApplicationsHere &here);
    void awaitDelivery();
    void finishPush();
    void push(qint64 userId, bool isNew);
    void sendShortcutSwitches(qint64 userId);
    void sendLevels(qint64 userId);
    void sendApplications(qint64 userId);
    void sendApplicationsAfterSync();
    ApplicationsHere applicationsHere() const;

    const DeviceSync::Needs needs;
    DeviceSync &sync;
    MainDisplay &display;
    SoundOutput &output;
    Queue &worker;
    bool isRunning = false; // on the main thread, like the next one
    Timer delivery;         // while the device takes in what it was sent
};

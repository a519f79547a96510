#pragma once

#include "Base/Clock.h"
#include "Hub/DataCentralManager.h"
#include "Models/DeviceIdentity.h"
#include "Persistence/Tables.h"
#include "State/AppConstants.h"
#include "State/Preferences.h"

// idle: no device. syncing: what the device holds replaces what is here. completed: both are in step. newDevice: the
// device is empty, and a profile has to be made first.
enum class DeviceSyncPhase { idle, syncing, completed, newDevice };

// Decides, when a device says what it holds, whose data is to last, and stores what it sends.
//
// The device's messages come in on the receive queue; what the screens see is set on the main thread. `syncPhase` and
// the identity may be read from any thread.
class DeviceSync : public QObject {
    Q_OBJECT

public:
    struct Needs {
        DataCentralManager &hub;
        Tables &tables;
        AppConstants &constants;
        Preferences &preferences;
        Clock &clock;
        Queue &main;
        Queue &worker;                           // for what would hold up the main thread
        std::function<QString()> deviceIdentity; // of the device that is attached; from any thread
        QString computerName;
        std::function<BusPlace()> devicePlace = [] { return BusPlace(); }; // the same one's; from any thread
        // Whether this program's flash of that device has not ended well yet; from any thread.
        std::function<bool(const QString &device)> isBeingFlashed = [](const QString &) { return false; };
    };

    explicit DeviceSync(Needs needs);

    DeviceSyncPhase syncPhase() const { return phase; }

    // Keeps a message, on the receive queue, and says whether that was possible: one that can't be read or doesn't
    // concern this computer is no failure.
    using Store = std::function<bool(const Message &)>;
    // `store` keeps messages of this kind. While the device is ahead of what is stored here, nothing of this kind goes
    // to it. In a sync, one that `needsUsers` waits for the profiles that it belongs to.
    void onData(const QString &dataType, Store store, bool needsUsers = false);
    // What happens around storing a message. To be set before the first one.
    std::function<bool(const Message &, const Store &)> storeThrough = [](const Message &message, const Store &store) {
        return store(message);
    };
    // Something that the device has sent could not be stored: the next connection begins from the start. From any
    // thread.
    void noteFailure();

    // The device's last report, and the line that it came in; none until there is one and after it was cleared. Main
    // thread only.
    const std::optional<DeviceDataModel> &latestDeviceData() const { return latest; }
    const QByteArray &latestDeviceDataJson() const { return latestJson; }
    // Takes effect in a later turn: a screen that sends the person back to the connection waits for fresh data then.
    void clearLatestDeviceData();

    // The version of the device's application; empty until a device has told it.
    QString reportedDeviceAppVersion() const;

    // Whether a profile has been used with this device, and all that the device holds is here as well, in its latest
    // state.
    bool isKnownDevice(const QString &identity);

    // Keeps a picture that the device has sent. On the receive queue.
    bool storeImage(const QByteArray &bytes, const QString &fileName);

    // The device has begun anew, or another one is there: its next report counts in full.
    void beginConnection();

    // Empties everything that belongs to the device's user, and the preferences with it; or nothing.
    bool resetAllTables() { return reset(true, false); }

    // This program is about to flash the device, which may erase it: if it comes back empty, it gets everything that is
    // here. False when that can't be noted. From any thread.
    bool prepareErasure(const QString &identity);

    // Handles the messages that waited for a profile.
    void handleHeldMessages();

Q_SIGNALS:
    // On the main thread.

    // A message of a kind that is stored has been.
    void dataStored(const QString &dataType);
    // What was still on its way to the device is lost.
    void connectionBegun();
    void deviceDataReceived(const QByteArray &line);
    // The device's data could not be stored here. The phase stays `syncing` for this connection.
    void syncFailed();
    void deviceVersionDataUpdated();
    // A flash has taken the device's number.
    void deviceRenamed(const QString &before, const QString &now);
    // The pictures in the image folder are gone.
    void imagesCleared();
    // A sync has ended.
    void syncedDataArrived();
    // Something that the device has sent in step could not be stored, and now it could: the device has to send
    // everything again.
    void missedDataCanCome();

private:
    void handleDeviceData(const Message &message);
    bool isForFormerProgram() const;
    void lookForRoom();
    void settleErasures(bool isEmpty);
    bool noteEverything(const QString &device, const QList<UserModel> &users);
    bool isEverythingOnItsWay();
    void enterPhase(DeviceSyncPhase now);
    void reportFailure();
    bool reset(bool isWhole, bool sameUsersReturn);
    bool resetForDevice(bool isWhole, bool sameUsersReturn);
    void makeRoomForDeviceData();
    void forgetUsers();
    void takeUpSyncedDevice();
    void recordDevice();
    void finishSync(const std::optional<qint64> &userId, const struct ApplicationsHere &here);

    bool storeUsers(const Message &message);
    bool storeDeviceVersions(const Message &message);
    bool holdUntilUsersCome(const Message &message);
    bool holdIf(const std::function<bool()> &isTooEarly, const Message &message);
    void hold(const Message &message);
    void forgetHeldMessages();

    void setPhase(DeviceSyncPhase newPhase);

    const Needs needs;
    std::atomic<DeviceSyncPhase> phase = DeviceSyncPhase::idle;
    // For this connection the phase has deleted the old data.
    std::atomic<bool> clearedForSync = false, clearedForNewDevice = false;
    std::atomic<bool> hasFailed = false;   // in this connection
    std::atomic<bool> refusesData = false; // for the rest of it
    QSet<QByteArray> dataTypes;            // that are stored

    Timer nextLook; // for room; on `worker`

    std::optional<DeviceDataModel> latest;
    QByteArray latestJson;

    mutable std::mutex mutex; // for the two below
    QString appVersion;
    QList<Message> held; // one for each `dataType`, as they came
};

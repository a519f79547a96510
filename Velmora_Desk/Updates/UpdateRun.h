#pragma once

#include "Base/Clock.h"
#include "Platform/Devices/DeviceAccess.h"
#include "Platform/Network/Download.h"
#include "Platform/Programs/Tool.h"
#include "Platform/Session/KeepAwake.h"
#include "State/Quitting.h"
#include "Updates/UnfinishedFlash.h"

#include <QList>
#include <QScopeGuard>

#include <stop_token>

// Why an update can't go on, in words for the person. Thrown inside an updater, and never out of it.
struct UpdateError {
    QString description;
};

// The program is about to end.
struct UpdateCancelled : UpdateError {
    UpdateCancelled() : UpdateError{"Update was cancelled."} {}
};

// How far an update is.
enum class UpdateStage {
    usbRequired,
    rosettaRequired,
    downloading,
    installing,
    updating,
    initializing,
    sent, // to the device, which installs it
    restarting,
    successful,
    cancelled,
    failed,
};

// Both are called on the updater's thread.
using StatusCallback = std::function<void(UpdateStage stage, const QString &message)>;
using LogCallback = std::function<void(const QString &line)>;

// One update while it runs. An updater is a plain list of steps on a thread of its own; this is how it waits, reaches
// the main thread and the device, and says from where on it must not be stopped. For that thread, unless a function
// says otherwise.
class UpdateRun {
public:
    struct Needs {
        Queue &main;
        Clock &clock;
        class Preferences &preferences;
        class UsbCentralManager &link;
        class UsbBus &usb;
        class DataCentralManager &hub;
        class DeviceSync &sync;
        Quitting &quitting;
        std::function<bool(DeviceAccess::Identity)> mayOpen = DeviceAccess::isGranted;
        QString usbFiles = "/dev/bus/usb"; // one for each device on the bus
    };

    // On the main thread.
    UpdateRun(Needs needs, UpdateProduct product);

    const Needs needs;
    const UpdateProduct product;
    // Of what is written: without the network that can be what an earlier try has left.
    QString version = product.version;

    // Downloads what is to be installed to the file at `path`.
    Web::Download download(
        const QString &path, const std::function<void(double fraction)> &progress = [](double) {}) const;
    // Has `step` put something new in the place of what an earlier try has left at `path`, which the chip may have
    // refused. Should the step fail, as without the network, that is still good for another try; without it this
    // throws.
    void renew(const QString &path, const LogCallback &logCallback, const std::function<void()> &step) const;

    // Stopping. Each of the waits below throws `UpdateCancelled` once the run has been stopped.

    // The program ends. On the main thread, which does nothing for the run from now on.
    void stop() { stopping.request_stop(); }
    std::stop_token stopToken() const { return stopping.get_token(); }
    void checkCancellation() const;
    // Until `endWriting`, the computer doesn't go to sleep.
    void keepAwake() { awake.emplace("Flashing firmware"); }
    // The point of no return: until `endWriting`, neither the program nor the computer ends.
    void beginWriting();
    // On the main thread, when the updater has returned.
    void endWriting();

    void wait(Clock::Duration duration);

    // The flash of a chip, which can be repeated until it has ended well.

    // Returns when the firmware is safely on the disk, and has left room there for what the tool writes.
    void prepareFlash(const Tool &tool) const;
    // From now on the device may lose what it holds, and not work until the flash has ended well. Throws when that
    // can't be noted.
    void beginFlash();
    // The same for what loses nothing.
    void noteBegin(const QString &identity, int place = 0);
    // Runs a vendor's tool, and ends it if it hangs: if for minutes it has had nothing new to say, and no device open.
    // `isInVain`: what it waits for will not come.
    Tool::Result use(
        const Tool &tool, const QStringList &arguments, const LogCallback &onLine, std::stop_token stop = {},
        const std::function<bool()> &isInVain = [] { return false; }) const;
    // Whether this product's has begun, in this run or an earlier one, and not ended well.
    bool isRepeated() const { return unfinished.product() == product; }
    UnfinishedFlash unfinished;

    // The main thread.

    void post(Queue::Job job);
    // Runs `begin` on the main thread, and waits until the function that it gets is called.
    bool await(std::function<void(std::function<void(bool)> done)> begin);
    void onMain(Queue::Job job);

    // The device.

    // As `UsbCentralManager::connectedDevice`.
    std::optional<QString> connectedDevice();
    // The device for which the update was begun, while the person looked at it: the one that was connected, or else the
    // one whose flash is repeated. None when it may be any. Much can happen in a long download.
    const std::optional<QString> device;
    // Returns when that or another one is there, or has had the time for it: it may be on its way back, for which the
    // computer must be awake and unlocked.
    void awaitReturn();
    // Throws when that has gone, though not into its loader, or another one has come, or it needs this no more. Ask
    // right before anything is written.
    void requireSameDevice();
    // It has told meanwhile that it has this version, or a later one.
    std::atomic<bool> isNeedless = false;
    // A tool writes to whatever waits in a loader. That can be ours only after an earlier try, and while it isn't
    // connected.
    bool mayBeInLoader() { return isRepeated() && !connectedDevice(); }
    // Throws when this person would not be allowed to use the device after it has restarted with this identity.
    void requireAccess(DeviceAccess::Identity device) const;
    // Returns when the message has gone to the link, or the device is gone.
    void requestReboot(const QString &dataType);
    // The preference that tells where others were attached then, until one is connected.
    static constexpr auto otherPorts = "otherPorts";
    // The device that was told to restart, by `USBDeviceInfo::id`; 0 if none was. Once it has left the bus, it has.
    int restarting = 0;
    bool hasRestarted() const;

    // Hears on the main thread what the person should know meanwhile; nothing when that is over.
    std::function<void(const QString &notice)> tell = [](const QString &) {};

    // The preference is true for as long as the result lives.
    [[nodiscard]] auto raiseFlag(const char *key) {
        setFlag(key, true);
        return qScopeGuard([this, key] { setFlag(key, false); });
    }

private:
    void setFlag(const char *key, bool value);

    const QSet<int> accessories; // on the bus when the update was begun
    std::stop_source stopping;
    Quitting::Hold hold; // main thread
    std::optional<KeepAwake> awake;
};

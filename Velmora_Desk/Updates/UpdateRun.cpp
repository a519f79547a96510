/*
 * Lets an updater's thread sleep, run vendor tools and use the main thread while it can still be
 * stopped. Work for the main thread goes through post, which drops a job once the run is stopped,
 * or through await, which also blocks until an answer or a stop comes. A stop surfaces in the
 * updater as UpdateCancelled. The note written by beginFlash is what makes a flash count as
 * repeated, and from then on requireSameDevice accepts that no device is connected.
 */
#include "Updates/UpdateRun.h"

#include "Base/Log.h"
#include "Hub/DeviceSync.h"
#include "Link/UsbCentralManager.h"
#include "Models/Updates.h"
#include "Platform/Files/Places.h"
#include "State/Preferences.h"
#include "Updates/ChipLoader.h"

#include <QFile>
#include <QUrl>

#include <condition_variable>
#include <fcntl.h>
#include <unistd.h>

namespace {

constexpr Clock::Duration moment = 100ms; // how often a wait looks whether the run was stopped
constexpr Clock::Duration longestSilence = 5min;
constexpr Clock::Duration longestReturn = 2min; // of a device that restarts

const UpdateError noteRefused{
    "The disk does not take a note of this update, without which it could not be finished later."};

} // namespace

// Members are set up in the order of their declaration, and device relies on it: isRepeated
// compares the product in the note with this one, so both must exist by then. A repeated flash
// with nothing connected takes its device from the note, otherwise it is the one connected now.
// The parameters have been moved from, hence the this-> before needs and product.
UpdateRun::UpdateRun(Needs needs, UpdateProduct product)
    : needs(std::move(needs)), product(std::move(product)),
      unfinished(this->needs.preferences, componentOf(this->product.platform)),
      device(isRepeated() && !this->needs.link.isConnected() ? unfinished.device()
                                                             : this->needs.link.connectedDevice()),
      accessories(this->needs.usb.idsOf(isInAccessoryMode)) {}

Web::Download UpdateRun::download(const QString &path, const std::function<void(double fraction)> &progress) const {
    return Web::download(QUrl(product.downloadUrl, QUrl::StrictMode), path, stopToken(), progress,
                         product.sha256.value_or(QString()));
}

void UpdateRun::renew(const QString &path, const LogCallback &logCallback, const std::function<void()> &step) const {
    try {
        step();
    } catch (const UpdateError &error) {
        // UpdateCancelled is an UpdateError too and lands here. Without this check a stop would be
        // logged as a failed step, and the run would go on with the old file.
        checkCancellation();
        if (!QFile::exists(path))
            throw;
        logCallback("⚠️ " + error.description + " — taking what the last try has left");
    }
}

void UpdateRun::checkCancellation() const {
    if (stopping.stop_requested())
        throw UpdateCancelled();
}

void UpdateRun::beginWriting() {
    awake.emplace("The device is being updated", KeepAwake::ending);
    // Blocks until the main thread has taken the hold, so nothing is written before it is in
    // place. If the run was stopped first, this throws and no hold is taken.
    onMain(
        [this] { hold = needs.quitting.hold("The device is being updated. Velmora Desk quits when that is done."); });
}

void UpdateRun::endWriting() {
    awake.reset();
    hold.reset();
}

void UpdateRun::wait(Clock::Duration duration) {
    // Sleeps in slices so that a stop is noticed soon: 250 ms become 100, 100 and 50, with a check
    // before each and one at the end. A duration of zero just checks.
    for (; duration > 0s; duration -= moment) {
        checkCancellation();
        needs.clock.sleep(std::min(duration, moment));
    }
    checkCancellation();
}

void UpdateRun::prepareFlash(const Tool &tool) const {
    // The next try begins with the files that are here, and a power cut would empty those of the last half minute.
    const int folder = open(QFile::encodeName(Places::dataFolder()), O_RDONLY | O_CLOEXEC);
    // Flushes the whole file system that holds the data folder. If the folder could not be opened,
    // the descriptor is -1 and syncfs fails as well, so one test covers both. The result is kept
    // so that the descriptor is closed before the throw.
    const bool isOnDisk = syncfs(folder) == 0;
    close(folder);
    if (!isOnDisk)
        throw UpdateError{"The firmware could not be written to the disk."};
    if (const QString error = tool.makeRoom(); !error.isEmpty())
        throw UpdateError{"The flashing tool has no room on the disk: " + error};
}

void UpdateRun::beginFlash() {
    const QString identity = device.value_or(QString());
    // Must be asked before noteBegin, after which this product counts as repeated and putAside
    // would not be reached.
    const bool isNew = !isRepeated();
    // For a device that is still in its loader, an earlier try has seen to what it loses.
    if (!mayBeInLoader() && !needs.sync.prepareErasure(identity))
        throw noteRefused;
    noteBegin(identity, connectedDevice() ? needs.link.usbManager.openedDevice().id : 0);
    if (isNew)
        unfinished.putAside();
}

void UpdateRun::noteBegin(const QString &identity, int place) {
    if (!unfinished.begin(product, identity, place))
        throw noteRefused;
}

Tool::Result UpdateRun::use(const Tool &tool, const QStringList &arguments, const LogCallback &onLine,
                            std::stop_token stop, const std::function<bool()> &isInVain) const {
    Clock::Duration lastSign = needs.clock.elapsed();
    QString lastLine;
    const auto hear = [&](const QString &line) {
        // Only a line that differs from the one before is a sign of life. A tool that prints the
        // same line over and over counts as silent from the first of them.
        if (std::exchange(lastLine, line) != line)
            lastSign = needs.clock.elapsed();
        onLine(line);
    };
    // One may say nothing while it writes, and have restarted the chip before. After a pulled cable it still has the
    // device open that is gone, and not the one that comes back.
    const auto isHanging = [&] {
        const Clock::Duration now = needs.clock.elapsed();
        // An open device moves the start of the silence up to now, so a tool that holds one is not
        // ended for being quiet. The look at its open files is spared while the last sign is at
        // most a second old.
        if (now - lastSign > 1s && tool.hasOpen(needs.usbFiles))
            lastSign = now;
        return isInVain() || now - lastSign > longestSilence;
    };
    return tool.run(arguments, hear, stop, isHanging);
}

void UpdateRun::post(Queue::Job job) {
    // The job carries its own stop token, which stays valid without the run. As stop is called on
    // the main thread too, it can't fall between this check and the job.
    needs.main.post([job = std::move(job), stop = stopToken()] {
        if (!stop.stop_requested())
            job();
    });
}

bool UpdateRun::await(std::function<void(std::function<void(bool)> done)> begin) {
    struct Answer {
        std::mutex mutex;
        std::condition_variable_any given;
        std::optional<bool> value;
    };
    // Shared with the callback, which may be called after the wait was given up and this function
    // has thrown; a local variable would be gone by then.
    const auto answer = std::make_shared<Answer>();
    post([answer, begin] {
        begin([answer](bool value) {
            const std::lock_guard lock(answer->mutex);
            answer->value = value;
            answer->given.notify_one();
        });
    });
    std::unique_lock lock(answer->mutex);
    // An answer that is already there counts even if a stop has come as well. Calling this on the
    // main thread would block the very thread that has to run the job.
    if (!answer->given.wait(lock, stopToken(), [&] { return answer->value.has_value(); }))
        throw UpdateCancelled();
    return *answer->value;
}

void UpdateRun::onMain(Queue::Job job) {
    await([job](const auto &done) {
        job();
        done(true);
    });
}

std::optional<QString> UpdateRun::connectedDevice() {
    // The job may refer to this local variable: onMain returns after the job has run, or throws
    // after a stop, and then post drops the job.
    std::optional<QString> found;
    onMain([&] { found = needs.link.connectedDevice(); });
    return found;
}

void UpdateRun::awaitReturn() {
    const auto isThere = [this] {
        return connectedDevice() || (isRepeated() && !needs.usb.idsOf(ChipLoader::isLoader).isEmpty());
    };
    if (!device || isThere())
        return;
    post([this] { tell("The update goes on when the device is connected again."); });
    const auto end = qScopeGuard([this] { post([this] { tell({}); }); });
    // Two minutes in steps of 100 ms, counted only while the computer is awake and unlocked.
    // Running out of time is no error here; requireSameDevice decides what an absent device means.
    for (Clock::Duration left = longestReturn; !isThere() && left > 0s; wait(moment))
        left -= needs.link.isSleepingOrLocked() ? 0s : moment;
}

void UpdateRun::requireSameDevice() {
    awaitReturn();
    if (isNeedless)
        throw UpdateCancelled();
    // One without a name is known for as long as it stays on the bus.
    const auto isKnown = [this] { return device != QString() || needs.usb.idsOf(isInAccessoryMode) == accessories; };
    const std::optional<QString> present = connectedDevice();
    // Passes if any device will do, if none is connected during a repeated flash, or if the same
    // one is there. Begun with A, it refuses B, and also an empty port on a first try. A device
    // with an empty name passes only while the set of accessory ids on the bus is the one from the
    // beginning.
    if (!device || (!present && isRepeated()) || (present == device && isKnown()))
        return;
    logLine("❌ The device was unplugged or exchanged meanwhile");
    throw UpdateError{"The device was unplugged or exchanged meanwhile. Please connect the one that is to be updated, "
                      "and press UPDATE again."};
}

void UpdateRun::requireAccess(DeviceAccess::Identity device) const {
    if (needs.mayOpen(device))
        return;
    logLine("❌ No udev rule gives access to USB vendor ", QString::number(device.vendor, 16));
    throw UpdateError{"The device can't be reached in its update mode. Please install the udev rule 70-velmora.rules "
                      "that comes with the app, and try again."};
}

void UpdateRun::requestReboot(const QString &dataType) {
    // Kept before the message goes out, because afterwards the device may leave the bus, and
    // hasRestarted needs the id to see that.
    restarting = needs.link.usbManager.openedDevice().id;
    if (needs.link.usbManager.isConnected()) {
        // The id of this boot comes first, then the id and port of each other candidate. The same
        // list is stored and handed to the link.
        QStringList others{QSysInfo::bootUniqueId()};
        for (const USBDeviceInfo &device : needs.usb.devices())
            if (isCandidate(device) && device.id != restarting)
                others << QString::number(device.id) << device.port;
        needs.preferences.setValue(otherPorts, others.join(' '));
        needs.link.usbManager.leaveAlone(others);
    }
    needs.hub.send(FirmwareRebootModel{.dataType = dataType});
    while (needs.hub.isHoldingMessages())
        wait(moment);
}

bool UpdateRun::hasRestarted() const { return restarting && !needs.usb.idsOf(isInAccessoryMode).contains(restarting); }

void UpdateRun::setFlag(const char *key, bool value) { needs.preferences.setValue(key, value); }

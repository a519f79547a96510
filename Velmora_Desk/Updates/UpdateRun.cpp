#include "Updates/UpdateRun.h"

#include "Base/Log.h"
#include "Hub/DataCentralManager.h"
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
constexpr Clock::Duration longestReturn = 20s; // of a device that has left the link for a moment

QList<USBDeviceInfo> accessoriesOn(const UsbBus &bus) {
    QList<USBDeviceInfo> devices = bus.devices();
    devices.removeIf(std::not_fn(isInAccessoryMode));
    return devices;
}

} // namespace

UpdateRun::UpdateRun(Needs needs, UpdateProduct product)
    : needs(std::move(needs)), product(std::move(product)), device(deviceNow()),
      accessories(accessoriesOn(this->needs.usb)), unfinished(this->needs.preferences) {}

Web::Download UpdateRun::download(const QString &path, const std::function<void(double fraction)> &progress) const {
    return Web::download(QUrl(product.downloadUrl, QUrl::StrictMode), path, stopToken(), progress,
                         product.sha256.value_or(QString()));
}

void UpdateRun::renew(const QString &path, const LogCallback &logCallback, const std::function<void()> &step) const {
    try {
        step();
    } catch (const UpdateError &error) {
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

void UpdateRun::keepAwake() {
    if (!awake)
        awake.emplace("Flashing firmware");
}

void UpdateRun::beginWriting() {
    keepAwake();
    upright.emplace("The device is being updated", KeepAwake::ending);
    onMain(
        [this] { hold = needs.quitting.hold("The device is being updated. Velmora Desk quits when that is done."); });
}

void UpdateRun::endWriting() {
    awake.reset();
    upright.reset();
    hold.reset();
}

void UpdateRun::wait(Clock::Duration duration) {
    for (; duration > 0s; duration -= moment) {
        checkCancellation();
        needs.clock.sleep(std::min(duration, moment));
    }
    checkCancellation();
}

void UpdateRun::prepareFlash(const Tool &tool) const {
    // The next try begins with the files that are here, and a power cut would empty those of the last half minute.
    const int folder = open(QFile::encodeName(Places::dataFolder()), O_RDONLY | O_CLOEXEC);
    const bool isOnDisk = syncfs(folder) == 0;
    close(folder);
    if (!isOnDisk)
        throw UpdateError{"The firmware could not be written to the disk."};
    if (const QString error = tool.makeRoom(); !error.isEmpty())
        throw UpdateError{"The flashing tool has no room on the disk: " + error};
}

void UpdateRun::beginFlash() {
    if (!unfinished.begin(product, device.value_or(QString())))
        throw UpdateError{
            "The disk does not take a note of this update, without which it could not be finished later."};
}

Tool::Result UpdateRun::use(const Tool &tool, const QStringList &arguments, const LogCallback &onLine,
                            std::stop_token stop, const std::function<bool()> &isWaiting) const {
    Clock::Duration lastSign = needs.clock.elapsed();
    QString lastLine;
    const auto hear = [&](const QString &line) {
        if (std::exchange(lastLine, line) != line)
            lastSign = needs.clock.elapsed();
        onLine(line);
    };
    const auto isHanging = [&] {
        const Clock::Duration now = needs.clock.elapsed();
        if (isWaiting() || !ChipLoader::on(needs.usb).isEmpty())
            lastSign = now;
        return now - lastSign > longestSilence;
    };
    return tool.run(arguments, hear, stop, isHanging);
}

void UpdateRun::post(Queue::Job job) {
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
    const auto answer = std::make_shared<Answer>();
    post([answer, begin] {
        begin([answer](bool value) {
            const std::lock_guard lock(answer->mutex);
            answer->value = value;
            answer->given.notify_one();
        });
    });
    std::unique_lock lock(answer->mutex);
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

std::optional<QString> UpdateRun::deviceNow() const {
    const UsbCentralManager &link = needs.link;
    return link.isConnected() ? std::optional(link.usbManager.connectedDeviceIdentity().value_or(QString()))
                              : std::nullopt;
}

std::optional<QString> UpdateRun::connectedDevice() {
    std::optional<QString> found;
    onMain([&] { found = deviceNow(); });
    return found;
}

void UpdateRun::awaitReturn() {
    for (Clock::Duration left = longestReturn; device && !connectedDevice() && left > 0s; wait(moment))
        left -= needs.link.isSleepingOrLocked() ? 0s : moment;
}

void UpdateRun::requireSameDevice() {
    awaitReturn();
    // One without a name is known for as long as it stays on the bus.
    const auto hasStayed = [this] {
        return std::ranges::equal(accessoriesOn(needs.usb), accessories, {}, &USBDeviceInfo::id, &USBDeviceInfo::id);
    };
    if (connectedDevice() == device && (device != QString() || hasStayed()))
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
    needs.hub.send(FirmwareRebootModel{.dataType = dataType});
    while (needs.hub.isHoldingMessages())
        wait(moment);
}

void UpdateRun::setFlag(const char *key, bool value) { needs.preferences.setValue(key, value); }

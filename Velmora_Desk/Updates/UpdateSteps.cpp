/*
 * Takes a product through its whole update. start picks a run function by component, which shows a
 * first panel and calls launch; that creates the run and a thread for the updater. Reports from
 * that thread are posted back to the main thread, where they change the panels and the stored
 * failure. When the updater returns, finishAfter leaves the last panel up for a moment, then
 * removes the run and emits the signals. Until then run is set, and start does nothing.
 */
#include "Updates/UpdateSteps.h"

#include "Base/Log.h"
#include "Hub/DeviceSync.h"
#include "Link/UsbCentralManager.h"
#include "Persistence/DeviceVersionDBManager.h"
#include "Platform/Files/Bundle.h"
#include "Platform/Files/Places.h"
#include "State/AppConstants.h"
#include "State/NavigationManager.h"
#include "Updates/DeviceApp/DeviceAppUpdate.h"
#include "Updates/MediaTek/MtkSocFirmwareUpdateService.h"
#include "Updates/Mouse/MouseFirmwareUpdate.h"
#include "Updates/Offer/Versions.h"
#include "Updates/Program/MacSelfUpdater.h"
#include "Updates/Rockchip/SocFirmwareUpdateService.h"
#include "Updates/WorkFolder.h"

#include <QFileInfo>

namespace {

constexpr auto name = "#####-----ForceUpdateDialogView----";
// How long the last report stays readable: the short one after mouse and chip updates, the long
// one after those of the program and the device app.
constexpr auto shortPause = 1500ms, longPause = 2000ms;

void macLogLine(const QString &line) { logLine(name, "Mac: ", line); }
void mouseLogLine(const QString &line) { logLine(name, "Mouse: ", line); }
void mtkLogLine(const QString &line) { logLine(name, "MTK-SOC: ", line); }
void socLogLine(const QString &line) { logLine(name, "SOC: ", line); }

} // namespace

UpdateSteps::UpdateSteps(const Needs &needs)
    : unfinished(needs.run.preferences), unfinishedMouse(needs.run.preferences, Component::mouse), needs(needs) {
    connect(&needs.run.quitting, &Quitting::due, this, &UpdateSteps::stop);
    connect(&needs.run.quitting, &Quitting::postponed, this, [this](const QString &reason) { panels.notice = reason; });
    // Lowers just this one flag. Calling close here would also hide the progress of an update that
    // is running when the device connects.
    connect(&needs.run.link, &UsbCentralManager::isConnectedChanged, this, [this](bool isConnected) {
        if (isConnected)
            panels.showUSBDialog = false;
    });
}

void UpdateSteps::callOffIf(const std::function<bool(const UpdateProduct &)> &isInstalled) {
    // This sets a flag and stops nothing by itself. The updater sees it at its next
    // requireSameDevice, which then throws UpdateCancelled, so a version reported after the last
    // such check has no effect on the writing.
    if (run && run->device == needs.run.link.connectedDevice() && isInstalled(run->product))
        run->isNeedless = true;
}

QString UpdateSteps::obstacleTo(const UpdateProduct &product) const {
    using enum Component;
    const Component component = componentOf(product.platform);
    // After 2.4.0 has failed here, 2.4.0 is refused again while 2.4.1 goes on to the check below.
    if (component == program && !unfitVersion.isEmpty() && !isNewVersion(product.version, unfitVersion, "unfit"))
        return "the new version does not run here";
    if (component == program)
        return MacSelfUpdater::obstacleTo(Bundle::running(), needs.settings.text("updatePublicKey"));
    if (component == mouse && !MouseFirmwareUpdate::isBootloaderCommand(bootloaderCommand()))
        return "the setting mouseBootloaderCommand must hold ten hex digits";
    if (component == mediaTek && !QFileInfo(Places::installedFile("mtk/mtk")).isExecutable())
        return "the flashing tool mtk/mtk is not installed";
    if (component == rockchip && Places::installedFile("upgrade_tool").isEmpty())
        return "the flashing tool upgrade_tool is not installed";
    if (component == rockchip && !canRunX64Tools())
        return "the flashing tool does not run on this processor";
    return {};
}

bool UpdateSteps::isFlashing() {
    // Asks the work folders of both flashing tools rather than run, which knows nothing of a tool
    // that an earlier process has left at work.
    return WorkFolder::isInUse(MtkSocFirmwareUpdateService::sessionFolder) ||
           WorkFolder::isInUse(SocFirmwareUpdateService::toolFolder);
}

void UpdateSteps::start(const UpdateProduct &product) {
    if (isRunning())
        return;
    // Both are set together for failureOf: without the clearing, the failure of the last product
    // would be told of this one.
    tried = product;
    failure.clear();
    switch (componentOf(product.platform)) {
    case Component::program:
        return runMacUpdate(product);
    case Component::mouse:
        return runMouseUpdate(product);
    case Component::mediaTek:
        return runMtkSocUpdate(product);
    case Component::rockchip:
        return runSocUpdate(product);
    case Component::deviceApp:
        return runAndroidUpdate(product);
    case Component::unknown:
        return;
    }
}

void UpdateSteps::runMacUpdate(const UpdateProduct &product) {
    panels.applyUpdaterStatus(UpdateStage::downloading, "Downloading the latest app update, please wait...");
    const QString key = needs.settings.text("updatePublicKey"), bundle = Bundle::running();
    launch(
        product,
        [=, this] {
            MacSelfUpdater updater(*run, bundle, key, argumentsForSuccessor, statusCallback(), macLogLine);
            updater.update();
            // unfitVersion belongs to the main thread, so the verdict is posted there. It is
            // queued ahead of the job with which launch ends the update, and is thus known when
            // ended is emitted.
            if (!updater.isNewVersionFit())
                run->post([=, this] { giveUp(product.version); });
            // The result is false even when the update went well, so this process neither records
            // a version nor emits installed for the program itself.
            return false;
        },
        [=, this](bool) { finishAfter(longPause, product, false); });
}

void UpdateSteps::runMouseUpdate(const UpdateProduct &product) {
    panels.applyUpdaterStatus(UpdateStage::downloading, "Downloading the latest Mouse update, please wait...");
    // The command is read here, on the main thread, and captured by value, so the updater's thread
    // does not touch the settings.
    launch(
        product,
        [=, this, command = bootloaderCommand()] {
            return MouseFirmwareUpdate(*run, command, statusCallback(), mouseLogLine).runUpdate();
        },
        [=, this](bool success) { finishAfter(shortPause, product, success); });
}

void UpdateSteps::runMtkSocUpdate(const UpdateProduct &product) {
    panels.showMtk("Preparing update…");
    const auto report = [this](MtkStage stage, const QString &message, double progress) {
        run->post([=, this] {
            // These reports go to the panels without passing through show, so the failure has to
            // be kept here for failureOf.
            if (stage == MtkStage::failed)
                failure = message;
            panels.applyMtkProgress(stage, message, progress);
        });
    };
    // Goes back to the device scan after a failure as well as after a success, unlike the Rockchip
    // update below.
    const auto finishMtkUpdate = [=, this](bool success) {
        finishAfter(shortPause, product, success, [=, this] {
            mtkLogLine(QString("🔄 Update %1 — navigating to BluetoothScanScreen").arg(success ? "success" : "failed"));
            returnToDeviceScan();
        });
    };
    launch(
        product, [=, this] { return MtkSocFirmwareUpdateService(*run, report, mtkLogLine).runUpdate(); },
        finishMtkUpdate);
}

void UpdateSteps::runSocUpdate(const UpdateProduct &product) {
    panels.close();
    const auto applySocStatus = [this](UpdateStage stage, const QString &message, bool isRebootRequested) {
        run->post([=, this] {
            // A failure before the reboot request is shown like any other stage. After it, the
            // panel is closed and the scan is opened at once, without waiting for the updater to
            // return.
            if (stage != UpdateStage::failed || !isRebootRequested)
                return show(stage, message);
            failure = message;
            socLogLine("🔄 Update failed mid-flow — navigating to BluetoothScanScreen immediately");
            panels.close();
            returnToDeviceScan();
        });
    };
    // A failure needs no navigation here: after a reboot request applySocStatus has already done
    // it, and before one the person stays on the current screen.
    const auto finishSocUpdate = [=, this](bool success) {
        finishAfter(shortPause, product, success, [=, this] {
            if (!success)
                return;
            socLogLine("🔄 Navigating to BluetoothScanScreen after successful update");
            returnToDeviceScan();
        });
    };
    launch(
        product, [=, this] { return SocFirmwareUpdateService(*run, applySocStatus, socLogLine).runUpdate(); },
        finishSocUpdate);
}

void UpdateSteps::runAndroidUpdate(const UpdateProduct &product) {
    // No run is created, so isRunning stays false. Connecting a device later closes this dialog
    // but does not begin the update; start has to be called again.
    if (!needs.run.link.isConnected())
        return panels.requireUsb();
    logLine(name, "📱 Downloading ", product.platform, " APK from ", product.downloadUrl);
    panels.applyUpdaterStatus(UpdateStage::downloading, "Downloading the latest Velmora Version.");
    launch(
        product, [=, this] { return downloadAndSendApk(*run, statusCallback()); },
        [=, this](bool isSent) {
            if (isSent)
                panels.applyUpdaterStatus(UpdateStage::sent);
            finishAfter(longPause, product, isSent);
        });
}

// The device may tell its versions only much later. What is stored may be another one's.
void UpdateSteps::recordVersion(const UpdateProduct &product) {
    const auto stored = needs.versions.fetchVersions(needs.constants.currentUserId().value_or(0));
    // If the run was for any device, the stored one is compared with itself and accepted.
    if (!stored || stored->device != run->device.value_or(stored->device))
        return;
    // Starts from a copy so that the versions of the other components survive replaceAll. What is
    // neither mouse nor device app counts as firmware. The version comes from the run and not from
    // the product, because an earlier try's file may have been installed.
    DeviceVersionRecord fresh = *stored;
    const Component component = componentOf(product.platform);
    (component == Component::mouse       ? fresh.mouseVersion
     : component == Component::deviceApp ? fresh.androidVersion
                                         : fresh.firmwareVersion) = run->version;
    needs.versions.replaceAll({fresh});
}

void UpdateSteps::launch(const UpdateProduct &product, std::function<bool()> updater, std::function<void(bool)> ended) {
    // The run must exist before the thread that uses it. As queue is declared after run, it is
    // also destroyed before it.
    run.emplace(needs.run, product);
    run->tell = [this](const QString &notice) { panels.notice = notice; };
    queue.emplace("updater");
    queue->post([=, this] {
        const bool success = updater();
        // Goes through the run, so after a stop none of this happens: no version is recorded and
        // no signal is emitted.
        run->post([=, this] {
            queue.reset();
            if (success)
                recordVersion(product);
            else if (run->isNeedless) // which is no failure
                panels.applyUpdaterStatus(UpdateStage::cancelled, "The device has this version already.");
            ended(success);
            // Comes after the version is recorded, so the program is not free to quit before that.
            // The run still exists here, because ended has merely set the timer that will remove
            // it.
            run->endWriting();
            Q_EMIT updaterEnded();
        });
    });
}

void UpdateSteps::finishAfter(Clock::Duration pause, const UpdateProduct &product, bool isInstalled, Queue::Job then) {
    finishing = needs.run.clock.after(pause, needs.run.main, [=, this] {
        // Copied first, since the next line destroys the run they come from. The run goes before
        // the signals, so that a slot which hears them finds isRunning false and can start the
        // next update.
        const QString device = run->device.value_or(QString()), version = run->version;
        run.reset();
        panels.close();
        if (isInstalled)
            Q_EMIT installed(product.platform, version, device);
        then();
        Q_EMIT ended();
    });
}

void UpdateSteps::stop() {
    if (run)
        run->stop();
}

StatusCallback UpdateSteps::statusCallback() {
    // Called on the updater's thread. The message is captured by value, as the caller's string may
    // be gone when the main thread gets to the job.
    return [this](UpdateStage stage, const QString &message) { run->post([=, this] { show(stage, message); }); };
}

void UpdateSteps::show(UpdateStage stage, const QString &message) {
    // Outlives the panel, which closes after the pause, so that failureOf can still tell the
    // reason.
    if (stage == UpdateStage::failed)
        failure = message;
    panels.applyUpdaterStatus(stage, message);
}

// The scan begins a new connection even if the device has never left: what it reported when it came, such as that it is
// empty, may no longer be true.
void UpdateSteps::returnToDeviceScan() {
    if (needs.run.link.isConnected())
        needs.run.link.usbManager.disconnectDevice();
    needs.run.sync.clearLatestDeviceData();
    needs.navigation.interrupt(ScreenType::bluetoothScan);
}

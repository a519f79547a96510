/*
 * Decides which update the person is offered, and when. A check fetches the manifest, asks on the
 * worker whether a mouse waits in its bootloader, and returns to the main thread, where the result
 * is compared with the installed versions and becomes the pending list and the card; performUpdate
 * hands the first of that list to the steps. Beside this runs a second path: changes of link, bus,
 * screen or identity, and the end of an update, lead to followUnfinishedFlash, which either closes
 * the record of a begun flash or has it offered again.
 */
#include "Updates/UpdateCenter.h"

#include "Base/Log.h"
#include "Hub/DeviceSync.h"
#include "Link/UsbCentralManager.h"
#include "Platform/Files/Bundle.h"
#include "State/NavigationManager.h"
#include "Updates/ChipLoader.h"
#include "Updates/Mouse/MouseFirmwareUpdate.h"
#include "Updates/Program/MacSelfUpdater.h"
#include "Updates/WorkFolder.h"

#include <QCoreApplication>

namespace {

constexpr auto returnTime = 5s;        // within which a working device connects
constexpr auto networkStart = 5s;      // until names can be looked up, too
constexpr auto longestRestart = 10min; // of a device with something new on it: until then it may tell its old version

} // namespace

UpdateCenter::UpdateCenter(const UpdateSteps::Needs &needs)
    : steps(needs), needs(needs), manifest(needs.run.clock, needs.run.main),
      busChanges(needs.run.usb.changes.add(needs.run.main, [this] { followUnfinishedFlash(); })) {
    isShowingAnything.setBinding([this] { return !card.value().isEmpty() || steps.panels.isAnyShown; });
    connect(&needs.run.sync, &DeviceSync::deviceVersionDataUpdated, this, [this] {
        // Until its time is up, the version just installed counts for more than what the device
        // tells. Installed at 100 s, it holds until 700 s: a report at 400 s may still name the
        // old version and changes nothing, one at 700 s or later is believed.
        fresh.removeIf([this](const auto &update) {
            return isForThisDevice(*update) && this->needs.run.clock.elapsed() >= update->restarted;
        });
        // Has to follow the removal above, as isInstalled gets its versions by way of fresh.
        steps.callOffIf(std::bind_front(&UpdateCenter::isInstalled, this));
        // A card that is there is made anew from the products already fetched, without the
        // network. A new check starts only when neither a card nor a panel is showing.
        if (isHosted && !card.value().isEmpty()) // which was made of what the device had told before
            offerWhatIsNew();
        else if (isHosted && !isShowingAnything)
            checkForUpdates();
    });
    connect(&needs.run.sync, &DeviceSync::deviceRenamed, this, [this](const QString &before, const QString &now) {
        // The identity is kept in both records and in fresh. All must follow, or an entry would
        // wait for a device that no longer goes by that name.
        steps.unfinished.rename(before, now);
        steps.unfinishedMouse.rename(before, now);
        for (Fresh &update : fresh)
            if (update.device == before)
                update.device = now;
        followUnfinishedFlash();
    });
    connect(&steps, &UpdateSteps::installed, this,
            [this](const QString &platform, const QString &version, const QString &device) {
                const Component component = componentOf(platform);
                fresh[component] = {version, device, this->needs.run.clock.elapsed() + longestRestart};
                // Turns false after a mouse was installed and keeps its value after anything else.
                isMouseInBootloader &= component != Component::mouse;
                pending.products.removeIf([&](const UpdateProduct &each) { return each.platform == platform; });
            });
    connect(&steps, &UpdateSteps::ended, this, [this] {
        // The list is the same, but its order and the notice depend on whether an update has
        // failed, which may have just changed.
        offer(pending);
        followUnfinishedFlash();
    });
    connect(&needs.reachability, &Reachability::mayHaveChanged, this, [this] {
        // Names may not resolve at once when the network returns, hence the delay. Both conditions
        // are asked again after it: the dialog may have gone, or another check may have succeeded.
        if (hasCheckFailed && this->needs.reachability.isSatisfied())
            secondCheck = this->needs.run.clock.after(networkStart, this->needs.run.main, [this] {
                if (isHosted && hasCheckFailed)
                    checkForUpdates();
            });
    });
    connect(&needs.navigation, &NavigationManager::pathChanged, this, &UpdateCenter::followUnfinishedFlash);
    connect(&needs.run.link, &UsbCentralManager::isConnectedChanged, this, &UpdateCenter::followUnfinishedFlash);
    connect(&needs.run.link, &UsbCentralManager::deviceIdentitySubject, this, &UpdateCenter::followUnfinishedFlash);
}

void UpdateCenter::resume() {
    // The bundle is determined here, on the calling thread; only the removal is left to the
    // worker.
    needs.worker.post([bundle = Bundle::running()] { MacSelfUpdater::removeStagedCopies(bundle); });
    if (const auto flash = steps.unfinished.product(); flash && UpdateSteps::isFlashing())
        steps.start(*flash);
    else
        followUnfinishedFlash();
}

void UpdateCenter::appear() {
    isHosted = true;
    checkForUpdates();
}

void UpdateCenter::disappear() {
    isHosted = false;
    manifest.cancel();
    // Cancelling stops the fetch, but not a check that has already gone on to the worker. The new
    // number makes that one stale.
    ++latestCheck;
    offer({});
    steps.panels.showUSBDialog = false;
}

void UpdateCenter::checkForUpdates() {
    // Each check carries its own number. If check 4 is still on the worker when 5 begins, it finds
    // 5 in latestCheck on its return and is dropped without a signal.
    const int check = ++latestCheck;
    const QString manifestURL = needs.settings.text("updateManifestAddress", "looking for updates");
    if (manifestURL.isEmpty())
        return failCheck("There is no address to ask: the setting updateManifestAddress is empty.");
    manifest.start<UpdateManifest>(manifestURL, [=, this](const auto &published, const QString &error) {
        hasCheckFailed = !published;
        if (!published)
            logLine("Update manifest fetch error: ", error);
        // The mouse is asked on the worker, so that the main thread doesn't wait for it. The
        // members are touched only after the way back, where the number is compared too.
        needs.worker.post([=, this] {
            const std::optional<bool> isInBootloader = MouseController::isInBootloader();
            needs.run.main.post([=, this] {
                if (check != latestCheck)
                    return;
                followMouse(isInBootloader);
                finishCheck(published, error);
            });
        });
    });
}

void UpdateCenter::followMouse(std::optional<bool> isInBootloader) {
    // No value means that it couldn't be found out. It counts as not waiting for the flag, but
    // doesn't end the unfinished flash below: only a certain false does.
    isMouseInBootloader = isInBootloader == true;
    if (isInBootloader == false && !steps.isRunning() &&
        steps.unfinishedMouse.endFor(needs.run.link.connectedDevice().value_or(QString())))
        followUnfinishedFlash(); // which clears away what was kept for it
}

void UpdateCenter::finishCheck(const std::optional<UpdateManifest> &published, const QString &error) {
    // What is to be finished can be had without the network, and when the maker has withdrawn it.
    const auto unfinished = isMouseInBootloader ? steps.unfinishedMouse.product() : std::nullopt;
    // An unfinished mouse flash alone is enough to go on with, so a failed fetch ends the check
    // only without one.
    if (!published && !unfinished)
        return failCheck("The list of updates could not be read: " + error);
    products = published ? published->products : QList<UpdateProduct>();
    if (unfinished)
        products += *unfinished; // of several for one component, the first counts
    offerWhatIsNew();
    // Something to install outweighs any obstacle; with nothing to install, one obstacle makes the
    // check a failure. Doubts don't change the result: no products, no obstacles and one doubt
    // give upToDate, with the doubt as the reason.
    const CheckResult result = !pending.products.isEmpty()   ? CheckResult::pending
                               : pending.obstacles.isEmpty() ? CheckResult::upToDate
                                                             : CheckResult::failed;
    Q_EMIT checkCompleted(result, (pending.obstacles + pending.doubts).join('\n'));
}

void UpdateCenter::offerWhatIsNew() {
    // Works on the products of the last check, so it can be repeated whenever the device reports
    // other versions.
    offer(buildPendingUpdates(products, installedVersions(), std::bind_front(&UpdateSteps::obstacleTo, &steps)));
}

void UpdateCenter::failCheck(const QString &reason) { Q_EMIT checkCompleted(CheckResult::failed, reason); }

// Offers the unfinished flash again, unless the device works: another program may have flashed it.
void UpdateCenter::followUnfinishedFlash() {
    // A running update looks after its own record; its end calls this again.
    if (steps.isRunning())
        return;
    // Without an unfinished chip flash the work folders can go, save that of the mouse while its
    // own flash is unfinished.
    if (!steps.unfinished.product())
        return WorkFolder::removeAllBut(steps.unfinishedMouse.product() ? MouseFirmwareUpdate::workFolder : "",
                                        needs.worker);
    // Some wait for a few seconds only.
    if (steps.unfinished.isAside() && !needs.run.usb.idsOf(ChipLoader::isLoader).subtract(skippedLoaders).isEmpty())
        steps.unfinished.putAside(false);
    if (const auto device = needs.run.link.connectedDevice()) {
        // The place on the bus is passed along so that a device that was told to restart but is
        // still connected isn't taken for one that has come through the flash.
        const bool isWell = steps.unfinished.endFor(*device, needs.run.link.usbManager.openedDevice().id);
        // Away from the dialog's screen, a connected device withdraws the offer even if it is not
        // the one that was being flashed.
        if (isWell || !isHosted)
            offer({});
        if (isWell && isHosted)
            checkForUpdates();
        // Comes to an end, since each such call follows the removal of at least one entry.
        if (isWell)
            followUnfinishedFlash(); // which clears away what was kept for it
    } else if (!unfinishedOffer.isActive()) {
        // One timer at a time: further events don't push the offer back while it is running.
        unfinishedOffer = needs.run.clock.after(returnTime, needs.run.main, [this] { offerUnfinishedFlash(); });
    }
}

void UpdateCenter::offerUnfinishedFlash() {
    const std::optional<UpdateProduct> flash = steps.unfinished.product();
    // Asked when the time is up, not when the timer was set: by now a device may have connected,
    // or the person have left the screen that looks for one.
    const bool isDeviceAwaited =
        !needs.run.link.isConnected() && needs.navigation.path().endsWith(ScreenType::bluetoothScan);
    if (!flash || !isDeviceAwaited || steps.isRunning() || steps.unfinished.isAside())
        return;
    // Offered at once from the record, so that it can be finished without the network. What the
    // manifest says can only replace it later.
    offer({{*flash}});
    // The chip may have refused that, and the maker have mended it.
    const QString manifestURL = needs.settings.text("updateManifestAddress");
    manifest.start<UpdateManifest>(manifestURL, [=, this](const auto &published, const QString &) {
        const QList<UpdateProduct> products = published ? published->products : QList<UpdateProduct>();
        const auto same = std::ranges::find(products, flash->platform, &UpdateProduct::platform);
        // If the pending list is no longer just this flash, something else has been offered since,
        // or the person has skipped it, and a late answer must not bring it back.
        if (same == products.end() || steps.isRunning() || pending.products != QList{*flash})
            return;
        // Recorded before it is offered: isFinishing compares the offered product with the record,
        // and the notice that the update must be finished depends on that.
        steps.unfinished.renew(*same);
        offer({{*same}});
    });
}

bool UpdateCenter::isForThisDevice(const Fresh &update) const {
    // An update whose device never gave an identity is taken to fit whichever is connected.
    return update.device.isEmpty() || update.device == needs.run.link.usbManager.connectedDeviceIdentity();
}

// This version, or a later one.
bool UpdateCenter::isInstalled(const UpdateProduct &product) const {
    const PendingUpdates updates = buildPendingUpdates({product}, installedVersions());
    // A doubt means that the comparison could not be made, so the product doesn't count as
    // installed.
    return updates.products.isEmpty() && updates.doubts.isEmpty();
}

InstalledVersions UpdateCenter::installedVersions() const {
    const qint64 userId = needs.constants.currentUserId().value_or(0);
    const auto found = needs.versions.fetchVersions(userId);
    const DeviceVersionRecord record = found.value_or(DeviceVersionRecord());
    const QString program = QCoreApplication::applicationVersion();
    // Prefers a version installed a short while ago on this device to the one reported, which may
    // still be the old one.
    const auto versionOf = [this](Component component, const QString &reported) {
        const auto update = fresh.constFind(component);
        return update != fresh.cend() && isForThisDevice(*update) ? update->version : reported;
    };
    // The two chips share the firmware field. The calls are nested, so a fresh Rockchip version
    // wins over a fresh MediaTek one, and either over the record. The device's app falls back on
    // what the sync reported when the record has none.
    return {.userId = userId,
            .isChipKnown = !QString(record.firmwareName + record.firmwareVersion).trimmed().isEmpty(),
            .program = program.isEmpty() ? "1.0.0" : program,
            .deviceApp = versionOf(Component::deviceApp, record.androidVersion.trimmed().isEmpty()
                                                             ? needs.run.sync.reportedDeviceAppVersion()
                                                             : record.androidVersion),
            .firmware = versionOf(Component::rockchip, versionOf(Component::mediaTek, record.firmwareVersion)),
            .mouse = versionOf(Component::mouse, record.mouseVersion),
            .firmwareName = record.firmwareName,
            .isMouseInBootloader = isMouseInBootloader};
}

void UpdateCenter::performUpdate() {
    if (!pending.products.isEmpty())
        steps.start(pending.products.constFirst());
}

void UpdateCenter::offer(const PendingUpdates &updates) {
    pending = updates;
    // A new version of the program that can't be installed must not hold up those of the device.
    std::ranges::stable_partition(pending.products, [this](const UpdateProduct &product) {
        // The others keep their order: a failed program update, app and firmware become app,
        // firmware, program. Alone in the list it stays first and can be tried again.
        return componentOf(product.platform) != Component::program || steps.failureOf(product).isEmpty();
    });
    // Past this point the list has a first element, which the card below relies on.
    if (pending.products.isEmpty()) {
        card = QVariantMap();
        return;
    }
    const auto nameOf = [](const UpdateProduct &product) -> QString {
        return displayName(product.platform) + " V " + product.version;
    };
    const UpdateProduct &first = pending.products.constFirst();
    QStringList upNext;
    for (const UpdateProduct &product : pending.products.sliced(1))
        upNext += nameOf(product);
    const auto componentIn = [](const UpdateProduct &product) { return componentOf(product.platform); };
    // The update held back is said to wait for the pending product with the highest Component
    // value, so the order of that enumeration shows in this text.
    if (pending.heldBack)
        upNext += nameOf(*pending.heldBack) + ", once " + nameOf(std::ranges::max(pending.products, {}, componentIn)) +
                  " is installed";
    card = QVariantMap{{"updateTitle", QString(displayName(first.platform) + " Update Available")},
                       {"currentVersionLine", currentVersionLine(pending.products, installedVersions())},
                       {"notice", noticeOn(first)},
                       {"version", first.version},
                       {"lastModified", first.lastModified},
                       {"whatsNew", first.whatsNew},
                       {"upNext", upNext}};
}

void UpdateCenter::skip() {
    // Only the flash that is being finished is put aside for later. Any other offer just
    // disappears.
    if (!pending.products.isEmpty() && isFinishing(pending.products.constFirst())) {
        steps.unfinished.putAside();
        // Remembers which loaders were there. If 12 was waiting now, it alone won't bring the
        // offer back, but a loader that turns up as 15 will, even if it is the same device plugged
        // in again.
        skippedLoaders = needs.run.usb.idsOf(ChipLoader::isLoader);
    }
    offer({});
}

// A device that is connected works: the unfinished one is another.
bool UpdateCenter::isFinishing(const UpdateProduct &product) const {
    return steps.unfinished.product() == product && !steps.unfinished.isAside() && !needs.run.link.isConnected();
}

QString UpdateCenter::noticeOn(const UpdateProduct &product) const {
    // Both sentences may apply, or neither, which leaves the notice empty.
    QStringList sentences;
    if (isFinishing(product))
        sentences += "This update has begun and must be finished, or the Velmora may not start. Leave its cable in and "
                     "press UPDATE, as often as it takes.";
    if (const QString failure = steps.failureOf(product); !failure.isEmpty())
        sentences += "The last try has failed: " + failure;
    return sentences.join('\n');
}

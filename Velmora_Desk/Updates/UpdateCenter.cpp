#include "Updates/UpdateCenter.h"

#include "Base/Log.h"
#include "Hub/DeviceSync.h"
#include "State/InstallationSettings.h"

#include <QCoreApplication>

UpdateCenter::UpdateCenter(const UpdateSteps::Needs &needs)
    : steps(needs), needs(needs), manifest(needs.run.clock, needs.run.main) {
    isShowingAnything.setBinding([this] { return !card.value().isEmpty() || steps.panels.isAnyShown; });
    connect(&needs.sync, &DeviceSync::deviceVersionDataUpdated, this, [this] {
        if (isHosted && !isShowingAnything)
            checkForUpdates();
    });
    connect(&steps, &UpdateSteps::installed, this, [this](const UpdateProduct &product) {
        pending.removeIf([&](const UpdateProduct &each) { return each.platform == product.platform; });
        offer(pending);
    });
}

void UpdateCenter::appear() {
    isHosted = true;
    checkForUpdates();
}

void UpdateCenter::disappear() {
    isHosted = false;
    manifest.cancel();
    offer({});
    steps.panels.showUSBDialog = false;
}

void UpdateCenter::checkForUpdates() {
    const QString manifestURL = needs.settings.text("updateManifestAddress", "looking for updates");
    if (manifestURL.isEmpty())
        return Q_EMIT checkCompleted(CheckResult::failed);
    manifest.start<UpdateManifest>(manifestURL, [this](std::optional<UpdateManifest> published, const QString &error) {
        if (!published) {
            logLine("Update manifest fetch error: ", error);
            return Q_EMIT checkCompleted(CheckResult::failed);
        }
        offer(buildPendingUpdates(published->products, installedVersions()));
        Q_EMIT checkCompleted(pending.isEmpty() ? CheckResult::upToDate : CheckResult::pending);
    });
}

InstalledVersions UpdateCenter::installedVersions() const {
    const qint64 userId = needs.constants.currentUserId().value_or(0);
    const auto found = needs.versions.fetchVersions(userId);
    const DeviceVersionRecord record = found.value_or(DeviceVersionRecord());
    const QString program = QCoreApplication::applicationVersion();
    return {.userId = userId,
            .hasRecord = found.has_value(),
            .program = program.isEmpty() ? "1.0.0" : program,
            .deviceApp = record.androidVersion.trimmed().isEmpty() ? needs.sync.reportedDeviceAppVersion()
                                                                   : record.androidVersion,
            .firmware = record.firmwareVersion,
            .mouse = record.mouseVersion,
            .firmwareName = record.firmwareName};
}

void UpdateCenter::performUpdate() {
    if (!pending.isEmpty())
        steps.start(pending.constFirst());
}

void UpdateCenter::offer(const QList<UpdateProduct> &updates) {
    pending = updates;
    if (pending.isEmpty()) {
        card = QVariantMap();
        return;
    }
    QStringList upNext;
    for (const UpdateProduct &product : pending.sliced(1))
        upNext += displayName(product.platform) + " V " + product.version;
    const UpdateProduct &first = pending.constFirst();
    card = QVariantMap{{"updateTitle", QString(displayName(first.platform) + " Update Available")},
                       {"currentVersionLine", currentVersionLine(pending, installedVersions())},
                       {"version", first.version},
                       {"lastModified", first.lastModified},
                       {"whatsNew", first.whatsNew},
                       {"upNext", upNext}};
}

#include "Views/About/AboutProductScreen.h"

#include "Base/Log.h"
#include "Observers/NetworkMonitor.h"
#include "Platform/Programs/DesktopActions.h"
#include "State/InstallationSettings.h"
#include "ViewModels/ScreenServices.h"

#include <algorithm>

namespace {

const QString unknown = "—";

QString labelOf(const QString &version) { return version.isEmpty() ? unknown : QString("V " + version); }

} // namespace

AboutProductScreen::AboutProductScreen(const ScreenServices &services, UpdateCenter &updates,
                                       const InstallationSettings &settings, NetworkMonitor &network,
                                       DesktopActions &desktop)
    : services(services), updates(updates),
      versionManifestURL(settings.text("versionManifestAddress", "completing unknown versions")), network(network),
      desktop(desktop), fetch(services.clock, services.main),
      connectivityWatch(network.isConnected.addNotifier([this] { handleConnectivityChange(); })) {
    connect(&updates, &UpdateCenter::checkCompleted, this, &AboutProductScreen::handleCheckComplete);
    connect(&updates.steps, &UpdateSteps::installed, this, &AboutProductScreen::load);
}

void AboutProductScreen::load() {
    const InstalledVersions installed = updates.installedVersions();
    pcVersionText = labelOf(installed.program);
    appVersionText = labelOf(installed.deviceApp);
    socVersionText = labelOf(installed.firmware);
    mouseVersionText = labelOf(installed.mouse);
    enrichFromManifest();
}

void AboutProductScreen::loadVersions() {
    const QStringList texts = {pcVersionText, appVersionText, socVersionText, mouseVersionText};
    isLoading = !versionManifestURL.isEmpty() && texts.contains(unknown);
    if (!isLoading)
        return;
    fetch.start<AboutScreenManifest>(versionManifestURL, [this](const auto &fetched, const QString &error) {
        if (fetched)
            manifest = *fetched;
        else
            logLine("AboutProductScreen manifest enrichment failed: ", error);
        enrichFromManifest();
        isLoading = false;
    });
}

void AboutProductScreen::enrichFromManifest() {
    const std::pair<QString, QProperty<QString> &> rows[] = {
        {"mac", pcVersionText}, {"android", appVersionText}, {"soc", socVersionText}, {"mouse", mouseVersionText}};
    for (const auto &[platform, text] : rows) {
        const auto product = std::ranges::find(manifest.products, platform, &AboutScreenManifestProduct::platform);
        if (text.value() == unknown && product != manifest.products.end())
            text = labelOf(product->version);
    }
}

void AboutProductScreen::checkForUpdate() {
    isCheckingForUpdate = true;
    updates.checkForUpdates();
}

void AboutProductScreen::handleCheckComplete(UpdateCenter::CheckResult result, const QString &reason) {
    if (!isCheckingForUpdate)
        return;
    isCheckingForUpdate = false;
    showNoUpdateDialog = result == UpdateCenter::CheckResult::upToDate;
    doubts = reason;
    const bool hasFailed = result == UpdateCenter::CheckResult::failed;
    showInternetDialog = hasFailed && !network.isConnected;
    checkFailure = hasFailed && network.isConnected ? reason : QString();
}

void AboutProductScreen::handleConnectivityChange() {
    if (!network.isConnected)
        return;
    showInternetDialog = false;
    loadVersions();
}

void AboutProductScreen::openNetworkSettings() {
    services.worker.post([&desktop = desktop] { desktop.openNetworkSettings(); });
}

#pragma once

#include "State/Published.h"
#include "State/Screen.h"
#include "Updates/UpdateCenter.h"

struct AboutScreenManifestProduct {
    QString platform;
    QString version;
    RECORD(AboutScreenManifestProduct, platform, version)
};

struct AboutScreenManifest {
    QList<AboutScreenManifestProduct> products;
    RECORD(AboutScreenManifest, products)
};

// The versions of the product's four parts, and a button that looks for newer ones.
class AboutProductScreen : public Screen {
    Q_OBJECT

    PUBLISHED(QString, pcVersionText, "—")
    PUBLISHED(QString, appVersionText, "—")
    PUBLISHED(QString, socVersionText, "—")
    PUBLISHED(QString, mouseVersionText, "—")
    PUBLISHED(bool, isLoading, false) // the versions that are still unknown
    PUBLISHED(bool, showInternetDialog, false)
    PUBLISHED(bool, isCheckingForUpdate, false)
    PUBLISHED(bool, showNoUpdateDialog, false)
    PUBLISHED(QString, doubts)       // what could not be checked then
    PUBLISHED(QString, checkFailure) // why updates could not be found or installed

public:
    AboutProductScreen(const struct ScreenServices &services, UpdateCenter &updates,
                       const InstallationSettings &settings, class NetworkMonitor &network,
                       class DesktopActions &desktop);

    void load() override;
    void appear() override { loadVersions(); }

    Q_INVOKABLE void checkForUpdate();
    Q_INVOKABLE void closeNoUpdateDialog() { showNoUpdateDialog = false; }
    Q_INVOKABLE void closeCheckFailure() { checkFailure = QString(); }
    Q_INVOKABLE void closeNoInternetDialog() { showInternetDialog = false; }
    Q_INVOKABLE void openNetworkSettings();

private:
    // Looks up those that are still unknown.
    void loadVersions();
    void enrichFromManifest();
    void handleCheckComplete(UpdateCenter::CheckResult result, const QString &reason);
    void handleConnectivityChange();

    const ScreenServices &services;
    UpdateCenter &updates;
    const QString versionManifestURL;
    NetworkMonitor &network;
    DesktopActions &desktop;
    ManifestFetch fetch;
    AboutScreenManifest manifest; // empty until it was needed
    const QPropertyNotifier connectivityWatch;
};

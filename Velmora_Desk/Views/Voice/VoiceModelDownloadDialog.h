#pragma once

#include "Observers/NetworkMonitor.h"
#include "Platform/Programs/DesktopActions.h"
#include "State/Preferences.h"
#include "Voice/VoiceModelDownloadService.h"

// Offers the speech model for an accuracy that the person has chosen, downloads it, and then makes that accuracy the
// chosen one. A download outlives the screen that asked for it: the next one shows it again. Main thread only.
class VoiceModelDownloadDialog : public QObject {
    Q_OBJECT
    PUBLISHED(bool, isPresented, false)
    PUBLISHED(double, downloadProgress, 0)
    PUBLISHED(bool, isDownloading, false)
    // Nothing has come for some time.
    PUBLISHED(bool, isStalled, false)
    PUBLISHED(bool, showInternetDialog, false)

public:
    struct Needs {
        VoiceModelDownloadService &service;
        NetworkMonitor &networkMonitor;
        DesktopActions &desktop;
        Preferences &preferences;
        Clock &clock;
        Queue &main;
        Queue &worker; // opens the network settings of the desktop
    };

    explicit VoiceModelDownloadDialog(const Needs &needs);

    // "Standard" or "Accurate".
    void offer(const QString &modelType);

    // Not while a download runs, unless that has stalled, which breaks it off.
    Q_INVOKABLE void closeDialog();
    Q_INVOKABLE void startDownload();
    Q_INVOKABLE void closeNoInternetDialog() { showInternetDialog = false; }
    Q_INVOKABLE void openNetworkSettings();

Q_SIGNALS:
    void accuracyChosen();

private:
    void runDownload();
    void showProgress(double fraction);
    void endDownload(const VoiceModelDownloadService::Result &result);

    const Needs needs;
    QString modelType;
    Timer stall;
    const QPropertyNotifier connectivity;
};

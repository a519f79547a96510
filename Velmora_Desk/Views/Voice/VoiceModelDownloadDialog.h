#pragma once

#include "Observers/NetworkMonitor.h"
#include "Platform/Programs/DesktopActions.h"
#include "Voice/VoiceModelDownloadService.h"

// Offers the speech model for an accuracy that the person has chosen, and downloads it.
class VoiceModelDownloadDialog : public QObject {
    Q_OBJECT
    PUBLISHED(double, downloadProgress, 0)
    PUBLISHED(bool, isDownloading, false)
    PUBLISHED(bool, showInternetDialog, false)

public:
    // The screen behind the dialog. It may end the dialog as soon as that is no longer presented.
    struct Presenter {
        QProperty<bool> &isPresented;
        std::function<void()> onDownloadComplete;
    };

    struct Needs {
        VoiceModelDownloadService &service;
        NetworkMonitor &networkMonitor;
        DesktopActions &desktop;
        Queue &worker; // opens the network settings of the desktop
    };

    VoiceModelDownloadDialog(const QString &modelType, const Presenter &presenter, const Needs &needs);

    // Not while a download runs.
    Q_INVOKABLE void closeDialog();
    Q_INVOKABLE void startDownload();
    Q_INVOKABLE void closeNoInternetDialog() { showInternetDialog = false; }
    Q_INVOKABLE void openNetworkSettings();

private:
    void runDownload();
    void endDownload(const VoiceModelDownloadService::Result &result);

    const QString modelType;
    const Presenter presenter;
    const Needs needs;
    const QPropertyNotifier connectivity;
};

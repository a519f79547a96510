#include "Views/Voice/VoiceModelDownloadDialog.h"

#include "Base/Log.h"

#include <QPointer>

VoiceModelDownloadDialog::VoiceModelDownloadDialog(const QString &modelType, const Presenter &presenter,
                                                   VoiceModelDownloadService &service, NetworkMonitor &networkMonitor,
                                                   DesktopActions &desktop, Queue &worker)
    : modelType(modelType), presenter(presenter), service(service), networkMonitor(networkMonitor), desktop(desktop),
      worker(worker), connectivity(networkMonitor.isConnected.addNotifier([this] {
          if (this->networkMonitor.isConnected)
              showInternetDialog = false;
      })) {}

void VoiceModelDownloadDialog::closeDialog() {
    if (isDownloading)
        return;
    QProperty<bool> &isSideMenuBlur = presenter.isSideMenuBlur;
    presenter.isPresented = false;
    isSideMenuBlur = false;
}

void VoiceModelDownloadDialog::startDownload() {
    if (networkMonitor.isConnected)
        runDownload();
    else
        showInternetDialog = true;
}

void VoiceModelDownloadDialog::runDownload() {
    isDownloading = true;
    const QPointer self(this);
    service.downloadVoiceModel(
        modelType,
        [self](double fraction) {
            if (self)
                self->downloadProgress = fraction;
        },
        [self](const VoiceModelDownloadService::Result &result) {
            if (self)
                self->endDownload(result);
        });
}

void VoiceModelDownloadDialog::endDownload(const VoiceModelDownloadService::Result &result) {
    isDownloading = false;
    if (!result.error.isEmpty())
        return logLine("Download error: ", result.error);
    logLine("Downloaded to: ", QUrl::fromLocalFile(result.path).toString());
    const auto onDownloadComplete = presenter.onDownloadComplete;
    closeDialog();
    onDownloadComplete();
}

void VoiceModelDownloadDialog::openNetworkSettings() {
    worker.post([&desktop = desktop] { desktop.openNetworkSettings(); });
}

#include "Views/Voice/VoiceModelDownloadDialog.h"

#include "Base/Log.h"

#include <QPointer>

VoiceModelDownloadDialog::VoiceModelDownloadDialog(const QString &modelType, const Presenter &presenter,
                                                   const Needs &needs)
    : modelType(modelType), presenter(presenter), needs(needs),
      connectivity(needs.networkMonitor.isConnected.addNotifier([this] {
          if (this->needs.networkMonitor.isConnected)
              showInternetDialog = false;
      })) {}

void VoiceModelDownloadDialog::closeDialog() {
    if (!isDownloading)
        presenter.isPresented = false;
}

void VoiceModelDownloadDialog::startDownload() {
    if (needs.networkMonitor.canReach(needs.service.manifestAddress()))
        runDownload();
    else
        showInternetDialog = true;
}

void VoiceModelDownloadDialog::runDownload() {
    isDownloading = true;
    const QPointer self(this);
    needs.service.downloadVoiceModel(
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
    needs.worker.post([&desktop = needs.desktop] { desktop.openNetworkSettings(); });
}

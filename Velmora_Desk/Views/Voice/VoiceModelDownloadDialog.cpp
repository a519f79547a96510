/*
 * Leads through the download of a voice model: offer() opens the dialog, startDownload() checks
 * that the server can be reached, and the service then reports progress and a result. Success
 * closes the dialog, stores the accuracy and emits accuracyChosen(); an error leaves it open for
 * another try.
 */
#include "Views/Voice/VoiceModelDownloadDialog.h"

#include "Base/Log.h"

namespace {

constexpr auto longestSilence = 10s;

} // namespace

VoiceModelDownloadDialog::VoiceModelDownloadDialog(const Needs &needs)
    : needs(needs), connectivity(needs.networkMonitor.isConnected.addNotifier([this] {
          // A returning connection only hides the notice; the download has to be started again by
          // hand.
          if (this->needs.networkMonitor.isConnected)
              showInternetDialog = false;
      })) {}

void VoiceModelDownloadDialog::offer(const QString &type) {
    // A running download keeps its type, because endDownload() stores modelType as the chosen
    // accuracy.
    if (!isDownloading)
        modelType = type;
    isPresented = true;
}

void VoiceModelDownloadDialog::closeDialog() {
    // A running download can't be closed until it has stalled, which takes 10 s without progress.
    if (isDownloading && !isStalled)
        return;
    needs.service.cancel();
    isDownloading = false;
    showInternetDialog = false;
    isPresented = false;
}

void VoiceModelDownloadDialog::startDownload() {
    if (needs.networkMonitor.canReach(needs.service.manifestAddress()))
        runDownload();
    else
        showInternetDialog = true;
}

void VoiceModelDownloadDialog::runDownload() {
    isDownloading = true;
    showProgress(0);
    needs.service.downloadVoiceModel(
        modelType, [this](double fraction) { showProgress(fraction); },
        [this](const VoiceModelDownloadService::Result &result) { endDownload(result); });
}

void VoiceModelDownloadDialog::showProgress(double fraction) {
    downloadProgress = fraction;
    isStalled = false;
    // Each report starts the 10 s anew.
    if (fraction < 1) // the rest is up to the disk
        stall = needs.clock.after(longestSilence, needs.main, [this] { isStalled = true; });
    else
        stall.cancel();
}

void VoiceModelDownloadDialog::endDownload(const VoiceModelDownloadService::Result &result) {
    // Has to come before closeDialog(), which refuses while a download is running.
    isDownloading = false;
    if (!result.error.isEmpty())
        return logLine("Download error: ", result.error);
    logLine("Downloaded to: ", QUrl::fromLocalFile(result.path).toString());
    closeDialog();
    // Stored before the signal, since KeyboardView reads this preference when it arrives.
    needs.preferences.setValue("selectedAccuracy", modelType);
    Q_EMIT accuracyChosen();
}

void VoiceModelDownloadDialog::openNetworkSettings() {
    // Captures the desktop service rather than the dialog, so the job doesn't depend on the dialog
    // still being there.
    needs.worker.post([&desktop = needs.desktop] { desktop.openNetworkSettings(); });
}

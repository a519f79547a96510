#include "Updates/UpdatePanels.h"

#include "Updates/MediaTek/MtkFlasher.h"

#include <QMap>

UpdatePanels::UpdatePanels() {
    isAnyShown.setBinding([this] { return isDownloadingApk || showUSBDialog || showUpdatingDialog || showMtkStatus; });
}

void UpdatePanels::applyUpdaterStatus(const QString &title, const QString &message) {
    if (title == "USB Connect Required") {
        requireUsb();
    } else if (title == "Downloading...") {
        downloadSubMessage = message;
        showOnly(&isDownloadingApk);
    } else {
        updatingMessage = title;
        updatingSubMessage = title == "Updating..." || title == "Update Failed" ? message : QString();
        showOnly(&showUpdatingDialog);
    }
}

void UpdatePanels::applyMtkProgress(MtkStage stage, const QString &message, double progress) {
    using enum MtkStage;
    const QMap<MtkStage, std::pair<QString, QString>> texts = {
        {downloading, {"Downloading firmware…", "Please keep the app open."}},
        {extracting, {"Preparing firmware…", ""}},
        {waitingForDevice, {"Waiting for device", "Power off the device, then connect it via USB."}},
        {connected, {"Device connected", "Don’t disconnect the cable."}},
        {flashing, {"Updating device…", message}},
        {done, {"Update complete", ""}},
        {failed, {"Update failed", message}},
    };
    showMtk(texts[stage].first, texts[stage].second, progress);
}

void UpdatePanels::showMtk(const QString &title, const QString &subtitle, double progress) {
    mtkTitle = title;
    mtkSub = subtitle;
    mtkProgress = progress;
    showOnly(&showMtkStatus);
}

void UpdatePanels::showOnly(const QProperty<bool> *panel) {
    Qt::beginPropertyUpdateGroup(); // between two panels the dialog must not look empty
    for (QProperty<bool> *each : {&isDownloadingApk, &showUSBDialog, &showUpdatingDialog, &showMtkStatus})
        *each = each == panel;
    Qt::endPropertyUpdateGroup();
}

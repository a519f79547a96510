/*
 * Turns the stages that an update reports into what the dialog shows. A call sets its texts first
 * and then goes through showOnly, which raises one of four flags and lowers the rest, so that two
 * panels are not up at once. isAnyShown is bound to those flags and follows them without being set
 * by hand.
 */
#include "Updates/UpdatePanels.h"

#include "Updates/MediaTek/MtkFlasher.h"

#include <QMap>

UpdatePanels::UpdatePanels() {
    isAnyShown.setBinding([this] { return isDownloadingApk || showUSBDialog || showUpdatingDialog || showMtkStatus; });
}

void UpdatePanels::applyUpdaterStatus(UpdateStage stage, const QString &message) {
    using enum UpdateStage;
    if (stage == usbRequired)
        return requireUsb();
    if (stage == downloading) {
        downloadSubMessage = message;
        return showOnly(&isDownloadingApk);
    }
    updatingMessage = titleOf(stage);
    // These three stages show their message. With the others that come this far, such as
    // installing, it is dropped, and an empty line replaces what the stage before has left.
    updatingSubMessage = stage == updating || stage == cancelled || stage == failed ? message : QString();
    showOnly(&showUpdatingDialog);
}

QString UpdatePanels::titleOf(UpdateStage stage) {
    using enum UpdateStage;
    static const QMap<UpdateStage, QString> titles = {
        {rosettaRequired, "Installing Rosetta..."},
        {installing, "Installing..."},
        {updating, "Updating..."},
        {initializing, "initializing..."},
        {sent, "Velmora Updated Successfully..."},
        {restarting, "Update Complete"},
        {successful, "Update Successful"},
        {cancelled, "Update Cancelled"},
        {failed, "Update Failed"},
    };
    // The two stages without an entry, usbRequired and downloading, give an empty title: a lookup
    // in a const map adds nothing to it.
    return titles[stage];
}

void UpdatePanels::applyMtkProgress(MtkStage stage, const QString &message, double progress) {
    using enum MtkStage;
    // Built anew on each call, since two of the texts are this call's message; a static map would
    // keep the first one.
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
    // With nullptr no flag matches, which is how close hides all four.
    for (QProperty<bool> *each : {&isDownloadingApk, &showUSBDialog, &showUpdatingDialog, &showMtkStatus})
        *each = each == panel;
    Qt::endPropertyUpdateGroup();
}

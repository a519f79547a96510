/*
 * Registers three states of the dialog that downloads the voice model. A plain map stands in for
 * the object behind the dialog, so nothing is downloaded and the program isn't started.
 */
#include "screens/Stage.h"

namespace {

void showDialog(Stage &stage, bool isDownloading, bool showInternetDialog) {
    // The progress is passed in every state, even while nothing is being downloaded.
    const QVariantMap dialog{{"isDownloading", isDownloading},
                             {"isStalled", false},
                             {"downloadProgress", 0.379},
                             {"showInternetDialog", showInternetDialog}};
    stage.show("qrc:/Velmora/VoiceModelDownloadDialog.qml", {{"dialog", dialog}});
}

const Pictures pictures = {
    {"VoiceModelDownloadDialog", [](Stage &stage) { showDialog(stage, false, false); }},
    {"VoiceModelDownloadDialog-downloading", [](Stage &stage) { showDialog(stage, true, false); }},
    {"VoiceModelDownloadDialog-offline", [](Stage &stage) { showDialog(stage, false, true); }},
};

} // namespace

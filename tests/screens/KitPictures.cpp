#include "screens/Stage.h"

namespace {

void showPermissions(Stage &stage, bool hasEnoughInput, bool isWayland = false) {
    const QVariantMap permissions{{"hasEnoughInput", hasEnoughInput}, {"isWayland", isWayland}};
    stage.show("qrc:/Velmora/PermissionsView.qml", {{"permissions", permissions}});
}

const Pictures pictures = {
    {"Kit", [](Stage &stage) { stage.show("qrc:/screens/Kit.qml"); }},
    {"LoadingScreen", [](Stage &stage) { stage.show("qrc:/Velmora/LoadingScreen.qml"); }},
    {"PermissionsView-accessibility", [](Stage &stage) { showPermissions(stage, false); }},
    {"PermissionsView-automation", [](Stage &stage) { showPermissions(stage, true); }},
    {"PermissionsView-wayland", [](Stage &stage) { showPermissions(stage, false, true); }},
    {"SyncDataUi", [](Stage &stage) { stage.show("qrc:/Velmora/SyncDataUi.qml"); }},
    {"WebViewDialogView",
     [](Stage &stage) {
         qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1"); // it can't have one where root draws the pictures
         stage.show("qrc:/Velmora/WebViewDialogView.qml", {{"address", "data:text/html,<h1>Documentation</h1>"}});
     }},
};

} // namespace

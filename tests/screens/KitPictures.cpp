/*
 * Registers pictures of single QML components, which Stage::show loads by themselves, so the
 * program is never started here. Constructing the constant at static initialization appends its
 * entries to the list in Pictures::all(). Later main walks that list and calls the function of
 * each wanted entry with a new Stage.
 */
#include "screens/Stage.h"

namespace {

// A flag that an entry doesn't name is missing from the map, not false.
void showPermissions(Stage &stage, const QVariantMap &permissions) {
    stage.show("qrc:/Velmora/PermissionsView.qml", {{"permissions", permissions}});
}

const Pictures pictures = {
    {"Kit", [](Stage &stage) { stage.show("qrc:/screens/Kit.qml"); }},
    {"LoadingScreen", [](Stage &stage) { stage.show("qrc:/Velmora/LoadingScreen.qml"); }},
    {"PermissionsView-accessibility", [](Stage &stage) { showPermissions(stage, {}); }},
    {"PermissionsView-automation",
     [](Stage &stage) {
         showPermissions(stage, {{"hasEnoughInput", true}});
     }},
    {"PermissionsView-bus",
     [](Stage &stage) {
         showPermissions(stage, {{"lacksBus", true}});
     }},
    {"PermissionsView-wayland",
     [](Stage &stage) {
         showPermissions(stage, {{"isWayland", true}});
     }},
    {"PermissionsView-question",
     [](Stage &stage) {
         showPermissions(stage, {{"canAskForInput", true}});
     }},
    {"PermissionsView-questions",
     [](Stage &stage) {
         showPermissions(stage, {{"canAskForInput", true}, {"asksEveryTime", true}});
     }},
    {"SyncDataUi", [](Stage &stage) { stage.show("qrc:/Velmora/SyncDataUi.qml"); }},
    {"WebViewDialogView",
     [](Stage &stage) {
         // Qt WebEngine reads this when it starts, so it has to be set before the component is
         // loaded.
         qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1"); // it can't have one where root draws the pictures
         stage.show("qrc:/Velmora/WebViewDialogView.qml", {{"address", "data:text/html,<h1>Documentation</h1>"}});
     }},
};

} // namespace

#include "screens/Stage.h"

namespace {

const Pictures pictures = {
    {"Kit", [](Stage &stage) { stage.show("qrc:/screens/Kit.qml"); }},
    {"LoadingScreen", [](Stage &stage) { stage.show("qrc:/Velmora/LoadingScreen.qml"); }},
    {"SyncDataUi", [](Stage &stage) { stage.show("qrc:/Velmora/SyncDataUi.qml"); }},
};

} // namespace

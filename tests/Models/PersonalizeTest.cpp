#include "Models/Personalize.h"
#include "Models/RapidSync.h"
#include "Models/Widgets.h"
#include "support/ExpectToSpeak.h"

TEST(Personalize, SpeaksTheLinesOfTheDevice) {
    expectToSpeak<PersonalizeSyncDataModel>(
        R"({"method":"create","dataType":"PersonalizeData","personalizeModel":[)"
        R"({"id":1,"userId":2,"bgImage":"prism","font":"Roboto","layouts":[)"
        R"({"id":3,"userId":2,"layoutId":[1,2,5,6],"widgetType":"widget","widgetSize":"2x2","widgetName":"Calendar2x2Widget",)"
        R"("applications":[]},)"
        R"({"layoutId":[3],"widgetType":"appWidget","widgetSize":"1x1","widgetName":"Safari",)"
        R"("applications":[{"position":1,"appId":2}]}]}]})");
    expectToSpeak<RapidTriggerDataModel>(R"({"dataType":"RapidTriggerData","method":"open",)"
                                         R"("rapidTriggerData":{"categoryId":1,"rapidId":2,"rapidName":"Focus"}})");
    expectToSpeak<RapidActionSequenceModel>(
        R"({"Id":"0B9A7D5C-98F4-4D1C-8B1E-3D2A7E60F1AB","ActionType":"Text","ActionName":"a","ActionShortcut":"b",)"
        R"("ActionShortcutWindows":"c"})");
    EXPECT_EQ(
        toLine(audioWidgetState(true)),
        R"({"method":"create","dataType":"WidgetShortcutsData","widgetShortcuts":[{"id":1,"name":"Audio1x1Widget",)"
        R"("type":"widget","isEnabled":true,"unSelectedIconName":"audio_img","selectedIconName":"audio_selected",)"
        R"("clickType":"change","windows":"VOLUMEMUTE","mac":"Option+Cmd+V"}]})");
}

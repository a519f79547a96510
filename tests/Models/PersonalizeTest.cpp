#include "Models/Personalize.h"
#include "support/ExpectToSpeak.h"

TEST(Personalize, SpeaksTheLinesOfTheDevice) {
    expectToSpeak<PersonalizeSyncDataModel>(
        R"({"method":"create","dataType":"PersonalizeData","personalizeModel":[)"
        R"({"id":1,"userId":2,"bgImage":"prism","font":"Roboto","layouts":[)"
        R"({"id":3,"userId":2,"layoutId":[1,2,5,6],"widgetType":"widget","widgetSize":"2x2","widgetName":"Calendar2x2Widget",)"
        R"("applications":[]},)"
        R"({"layoutId":[3],"widgetType":"appWidget","widgetSize":"1x1","widgetName":"Safari",)"
        R"("applications":[{"position":1,"appId":2}]}]}]})");
}

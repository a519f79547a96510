#include "Models/Applications.h"
#include "Models/Keys.h"
#include "Models/Shortcuts.h"
#include "support/ExpectToSpeak.h"

TEST(Applications, SpeakTheLinesOfTheDevice) {
    expectToSpeak<ApplicationBTModel>(
        R"({"method":"create","dataType":"ApplicationData","applicationDBModel":[{"userId":1,"applications":[)"
        R"({"id":4,"isAvailable":true,"applicationId":2,"shortCuts":[{"id":1,"type":"shortcut"},{"id":7,"type":"macros"}],)"
        R"("pinToDrawer":false}]}]})");
    expectToSpeak<SystemAppModel>(
        R"({"method":"create","dataType":"SystemAppData","systemAppData":[{"userId":1,"systemAppDetails":[)"
        R"({"id":1001,"name":"Files","iconName":"files","iconPath":"files.png","shortCuts":[]}]}]})");
    expectToSpeak<CurrentApplicationDataModel>(
        R"({"method":"trigger","dataType":"ApplicationCurrentData","applicationCurrentData":[)"
        R"({"userId":1,"applicationId":2,"applicationName":"Safari","openShortcut":true,"openKeyboard":false}]})");
    expectToSpeak<ShortcutBTModel>(
        R"({"method":"create","dataType":"MacrosData","shortcutDataModel":{"shortcuts":[{"id":3,"name":"COPY","type":"macros",)"
        R"("iconName":"tools_action","iconPath":"tools_action.jpg","windows":"Cmd + C","mac":"55+8"}]}})");
    expectToSpeak<UserAppMacroSyncModel>(R"({"method":"create","dataType":"UserAppMacroData","userAppMacroModel":[)"
                                         R"({"id":1,"keyCode":3,"type":"macros","applicationId":2,"userId":1}]})");
    expectToSpeak<AppShortcutBTModel>(
        R"({"method":"update","dataType":"AppShortcutData","appShortcutData":[{"userId":1,"isEnabled":true}]})");
    expectToSpeak<ShortcutEnableBTModel>(
        R"({"method":"update","dataType":"AppShortcutEnableData","appShortcutEnableData":[)"
        R"({"userId":1,"appId":2,"appName":"Safari","isEnabled":false}]})");
    expectToSpeak<KeyboardTypingDataModel>(R"({"method":"typing","dataType":"KeyboardTypingData","typedKeys":"a"})");
    expectToSpeak<ShortcutsKeyData>(R"({"method":"trigger","dataType":"ShortcutsKeyData",)"
                                    R"("keyDetails":{"id":3,"name":"Copy","windows":"Cmd + C","macKey":"55+8"}})");
}

TEST(Applications, AreRefusedWithoutAnIdAndUnpinnedUnlessToldSo) {
    EXPECT_TRUE(toLine(ApplicationDB()).startsWith(R"({"id":null,)"));
    EXPECT_FALSE(fromLine<ApplicationDB>(toLine(ApplicationDB())));
    const auto older = fromLine<ApplicationDB>(R"({"id":1,"isAvailable":true,"applicationId":2,"shortCuts":[]})");
    ASSERT_TRUE(older);
    EXPECT_FALSE(older->pinToDrawer);
}

TEST(Shortcuts, AreFoundByTheirIdAndType) {
    const QList<ShortcutData> list = {{.id = 5, .name = "a", .type = "shortcut"},
                                      {.id = 5, .name = "b", .type = "macros"},
                                      {.id = 5, .name = "c", .type = "macros"}};
    EXPECT_EQ(list.indexOf({.id = 5, .name = "other", .type = "macros"}), 1);
    EXPECT_EQ(list.indexOf({.id = 6, .type = "macros"}), -1);
}

/*
 * Checks how shortcuts are translated between their Mac and Windows forms. Tables of cases run
 * through deriveActionShortcuts(), which fills in the missing form from the given one according to
 * the type of action, and the way back from Windows is tried for each known system function. The
 * last test covers the recognition of key codes.
 */
#include "Models/ActionShortcuts.h"

#include "Models/SystemFunctions.h"

#include <gtest/gtest.h>

TEST(ActionShortcuts, MakesEachFormFromTheOther) {
    // Spaces are cut only at the ends, so " 55 + 8 " becomes "55 + 8". One code without a
    // counterpart, as in 55+200, leaves the whole Windows form empty. Where both fields hold the
    // same Windows text, such as Enter or Notepad, the Mac form is derived anew.
    const struct {
        const char *type, *mac, *windows;
        const char *derivedMac, *derivedWindows;
    } cases[] = {
        {"Macro", "", "CTRL+SHIFT+T", "55+56+17", "CTRL+SHIFT+T"},
        {"Macro", "", " Ctrl + Shift + t ", "55+56+17", "Ctrl + Shift + t"},
        {"Macro", "55+8", "", "55+8", "CTRL + C"},
        {"Macro", " 55 + 8 ", "", "55 + 8", "CTRL + C"},
        {"Macro", "59+61+47", "", "59+61+47", "CTRL + ALT + ."},
        {"Macro", "57", "", "57", "SHIFT"},
        {"Macro", "55+200", "", "55+200", ""},
        {"Macro", "", "CTRL+C", "COPY_FUNCTION", "CTRL+C"},
        {"Macro", "Enter", "Enter", "36", "Enter"},
        {"Macro", "enter", "", "enter", ""},
        {"Macro", "Voice Input", "Voice Input", "", "Voice Input"},
        {"Macro", "", "", "", ""},
        {"System Action", "", "Win + L", "LAP_LOCK_FUNCTION", "Win + L"},
        {"System Action", "LAP_LOCK_FUNCTION", "", "LAP_LOCK_FUNCTION", "WIN+L"},
        {"System Action", "PAUSE_FUNCTION", "PLAYPAUSE", "PAUSE_FUNCTION", "PLAYPAUSE"},
        {"System Action", "", "playpause", "PLAY_FUNCTION", "playpause"},
        {"System Action", "pause", "PLAYPAUSE", "PLAY_FUNCTION", "PLAYPAUSE"},
        {"System Action", "55+3", "WIN+L", "55+3", "WIN+L"},
        {"Application", "Safari", "", "Safari", "Microsoft Edge"},
        {"Application", "", "chrome", "Google Chrome", "chrome"},
        {"Application", "Notepad", "Notepad", "TextEdit", "Notepad"},
        {"Application", "Slack", "Slack", "Slack", "Slack"},
        {"Application", "TextEdit.app", "WordPad", "TextEdit.app", "WordPad"},
        {"Text", "", " hello ", "hello", "hello"},
        {"Delay", "2", "", "2", "2"},
        {"another", "a", "b", "a", "b"},
    };
    for (const auto &[type, mac, windows, derivedMac, derivedWindows] : cases) {
        const ActionShortcuts derived = deriveActionShortcuts(type, mac, windows);
        EXPECT_EQ(derived.mac, derivedMac) << type << ": " << mac << " | " << windows;
        EXPECT_EQ(derived.windows, derivedWindows) << type << ": " << mac << " | " << windows;
    }
}

TEST(ActionShortcuts, LeadsFromEveryWindowsFormBackToTheFunction) {
    for (const SystemFunction &function : systemFunctions) {
        // Play and pause have the same Windows form, and the way back leads to play.
        const bool sharesItsKey = function.name == u"PAUSE_FUNCTION";
        EXPECT_EQ(windowsShortcutToMac(function.windows.toString()), sharesItsKey ? u"PLAY_FUNCTION" : function.name);
    }
}

TEST(ActionShortcuts, TellsKeyCodesFromOtherTexts) {
    // An empty part, as in 55++8, is tolerated, but one made of a space is not. 65535 is the
    // largest quint16.
    for (const char *text : {"55+8", " 55 + 8 ", "9", "0", "65535", "55++8"})
        EXPECT_TRUE(isKeyCodeShortcut(text)) << text;
    for (const char *text : {"", "  ", "cmd+c", "55+x", "55+ +8", "65536", "-1", "5.5", "COPY_FUNCTION"})
        EXPECT_FALSE(isKeyCodeShortcut(text)) << text;
    // Parts that are no number are skipped, so a result doesn't prove that the text was a valid
    // shortcut.
    EXPECT_EQ(keyCodesOf("55+x+8"), QList<quint16>({55, 8}));
}

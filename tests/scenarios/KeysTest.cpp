#include "Models/Keys.h"
#include "device/AnsweringDevice.h"
#include "Models/Shortcuts.h"
#include "scenarios/Program.h"
#include "support/RecordingWindow.h"

namespace {

// All that is pressed and let go, whatever the order in which the modifiers come.
QStringList sorted(const QString &input) {
    QStringList keys = input.split(' ');
    keys.sort();
    return keys;
}

} // namespace

// Chords that a desktop, a browser or a Mac gives a meaning of their own are recorded on the screen, and played by the
// device into another program, which has to get what the keyboard itself sends it.
TEST(KeysScenario, WhatIsRecordedIsWhatIsPlayed) {
    const QStringList chords = {"ctrl+Left",  "ctrl+Tab",    "ctrl+c",    "ctrl+shift+3",      "ctrl+F3",
                                "ctrl+alt+m", "shift+alt+a", "alt+F4",    "super+d",           "super+e",
                                "Print",      "ctrl+minus",  "shift+F10", "ISO_Level3_Shift+q"};
    VirtualBus bus;
    AnsweringDevice device{bus};
    Program program;
    program.startAtHome(device);
    program.click(Control("Applications").nth(0));
    program.click("Safari");
    program.click("Expand Macros");
    for (const QString &chord : chords) {
        program.click("Create macro");
        program.type("NAME IT", chord);
        program.click("ENTER KEYSTROKES");
        program.press(chord);
        program.click("Save macro");
        ASSERT_TRUE(program.sees(chord.toUpper()));
    }
    QHash<QString, ShortcutData> macros;
    ASSERT_TRUE(eventually([&] {
        for (const QByteArray &message : device.memory().messages)
            if (const auto stored = fromLine<ShortcutBTModel>(message))
                for (const ShortcutData &macro : stored->shortcutDataModel.shortcuts)
                    macros.insert(macro.name, macro);
        return macros.contains(chords.last().toUpper());
    }));

    RecordingWindow other;
    other.setKeyboardGrabEnabled(true); // what belongs to the desktop comes here too
    for (const QString &chord : chords) {
        QProcess::execute("xdotool", {"key", chord});
        const QStringList pressed = sorted(other.take());
        EXPECT_GE(pressed.size(), 2) << chord.toStdString();
        const ShortcutData macro = macros.value(chord.toUpper());
        device.sendLine(
            toLine(ShortcutsKeyData{"trigger", "ShortcutsKeyData", {macro.id, macro.name, macro.windows, macro.mac}}));
        QStringList played;
        EXPECT_TRUE(eventually([&] { return (played += sorted(other.take())).size() > pressed.size(); }))
            << chord.toStdString();
        played.removeAll(QString());
        EXPECT_EQ(played, pressed) << chord.toStdString() << " is stored as " << macro.mac.toStdString();
    }
}

#include "Models/Keys.h"
#include "device/AnsweringDevice.h"
#include "Models/RapidSync.h"
#include "scenarios/Program.h"
#include "support/RecordingWindow.h"

namespace {

// All that is pressed, and how often something is let go, whatever the order in which the modifiers come and go.
QStringList sorted(const QString &input) {
    QStringList keys = input.split(' ');
    for (QString &key : keys) {
        if (key.startsWith('-'))
            key = "-";
    }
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
    program.click(Control("Rapid Tasks").nth(0));
    program.click("Create rapid task");
    program.type("Name", "Chords");
    program.click(ListItem("Documentation"));
    program.click("Macro section");
    for (const QString &chord : chords) {
        program.click("New macro");
        program.type("ENTER NAME", chord);
        program.click("ENTER KEYSTROKES");
        program.press(chord);
        program.click("Add macro");
    }
    program.click("Create");
    QHash<QString, QString> recorded;
    ASSERT_TRUE(eventually([&] {
        for (const QByteArray &message : device.memory().messages)
            if (const auto tasks = fromLine<RapidDataSyncModel>(message))
                for (const RapidAction &step : tasks->rapidData.last().rapidDetails[0].rapidActions)
                    recorded.insert(step.actionName, step.mac);
        return recorded.contains(chords.last().toUpper());
    }));

    RecordingWindow other;
    other.setKeyboardGrabEnabled(true); // what belongs to the desktop comes here too
    // Qt hands over each key only when the accessibility service has answered for it.
    const auto takeChord = [&] {
        QStringList keys;
        EXPECT_TRUE(eventually([&] {
            keys = sorted((keys + QStringList(other.take())).join(' ').trimmed());
            return keys.size() >= 2 && 2 * keys.count("-") == keys.size();
        })) << keys.join(' ').toStdString();
        return keys;
    };
    for (const QString &chord : chords) {
        QProcess::execute("xdotool", {"key", chord});
        const QStringList pressed = takeChord();
        const QString codes = recorded.value(chord.toUpper());
        device.sendLine(toLine(ShortcutsKeyData{"trigger", "ShortcutsKeyData", {1, chord, "", codes}}));
        EXPECT_EQ(takeChord(), pressed) << chord.toStdString() << " is stored as " << codes.toStdString();
    }
}

TEST(KeysScenario, TheKeyboardIsGivenBackHoweverARecordingEnds) {
    VirtualBus bus;
    AnsweringDevice device{bus};
    Program program;
    program.startAtHome(device);
    const X11Connection x11;
    const auto isFree = [&] {
        const auto grab =
            x11.answer(xcb_grab_keyboard_reply, xcb_grab_keyboard(x11, false, x11.root(), XCB_CURRENT_TIME,
                                                                  XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC));
        xcb_ungrab_keyboard(x11, XCB_CURRENT_TIME);
        x11.sync();
        return grab && grab->status == XCB_GRAB_STATUS_SUCCESS;
    };
    program.click(Control("Rapid Tasks").nth(0));
    program.click("Create rapid task");
    program.click("Macro section");
    program.click("New macro");
    const std::pair<const char *, std::function<void()>> ends[] = {
        {"the last key again", [&] { program.press("a a"); }},
        {"another window",
         [] {
             QProcess::execute("wmctrl", {"-k", "on"});
         }},
        {"the window closed", [&] { program.closeWindow(); }},
        {"the form's button", [&] { program.click("Discard macro"); }},
        {"a crash", [&] { program.kill(); }},
    };
    for (const auto &[name, end] : ends) {
        program.startAgain(); // which brings the window back
        if (QByteArray(name) == "a crash")
            program.click("New macro");
        // A window that comes back may lose the focus once more, and the recording with it.
        EXPECT_TRUE(eventually([&] {
            if (isFree())
                program.click("ENTER KEYSTROKES");
            return !isFree();
        })) << name;
        end();
        EXPECT_TRUE(eventually(isFree)) << name;
    }
}

/*
 * Works the program's Applications page like a user while a virtual device is plugged in, and
 * checks both ends: the lines that reach the device and what the screen shows. The fixture opens
 * that page and records macros on it. One test has the device send the macros back as triggers and
 * reads what an editor then saved; the other rearranges shortcuts, quits, starts the program again
 * and compares.
 */
#include "device/AnsweringDevice.h"
#include "Models/Keys.h"
#include "Models/Shortcuts.h"
#include "scenarios/Program.h"
#include "support/TestFiles.h"

#include <QImage>

namespace {

QString tileOf(const QString &name) { return "Shortcut: " + name; }

class ApplicationsScenario : public testing::Test {
protected:
    void openApplications() {
        program.startAtHome(device);
        program.click(ListItem("Applications"));
    }

    // Needs the macros of an application expanded, as the new one is dragged from there by its
    // name. Had Ctrl+Q or Escape acted on the program, the clicks after it would find no field to
    // record in.
    void recordMacro(const QString &name, const QString &keys) {
        program.click("Create macro");
        program.type("NAME IT", name);
        program.click("ENTER KEYSTROKES");
        program.press("ctrl+q Escape Tab Return"); // none of them may act
        program.click("ENTER KEYSTROKES");
        program.press(keys);
        program.click("Save macro");
        program.drag(name, "Shortcuts");
        EXPECT_TRUE(program.sees(tileOf(name)));
    }

    // The device is built on the bus and so comes after it. The program is declared last and thus
    // goes first, while both are still there.
    VirtualBus bus;
    AnsweringDevice device{bus};
    Program program;
};

} // namespace

TEST_F(ApplicationsScenario, MacrosOfAnInstalledEditorAreRecordedAndRunByTheDevice) {
    // Under a name that is neither its command nor the class of its windows, as in another language.
    QFile entry("/usr/share/applications/org.xfce.mousepad.desktop");
    ASSERT_TRUE(entry.open(QFile::ReadOnly));
    const TestFiles files{
        {"note.txt", ""},
        {"applications/org.xfce.mousepad.desktop", entry.readAll().replace("Name=Mousepad\n", "Name=Note Writer\n")}};
    // Of two entries with the same file name, the one in the earlier folder counts, so the renamed
    // copy hides the installed one. This has to be set before the program starts.
    program.environment.insert("XDG_DATA_DIRS", files.path() + u':' + qEnvironmentVariable("XDG_DATA_DIRS"));
    openApplications();
    program.click("Add application");
    program.type("Search", "writer");
    program.click("Add Note Writer");
    ASSERT_TRUE(device.expect(R"("systemAppDetails":[{)"));
    EXPECT_EQ(QImage::fromData(device.memory().pictures.value(0).bytes, "PNG").size(), QSize(128, 128));
    program.click("Close");

    program.click(ListItem("Note Writer"));
    program.click(Switch("Enable Control / Shortcut"));
    EXPECT_TRUE(device.expect(R"("appName":"Note Writer","isEnabled":true)"));
    program.click("Expand Macros");
    recordMacro("LETTER", "shift+k");
    recordMacro("SAVE", "ctrl+s");

    QProcess editor;
    editor.start("mousepad", {"--disable-server", files.path() + "/note.txt"});
    ASSERT_TRUE(device.expect(R"("applicationName":"Note Writer","openShortcut":true)"));
    // Lines of another kind give nothing here. The triggers go out in the order of the list, and
    // the letter must be typed before the macro that saves.
    for (const QByteArray &message : device.memory().messages)
        if (const auto macros = fromLine<ShortcutBTModel>(message))
            for (const ShortcutData &macro : macros->shortcutDataModel.shortcuts)
                device.sendLine(toLine(
                    ShortcutsKeyData{"trigger", "ShortcutsKeyData", {macro.id, macro.name, macro.windows, macro.mac}}));
    EXPECT_TRUE(eventually([&] { return contentOf(files.path() + "/note.txt").trimmed() == "K"; }));
    editor.kill();
    editor.waitForFinished();
}

TEST_F(ApplicationsScenario, ShortcutsPinAndDeletionStandAfterARestart) {
    // Only the horizontal places are compared, so both tiles must lie in the same row.
    const auto isBefore = [&](const QString &left, const QString &right) {
        return program.areaOf(tileOf(left)).x() < program.areaOf(tileOf(right)).x();
    };
    const auto dragIn = [&](const QString &tool) {
        program.type("Search", tool);
        program.drag(tool, Control("Shortcuts").at(0.5, 0.5)); // the second place
    };
    openApplications();
    program.click(ListItem("Microsoft Word"));
    program.click("Delete application");
    program.click("DELETE");

    program.click(ListItem("Safari"));
    program.click(Switch("Pin To App Drawer Widget"));
    program.click("Expand Tools/ Actions");
    // Zoom In becomes the seventh shortcut, Zoom Out the eighth and New Window the ninth, which
    // leaves no place for Next Tab.
    for (const char *tool : {"Zoom In", "Zoom Out", "New Window", "Next Tab"})
        dragIn(tool);
    EXPECT_TRUE(program.seesNo("Shortcut: Next Tab")) << "it would be the tenth";
    program.click("Restore to default");
    EXPECT_TRUE(program.seesNo("Shortcut: Zoom In"));
    dragIn("Next Tab");
    program.drag("Shortcut: New Tab", "Shortcut: Close Tab");
    EXPECT_TRUE(eventually([&] { return isBefore("Close Tab", "New Tab"); }));

    ASSERT_TRUE(program.quit());
    openApplications();
    program.click(ListItem("Safari"));
    EXPECT_TRUE(program.sees(Switch("Pin To App Drawer Widget").checked()));
    EXPECT_TRUE(program.seesNo(ListItem("Microsoft Word")));
    EXPECT_TRUE(isBefore("Next Tab", "Close Tab") && isBefore("Close Tab", "New Tab"));
}

/*
 * Drives one rapid task through its whole life in the real window: built step by step, run from
 * the program and from the device, edited, copied, placed on the home screen and deleted. The
 * fixture brings the program home with an editor on an empty note, so that a run can be judged by
 * the file it leaves. The stages share one task and build on each other, so their order matters.
 */
#include "Base/Files.h"
#include "device/AnsweringDevice.h"
#include "Program.h"

#include <gtest/gtest.h>

#include <QFile>

// The whole program, and a text editor that nobody here wrote.
class RapidTasksTest : public testing::Test {
protected:
    RapidTasksTest() {
        // Opening and closing it creates the empty file, so the editor starts on a note that
        // exists.
        note.open(QFile::WriteOnly);
        note.close();
        program.installApplication("Mousepad", "mousepad --disable-server " + note.fileName());
        program.startAtHome(device);
        program.click(ListItem("Rapid Tasks"));
    }

    void addText(const QString &text) {
        program.type("Text", text);
        program.click("Add text");
    }

    // What the editor has saved.
    bool noteHolds(const QByteArray &text) {
        return eventually([&] { return contentOf(note.fileName()) == text; });
    }

    // As the device holds it.
    QByteArray homeScreen() const {
        for (const QByteArray &line : device.memory().messages) {
            if (line.contains("PersonalizeData"))
                return line;
        }
        // Empty, too, when no such message is held, so a check that something is absent needs
        // another that something is present.
        return {};
    }

    const QTemporaryDir folder;
    QFile note{folder.filePath("note.txt")};
    VirtualBus bus;
    AnsweringDevice device{bus};
    Program program;
};

TEST_F(RapidTasksTest, ATaskIsBuiltRunEditedCopiedPlacedAndDeleted) {
    program.click("Create rapid task");
    program.type("Name", "Sign");
    program.click(ListItem("Documentation"));
    addText("hunter2");
    program.doubleClick("Increase delay");
    program.click("Add delay");

    program.click("Macro section");
    program.click("New macro");
    program.type("ENTER NAME", "save");
    program.click("ENTER KEYSTROKES");
    program.press("ctrl+s");
    program.click("Add macro");

    program.click("Applications section");
    program.click("Add application");
    program.type("Search", "mouse");
    program.click("Add Mousepad");
    program.click("Close");
    program.click("Application: Mousepad");

    // So far the steps are text, delay, macro, application.
    program.click("System Actions section");
    program.type("Search", "select");
    program.drag("Select All", ListItem("1. hunter2"));
    // Each drop puts the step at the target's number and moves the rest down. After the three
    // drags: 1 Open Mousepad, 2 Delay, 3 Select All, 4 hunter2, 5 SAVE.
    program.drag(ListItem("5. Open Mousepad"), ListItem("1. Select All"));
    program.drag(ListItem("4. Delay: 1.5 Sec"), ListItem("2. Select All"));
    program.click("Create");
    ASSERT_TRUE(device.expect(R"("rapidId":7,"rapidName":"Sign","rapidCategoryId":2)"));

    program.doubleClick("Sign");
    EXPECT_TRUE(noteHolds("hunter2"));

    program.click("Sign");
    // Step 4 is the text, so SAVE moves up to 4 and the new text, added as 5, has to be dragged
    // before it.
    program.click("Delete step 4");
    addText("Kind regards");
    program.drag(ListItem("5. Kind regards"), ListItem("4. SAVE"));
    program.click("Update");
    ASSERT_TRUE(device.expect("Kind regards"));
    device.sendLine(R"({"method":"open","dataType":"RapidTriggerData",)"
                    R"("rapidTriggerData":{"categoryId":2,"rapidId":7,"rapidName":"Sign"}})");
    // Select All runs before the typing, so the new text replaces the old one in the note.
    EXPECT_TRUE(noteHolds("Kind regards"));

    program.hover("Options of Sign");
    program.click("Copy Sign");
    EXPECT_TRUE(device.expect("Sign (Copy1)"));

    program.click("Go To Rapid");
    program.hover("Calendar on grid");
    program.click("Delete Calendar");
    program.click(ListItem("Documentation"));
    program.click("Add Sign");
    EXPECT_TRUE(eventually([&] { return homeScreen().contains("rapidWidget"); }));

    program.click("Go To Rapid");
    program.hover("Options of Sign");
    program.click("Delete Sign");
    program.click("DELETE");
    EXPECT_TRUE(eventually([&] { return !homeScreen().contains("rapidWidget"); }));
    // Shows that the home screen was found and has lost only the deleted task's widget.
    EXPECT_TRUE(homeScreen().contains("PlayPauseKey1x1Widget"));
    EXPECT_TRUE(program.sees("Sign (Copy1)"));

    // What a task types may be a password and must not reach the console.
    EXPECT_FALSE(program.console().contains("hunter2"));
    EXPECT_TRUE(program.quit());
}

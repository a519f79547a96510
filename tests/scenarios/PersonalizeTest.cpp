/*
 * Arranges the home screen by clicking and dragging in the program's window, and checks each step
 * against the home screen that the device holds. Both tests use open() to reach the page,
 * deleteWidget() to clear cells and holds() to wait for the device, whose memory also keeps the
 * pictures sent to it. The first test starts from an empty device and restarts the program, the
 * second from a device that already has a layout.
 */
#include "Models/Personalize.h"
#include "device/AnsweringDevice.h"
#include "Program.h"
#include "support/TestFilePortal.h"

#include <QImage>

namespace {

// The middle of a cell of the home grid.
Control cell(int column, int row) { return Control("Home grid").at((column + 0.5) / 4, (row + 0.5) / 4); }

// Follows the field order in which toLine() writes an entry and ends with the quote after the
// name, so a longer name doesn't match.
QByteArray entry(const QByteArray &cell, const QByteArray &name) {
    return R"("layoutId":[)" + cell + R"(],"widgetType":"widget","widgetSize":"1x1","widgetName":")" + name + '"';
}

} // namespace

class PersonalizeScenarios : public testing::Test {
protected:
    void open(AnsweringDevice &device) {
        program.startAtHome(device);
        program.click(ListItem("Personalize"));
    }

    void deleteWidget(const QString &title) {
        program.hover(Control(title + " on grid"));
        program.click(Control("Delete " + title));
        EXPECT_TRUE(program.seesNo(Control(title + " on grid")));
    }

    // Waits until the home screen that the device holds has this in it, or no longer has.
    static bool holds(AnsweringDevice &device, const QByteArray &text, bool is = true) {
        // The first message that reads as a home screen decides. It is written out anew before the
        // search, so the spacing and order of the device's own text don't matter. Without a home
        // screen the result is false even when absence is asked for.
        return eventually([&] {
            for (const QByteArray &line : device.memory().messages)
                if (const auto homes = fromLine<PersonalizeSyncDataModel>(line))
                    return toLine(*homes).contains(text) == is;
            return false;
        });
    }

    VirtualBus bus;
    Program program;
};

TEST_F(PersonalizeScenarios, AHomeScreenIsArrangedByHandAndIsTheSameAfterARestart) {
    AnsweringDevice device(bus);
    open(device);
    deleteWidget("Audio");
    deleteWidget("Esc");
    EXPECT_TRUE(holds(device, "EscKey1x1Widget", false));

    program.click("Widgets");
    program.click("Add Mail");
    EXPECT_TRUE(holds(device, entry("7", "Gmail1x1Widget")));
    // Cells count from 1, row by row, four to a row: column 2 of row 3 is 3 * 4 + 2 + 1 = 15, and
    // column 2 of row 1, used further below, is 7.
    program.drag("Mail on grid", cell(2, 3));
    EXPECT_TRUE(holds(device, entry("15", "Gmail1x1Widget")));
    // Dropping one widget on another swaps them, so the lock now has to be in cell 15, where the
    // mail was.
    program.drag("Mail on grid", "Lock on grid");
    EXPECT_TRUE(holds(device, entry("15", "DesktopLock1x1Widget")));
    program.drag("Add Date", cell(2, 1));
    EXPECT_TRUE(holds(device, entry("7", "Calender1x1Widget")));

    const QTemporaryDir pictures;
    // Neither square nor of the final size, so the 400 by 400 picture checked below can only come
    // from cropping and scaling.
    QImage photograph(900, 500, QImage::Format_RGB32);
    photograph.fill(Qt::darkGreen);
    ASSERT_TRUE(photograph.save(pictures.filePath("Green hill.jpg")));
    const TestFilePortal portal({pictures.filePath("Green hill.jpg")});
    program.scroll("Widgets", -30);
    program.click("Wallpaper");
    program.click("Add from PC");
    program.drag("Resize", Control("Crop wallpaper").at(0.99, 0.8));
    program.press("Return");
    // Stops the test if it fails, since the next line takes the last picture and needs one to be
    // there.
    ASSERT_TRUE(holds(device, R"("bgImage":"Green_hill")"));
    const QImage received = QImage::fromData(device.memory().pictures.last().bytes, "PNG");
    EXPECT_EQ(received.size(), QSize(400, 400));

    const QRect mail = program.areaOf("Mail on grid");
    ASSERT_TRUE(program.quit());
    // The device now holds a home screen and the database exists, so this start asks for no name.
    open(device);
    program.click("Wallpaper");
    EXPECT_EQ(program.areaOf("Mail on grid"), mail);
    program.scroll(ListItem("Prism"), 30);
    EXPECT_TRUE(program.sees(ListItem("Green hill").checked()));
    deleteWidget("Mail");
    EXPECT_TRUE(holds(device, "Gmail1x1Widget", false));
    EXPECT_TRUE(holds(device, R"("bgImage":"Green_hill")"));
    EXPECT_TRUE(program.quit());
}

TEST_F(PersonalizeScenarios, TheDevicesOwnLayoutIsShownAndItsDrawerTakesAnAddedApplication) {
    DeviceMemory memory;
    memory.load(SCENARIOS "/full-device");
    // Done before the device is made from this memory. The sizes are equal, so the drawer fits the
    // calendar's cells.
    for (QByteArray &message : memory.messages)
        message.replace("Calendar2x2Widget", "AppDrawer2x2Widget");
    AnsweringDevice device(bus, "D1", memory);
    program.installApplication("Sketchbook");
    open(device);
    EXPECT_TRUE(program.sees("Google Chrome on grid"));

    program.click("Application");
    program.click("Add applications");
    program.click(Control("Add Sketchbook").in("Add Applications"));
    EXPECT_TRUE(
        holds(device, R"("layoutId":[4],"widgetType":"appWidget","widgetSize":"1x1","widgetName":"Sketchbook")"));
    // The icon that installApplication() draws has this size.
    EXPECT_EQ(QImage::fromData(device.memory().pictures.last().bytes, "PNG").size(), QSize(128, 128));
    program.click("Close");

    // Taken off the grid first, so that the drawer is the only place left in which it can appear.
    deleteWidget("Sketchbook");
    program.drag("Add Sketchbook", "App Drawer on grid");
    EXPECT_TRUE(program.sees("Remove Sketchbook from drawer"));
    program.click("Open drawer to the right");
    EXPECT_TRUE(program.seesNo("Google Chrome on grid"));
    EXPECT_TRUE(device.expect(R"("isExpanded":true)"));
    EXPECT_TRUE(program.quit());
}

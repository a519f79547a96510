/*
 * Checks which mice the watcher lists, using a temporary folder in place of the system's root.
 * Mice are laid out there as files, some before the watcher starts and one while it runs.
 */
#include "Platform/Input/MacHIDMouseWatcher.h"
#include "support/TestClock.h"
#include "support/TestFiles.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

namespace {

// A folder that looks like the system's own to whoever asks for mice.
struct System {
    void connectMouse(const QString &id, const QByteArray &bus) {
        const QString device = root + "sys/class/input/" + id + "/device/";
        QDir().mkpath(device + "id");
        write(device + "name", "A mouse");
        write(device + "id/vendor", "26af");
        write(device + "id/product", "2601");
        write(device + "id/bustype", bus);
        // The device node comes last, so whoever reacts to it finds the name and the numbers
        // already in place.
        write(root + "dev/input/" + id, "");
    }

    static void write(const QString &path, const QByteArray &text) { writeFile(path, text + '\n'); }

    // Has to stand before root, which is built from its path.
    QTemporaryDir folder;
    QString root = folder.path() + '/';
};

} // namespace

TEST(MacHIDMouseWatcher, FollowsTheMiceThatComeByCableOrAir) {
    System system;
    QDir().mkpath(system.root + "dev/input");
    system.connectMouse("mouse0", "0011"); // a built-in pad
    system.connectMouse("mouse1", "0003");

    MacHIDMouseWatcher watcher(system.root);
    EXPECT_TRUE(watcher.connectedMice().isEmpty());
    watcher.start();
    using Mice = QList<MacHIDMouseWatcher::HIDDevice>;
    // The files hold bare hex digits and a line end, so "26af" has to come back as 0x26AF. The
    // mouse on bus 0011 is left out.
    EXPECT_EQ(watcher.connectedMice(), Mice({{"mouse1", "A mouse", 0x26AF, 0x2601}}));

    system.connectMouse("mouse2", "0005");
    EXPECT_TRUE(waitUntil([&] { return watcher.connectedMice().size() == 2; }));
}

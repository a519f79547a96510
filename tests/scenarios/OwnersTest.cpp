/*
 * Checks that a task made on the device survives when the program's data folder is replaced by an
 * older copy. After a first run the folder is backed up; then, once with the program closed and
 * once with it running, a task is added in the device's memory, shown by the program, and the
 * backup is put in place. The program has to get the task back from the device and must not wipe
 * it there.
 */
#include "device/AnsweringDevice.h"
#include "Program.h"

#include <gtest/gtest.h>

#include <QJsonArray>

// Devices, computers and folders change hands.
class OwnersScenariosTest : public testing::Test {
protected:
    // Somebody makes a task on the device's own screen.
    static void addTask(AnsweringDevice &device, const QString &name) {
        // Adds a group of its own for user 1 and leaves the others alone. The id counts on from
        // the number of groups: 90 for an empty list, 93 if there are three.
        device.change("RapidData", [&](QJsonObject &message) {
            QJsonArray groups = message["rapidData"].toArray();
            groups += QJsonObject{{"userId", 1},
                                  {"rapidDetails", QJsonArray{QJsonObject{{"rapidId", 90 + groups.size()},
                                                                          {"rapidName", name},
                                                                          {"rapidCategoryId", 2},
                                                                          {"rapidActions", QJsonArray()}}}}};
            message["rapidData"] = groups;
        });
    }
    // Looks at the device's memory as it is now, without waiting.
    static bool holds(const AnsweringDevice &device, const QByteArray &text) {
        return device.memory().messages.join().contains(text);
    }

    // With sh -c the first argument after the script is $0, here the copy, and the second is $1,
    // the data folder. That one is removed first, because cp would otherwise put the copy inside
    // it.
    void replaceData(const QString &by) {
        ASSERT_EQ(QProcess::execute("sh", {"-c", R"(rm -rf "$1" && cp -a "$0" "$1")", by, program.dataFolder()}), 0);
    }

    const QTemporaryDir folder;
    const QString backup = folder.filePath("backup");
    VirtualBus bus;
    AnsweringDevice device{bus};
    Program program;
};

TEST_F(OwnersScenariosTest, WhatTheDeviceHasGotSinceABackupOutlivesIt) {
    program.startAtHome(device);
    // The copy is taken from a program that has ended, so no file changes meanwhile.
    ASSERT_TRUE(program.quit());
    ASSERT_EQ(QProcess::execute("cp", {"-a", program.dataFolder(), backup}), 0);

    // The closed case comes first and ends with a started program, which the second round then
    // finds running.
    for (const bool isRunning : {false, true}) {
        const QString name = isRunning ? "Made later" : "Made since";
        if (!isRunning)
            program.startAtHome(device);
        addTask(device, name);
        program.click(ListItem("Rapid Tasks"));
        EXPECT_TRUE(program.sees(name));
        program.click(ListItem("Home"));
        if (!isRunning) {
            EXPECT_TRUE(program.quit());
        }
        replaceData(backup);
        if (isRunning) {
            program.click(ListItem("Rapid Tasks")); // where it notices that at the latest, and connects anew
            // says() reads on from its last find, so these have to appear in this order.
            for (const char *step : {"another file has taken the place", "Sync phase → completed", "item---222---Home"})
                EXPECT_TRUE(program.says(step)) << step;
        } else {
            program.startAtHome(device);
        }
        program.click(ListItem("Rapid Tasks"));
        EXPECT_TRUE(program.sees(name));
        EXPECT_TRUE(holds(device, name.toUtf8()));
    }
    EXPECT_TRUE(program.quit());
    // Read from the database after the end, so the task is stored and not merely shown.
    EXPECT_TRUE(program.tables().contains("Made later"));
}

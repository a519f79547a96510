/*
 * Follows the connection between program and device through first use, interrupted syncs, crashes,
 * sleep and many reconnections. A test plugs and unplugs a device whose memory it has chosen,
 * waits for messages on the device's side or console lines on the program's, and in the end
 * compares the stored tables. Waiting for one event before causing the next keeps the stages
 * apart. Tables are read after the program has ended.
 */
#include "Base/Files.h"
#include "device/AnsweringDevice.h"
#include "Program.h"
#include "support/TestLoginManager.h"

#include <gtest/gtest.h>

#include <QFile>

namespace {

// Goes with `fullTables()`: the one is what the device holds, the other what the program must have
// stored after a complete sync.
DeviceMemory fullMemory() {
    DeviceMemory memory;
    memory.load(SCENARIOS "/full-device");
    return memory;
}

// What the program has stored when it holds all that such a device does.
QByteArray fullTables() { return contentOf(SCENARIOS "/full-device.tables"); }

} // namespace

// The whole program, and a device that answers by itself.
class ScenariosTest : public testing::Test {
protected:
    // Each test makes its own device, as they differ in what it holds at the start. The bus is
    // declared before the program and so outlives it.
    VirtualBus bus;
    Program program;
};

TEST_F(ScenariosTest, APersonClicksFromTheWelcomeToHomeAndGoesOnWithTheKeyboard) {
    AnsweringDevice device(bus);
    program.startAtHome(device);

    program.click("Plugins");
    EXPECT_TRUE(program.sees("Coming Soon!"));
    EXPECT_TRUE(program.sees(Control("Rapid Tasks").disabled()));
    program.press("Escape");
    EXPECT_TRUE(program.sees(Control("Plugins").focused()));

    program.press("space");
    EXPECT_TRUE(program.sees("Coming Soon!"));
    program.press("Escape");
    EXPECT_TRUE(program.seesNo("Coming Soon!"));
    program.press("Tab");
    EXPECT_TRUE(program.sees(Control("Rapid Tasks").focused()));
    EXPECT_TRUE(program.quit());
}

TEST_F(ScenariosTest, AnEmptyDeviceGetsAProfileWhenThePersonHasANameForIt) {
    AnsweringDevice device(bus);
    // The cable is pulled when the device has the name for the first time, and nothing else yet.
    device.onLine = [&device, hasLeft = false](const QByteArray &line) mutable {
        // `std::exchange` returns the former value, so only the first line with the name pulls the
        // cable. The sync after the restart contains the name as well and must get through.
        if (line.contains(R"("name":"Alice")") && !std::exchange(hasLeft, true))
            device.failWrite(UsbDevice::Fault::Unplug);
    };
    program.start();
    program.click("Start");
    device.plug();
    EXPECT_TRUE(device.expect("ConnectedData"));
    ASSERT_TRUE(program.sees("Your Name"));
    device.unplug();
    ASSERT_TRUE(program.says("Removed receiver"));
    ASSERT_TRUE(program.seesNo("Your Name"));
    device.plug();
    program.type("Your Name", "Alice");
    program.press("Return");
    EXPECT_TRUE(device.expect(R"("name":"Alice")"));
    ASSERT_TRUE(program.says("Removed receiver"));
    // Proves that the cable was pulled midway. With all 15 messages there already, the wait after
    // the restart would show nothing.
    ASSERT_LT(device.memory().messages.size(), 15);
    // No orderly end, so the next start has only what was stored up to here to go on with.
    program.kill();
    program.start();
    device.plug();
    EXPECT_TRUE(eventually([&] { return device.memory().messages.size() == 15; })) << "all that a new profile has";
    EXPECT_TRUE(program.quit());
    EXPECT_TRUE(device.expect("HostClosingData"));
    EXPECT_TRUE(program.tables().contains("Users: 1 | Alice | 1"));
}

TEST_F(ScenariosTest, ADeviceWithDataFillsTheTablesHoweverOftenItIsInterrupted) {
    AnsweringDevice device(bus, "D1", fullMemory());
    program.makeProfile("Old");
    program.start();
    // Each round lets the connection get as far as one message and then pulls the cable.
    for (const char *moment : {"MAC_APP_STARTED", "AOA_HANDSHAKE_FROM_MAC:Ready", "ConnectedData", "IMAGE_READY"}) {
        device.plug();
        EXPECT_TRUE(device.expect(moment)) << moment;
        device.unplug();
    }
    device.plug();
    EXPECT_TRUE(device.expect("IMAGE_READY"));
    // The device stays plugged in, so the new start finds it without another `plug()`.
    program.kill();
    program.start();
    EXPECT_TRUE(device.expect("SystemAppData")) << "the last message after a sync";
    EXPECT_TRUE(program.quit());
    // The broken attempts must leave neither gaps nor doubled rows.
    EXPECT_EQ(program.tables(), fullTables());
    EXPECT_EQ(program.pictures(), QStringList({"7-wallpaper-Beach.png", "9-appIcon-1004.png"}));
}

TEST_F(ScenariosTest, ADeviceInStepStaysSoWhenTheCableIsPulledOrTheProgramCrashes) {
    AnsweringDevice device(bus, "D1", fullMemory());
    device.plug();
    program.makeProfile("Old");
    program.start();
    EXPECT_TRUE(device.expect("SystemAppData"));
    // The operands are waited for from left to right, and the first that fails ends the check.
    // `says()` passes over lines found before, so the second call needs a new "completed".
    const auto isInStep = [&] {
        return device.expect(R"("dataAvailable":true)") && program.says("Sync phase → completed") &&
               device.expect("DateTimeData");
    };
    device.unplug();
    device.plug();
    EXPECT_TRUE(isInStep());
    program.kill();
    program.start();
    EXPECT_TRUE(isInStep());
    EXPECT_TRUE(program.quit());
    EXPECT_EQ(program.tables(), fullTables());
}

TEST_F(ScenariosTest, EachConnectionLearnsOnceWhatIsInFrontAndWhatPlays) {
    AnsweringDevice device(bus, "D1", {.isInStep = true});
    program.makeProfile("Alice");
    program.start();
    ASSERT_TRUE(program.sees("Connect Via USB cable"));
    for (int connections = 0; connections < 2; ++connections) {
        device.plug();
        EXPECT_TRUE(device.expect("DateTimeData"));
        for (const char *message : {"ApplicationCurrentData", "MusicPlayerMediaData"}) {
            EXPECT_TRUE(device.expect(message)) << message;
            // The first match is used up, so this asks for a second one. With no time to wait, it
            // looks only at what has already arrived.
            EXPECT_FALSE(device.expect(message, std::chrono::seconds(0))) << message << " twice";
        }
        device.unplug();
        // The next round starts only when the program has noticed the unplugging, so that two
        // connections are not taken for one.
        ASSERT_TRUE(program.says("Removed receiver"));
    }
    EXPECT_TRUE(program.quit());
}

TEST_F(ScenariosTest, StartedAtLoginItWorksUnseenUntilThePersonOpensIt) {
    AnsweringDevice device(bus, "D1", {.isInStep = true});
    device.plug();
    program.makeProfile("Alice");
    program.start({"--at-login"});
    EXPECT_TRUE(program.says("Background mode ON (loginLaunch)"));
    EXPECT_TRUE(device.expect("DateTimeData"));

    EXPECT_TRUE(program.startAgain());
    EXPECT_TRUE(program.says("Main window shown"));
    program.closeWindow();
    EXPECT_TRUE(program.says("Background mode ON (userClosedWindow)"));
    // The connection is kept alive with the window closed.
    EXPECT_TRUE(device.expect("HEARTBEAT_FROM_MAC"));
    EXPECT_TRUE(program.quit());
}

TEST_F(ScenariosTest, ASleepingComputerLeavesTheDeviceAloneUntilItWakes) {
    TestLoginManager login;
    AnsweringDevice device(bus);
    program.makeProfile("Alice");
    program.start();
    // A signal sent before the program listens would be lost, and the test would then fail for the
    // wrong reason.
    ASSERT_TRUE(eventually([&] { return login.isFollowed; }));
    device.plug();
    EXPECT_TRUE(device.expect("ConnectedData"));

    Q_EMIT login.PrepareForSleep(true);
    // Plugged in anew during sleep, the device would normally be greeted at once.
    device.unplug();
    device.plug();
    EXPECT_TRUE(program.says("Auto AOA skipped — Mac asleep or locked"));
    Q_EMIT login.PrepareForSleep(false);
    // Nothing is plugged in after waking, so the program has to return to the waiting device by
    // itself.
    EXPECT_TRUE(device.expect("ConnectedData"));
    EXPECT_TRUE(program.quit());
}

TEST_F(ScenariosTest, TheProgramKeepsNothingOfADeviceThatComesAndGoes) {
    AnsweringDevice device(bus, "D1", {.isInStep = true});
    program.makeProfile("Alice");
    program.start();
    const auto comeAndGo = [&](int times) {
        for (; times > 0; --times) {
            device.plug();
            // A failed ASSERT leaves only this lambda, which must return void for that; the test
            // itself goes on.
            ASSERT_TRUE(device.expect("DateTimeData"));
            device.unplug();
            ASSERT_TRUE(program.says("Removed receiver"));
        }
    };
    // The first rounds take what is set up once and kept, so it counts as the starting level and
    // not as growth.
    comeAndGo(3);
    const qsizetype files = program.openFiles(), threads = program.threads(), memory = program.memory();
    comeAndGo(20);
    // Files and threads may be given back a little after the unplugging, hence the waiting.
    EXPECT_TRUE(eventually([&] { return program.openFiles() <= files; })) << program.openFiles() << " after " << files;
    EXPECT_TRUE(eventually([&] { return program.threads() <= threads; })) << program.threads() << " after " << threads;
#ifdef NDEBUG
    // For 20 connections this allows 50 kB each.
    EXPECT_LT(program.memory(), memory + 1'000'000);
#else
    EXPECT_LT(program.memory(), memory + 5'000'000); // the sanitizer's own memory grows, too
#endif
    EXPECT_TRUE(program.quit());
}

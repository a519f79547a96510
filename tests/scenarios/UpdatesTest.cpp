/*
 * Runs the whole program against a web server, a virtual device and a virtual mouse, and follows
 * each update from its offer until it is installed, refused or interrupted. A scenario puts pages
 * into `server.answers`, and the fixture publishes a manifest and lets the device report its
 * version, which leads to the offer. UPDATE is then pressed while downloads are cut, cables pulled
 * or processes killed. What counts in the end is the bytes that reached the device, the mouse or
 * the `flashed` file. The order of the steps matters, as most of them wait for a message that
 * proves how far the program has come.
 */
#include "device/AnsweringDevice.h"
#include "device/VirtualMouse.h"
#include "Platform/Programs/Tool.h"
#include "Platform/X11Connection.h"
#include "Program.h"
#include "support/TestUpdates.h"

#include <gtest/gtest.h>

#include <QCoreApplication>

#include <csignal>

using namespace std::chrono_literals;
using namespace TestUpdates;

class UpdatesTest : public testing::Test {
protected:
    // Until the card is there.
    void startWith(const QStringList &platforms, const QByteArray &firmwareName = "RK") {
        // The settings have to be in place before the program starts, and the manifest before the
        // device reports its version.
        settings["updateManifestAddress"] = server.address("/manifest");
        settings["mouseBootloaderCommand"] = VirtualMouse::bootloaderCommand;
        program.setSettings(settings);
        program.startAtHome(device);
        publish(server, platforms);
        device.sendLine(versionReport(firmwareName));
        EXPECT_TRUE(program.sees("UPDATE"));
    }

    // Presses UPDATE as soon as it is offered, and waits for the complaint.
    void updateInVain(const QByteArray &complaint) {
        program.click("UPDATE");
        EXPECT_TRUE(program.says(complaint));
    }

    // Ends the program, whichever copy runs now, as a crash would.
    static void crash() {
        // Sorted by time, the newest lock comes first, and its first line holds the process
        // number. That finds a copy which this test has not started itself, such as one that an
        // update has launched.
        const QDir locks(qEnvironmentVariable("XDG_RUNTIME_DIR"), "velmora-desk-*.lock", QDir::Time, QDir::Files);
        const int process = contentOf(locks.filePath(locks.entryList().value(0))).split('\n').value(0).toInt();
        // A missing or unreadable lock yields 0, and `kill(0, …)` would end the test's own process
        // group.
        ASSERT_GT(process, 0);
        ::kill(process, SIGKILL);
    }

    bool deviceGets(const QByteArray &text) {
        // Asks without waiting and leaves the waiting to `eventually`, which keeps handling Qt
        // events between the looks.
        return eventually([&] { return device.expect(text, 0s); });
    }

    // The device restarts into its loader.
    void begin(const QByteArray &rebootMessage) {
        program.click("UPDATE");
        ASSERT_TRUE(deviceGets(rebootMessage));
        // The reboot message must have arrived before the cable goes, and the loader appears only
        // after that, as with a real restart. The empty manifest then offers nothing new.
        device.unplug();
        writeFile(data + "/loaders", rockchipLoader);
        publish(server, {});
    }
    // It has been written, and comes back.
    void finish() {
        // The first letter is left out so that both "Navigating" and "navigating" match.
        ASSERT_TRUE(program.says("avigating to BluetoothScanScreen"));
        // Uses up the greetings from before the flash. Otherwise an old one would satisfy the
        // check below, even if the program never greeted the device that has come back.
        while (device.expect("ConnectedData", 0s)) {
        }
        device.plug();
        EXPECT_TRUE(deviceGets("ConnectedData"));
        EXPECT_TRUE(program.sees("Home Screen"));
    }

    WebServer server;
    VirtualBus bus;
    AnsweringDevice device{bus};
    VirtualMouse mouse;
    Program program;
    QJsonObject settings;
    // Has to stay below `program`, from which it is initialised.
    const QString data = program.dataFolder();
};

TEST_F(UpdatesTest, ThePackageIsOfferedAgainUntilItHasArrivedWhole) {
    const QByteArray package = packageOf(noise(3'000'000));
    startWith({"android_RK", "android_MT"});
    EXPECT_TRUE(program.sees("Current Velmora Version V 1.0"));
    // Nothing is served under /android_RK yet, hence the 404. The next try gets a page that breaks
    // off, and the third a whole one.
    updateInVain("the server answered 404");
    server.answers["/android_RK"] = cut(package);
    updateInVain("APK update failed");

    server.answers["/android_RK"] = WebServer::page(package);
    std::atomic<bool> isPulled = false;
    // Only the first transfer loses its cable: `exchange` returns false once and true from then
    // on, so the same hook lets the next try through.
    device.onLine = [&](const QByteArray &line) {
        if (line.contains("ApkFileData") && !isPulled.exchange(true))
            device.failWrite(UsbDevice::Fault::Unplug, 100);
    };
    updateInVain("Navigating to BluetoothScanScreen after disconnect");
    device.plug();
    EXPECT_TRUE(program.sees("Current Velmora Version V 1.0"));

    program.click("UPDATE");
    ASSERT_TRUE(deviceGets("ApkSentData"));
    EXPECT_TRUE(device.takeWritten().contains(package));
    EXPECT_TRUE(program.seesNo("UPDATE"));
    program.click("Settings");
    program.click(ListItem("About product"));
    EXPECT_TRUE(program.sees("V 9.0"));
    program.click("Check for Update");
    EXPECT_TRUE(program.sees("You are already on the latest version."));
    EXPECT_TRUE(program.quit());
}

TEST_F(UpdatesTest, TheMouseComesFirstAndQuittingWaitsUntilItIsWritten) {
    installRockchipTool(data);
    // Twenty pages of 256 bytes, 5120 in all. Only the mouse's image is served, though three
    // updates are offered.
    const QByteArray image = noise(20 * 256);
    server.answers["/mouse"] = WebServer::page(image);
    startWith({"android_RK", "soc", "mouse"});
    EXPECT_TRUE(program.sees("Mouse Update Available"));
    EXPECT_TRUE(program.sees("Device V 9.0"));
    EXPECT_TRUE(program.sees("Device App V 9.0, once Device V 9.0 is installed"));
    program.click("UPDATE");
    // The second copy must not start before the mouse is in its bootloader, or it would meet a
    // program that has nothing to finish.
    ASSERT_TRUE(program.says("Jumping to Bootloader"));
    QProcess next;
    next.setProcessEnvironment(program.environment);
    next.setStandardOutputFile(data + "/next");
    next.start(program.executable, {"--take-over"});
    const auto nextSays = [&](const QByteArray &text) {
        return eventually([&] { return contentOf(data + "/next").contains(text); });
    };
    EXPECT_TRUE(nextSays("If it is updating the device"));
    program.quit(); // gives up waiting on a busy machine
    EXPECT_TRUE(program.says("Firmware Update Successful"));
    // The device is told goodbye only after the mouse is written, and the waiting copy shows its
    // window after that.
    EXPECT_TRUE(deviceGets("HostClosingData"));
    EXPECT_EQ(mouse.flash(), image);
    EXPECT_TRUE(nextSays("window shown"));
}

TEST_F(UpdatesTest, AMouseWhoseFlashWasCutShortGetsItAfterTheNextStartWithoutTheNetwork) {
    // A hundred pages, so that the kill at page 20 leaves 80 of them, or 20480 bytes, unwritten.
    const QByteArray image = noise(100 * 256);
    server.answers["/mouse"] = WebServer::page(image);
    startWith({"mouse"});
    program.click("UPDATE");
    ASSERT_TRUE(program.says("📄 Page 20/100 written"));
    program.kill();
    ASSERT_EQ(mouse.mode(), VirtualMouse::Mode::bootloader);

    // With no answers left, the firmware can only come from what the program kept on disk before
    // it was killed.
    server.answers.clear();
    program.start();
    EXPECT_TRUE(program.sees("The mouse waits for its firmware"));
    program.click("UPDATE");
    EXPECT_TRUE(program.says("📄 Page 20/100 written"));
    EXPECT_TRUE(program.says("Firmware Update Successful"));
    EXPECT_EQ(mouse.flash(), image);
}

TEST_F(UpdatesTest, ARockchipWhoseFlashHasFailedIsFlashedAfterARestartWithoutTheNetworkAndFoundAgain) {
    // This tool fails at once, so the flash below breaks off after the device has already
    // restarted into its loader.
    installRockchipTool(data, "exit 1");
    startWith({"soc"});
    writeFile(data + "/loaders", rockchipLoader); // of a stranger's device
    updateInVain("There is a loader already");
    EXPECT_TRUE(program.sees("The last try has failed: Another device is waiting for its firmware. Please unplug that "
                             "one, and press UPDATE again."));
    QFile::remove(data + "/loaders");
    server.answers["/soc"] = cut(rockchipImage);
    updateInVain("Firmware download failed");
    server.answers["/soc"] = WebServer::page(rockchipImage);
    begin("SOCFirmwareData");
    EXPECT_TRUE(program.says("Update failed mid-flow"));
    EXPECT_TRUE(program.sees("Device Update Available"));
    EXPECT_TRUE(program.quit());

    // Whatever the failing tool may have left must go, so that the comparison at the end speaks
    // for the second run alone. The loader stays listed, since the device is still waiting in it.
    QFile::remove(data + "/flashed");
    installRockchipTool(data);
    server.answers.clear();
    program.start();
    program.click("UPDATE");
    finish();
    EXPECT_EQ(contentOf(data + "/flashed"), rockchipImage);
}

TEST_F(UpdatesTest, AMediaTekChipIsFlashedThoughTheProgramIsKilledMeanwhileAndGetsBackWhatThatHasErased) {
    // Reports 10 % and then hangs until the file `go-on` appears, which gives the test time to
    // kill the program in the middle of a flash.
    installMediaTekTool(data, R"(echo '10 %'; until [ -e "$F/go-on" ]; do sleep 0.05; done)");
    startWith({"soc_MT"}, "MT_Velmora");
    updateInVain("Update failed — navigating");
    // The empty userdata.img adds nothing to what is flashed: "boot" and "super" give the
    // "bootsuper" expected below.
    server.answers["/soc_MT"] =
        WebServer::page(zipOf({{"boot.img", "boot"}, {"super.img", "super"}, {"userdata.img", ""}}));
    writeFile(data + "/no-loader", "");
    AnsweringDevice other(bus, "OTHER", device.memory());
    other.plug();
    begin("MTKFirmwareData");
    // Counted before the erasing, as the measure for what has to be back on the device at the end.
    const qsizetype held = device.memory().messages.size();
    device.erase("D2"); // with its number
    device.changePort();
    ASSERT_TRUE(program.says("Waiting for device"));
    const Tool tool{.workingDirectory = data + "/Updating/mtk-session"};
    EXPECT_TRUE(tool.isAtWork());
    // The tool only waits for a device here and has written nothing, so it has to end together
    // with the program. Further down it is already writing, and then it has to outlive the
    // program.
    program.kill();
    EXPECT_TRUE(eventually([&] { return !tool.isAtWork(); })) << "it would write to whatever is plugged in next";

    QFile::remove(data + "/no-loader");
    program.start();
    program.click("UPDATE");
    ASSERT_TRUE(program.says("10 %"));
    program.kill();

    program.start();
    // This start finds the tool still running and joins it, without UPDATE being pressed again.
    EXPECT_TRUE(program.sees("Updating device…"));
    writeFile(data + "/go-on", "");
    finish();
    EXPECT_EQ(contentOf(data + "/flashed"), "bootsuper");
    // Of the three starts after the first kill and before it, only two have led to a call of the
    // tool.
    EXPECT_EQ(contentOf(data + "/calls").count("boot.img,"), 2) << "the second has lived on";
    // Looks for processes whose working directory is still an update folder. Linux keeps showing
    // the path of a deleted one, and the `!` turns "nothing found" into success.
    const auto isAllGone = [&] { return shell(data, "! ls -l /proc/*/cwd 2>&1 | grep \"$PWD/Updat\""); };
    EXPECT_TRUE(eventually(isAllGone)) << "the guard of a tool whose folder was deleted";
    EXPECT_TRUE(eventually([&] { return device.memory().messages.size() >= held; }));
    EXPECT_FALSE(other.expect("ConnectedData", 0s)) << "its data would take the place of the erased one's";
}

TEST_F(UpdatesTest, AnInstalledBundleReplacesItselfByASignedOneThatRunsAndConnects) {
    const QTemporaryDir folder;
    const QString build = QCoreApplication::applicationDirPath() + "/..",
                  bundle = folder.filePath("here/Velmora_Desk.app");
    // Builds two bundles from one installation: `here` is the installed one, and `new` differs by
    // its version 9.0. The image is also signed with a second key, which the program does not
    // know.
    ASSERT_TRUE(shell(folder.path(), "cmake --install '" + build + "' --strip --prefix here; cp -r here new;" + R"(
        echo 9.0 >new/Velmora_Desk.app/version
        minisign -GW -p maker.pub -s maker.key; minisign -GW -p other.pub -s other.key
        ')" SCENARIOS R"(/../../scripts/make-update-image' new/Velmora_Desk.app image maker.key
        minisign -S -s other.key -m image -x foreign.minisig)"));
    const auto served = [&](const QString &name) { return WebServer::page(contentOf(folder.filePath(name))); };
    server.answers["/mac"] = served("image");
    // The first line of a minisign public key file is a comment, and the key itself stands on the
    // second.
    settings["updatePublicKey"] = QString(contentOf(folder.filePath("maker.pub")).split('\n').value(1));
    program.executable = bundle + "/Velmora_Desk";
    startWith({"mac"});

    server.answers["/mac.minisig"] = served("foreign.minisig");
    updateInVain("Update failed: Could not install update");
    EXPECT_EQ(contentOf(bundle + "/version"), "1.0.0\n");

    // The server takes no connection, so the download is sure to be unfinished when the program is
    // killed.
    server.pauseAccepting();
    program.click("UPDATE");
    ASSERT_TRUE(program.says("Downloading update from"));
    program.kill();
    server.resumeAccepting();
    // Plays the leftover of an installation that broke off. The next start has to remove it, along
    // with the download folder.
    const QString stagedCopy = folder.filePath("here/.update-staging-1.app");
    writeFile(stagedCopy + "/version", "9.0");
    program.start();
    EXPECT_TRUE(program.sees("UPDATE"));
    EXPECT_FALSE(QFile::exists(data + "/Updating"));
    EXPECT_TRUE(eventually([&] { return !QFile::exists(stagedCopy); }));

    server.answers["/mac.minisig"] = served("image.minisig");
    program.click("UPDATE");
    const X11Connection x11;
    x11.askWindowManager("WM_CHANGE_STATE", x11.frontWindow(), {3}); // minimised
    EXPECT_TRUE(deviceGets("HostClosingData"));
    EXPECT_TRUE(program.says("Background mode ON (loginLaunch)")) << "it starts as the former one stood";
    EXPECT_TRUE(program.says("current---version----- 9.0")) << "the new copy has found the device and is at home";
    crash();
    EXPECT_TRUE(program.says("current---version----- 1.0.0")) << "the former one is back";
    EXPECT_EQ(contentOf(bundle + "/version"), "1.0.0\n");
    EXPECT_TRUE(program.says("can't be installed: the new version does not run here"));

    // The restored copy is still running, so this one has to take its place.
    program.start({"--take-over"});
    program.click("UPDATE");
    program.closeWindow();
    EXPECT_TRUE(program.says("Background mode ON (loginLaunch)"));
    EXPECT_TRUE(program.says("current---version----- 9.0"));
    // Waits until the former bundle and hidden staging folders are gone. A crash before that could
    // still bring the former version back, as it did above.
    EXPECT_TRUE(eventually([&] {
        return QDir(folder.filePath("here")).entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot).size() == 1;
    }));
    crash();
    program.start();
    EXPECT_TRUE(program.says("current---version----- 9.0")) << "it has run, and stays";
}

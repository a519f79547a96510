/*
 * Drives the firmware updates of two chip families end to end, with a web server, a USB bus, a
 * clock and flashing tools that the tests control. The tools are shell scripts that share the
 * folder `data` with the tests: they leave `calls`, `writing` and `flashed` there, and look for
 * files such as `loaders`, `no-loader` and `go-on`. The update runs beside the test, so a test
 * first waits for a file, a flag or a panel text that proves how far it has come, and then
 * interferes. Time limits are passed by moving the test clock; the short real sleeps just give the
 * other threads a chance to act. Two fixtures prepare the image, the tool and the offer, one for
 * each chip family.
 */
#include "support/FullDisk.h"
#include "Updates/MediaTek/MtkSocFirmwareUpdateService.h"
#include "Updates/Rockchip/SocFirmwareUpdateService.h"
#include "UpdateTest.h"
#include "Views/Onboarding/BluetoothScanScreen.h"
#include "Views/RapidTasks/Editor/RapidTaskScreen.h"
#include "Views/TestWindow.h"

namespace {

// Put into a tool's script, this holds the tool in the middle of its work: `writing` tells the
// test that it has come so far, and it then looks for `go-on` every 0.05 s. It does not end by
// itself, so a test either touches `go-on` or expects the program to end the tool.
constexpr auto untilReleased = R"(touch "$F/writing"; until [ -e "$F/go-on" ]; do sleep 0.05; done)";

}

// Plays a device that obeys the order to restart: it leaves the bus and then turns up in the
// tool's list of loaders. Tests vary this by replacing `device.onLine` or by setting
// `loadersAfterReboot` before the update begins.
class RockchipUpdateTest : public UpdateTest {
protected:
    // The line is compared as a whole, so any other message, or this one with a field changed,
    // leaves the device plugged in and `hasRebooted` false. A change to the message's form
    // therefore has to be made here too.
    RockchipUpdateTest() {
        server.answers["/soc"] = WebServer::page(rockchipImage);
        installRockchipTool(data);
        offer({"soc"});
        device.onLine = [this](const QByteArray &line) {
            if (line != R"({"method":"update","dataType":"SOCFirmwareData","version":"","UpdateStarted":true})")
                return;
            // The loader is listed after the device has been unplugged, as a real one cannot be in
            // both states at once. A loader that is listed before the order is refused by the
            // update.
            hasRebooted = true;
            device.unplug();
            writeFile(data + "/loaders", loadersAfterReboot);
        };
    }

    // The other one is exchanged for it.
    void connectOtherDevice() {
        loseDevice();
        device.plug();
        awaitConnectionOf("D2");
    }

    // The program after its next start.
    UpdateCenter successor() {
        // Shares the preferences, the clock and the bus with the fixture's own `updates`, which
        // lives on beside it. What it knows of an unfinished flash has to come from what was
        // stored, which is what the tests of a restart are after.
        return UpdateCenter({{main, clock, preferences, link, usb, hub, sync, quitting},
                             settings,
                             constants,
                             navigation,
                             tables.deviceVersions,
                             worker,
                             reachability});
    }

    // Set in the device's callback and read in the conditions that the tests wait for; atomic, as
    // these may run on different threads.
    std::atomic<bool> hasRebooted = false;
    // What the tool lists once the device has been told to restart. Empty stands for a device that
    // does not turn up as a loader, and the text twice over for two loaders at once. It is read
    // when the message arrives, so a later change has no effect on that restart.
    QByteArray loadersAfterReboot = rockchipLoader;
};

TEST_F(RockchipUpdateTest, TheToolWritesTheImageUndisturbedAndTheDeviceIsLookedForAgain) {
    installRockchipTool(data, untilReleased);
    begin();
    // Both are needed: the flag is set before the tool starts to write, and `writing` alone would
    // not show that the device was told to restart. From here until `go-on` the tool is certainly
    // at work, so the checks between do not race with its end.
    ASSERT_TRUE(waitUntil([&] { return hasRebooted && QFile::exists(data + "/writing"); }));
    EXPECT_FALSE(link.isConnected());
    EXPECT_FALSE(isAtDeviceScan());
    // The refusal is remembered: once the tool has ended, `isQuitDue` is true below.
    EXPECT_FALSE(quit());
    touch("go-on");
    finish();

    EXPECT_EQ(calls().constLast(), "uf soc");
    EXPECT_EQ(contentOf(data + "/flashed"), rockchipImage);
    EXPECT_TRUE(isQuitDue);
    EXPECT_THAT(shown, ElementsAre("Updating...", "initializing...", "Update Successful"));
    EXPECT_TRUE(isAtDeviceScan());
    EXPECT_FALSE(preferences.value<bool>("isSocUpdating") || hasWorkFiles());
}

TEST_F(RockchipUpdateTest, WhatFailsBeforeTheRebootLeavesTheDeviceAloneAndTheOffer) {
    // Each case ends with the same text, so the message is emptied first; otherwise what the last
    // case left could pass for this one's. The offer must outlast every failure, as the next case
    // starts from it.
    const auto expectFailure = [&](const char *why) {
        panels.updatingMessage = QString();
        update();
        EXPECT_THAT(shown, ElementsAre("Update Failed")) << why;
        EXPECT_THAT(pending(), ElementsAre("soc")) << why;
        EXPECT_FALSE(hasRebooted || isAtDeviceScan()) << why;
    };
    server.answers["/soc"] = cut(rockchipImage);
    expectFailure("a cut download");
    server.answers["/soc"] = WebServer::page("<html>");
    expectFailure("no image");
    server.answers.remove("/soc");
    expectFailure("404");
    EXPECT_TRUE(notice().contains("the server answered 404"));
    // The good image is back before the tool is spoilt, so the two failures that follow can come
    // from the tool alone.
    server.answers["/soc"] = WebServer::page(rockchipImage);
    // The file is there and keeps its executable bit, since `>` rewrites it in place, but its
    // interpreter does not exist and so the start itself fails. The last case differs in that
    // there is no file at all.
    ASSERT_TRUE(shell(data, "echo '#!/not/here' >upgrade_tool"));
    expectFailure("a tool that doesn't start");
    QFile::remove(data + "/upgrade_tool");
    expectFailure("no tool");
}

TEST_F(RockchipUpdateTest, WithoutTheMarkerItHasFailedWhateverTheToolsStatus) {
    // Neither words that sound like success nor the exit code 0 are enough. "Update Successful"
    // must not appear, and the person is led back to the search for the device.
    installRockchipTool(data, "echo download firmware success; exit 0");
    begin();
    awaitUpdater();
    EXPECT_TRUE(isAtDeviceScan());
    EXPECT_THAT(shown, ElementsAre("Updating..."));
}

TEST_F(RockchipUpdateTest, AFlashThatHasFailedIsOfferedToWhoWaitsForTheDeviceUntilItHasEndedWell) {
    installRockchipTool(data, "exit 1");
    update();
    clock.advance(6s);
    ASSERT_TRUE(isAtDeviceScan());
    EXPECT_TRUE(notice().contains("Leave its cable in") && notice().contains("Firmware upgrade failed"));

    // Knows of the failed flash through the stored note alone, as a program that was closed in
    // between would.
    UpdateCenter afterRestart = successor();
    afterRestart.resume();
    clock.advance(6s);
    server.answers.clear(); // the image is still there
    // The first round still has the failing tool, which does write `flashed` before it exits with
    // 1. As the file is removed each time, its content proves that the tool has run anew in both
    // rounds, with the image kept from the first download. After the failed round the update must
    // still be pending, or the second could not begin.
    for (const bool isToolMended : {false, true}) {
        ASSERT_EQ(afterRestart.pendingUpdates().size(), 1);
        if (isToolMended)
            installRockchipTool(data);
        QFile::remove(data + "/flashed");
        afterRestart.performUpdate();
        clock.advance(40s);
        EXPECT_EQ(contentOf(data + "/flashed"), rockchipImage);
    }
    EXPECT_FALSE(afterRestart.isShowingAnything || hasWorkFiles());
}

TEST_F(RockchipUpdateTest, OnlyADeviceThatHasLeftForItsLoaderMustBeFinished) {
    // This device hears the order to restart and stays where it is. The note of the unfinished
    // flash was made all the same, and the steps below show what becomes of it: kept while the
    // device stays connected, silent while no loader is on the bus, and shown as soon as one is.
    device.onLine = [](const QByteArray &) {};
    begin();
    awaitUpdater();
    clock.advance(3s);
    introduceDevice();
    ASSERT_TRUE(waitUntil([&] { return link.isConnected(); })) << "it has been told to restart, and has not";
    successor().resume();
    EXPECT_TRUE(updates.steps.unfinished.product()) << "it may yet do so, whoever has told it";
    device.unplug();
    clock.advance(10s);
    EXPECT_FALSE(updates.isShowingAnything) << "it works";

    UsbDevice loader(bus, {.vendor = 0x2207, .product = 0x350A});
    loader.plug();
    clock.advance(10s);
    EXPECT_TRUE(notice().contains("must be finished")) << "it has taken its time";
}

TEST_F(RockchipUpdateTest, WhatThePersonHasBegunBehindTheCardIsThereAfterwards) {
    openMenu<RapidTaskScreen>("Rapid Task Create").rapidNameText = "half a task";
    // The first round brings the device back as "D1", the second as "D2", as if the flash had
    // erased its number. In both, the half-written task must survive the way through the update
    // card and the device search.
    for (const bool isErased : {false, true}) { // with its number
        // A loader left over from the first round would count as one that was there before the
        // restart, and the second update would be refused.
        QFile::remove(data + "/loaders");
        updates.steps.start({.platform = "soc", .downloadUrl = server.address("/soc")});
        finish();
        clock.advance(3s);
        ASSERT_TRUE(isAtDeviceScan());
        connectDevice(isErased ? "D2" : "D1");
        reportDeviceData(!isErased, !isErased);
        stayConnected(2s);
        const auto *editor = dynamic_cast<RapidTaskScreen *>(sideMenu.selectedView());
        ASSERT_TRUE(editor && navigation.path().endsWith(ScreenType::sideMenuView)) << isErased;
        EXPECT_EQ(editor->rapidNameText.value(), "half a task") << isErased;
    }
}

TEST_F(RockchipUpdateTest, ADeviceThatRestartsByItselfAfterAFailedFlashIsAwaited) {
    installRockchipTool(data, "exit 1");
    update();
    clock.advance(6s);
    ASSERT_TRUE(notice().contains("must be finished"));
    installRockchipTool(data);
    QFile::remove(data + "/loaders");
    QFile::remove(data + "/flashed");
    begin();
    // Measured on the test clock. 40 s is more than the half minute for which a loader is awaited
    // after the order to restart, so the update has to be waiting for the device itself here, and
    // must still take it up when it is plugged in.
    const Clock::Duration later = clock.elapsed() + 40s;
    ASSERT_TRUE(waitUntil([&] { return clock.elapsed() > later; }));
    device.plug();
    awaitConnectionOf("D1");
    finish();
    EXPECT_EQ(contentOf(data + "/flashed"), rockchipImage);
}

TEST_F(RockchipUpdateTest, ADeviceThatIsWellAgainNeedsNoMoreOfIt) {
    // No loader turns up, so the update ends with its note and its work files kept for another
    // try. The device's return under its own name shows that the flash is no longer needed, and
    // both are cleared away.
    loadersAfterReboot.clear();
    begin();
    awaitUpdater();
    EXPECT_TRUE(hasWorkFiles());
    connectDevice();
    clock.advance(2s);
    EXPECT_FALSE(updates.steps.unfinished.product() || hasWorkFiles());
}

TEST_F(RockchipUpdateTest, ADeviceThatIsWellButHasLostItsNumberIsTheSame) {
    loadersAfterReboot.clear();
    begin();
    awaitUpdater();
    clock.advance(2s);
    // A new number alone proves nothing, as another device might have been plugged in. The note is
    // given up when the device's report of its data has come, and not before.
    connectDevice("D2");
    EXPECT_TRUE(updates.steps.unfinished.product()) << "it may be another one";
    reportDeviceData(false, false);
    EXPECT_FALSE(updates.steps.unfinished.product() || hasWorkFiles());
}

TEST_F(RockchipUpdateTest, TheCardNoLongerUrgesWhenTheDeviceWorks) {
    // Copied before anything changes, then noted by hand as unfinished. No tool has run here, so
    // the card can come from the note alone.
    const UpdateProduct product = updates.pendingUpdates().constFirst();
    device.unplug();
    clock.advance(1s);
    updates.steps.unfinished.begin(product, {});
    updates.resume();
    clock.advance(6s);
    ASSERT_TRUE(notice().contains("must be finished"));
    connectDevice();
    EXPECT_TRUE(waitUntil([&] { return notice().isEmpty(); }));
}

TEST_F(RockchipUpdateTest, OnlyTheDeviceItselfEndsItsUnfinishedFlash) {
    UnfinishedFlash &unfinished = updates.steps.unfinished;
    const UpdateProduct product{.platform = "soc"};
    // Notes are kept for each device side by side. The steps go: another, this one; `endFor`
    // removes this one and answers true, then false as nothing is left to remove; this one is
    // noted again; `end()` without a name removes this latest note, so the product of "another" is
    // still there until it is ended by name.
    unfinished.begin(product, "another");
    unfinished.begin(product, "this one");
    preferences.clear(); // as for a device that is new here
    EXPECT_TRUE(unfinished.endFor("this one"));
    EXPECT_FALSE(unfinished.endFor("this one"));
    unfinished.begin(product, "this one");
    unfinished.end();
    EXPECT_EQ(unfinished.product(), product);
    EXPECT_TRUE(unfinished.endFor("another"));
    EXPECT_FALSE(unfinished.product());
}

TEST_F(RockchipUpdateTest, AnImageThatTheChipHasRefusedIsFetchedAnew) {
    installRockchipTool(data, "exit 1");
    // Whatever the tool has refused, a good image from the server replaces it: the third round
    // must write "RKFW mended" and not the kept first image. The page in the second round is no
    // image and must not reach the chip, so `flashed` still holds the first image after it.
    for (const QByteArray content : {rockchipImage, "<html>", "RKFW mended"}) {
        server.answers["/soc"] = WebServer::page(content);
        update();
        clock.advance(6s); // and it is offered again
        EXPECT_EQ(contentOf(data + "/flashed"), content == "<html>" ? QByteArray(rockchipImage) : content);
    }
}

TEST_F(RockchipUpdateTest, ADeviceThatTellsDuringTheDownloadThatItHasThisVersionIsLeftAlone) {
    // Keeps the download from getting anywhere until the device's report has been dealt with. The
    // order matters: were the server released first, the device could be restarted before it has
    // said that it already has 9.0.
    server.pauseAccepting();
    begin();
    device.sendLine(versionReport("RK", "9.0"));
    ASSERT_TRUE(waitUntil([&] { return pending().isEmpty(); }));
    server.resumeAccepting();
    awaitUpdater();
    EXPECT_EQ(panels.updatingMessage.value(), "Update Cancelled");
    finish();
    EXPECT_FALSE(hasRebooted || updates.isShowingAnything);
}

TEST_F(RockchipUpdateTest, AnUpdateThatTheDeviceNeedsGoesOnThoughALaterOneIsOutMeanwhile) {
    // Copied while 9.0 is on offer, because the check below replaces the offer with 9.1. The
    // update then runs with the product that was accepted, not with the one that is pending.
    const UpdateProduct accepted = updates.pendingUpdates().constFirst();
    publish(server, {"soc"}, "9.1");
    awaitCheck([this] { updates.checkForUpdates(); });
    server.pauseAccepting();
    updates.steps.start(accepted);
    // The server is released only after the device's version report has been handled. Without this
    // wait the update could finish before the report arrives, and the test would pass without
    // having tried anything.
    bool isTold = false;
    QObject::connect(&sync, &DeviceSync::deviceVersionDataUpdated, &updates, [&] { isTold = true; });
    device.sendLine(versionReport());
    ASSERT_TRUE(waitUntil([&] { return isTold; }));
    server.resumeAccepting();
    finish();
    EXPECT_TRUE(hasRebooted);
}

TEST_F(RockchipUpdateTest, WhatWasJustInstalledIsNotOfferedAgainToADeviceThatHasLostItsNumber) {
    update();
    clock.advance(3s);
    connectDevice("D2");
    reportDeviceData(false, false);
    stayConnected(2s);
    awaitCheck([this] { device.sendLine(versionReport()); });
    EXPECT_THAT(pending(), ElementsAre());
}

TEST_F(RockchipUpdateTest, TheVersionThatIsNotedIsTheOneThatWasWritten) {
    installRockchipTool(data, "exit 1");
    update();
    installRockchipTool(data);
    EXPECT_EQ(versionAfterRepeat("soc"), "9.0");
}

TEST_F(RockchipUpdateTest, TheLoaderIsAwaitedForHalfAMinuteFromWhenTheMessageHasGone) {
    loadersAfterReboot.clear();
    // Holds back the message to the device. The 60 s that follow are twice the half minute allowed
    // for the loader, so if the count began any earlier, the update would have given up by the
    // time the message goes out.
    hub.beginRecording();
    begin();
    const Clock::Duration later = clock.elapsed() + 60s;
    ASSERT_TRUE(waitUntil([&] { return clock.elapsed() > later; }));
    EXPECT_FALSE(hasRebooted);
    hub.endRecording();
    awaitUpdater();
    // Two looks come before the restart, one ahead of the download and one after it, to find
    // loaders that are already there. The other 30 are the half minute of waiting, one look for
    // each second.
    EXPECT_EQ(calls(), QList<QByteArray>(2 + 30, "ld"));
    EXPECT_TRUE(hasRebooted && isAtDeviceScan());
}

// Tries a foreign loader at three moments: before the update, after the download and after the
// restart. The first two must end before the device is told anything; in the third it has left
// already, but the tool must not write while it is unclear which loader is the right one.
TEST_F(RockchipUpdateTest, OnlyTheDeviceThatHasBeenRestartedIsWritten) {
    const auto tell = [&](const char *when) {
        EXPECT_TRUE(notice().contains("Please unplug that one")) << when;
        EXPECT_FALSE(calls().contains("uf soc")) << when;
    };
    writeFile(data + "/loaders", rockchipLoader);
    update();
    tell("there before");
    QFile::remove(data + "/loaders");

    server.pauseAccepting();
    begin();
    ASSERT_TRUE(waitUntil([&] { return QFile::exists(data + "/calls"); }));
    writeFile(data + "/loaders", rockchipLoader);
    server.resumeAccepting();
    finish();
    tell("there after the download");
    EXPECT_FALSE(hasRebooted);
    QFile::remove(data + "/loaders");

    // Two loaders at once: one may be the restarted device, yet nothing tells which.
    loadersAfterReboot = QByteArray(rockchipLoader).repeated(2);
    update();
    clock.advance(6s);
    tell("there after the restart");
    EXPECT_TRUE(hasRebooted);
    // A single loader was refused at the start of this test. Now it is accepted, as the device has
    // been restarted and its flash is still to be finished.
    writeFile(data + "/loaders", rockchipLoader);
    update();
    EXPECT_EQ(contentOf(data + "/flashed"), rockchipImage);
}

TEST_F(RockchipUpdateTest, ADeviceThatWasExchangedDuringTheDownloadIsLeftAlone) {
    server.answers["/android_RK"] = WebServer::page(packageOf("x"));
    for (const std::string platform : {"soc", "android_RK"}) {
        server.pauseAccepting();
        const QString name = QString::fromStdString(platform);
        updates.steps.start({.platform = name, .downloadUrl = server.address("/" + name)});
        connectOtherDevice();
        // Empties what was written to the new device while it connected, so that the check below
        // sees just what the update itself sends.
        device.takeWritten();
        server.resumeAccepting();
        awaitUpdater();
        EXPECT_TRUE(panels.updatingSubMessage.value().contains("exchanged")) << platform;
        EXPECT_FALSE(hasRebooted || device.takeWritten().contains("ApkFileData")) << platform;
        finish();
        connectDevice();
    }
    // Neither device was told to restart, so there is nothing to be finished and no card may come
    // up later.
    EXPECT_FALSE(updates.steps.unfinished.product());
}

TEST_F(RockchipUpdateTest, ADeviceThatLeftTheLinkWhileTheScreenWasLockedIsAwaited) {
    server.pauseAccepting();
    begin();
    sleepAndLock.setLocked(true);
    loseDevice();
    server.resumeAccepting();
    device.plug();
    // Ten minutes pass with the screen locked and 40 s more once it is unlocked, before the
    // connection is waited for. Neither may end the update, since the link was down for a reason
    // other than the device's absence.
    const Clock::Duration later = clock.elapsed() + 10min;
    ASSERT_TRUE(waitUntil([&] { return clock.elapsed() > later; }));
    sleepAndLock.setLocked(false);
    const Clock::Duration muchLater = clock.elapsed() + 40s;
    ASSERT_TRUE(waitUntil([&] { return clock.elapsed() > muchLater; }));
    awaitConnectionOf("D1");
    finish();
    EXPECT_EQ(contentOf(data + "/flashed"), rockchipImage);
}

TEST_F(RockchipUpdateTest, ADeviceWithoutANameIsTheSameUntilItLeavesTheBus) {
    // Without a name, the stay on the bus is all that identifies a device. A reset of the link
    // leaves it in its place, so the update goes on; unplugging and plugging makes it another one,
    // even though it is the same object here, and it is not restarted.
    for (const bool isExchanged : {false, true}) {
        loseDevice();
        device.plug();
        awaitConnectionOf("");
        server.pauseAccepting();
        updates.steps.start({.platform = "soc", .downloadUrl = server.address("/soc")});
        if (isExchanged) {
            device.unplug();
            device.plug();
        } else {
            link.resetConnection();
        }
        // The old connection has to be seen to end first, or the wait below could be satisfied by
        // it.
        ASSERT_TRUE(waitUntil([&] { return !link.isConnected(); }));
        awaitConnectionOf("");
        server.resumeAccepting();
        awaitUpdater();
        EXPECT_EQ(hasRebooted, !isExchanged);
        finish();
        hasRebooted = false;
        QFile::remove(data + "/loaders");
    }
}

TEST_F(RockchipUpdateTest, AListOfLoadersThatFailsOnceOrHangsIsAskedForAgain) {
    UsbDevice loader(bus, {.vendor = 0x2207, .product = 0x350A});
    loader.plug();
    settle();
    // Each mishap happens once, because `mkdir` succeeds just the first time. The first `ld` makes
    // `failed` and kills itself; later ones find the folder and go on. When `loaders` exists,
    // which is after the restart, the next `ld` makes `hanging` and sleeps; the one after that
    // answers as usual.
    installScript(data + "/upgrade_tool",
                  contentOf(data + "/upgrade_tool").replace("ld) ", R"(ld) mkdir "$F/failed" && kill -9 $$
                  [ -e "$F/loaders" ] && mkdir "$F/hanging" && sleep 1000
                  )"));
    begin();
    ASSERT_TRUE(waitUntil([&] { return QFile::exists(data + "/hanging"); }));
    // Carries the test clock past the time that the hanging list is given; the script itself would
    // sleep for 1000 real seconds.
    clock.sleep(15s);
    finish();
    EXPECT_EQ(contentOf(data + "/flashed"), rockchipImage);
}

TEST_F(RockchipUpdateTest, NothingBeginsWithoutRoomForTheToolAndForTheNoteOfIt) {
    {
        const FullDisk disk(1 << 20);
        update();
    }
    EXPECT_TRUE(notice().contains("no room on the disk"));
    EXPECT_FALSE(hasRebooted);

    // Nothing can be created under `/proc`, not even by root, so the note cannot be stored.
    // `begin` has to say so and must not keep the note in memory either, as a restarted program
    // would know nothing of it.
    Preferences readOnly("/proc/preferences");
    UnfinishedFlash unfinished(readOnly);
    EXPECT_FALSE(unfinished.begin({.platform = "soc"}, "D1") || unfinished.product());
}

TEST_F(RockchipUpdateTest, WhatAHangingToolHasLeftIsOfferedAgain) {
    installRockchipTool(data, untilReleased);
    begin();
    ASSERT_TRUE(waitUntil([&] { return QFile::exists(data + "/writing"); }));
    // `go-on` is not touched in this test, so the tool ends only because the program loses
    // patience with it.
    clock.sleep(6min);
    awaitUpdater();
    EXPECT_FALSE(updates.steps.isFlashing());
    clock.advance(8s);
    EXPECT_TRUE(notice().contains("must be finished"));
}

TEST_F(RockchipUpdateTest, AToolHangsOnlyWhenItHasHadNoDeviceForMinutes) {
    // Descriptor 3 keeps `usb/1` open for as long as the script runs, as a real tool keeps its
    // device open. The run below is given `data/usb` as the folder of the bus. The file has to
    // exist before the tool starts, or the redirection fails and ends the script.
    installRockchipTool(data, R"(exec 3<"$F/usb/1"; )" + QByteArray(untilReleased));
    writeFile(data + "/usb/1", "");
    const Tool tool{data + "/upgrade_tool", data};
    UpdateRun run({main, clock, preferences, link, usb, hub, sync, quitting, DeviceAccess::isGranted, data + "/usb"},
                  {});
    std::atomic<bool> hasEnded = false;
    worker.post([&] {
        run.use(tool, {"uf", "/dev/null"}, [](const QString &) {});
        hasEnded = true;
    });
    ASSERT_TRUE(waitUntil([&] { return QFile::exists(data + "/writing"); }));
    clock.sleep(6min);
    // Real time, for the worker to notice that the clock has moved. Without it, the check would
    // pass simply because nobody had looked yet.
    std::this_thread::sleep_for(100ms);
    EXPECT_FALSE(hasEnded) << "it may write a large partition without a word";
    // The new file has the old name, but the tool's descriptor still belongs to the deleted one.
    // So the tool counts as having no device, and another 6 minutes of silence end it.
    QFile::remove(data + "/usb/1");
    writeFile(data + "/usb/1", "");
    clock.sleep(6min);
    EXPECT_TRUE(waitUntil([&] { return hasEnded.load(); })) << "what has come back is no longer in its hands";
}

TEST_F(RockchipUpdateTest, ASkippedFlashIsOfferedAgainWhenItsDeviceIsBackAndNotWhenAnotherLeaves) {
    installRockchipTool(data, "exit 1");
    UsbDevice loader(bus, {.vendor = 0x2207, .product = 0x350A});
    loader.plug();
    update();
    clock.advance(6s);
    ASSERT_TRUE(notice().contains("must be finished"));
    // After this the loader is still plugged in, and yet the card stays away, also when the other
    // device leaves. Just the loader's own departure and return bring it back.
    updates.skip();
    connectOtherDevice();
    EXPECT_TRUE(updates.steps.unfinished.product());
    device.unplug();
    clock.advance(10s);
    EXPECT_FALSE(updates.isShowingAnything);

    loader.unplug();
    clock.advance(10s);
    EXPECT_FALSE(updates.isShowingAnything);
    loader.plug();
    clock.advance(10s);
    EXPECT_TRUE(notice().contains("must be finished"));
}

class MediaTekUpdateTest : public UpdateTest {
protected:
    // Each file of the package leads to its own step: boot and super are written together,
    // userdata is erased and not written, and the preloader goes to both boot partitions. What the
    // device was sent while it connected is thrown away at the end, so that tests see only the
    // update's messages.
    MediaTekUpdateTest() {
        server.answers["/soc_MT"] = WebServer::page(zipOf({{"fw/boot.img", "boot"},
                                                           {"fw/super.img", sparse},
                                                           {"fw/userdata.img", "data"},
                                                           {"fw/preloader.bin", "EMMC_BOOT"}}));
        installMediaTekTool(data);
        offer({"soc_MT"}, "MT_Velmora");
        device.takeWritten();
    }

    // What the panel says in the end, after which the program looks for the device.
    QString outcome() {
        // Started directly and not through the offer, so that it can be called again and again
        // with different answers and tools. The text is read before the clock moves, since 2 s
        // later the program has gone on to look for the device.
        updates.steps.start({.platform = "soc_MT", .downloadUrl = server.address("/soc_MT")});
        settle();
        const QString text = panels.mtkTitle.value() + ": " + panels.mtkSub.value();
        clock.advance(2s);
        EXPECT_TRUE(isAtDeviceScan());
        EXPECT_FALSE(preferences.value<bool>("isMtSocUpdating"));
        return text;
    }

    // Set before the constructor's body runs, which packs it into the answer of the server.
    const QByteArray sparse = QByteArray::fromHex("3AFF26ED 01000000 1C000C00 04000000 02000000 01000000 00000000"
                                                  "C2CA0000 02000000 10000000 66696C6C");
};

TEST_F(MediaTekUpdateTest, TheDeviceIsHandedOverAndTheToolGetsItsSteps) {
    installMediaTekTool(data, untilReleased);
    QList<double> progress;
    // The subscription lasts as long as this object does; if it were dropped, `progress` would
    // stay empty.
    const auto watch = panels.mtkProgress.addNotifier([&] { progress += panels.mtkProgress; });
    begin();
    ASSERT_TRUE(waitUntil([&] { return shown.contains("Device connected"); }));
    EXPECT_THAT(device.takeWritten().toStdString(), testing::ContainsRegex("MTKFirmwareData.*HostClosingData"));
    EXPECT_FALSE(link.requestServerStart("test"));
    EXPECT_FALSE(quit());
    // Drops what was reported up to the hand-over, so that the first value checked below belongs
    // to the writing.
    progress.clear();
    touch("go-on");
    finish();
    EXPECT_FALSE(tables.unsent.fetchAll("D1").isEmpty()) << "the tool has erased what the device held";

    EXPECT_THAT(calls(), ElementsAre("w boot,super boot.img,super.img.raw.img --preloader preloader.bin", "e userdata",
                                     "w preloader preloader.bin --parttype boot1",
                                     "w preloader preloader.bin --parttype boot2", "da reboot"));
    // The four bytes of boot are followed by the eight that super.img unpacks to, so the tool was
    // given the raw image and not the packed one.
    EXPECT_EQ(contentOf(data + "/flashed"), "bootfillfill");
    EXPECT_THAT(shown, ElementsAre("Preparing update…", "Downloading firmware…", "Preparing firmware…",
                                   "Waiting for device", "Device connected", "Updating device…", "Update complete"));
    // The summands follow the order of the five calls. Writing counts 4 bytes of boot and 8 of the
    // unpacked super, 12 in all, and each preloader step counts the 9 bytes of "EMMC_BOOT". Half
    // of boot is 2, so the first value is 2 / 31.6, about 0.063.
    EXPECT_DOUBLE_EQ(progress.value(0), 2 / (12 + 0.6 + 9 + 9 + 1)) << "half of boot, among all steps";
    EXPECT_TRUE(std::ranges::is_sorted(progress));
    EXPECT_TRUE(isAtDeviceScan());
    connectDevice();
    EXPECT_TRUE(link.isConnected());
}

TEST_F(MediaTekUpdateTest, ABadPackageOrAMissingToolFailsBeforeTheHandOver) {
    const std::pair<QByteArray, QString> cases[] = {
        {"404 Not Found\r\n\r\n", "Update failed: Download failed (HTTP 404)"},
        {WebServer::page("<html>"), "Update failed: Extract failed: Unrecognized archive format"},
        {WebServer::page(zipOf({{"readme", "x"}})), "Firmware files not found in the package"},
        {WebServer::page(zipOf({{"userdata.img", "x"}})), "No flashable partitions found"},
        {WebServer::page(zipOf({{"a.img", sparse.chopped(1)}})), "Update failed: a.img: truncated sparse image"},
    };
    for (const auto &[answer, message] : cases) {
        server.answers["/soc_MT"] = answer;
        // `outcome` joins the title and the text below it, so a message that itself begins with
        // "Update failed" has these words twice here.
        EXPECT_EQ(outcome(), "Update failed: " + message);
    }
    // From here on the requests show whether the package was asked for. A missing tool has to be
    // noticed before the download, not after it.
    server.requests.clear();
    QFile::remove(data + "/mtk/mtk");
    EXPECT_EQ(outcome(), "Update failed: Flasher missing from app");
    EXPECT_FALSE(hasWorkFiles());
    EXPECT_THAT(server.asked(), Not(Contains("/soc_MT")));
    EXPECT_FALSE(device.takeWritten().contains("MTKFirmwareData") || QFile::exists(data + "/calls"));
}

TEST_F(MediaTekUpdateTest, AStepCountsOnlyWhenTheToolSaysSoAndTheLinkIsResumedEitherWay) {
    // The first tool exits with 0 but does not report what is expected, the second names its
    // failure on the standard output, and the third on the error output before it kills itself,
    // leaving `session` behind.
    const std::pair<QByteArray, QString> cases[] = {
        {"echo 'Wrote boot'; echo 'Wrote super, 100%'; exit 0", "Write partitions failed (exit code 0)"},
        {"echo 'Failed to write boot'", "Failed to write boot"},
        {"touch session; echo 'USBError(19)' >&2; kill -9 $$", "USBError(19)"},
    };
    for (const auto &[writing, message] : cases) {
        installMediaTekTool(data, writing);
        EXPECT_EQ(outcome(), "Update failed: " + message);
    }
    server.answers.remove("/soc_MT");
    // This tool fails if `session` is still there, so its success shows that a new try does not
    // inherit what the killed tool left. With the answer gone from the server, the package can
    // come only from the earlier tries.
    installMediaTekTool(data, "[ ! -e session ] || exit 1");
    EXPECT_EQ(outcome(), "Update complete: ") << "the package is there for the next try, and no more";
    connectDevice();
    EXPECT_TRUE(link.isConnected());
    settle();
    EXPECT_FALSE(hasWorkFiles());
}

TEST_F(MediaTekUpdateTest, TheVersionThatIsNotedIsTheOneThatWasWritten) {
    device.onLine = [this](const QByteArray &line) {
        if (line.contains("MTKFirmwareData"))
            device.unplug();
    };
    installMediaTekTool(data, "echo 'Failed to write boot'");
    update();
    installMediaTekTool(data);
    // Plugged in after the failed first try, so that the repeated update finds the chip already
    // waiting for its firmware.
    UsbDevice loader(bus, {.vendor = 0x0E8D, .product = 0x0003});
    loader.plug();
    EXPECT_EQ(versionAfterRepeat("soc_MT"), "9.0");
}

TEST_F(MediaTekUpdateTest, WhileAnotherChipWaitsForFirmwareTheDeviceIsNotRestarted) {
    // Has the same ids as the loaders in these tests, so the bus cannot tell it from the device's
    // own chip. The refusal has to come before the message to the device, which would otherwise be
    // erased or left waiting for nothing.
    UsbDevice telephone(bus, {.vendor = 0x0E8D, .product = 0x0003});
    telephone.plug();
    settle();
    EXPECT_TRUE(outcome().contains("Please unplug that one"));
    EXPECT_FALSE(device.takeWritten().contains("MTKFirmwareData") || QFile::exists(data + "/calls"));
}

TEST_F(MediaTekUpdateTest, NoToolWaitsForEverForADeviceThatDoesNotComeNorWritesToAnother) {
    UsbDevice telephone(bus, {.vendor = 0x0E8D, .product = 0x0003});
    const auto replug = [&] {
        device.unplug();
        device.plug();
    };
    const auto unplug = [&] { device.unplug(); };
    const auto plugAnother = [&] { telephone.plug(); };
    // The device ignores the order, comes back as it was, leaves for good, or stays while another
    // chip appears. The last case has to remain last: nobody unplugs the telephone again, and a
    // further round would be refused at its start.
    const std::pair<std::function<void()>, QString> cases[] = {
        {[] {}, "has not gone into its update mode"},
        {replug, "has not gone into its update mode"},
        {unplug, "has not gone into its update mode"},
        {plugAnother, "Please unplug that one"},
    };
    for (const auto &[happens, message] : cases) {
        touch("no-loader");
        begin();
        ASSERT_TRUE(waitUntil([&] { return panels.mtkTitle.value() == "Waiting for device" && calls().size() == 1; }));
        happens();
        ASSERT_TRUE(waitUntil([&] {
            // Each look moves the test clock on by a second, so the whole time limit passes
            // quickly, whatever its length.
            clock.sleep(1s);
            return panels.mtkTitle.value() == "Update failed";
        }));
        EXPECT_TRUE(panels.mtkSub.value().contains(message)) << panels.mtkSub.value().toStdString();
        EXPECT_FALSE(QFile::exists(data + "/flashed"));
        // The next round waits for exactly one call, which a leftover one would spoil.
        QFile::remove(data + "/calls");
        clock.advance(2s);
        ASSERT_TRUE(isAtDeviceScan());

        device.unplug();
        clock.advance(1s);
        connectDevice();
        reportDeviceData(true, true);
        stayConnected(2s);
        ASSERT_TRUE(waitUntil([&] { return pending() == QStringList{"soc_MT"}; })) << "it can be repeated";
        device.takeWritten();
    }
}

TEST_F(MediaTekUpdateTest, AnotherAccessoryThatStaysIsNotTakenForTheDeviceThatRestarts) {
    UsbDevice other(bus, UsbDevice::accessory), loader(bus, {.vendor = 0x0E8D, .product = 0x0003});
    other.plug();
    settle();
    touch("no-loader");
    begin();
    ASSERT_TRUE(waitUntil([&] { return panels.mtkTitle.value() == "Waiting for device" && calls().size() == 1; }));
    device.unplug();
    loader.plug();
    std::this_thread::sleep_for(300ms); // several looks at the bus
    // Lets the tool find its device, now that the program has had time to mistake `other` for it.
    QFile::remove(data + "/no-loader");
    finish();
    EXPECT_THAT(shown, Contains("Update complete"));

    clock.advance(10s);
    EXPECT_EQ(other.takeWritten(), "") << "its data would replace all that is left of the erased one's";
    EXPECT_TRUE(as<BluetoothScanScreen>().connectionStatusText.value().contains("plug it in again"));
    // Unplugging and plugging by hand is the person's word that this device is meant. Until then
    // it is sent nothing; afterwards it is greeted as any other, and the stored note of its port
    // is emptied.
    other.unplug();
    other.plug();
    clock.advance(5s);
    EXPECT_NE(other.takeWritten(), "");
    other.send(R"({"method":"update","dataType":"DeviceIdentity","deviceIdentity":"D9"})"
               "\n");
    settle();
    EXPECT_EQ(preferences.value<QString>(UpdateRun::otherPorts), "") << "the next start would wait for the first again";
}

TEST_F(MediaTekUpdateTest, ATelephoneThatIsPluggedInWhileTheToolErasesWithoutAWordEndsNothing) {
    writeFile(data + "/usb/1", "");
    // Rewrites the erase step so that it holds the device's file open and says nothing until
    // `go-on`. The closing semicolon lets the rest of the original step follow.
    const QByteArray erasing = R"(e*) exec 3<"$F/usb/1"; )" + QByteArray(untilReleased) + ';';
    installScript(data + "/mtk/mtk", contentOf(data + "/mtk/mtk").replace("e*) ", erasing));
    UpdateRun run({main, clock, preferences, link, usb, hub, sync, quitting, DeviceAccess::isGranted, data + "/usb"},
                  {.platform = "soc_MT", .downloadUrl = server.address("/soc_MT")});
    QString last;
    const auto report = [&](MtkStage, const QString &message, double) { last = message; };
    // `last` is written on the worker and read here after this flag has been seen, which keeps the
    // two from overlapping.
    std::atomic<bool> hasEnded = false;
    worker.post([&] {
        MtkSocFirmwareUpdateService(run, report, [](const QString &) {}).runUpdate();
        hasEnded = true;
    });
    ASSERT_TRUE(waitUntil([&] { return QFile::exists(data + "/writing"); }));
    device.unplug();
    UsbDevice telephone(bus, {.vendor = 0x04E8, .product = 0x6860});
    telephone.plug();
    // Twice 70 s make 140 s of silence on the test clock, with real pauses between so that the
    // worker can look at the bus. The tool still holds its device, so neither the silence nor the
    // telephone may end it.
    for (int minute = 0; minute < 2; ++minute) {
        std::this_thread::sleep_for(200ms);
        clock.sleep(70s);
    }
    std::this_thread::sleep_for(200ms);
    touch("go-on");
    ASSERT_TRUE(waitUntil([&] { return hasEnded.load(); }));
    EXPECT_EQ(last, "Update complete");
}

TEST_F(MediaTekUpdateTest, AToolThatStillWaitsForTheDeviceMayBeEnded) {
    touch("no-loader");
    begin();
    ASSERT_TRUE(waitUntil([&] { return QFile::exists(data + "/calls"); }));
    // Allowed here, unlike during the writing: the tool has not found its device yet, so nothing
    // is left half written. The single call below shows that no further step was begun.
    EXPECT_TRUE(quit());
    settle(); // the updater has ended
    EXPECT_EQ(calls().size(), 1);
}

TEST_F(MediaTekUpdateTest, WhoPullsTheCableDuringTheDownloadStillSeesWhatTheUpdateWaitsFor) {
    TestWindow window(*this);
    touch("no-loader");
    // The cable has to be pulled while the download is still held up, so that the device search is
    // already on the screen when the update comes to wait for the device. The window is asked for
    // the text, as it could be set and still be hidden behind that screen.
    server.pauseAccepting();
    begin();
    device.unplug();
    ASSERT_TRUE(waitUntil([&] { return isAtDeviceScan(); }));
    server.resumeAccepting();
    EXPECT_TRUE(waitUntil([&] { return window.find("Power off the device, then connect it via USB."); }));
    QFile::remove(data + "/no-loader");
    finish();
    EXPECT_THAT(shown, Contains("Update complete"));
}

TEST_F(MediaTekUpdateTest, WithoutTheUdevRuleNeitherChipIsToldToRestartAndThePersonLearnsWhy) {
    installRockchipTool(data);
    // The function that answers whether the device may be opened says no to everything. Both
    // updates share this run, one after the other on the worker.
    UpdateRun run({main, clock, preferences, link, usb, hub, sync, quitting, [](auto) { return false; }},
                  {.downloadUrl = server.address("/soc_MT")});
    QString mediaTekMessage, rockchipMessage;
    worker.post([&] {
        const auto quiet = [](const QString &) {};
        const auto noteMessage = [&](auto, const QString &message, auto) { mediaTekMessage = message; };
        const auto note = [&](auto, const QString &message, auto) { rockchipMessage = message; };
        MtkSocFirmwareUpdateService(run, noteMessage, quiet).runUpdate();
        SocFirmwareUpdateService(run, note, quiet).runUpdate();
    });
    settle();
    EXPECT_TRUE(mediaTekMessage.contains("udev rule") && rockchipMessage.contains("udev rule"));
    // Both chips' orders, "SOCFirmwareData" and "MTKFirmwareData", end in this word, so one check
    // covers the two.
    EXPECT_FALSE(device.takeWritten().contains("FirmwareData"));
}

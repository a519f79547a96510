/*
 * Tests the mouse firmware updater against a simulated USB controller and a local web server. Some
 * tests go through the update card as a person would, from the offer to the end of the dialog;
 * others run the updater alone through lastReport() and judge its final message. Both share the
 * controller, whose mode, quirks and flash carry over from one run to the next, and the work files
 * in the data folder, from which an interrupted update can be finished. Where a test changes both
 * quirks and mode, the quirks come first, so that they hold when the controller appears in its new
 * mode.
 */
#include "device/VirtualMouse.h"
#include "Updates/Mouse/MouseFirmwareUpdate.h"
#include "UpdateTest.h"

using Mode = VirtualMouse::Mode;

class MouseUpdateTest : public UpdateTest {
protected:
    MouseUpdateTest() : UpdateTest({{"mouseBootloaderCommand", VirtualMouse::bootloaderCommand}}) {
        // The image is ready here, as the members are initialised before the constructor's body
        // runs.
        server.answers["/mouse"] = WebServer::page(image);
        installRockchipTool(data);
    }

    // Runs the updater by itself, and returns its last report.
    QString lastReport(const QString &command = VirtualMouse::bootloaderCommand, bool hasRule = true) {
        // hasRule decides what the updater is told about the udev rule; with false it has to stop
        // before it sends anything.
        UpdateRun run({main, clock, preferences, link, usb, hub, sync, quitting, [=](auto) { return hasRule; }},
                      {.platform = "mouse", .downloadUrl = server.address("/mouse")});
        QString last;
        const auto report = [&](UpdateStage stage, const QString &message) {
            last = UpdatePanels::titleOf(stage) + ": " + message;
        };
        // The posted job refers to locals of this method, so settle() has to see it through before
        // they go out of scope.
        worker.post([&] { MouseFirmwareUpdate(run, command, report, [](auto) {}).runUpdate(); });
        settle();
        EXPECT_FALSE(preferences.value<bool>("isMouseUpdating"));
        return last;
    }

    VirtualMouse controller;
    // 1000 bytes of image and 24 bytes of 0xFF make the 1024 that the flash is expected to hold.
    // The order matters, since flashed is built from image.
    const QByteArray image = noise(1000), flashed = image + QByteArray(24, char(0xFF));
    const QString success = "Update Successful: The Mouse has been updated successfully.";
};

TEST_F(MouseUpdateTest, TheFlashHoldsTheImageAndTheNextUpdateIsOffered) {
    offer({"soc", "mouse"});
    begin();
    // Flash and reports are examined once the updater has ended, but before finish() sends the
    // device's heartbeat and lets the dialog close.
    awaitUpdater();
    EXPECT_EQ(controller.flash(), flashed);
    EXPECT_EQ(controller.mode(), Mode::application);
    // Pins number and order of the reports: three commands, five pieces of the image, and the
    // command that brings the application back. A repeated or additional report fails the test
    // too.
    EXPECT_THAT(controller.reports(), ElementsAre("output 04 b0 07 c0 de 01 00 00", "output 04 80 a0 00 00 00 00 00",
                                                  "output 04 81 ff 00 20 00 00 00", "feature 05 81 ff 10 20 00 00 40",
                                                  "feature 05 81 ff 10 21 00 00 40", "feature 05 81 ff 10 22 00 00 40",
                                                  "feature 05 81 ff 10 23 00 00 40", "feature 05 ff ff 10 24 00 00 18",
                                                  "output 04 85 a0 00 00 00 00 00"));
    finish();
    EXPECT_THAT(shown, ElementsAre("Updating...", "Update Successful"));
    EXPECT_THAT(pending(), ElementsAre("soc"));
    EXPECT_FALSE(hasWorkFiles());
    EXPECT_EQ(tables.deviceVersions.fetchVersions(*constants.currentUserId())->mouseVersion, "9.0")
        << "after a restart";
}

TEST_F(MouseUpdateTest, OneThatWasCutShortIsOfferedAndFinishedWithoutTheNetwork) {
    // Losing the controller at page 2 leaves it half written, with the image still among the work
    // files.
    controller.setQuirks({.unpluggedAtPage = 2});
    offer({"mouse"});
    update();
    updates.skip();
    // From here on the server has neither manifest nor image to give, so both the offer and the
    // flash must come from what the first attempt has kept.
    server.answers.clear();
    controller.setQuirks({});
    controller.become(Mode::bootloader);
    updates.checkForUpdates();
    ASSERT_TRUE(waitUntil([&] { return pending() == QStringList{"mouse"}; }));
    update();
    EXPECT_EQ(controller.flash(), flashed);
    EXPECT_FALSE(updates.isShowingAnything || hasWorkFiles());
}

TEST_F(MouseUpdateTest, TheVersionThatIsNotedIsTheOneThatWasWritten) {
    controller.setQuirks({.unpluggedAtPage = 2});
    offer({"mouse"});
    update();
    controller.setQuirks({});
    controller.become(Mode::bootloader);
    // 9.1 comes out while the kept image is still that of 9.0. The repeat writes the kept one, so
    // 9.0 must be noted; noting 9.1 would hide the newer version from the last check.
    publish(server, {"mouse"}, "9.1");
    awaitCheck([this] { updates.checkForUpdates(); });
    update();
    EXPECT_EQ(controller.flash(), flashed);
    EXPECT_EQ(updates.installedVersions().mouse, "9.0");
    awaitCheck([this] { updates.checkForUpdates(); });
    EXPECT_THAT(pending(), ElementsAre("mouse"));
}

TEST_F(MouseUpdateTest, AMouseThatWorksAgainNeedsNoMoreOfItsImage) {
    controller.setQuirks({.unpluggedAtPage = 2});
    offer({"mouse"});
    update();
    // The mouse that works is a neighbour, while the half-written one is still in its bootloader,
    // so the image has to be kept.
    controller.setQuirks({.neighbour = Mode::application});
    controller.become(Mode::bootloader);
    awaitCheck([this] { updates.checkForUpdates(); });
    EXPECT_TRUE(hasWorkFiles()) << "it is another one that works";
    controller.setQuirks({});
    controller.become(Mode::application);
    updates.checkForUpdates();
    EXPECT_TRUE(waitUntil([&] { return !hasWorkFiles(); }));
}

TEST_F(MouseUpdateTest, AControllerInItsBootloaderIsOfferedItsFirmwareWhateverItsVersion) {
    controller.become(Mode::bootloader);
    startAtHome();
    publish(server, {"mouse"});
    // An unknown version can't be compared with the published one; the offer has to come from the
    // controller being in its bootloader.
    device.sendLine(versionReport().replace(R"("mouseVersion":"1.0")", R"("mouseVersion":"unknown")"));
    ASSERT_TRUE(waitUntil([&] { return pending() == QStringList{"mouse"}; }));
    update();
    EXPECT_EQ(controller.flash(), flashed);
    EXPECT_THAT(pending(), ElementsAre());
}

TEST_F(MouseUpdateTest, ItNeedsNoLinkNorMindsOneThatComesMeanwhile) {
    startAtHome();
    loseDevice();
    // Holds the download back, so that the device connects while the update is surely still at
    // work.
    server.pauseAccepting();
    updates.steps.start({.platform = "mouse", .downloadUrl = server.address("/mouse")});
    device.plug();
    awaitConnectionOf("D1");
    server.resumeAccepting();
    finish();
    EXPECT_EQ(controller.flash(), flashed);
}

TEST_F(MouseUpdateTest, WithoutAControllerItIsCancelledFailsAndIsOfferedAgain) {
    controller.become(Mode::unplugged);
    offer({"mouse"});
    update();
    EXPECT_THAT(shown, ElementsAre("Update Cancelled", "Update Failed"));
    EXPECT_THAT(pending(), ElementsAre("mouse"));
}

TEST_F(MouseUpdateTest, NothingIsSentUnlessAllIsInPlace) {
    EXPECT_TRUE(lastReport("").contains("mouseBootloaderCommand"));
    // Nine hex digits don't make whole bytes, so this command is refused just like the empty one.
    EXPECT_TRUE(lastReport("B007C0DE0").contains("mouseBootloaderCommand"));
    EXPECT_TRUE(lastReport(VirtualMouse::bootloaderCommand, false).contains("udev rule"));
    // Answers that are empty, cut short, or recognisably something else than mouse firmware. "ELF"
    // is a literal of its own because its E is a hex digit and would be read as part of the escape
    // before it.
    for (const QByteArray &answer : {WebServer::page(""), cut(image), WebServer::page("<html>\n"),
                                     WebServer::page(packageOf(image)), WebServer::page(rockchipImage + image),
                                     WebServer::page("\x7F"
                                                     "ELF" +
                                                     image)}) {
        server.answers["/mouse"] = answer;
        EXPECT_TRUE(lastReport().startsWith("Update Failed"));
    }
    server.answers.clear();
    EXPECT_EQ(lastReport(), "Update Failed: Firmware download failed: Bad server response");
    // Covers all the runs above: none of them may have sent the controller even one report.
    EXPECT_THAT(controller.reports(), ElementsAre());
}

TEST_F(MouseUpdateTest, AnImageMayBeginWithAnyBytes) {
    // An image that starts like erased flash is still valid: only known foreign formats are
    // refused, and no particular beginning is demanded.
    const QByteArray padded = QByteArray(256, char(0xFF)) + image;
    server.answers["/mouse"] = WebServer::page(padded);
    EXPECT_EQ(lastReport(), success);
    EXPECT_TRUE(controller.flash().startsWith(padded));
}

TEST_F(MouseUpdateTest, EndsAsTheControllerBehaves) {
    const QString failed = "Update Failed: ", during = failed + "DFU Error during ",
                  otherIsThere =
                      failed + "Another Velmora is plugged in. Please unplug that one, and press UPDATE again.";
    // Each ignored command stops the update at a different step, which shows in the message: B0 on
    // the way to the bootloader, 80 at the initialization, 81 at the erase, 85 on the way back to
    // the application. A neighbour on USB stops it in either mode, one on Bluetooth doesn't.
    const std::pair<VirtualMouse::Quirks, QString> cases[] = {
        {{.refusesOutputReports = true}, success},
        {{.acknowledgesByInputReport = true}, success},
        {{.hasNoStatus = true}, success},
        {{.ignoredCommand = '\xB0'}, during + "Timeout: Device failed to re-appear as DFU/Bootloader"},
        {{.ignoredCommand = '\x80'}, during + "Initialization"},
        {{.ignoredCommand = '\x81'}, during + "Flash Erase"},
        {{.ignoredCommand = '\x85'}, during + "Timeout: Device failed to re-appear as Application"},
        {{.unpluggedAtPage = 2}, failed + "Failed to send Report 0x05"},
        {{.movesForBootloader = true}, success},
        {{.neighbour = Mode::application}, otherIsThere},
        {{.neighbour = Mode::bootloader}, otherIsThere},
        {{.neighbour = Mode::application, .isNeighbourOnBluetooth = true}, success},
    };
    for (const auto &[quirks, report] : cases) {
        controller.setQuirks(quirks);
        // The case before may have left the controller in its bootloader or unplugged, so each one
        // starts from a working application.
        controller.become(Mode::application);
        EXPECT_EQ(lastReport(), report);
    }

    // Half written, it comes back in its bootloader, where it needs no command.
    controller.setQuirks({});
    controller.become(Mode::bootloader);
    EXPECT_EQ(lastReport(""), success);
    EXPECT_EQ(controller.flash(), flashed);
}

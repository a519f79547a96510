/*
 * Tests the update card, the panels of a running update and the About screen together, with a
 * simulated device and a local server. Manifests come from the server and installed versions from
 * the device's reports or the table; the difference between them decides what is offered. Most
 * tests make an offer, press UPDATE with begin() or update(), and then compare the titles shown,
 * the bytes written to the device and the versions stored. The clock is simulated, so waits of
 * minutes are made by advancing it while the device stays connected.
 */
#include "UpdateTest.h"
#include "Views/About/AboutProductScreen.h"
#include "Views/TestWindow.h"

class UpdateDialogTest : public UpdateTest {
protected:
    UpdateDialogTest() : UpdateTest({{"mouseBootloaderCommand", "0123456789"}}) { installRockchipTool(data); }

    QString storedAppVersion() { return updates.installedVersions().deviceApp; }

    AboutProductScreen &openAbout() {
        auto &about = openMenu<AboutProductScreen>("About product");
        // Versions that the device hasn't told are filled in from the manifest while the screen
        // loads, so the texts are final only afterwards.
        EXPECT_TRUE(waitUntil([&] { return !about.isLoading; }));
        return about;
    }
    void check(AboutProductScreen &about) {
        about.checkForUpdate();
        EXPECT_TRUE(waitUntil([&] { return !about.isCheckingForUpdate; }));
    }
};

TEST_F(UpdateDialogTest, TheCardListsWhatAppliesUntilItIsSkippedAndComesBackWithTheNextReport) {
    TestWindow window(*this);
    offer({"soc", "mouse"});
    ASSERT_TRUE(waitUntil([&] { return window.find("UPDATE"); }));
    for (const char *text : {"Mouse Update Available", "Please update in sequence", "Wakes up faster", "Device V 9.0"})
        EXPECT_TRUE(window.find(text)) << text;

    // Presses again and again until a press is taken. That "Home Screen" is enabled again shows
    // that the card no longer covers the window.
    EXPECT_TRUE(waitUntil([&] { // it has opened by itself, and takes no press at first
        if (updates.isShowingAnything)
            window.click("Skip");
        return !window.find("UPDATE") && window.find("Home Screen")->isEnabled();
    }));

    publish(server, {"mouse"});
    // A report from the device is enough to bring back the card that was skipped; nobody asks for
    // a check.
    device.sendLine(versionReport());
    EXPECT_TRUE(waitUntil([&] { return window.find("Current Mouse Version V 1.0"); }));
}

TEST_F(UpdateDialogTest, AnOpenCardFollowsWhatTheDeviceTellsAndGoesWhenNothingIsLeft) {
    startAtHome();
    // Both are published, but the app is held back until the chip is up to date: first only soc is
    // pending, after firmware 9.0 only android_RK, and after app 9.0 nothing. offer() can't be
    // used here, since it would wait for two pending updates at once.
    publish(server, {"soc", "android_RK"});
    device.sendLine(versionReport());
    EXPECT_TRUE(waitUntil([&] { return pending() == QStringList{"soc"}; }));
    device.sendLine(versionReport("RK", "9.0"));
    EXPECT_TRUE(waitUntil([&] { return pending() == QStringList{"android_RK"}; }));
    device.sendLine(versionReport("RK", "9.0").replace(R"("androidVersion":"1.0")", R"("androidVersion":"9.0")"));
    EXPECT_TRUE(waitUntil([&] { return !updates.isShowingAnything; }));
}

TEST_F(UpdateDialogTest, AVersionOfTheProgramThatFailsHoldsUpNothingElse) {
    offer({"mouse"});
    UpdateProduct program = updates.pendingUpdates().constFirst();
    program.platform = "mac";
    // The program stands first and the mouse second. After its failure the program moves to the
    // end, so that the next press reaches the mouse.
    updates.offer({{program, updates.pendingUpdates().constFirst()}});
    update();
    EXPECT_THAT(pending(), ElementsAre("mouse", "mac"));

    // Giving up holds for this one version: 9.0 is refused from now on, while 9.0.1 is judged
    // afresh. There may be other obstacles to it here, so only this reason is ruled out.
    updates.steps.giveUp(program.version);
    const auto obstacle = [&] { return updates.steps.obstacleTo(program).toStdString(); };
    EXPECT_EQ(obstacle(), "the new version does not run here");
    program.version += ".1";
    EXPECT_NE(obstacle(), "the new version does not run here") << "it may";
}

TEST_F(UpdateDialogTest, APackageArrivesWholeOnceAndOnlyItsVersionChanges) {
    const QByteArray package = packageOf(noise(100'000));
    server.answers["/android_RK"] = WebServer::page(package);
    offer({"android_RK"});
    // Something left from an earlier download, which must be gone at the end, when the folder
    // holds nothing but the new package.
    QDir().mkpath(data + "/ZentrikApps/older");
    begin();
    // A second press while the first update is at work must not start another one; the package is
    // counted below to show that it was written just once.
    updates.performUpdate();
    finish();

    const QByteArray written = device.takeWritten();
    EXPECT_EQ(written.count(package), 1);
    EXPECT_TRUE(written.contains(R"("currentVersion":"9.0")") && written.contains("ApkSentData"));
    EXPECT_THAT(shown, ElementsAre("Updating...", "Velmora Updated Successfully..."));
    EXPECT_EQ(storedAppVersion(), "9.0");
    EXPECT_EQ(updates.installedVersions().mouse, "1.0");
    EXPECT_FALSE(updates.isShowingAnything);
    EXPECT_THAT(QDir(data + "/ZentrikApps").entryList(QDir::AllEntries | QDir::NoDotAndDotDot),
                ElementsAre("com.quelbrin.velmora.apk"));
}

TEST_F(UpdateDialogTest, APackageThatDoesNotComeWholeIsNotSentAndIsOfferedAgain) {
    offer({"android_RK"});
    const QByteArray package = packageOf(noise(1000));
    // The last answer has no Content-Length, so a connection that closes halfway looks like a
    // regular end. Only a look at the package itself can tell that half of it is lacking.
    const std::pair<QByteArray, QString> cases[] = {
        {"404 Not Found\r\nContent-Length: 0\r\n\r\n", "the server answered 404"},
        {cut(package), "Connection closed"},
        {WebServer::page("<html>"), "what the server sent is no package for the device"},
        {"200 OK\r\n\r\n" + package.chopped(package.size() / 2), "what the server sent is no package for the device"},
    };
    for (const auto &[answer, reason] : cases) {
        server.answers["/android_RK"] = answer;
        begin();
        // The panel's texts have to be read before finish(), which lets the dialog close.
        awaitUpdater();
        EXPECT_EQ(panels.updatingMessage.value() + ": " + panels.updatingSubMessage.value(),
                  "Update Failed: " + reason);
        finish();
        EXPECT_FALSE(device.takeWritten().contains("ApkFileData"));
        // The offer survives each failure, which is also what lets the next case begin without a
        // new one.
        EXPECT_THAT(pending(), ElementsAre("android_RK"));
        EXPECT_TRUE(notice().contains(reason));
    }
    EXPECT_EQ(storedAppVersion(), "1.0");
}

TEST_F(UpdateDialogTest, WhatWasJustInstalledIsNotOfferedAgainWhileTheDeviceStillTellsItsOldVersion) {
    server.answers["/android_RK"] = WebServer::page(packageOf("x"));
    offer({"android_RK"});
    update();
    const auto reportAgain = [this] { device.sendLine(versionReport()); };
    // Right after the install, a report of the old version is not believed.
    awaitCheck(reportAgain);
    EXPECT_THAT(pending(), ElementsAre());
    // Time alone changes nothing, as the check after it has no news from the device. Only a report
    // that still tells the old version after these ten minutes brings the offer back.
    stayConnected(10min);
    awaitCheck([this] { updates.checkForUpdates(); });
    EXPECT_THAT(pending(), ElementsAre()) << "the device has not told anything since";
    awaitCheck(reportAgain);
    EXPECT_THAT(pending(), ElementsAre("android_RK")) << "the device has not taken it";
}

TEST_F(UpdateDialogTest, ACheckThatFailedWithoutTheNetworkIsMadeWhenThatIsThere) {
    reachability.setOnline(false);
    awaitCheck([this] { startAtHome(); });
    // Gives the check something to compare with, since no report comes from the device in this
    // test. The return of the network alone has to bring the check about.
    tables.deviceVersions.upsertVersions({*constants.currentUserId(), "1.0", "", "1.0"});
    publish(server, {"android_RK"});
    stayConnected(1min);
    EXPECT_THAT(pending(), ElementsAre());
    reachability.setOnline(true);
    stayConnected(6s);
    EXPECT_TRUE(waitUntil([&] { return pending() == QStringList("android_RK"); }));
}

TEST_F(UpdateDialogTest, WhoQuitsWhileAPackageIsOnItsWayWaitsForItsEnd) {
    server.answers["/android_RK"] = WebServer::page(packageOf(noise(100'000)));
    offer({"android_RK"});
    // Slows the device so that the package is surely still on its way when the person quits.
    device.slowDown(0ms, 200ms);
    begin();
    ASSERT_TRUE(waitUntil([&] { return panels.showUpdatingDialog.value(); }));
    // The quit is put off, not dropped: isQuitDue turns true once the updater has ended.
    EXPECT_FALSE(quit());
    awaitUpdater();
    EXPECT_TRUE(device.takeWritten().contains("ApkSentData") && isQuitDue);
}

TEST_F(UpdateDialogTest, APackageWhoseCableIsPulledHasFailed) {
    server.answers["/android_RK"] = WebServer::page(packageOf(noise(100'000)));
    offer({"android_RK"});
    device.onLine = [this](const QByteArray &line) {
        // The fault is armed only when the package's data begins, so the cable goes in the middle
        // of the transfer and not before it.
        if (line.contains("ApkFileData"))
            device.failWrite(UsbDevice::Fault::Unplug, 100);
    };
    update();
    EXPECT_THAT(shown, ElementsAre("Updating...", "Update Failed"));
    EXPECT_EQ(storedAppVersion(), "1.0");
}

TEST_F(UpdateDialogTest, APackageWithoutAnAddressHasFailed) {
    startAtHome();
    updates.steps.start({.platform = "android_RK"});
    EXPECT_TRUE(waitUntil([&] { return panels.updatingMessage.value() == "Update Failed"; }));
}

TEST_F(UpdateDialogTest, WithoutTheCableAPanelAsksForItUntilItIsThere) {
    open(ScreenType::bluetoothScan);
    updates.steps.start({.platform = "android_MT", .downloadUrl = server.address("/android_MT")});
    EXPECT_TRUE(panels.showUSBDialog);
    connectDevice();
    // Connecting closes the panel but doesn't go on with the update by itself; the server hasn't
    // been asked for anything.
    EXPECT_FALSE(updates.isShowingAnything);
    EXPECT_THAT(server.asked(), ElementsAre());
}

TEST_F(UpdateDialogTest, AboutFollowsTheDeviceAndFillsOnlyUnknownVersionsFromItsManifest) {
    // What is known wins over the manifest: the program's own 1.0.0 over 7, and the stored 2.5
    // over 3. Of the two entries for the mouse the first counts, which gives 5.
    server.answers["/versions"] = WebServer::page(R"({"products":[{"platform":"mac","version":"7"},
        {"platform":"SOC","version":"6"},{"platform":"mouse","version":"5"},{"platform":"mouse","version":"4"},
        {"platform":"android","version":"3"}]})");
    startAtHome();
    tables.deviceVersions.upsertVersions({*constants.currentUserId(), "2.5"});
    const AboutProductScreen &about = openAbout();
    EXPECT_EQ(about.pcVersionText.value(), "V 1.0.0");
    EXPECT_EQ(about.appVersionText.value(), "V 2.5");
    EXPECT_EQ(about.socVersionText.value(), "—");
    EXPECT_EQ(about.mouseVersionText.value(), "V 5");

    // The new app version replaces the old one on the open screen, while the empty mouse version
    // counts as unknown and leaves the 5 from the manifest standing.
    device.sendLine(
        R"({"method":"update","dataType":"DeviceVersionData","deviceVersionData":[{"androidFirmwareVersion":"",)"
        R"("androidVersion":"2.6","mouseVersion":"","userId":0}]})");
    EXPECT_TRUE(waitUntil([&] { return about.appVersionText.value() == "V 2.6"; })) << "it isn't followed";
    EXPECT_EQ(about.mouseVersionText.value(), "V 5");
}

TEST_F(UpdateDialogTest, AboutDoesNotWaitForAServerThatSaysNothing) {
    startAtHome();
    // Requests now hang without an answer or an error. Loading still goes on after 10 seconds,
    // with the button usable, and must have been given up after 16.
    server.pauseAccepting();
    const auto &about = openMenu<AboutProductScreen>("About product");
    TestWindow window(*this);
    stayConnected(10s);
    EXPECT_TRUE(about.isLoading && window.find("Check for Update")->isEnabled());
    stayConnected(6s);
    EXPECT_FALSE(about.isLoading);
}

TEST_F(UpdateDialogTest, ACheckByHandClaimsOnlyWhatItKnows) {
    startAtHome();
    AboutProductScreen &about = openAbout();
    // An entry with nothing but platform and version can't be read as an update. That must show as
    // a failure, not as "no update".
    server.answers["/manifest"] = WebServer::page(R"({"products":[{"platform":"mac","version":"9.0"}]})");
    check(about);
    EXPECT_FALSE(about.showNoUpdateDialog || about.showInternetDialog || updates.isShowingAnything);
    EXPECT_TRUE(about.checkFailure.value().contains("could not be read"));
    server.answers.remove("/manifest");
    check(about);
    EXPECT_TRUE(about.checkFailure.value().contains("404"));
    // 5 << 20 is 5,242,880 bytes, more than is accepted for a manifest.
    server.answers["/manifest"] = WebServer::page(QByteArray(5 << 20, ' '));
    check(about);
    EXPECT_TRUE(about.checkFailure.value().contains("too large"));

    reachability.setOnline(false);
    // Lets the change of the network reach the screen before the check; below, the same wait lets
    // the dialog close by itself.
    settle();
    check(about);
    EXPECT_TRUE(about.showInternetDialog && !about.showNoUpdateDialog);
    reachability.setOnline(true);
    settle();
    EXPECT_FALSE(about.showInternetDialog);

    publish(server, {});
    check(about);
    EXPECT_TRUE(about.showNoUpdateDialog);
    EXPECT_EQ(about.checkFailure.value(), "");
    about.closeNoUpdateDialog();

    publish(server, {"mac"});
    check(about);
    // A newer program that can't be installed here is named with its obstacle, instead of claiming
    // that there is no update.
    EXPECT_TRUE(about.checkFailure.value().startsWith("App V 9.0 can't be installed: ") && !about.showNoUpdateDialog);

    publish(server, {"android_RK"});
    check(about);
    // The device hasn't told its version, so the app can't be compared. That is a doubt shown
    // along with the dialog, not a failure of the check.
    EXPECT_TRUE(about.doubts.value().contains("has not told") && about.showNoUpdateDialog);
    EXPECT_EQ(about.checkFailure.value(), "") << "nothing is wrong";
    about.closeNoUpdateDialog();
    // With 1.0 stored, the same manifest now leads to an offer and the dialog stays away.
    tables.deviceVersions.upsertVersions({*constants.currentUserId(), "1.0", "", "1.0"});
    check(about);
    EXPECT_TRUE(updates.isShowingAnything && !about.showNoUpdateDialog);
}

/*
 * Tests how the installed bundle is replaced by a newer one. Each test shapes the folder "new",
 * has publishImage() pack, sign and serve it, and then lets lastReport() run the updater against
 * the bundle in "here". The updater fetches image and signature, checks both, tries the new
 * program, and starts it in the place of the former. The tests judge this by the last report, the
 * installed version and the folders left beside the bundle. Since publishImage() packs the files
 * as they are at that moment, changes to "new" must come before it.
 */
#include "Platform/Files/Bundle.h"
#include "support/FullDisk.h"
#include "Updates/Program/MacSelfUpdater.h"
#include "UpdateTest.h"

class SelfUpdateTest : public UpdateTest {
protected:
    SelfUpdateTest() {
        // The new program is a script that writes its arguments to "here/started" once it is
        // installed, each run overwriting the last. With --try it ends at once, as a trial should;
        // otherwise it sleeps, like a program that stays running.
        installScript(Bundle::programIn(files.path() + "/new/Velmora_Desk.app"), R"(echo "$*" >"${0%/*}/../started"
            [ "$1" = --try ] || exec sleep 20)");
        // Two key pairs without passwords, so that nothing prompts. The second one signs images
        // that the updater must refuse.
        shell(files.path(), "minisign -GW -p maker.pub -s maker.key; minisign -GW -p other.pub -s other.key");
        // The first line of a minisign public key file is a comment, the second is the key itself.
        key = contentOf(files.path() + "/maker.pub").split('\n').value(1);
    }

    // `script` makes "image" and its signature.
    void publishImage(const QString &script) {
        // Removes the former image and signature first. What the script doesn't make then has no
        // answer on the server, which is how a missing image or signature is staged.
        ASSERT_TRUE(shell(files.path(), "rm -f image*; " + script));
        server.answers.clear();
        for (const QByteArray name : {"/image", "/image.minisig"})
            if (QFile::exists(files.path() + name))
                server.answers[name] = WebServer::page(contentOf(files.path() + name));
    }

    QString lastReport() {
        UpdateRun run({main, clock, preferences, link, usb, hub, sync, quitting},
                      {.downloadUrl = server.address("/image")});
        QString last;
        const auto report = [&](UpdateStage stage, const QString &message) {
            last = UpdatePanels::titleOf(stage) + ": " + message;
        };
        bool hasEnded = false;
        worker.post([&] {
            MacSelfUpdater(
                run, installed, key, [] { return QStringList("--at-login"); }, report, [](auto) {})
                .update();
            main.post([&] { hasEnded = true; });
        });
        // The new version ends the program.
        waitUntil([&] { return hasEnded || contentOf(files.path() + "/here/started") == "--at-login --take-over\n"; });
        // When the new version has reported itself, the updater may still be waiting, so it is
        // told to stop before settle() and before the locals it uses are gone.
        run.stop();
        settle();
        return last;
    }

    QStringList besideTheBundle() const {
        // Hidden folders count too, so that no staged or former copy goes unnoticed. Plain files
        // such as "started" are left out.
        return QDir(files.path() + "/here").entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot);
    }

    const TestFiles files{{"here/Velmora_Desk.app/version", "1.0.0\n"}, {"new/Velmora_Desk.app/version", "9.0\n"}};
    // Both end in a semicolon, so that they can be joined with each other and with further
    // commands.
    const QString pack = "tar czf image -C new Velmora_Desk.app; ", sign = "minisign -S -s maker.key -m image; ";
    QString installed = files.path() + "/here/Velmora_Desk.app";
    QString key;
};

TEST_F(SelfUpdateTest, TheSignedBundleTakesThePlaceOfTheInstalledOneAndIsStarted) {
    publishImage(pack + sign);
    EXPECT_EQ(lastReport(), "Update Complete: Restarting...");
    EXPECT_EQ(Bundle::versionOf(installed), "9.0");

    // Clearing staged copies must spare the former bundle, which goes only with removeFormer().
    // After both steps the installed one stands alone.
    MacSelfUpdater::removeStagedCopies(installed);
    EXPECT_EQ(Bundle::versionOf(Bundle::formerOf(installed)), "1.0.0") << "it may be needed yet";
    Bundle::removeFormer(installed);
    EXPECT_THAT(besideTheBundle(), ElementsAre("Velmora_Desk.app"));
}

TEST_F(SelfUpdateTest, WhatThePersonHasPutIntoTheBundleIsInTheNewOneToo) {
    // A file that only the installed bundle has is carried over; for config.ini, which both have,
    // the new bundle's copy wins.
    files.write("here/Velmora_Desk.app/Resources/mtk/lib/usb", "the person's");
    files.write("here/Velmora_Desk.app/Resources/config.ini", "old");
    files.write("new/Velmora_Desk.app/Resources/config.ini", "new");
    publishImage(pack + sign);
    EXPECT_EQ(lastReport(), "Update Complete: Restarting...");
    EXPECT_EQ(contentOf(installed + "/Resources/mtk/lib/usb"), "the person's");
    EXPECT_EQ(contentOf(installed + "/Resources/config.ini"), "new");
}

TEST_F(SelfUpdateTest, ANewVersionThatDoesNotRunHereNeverTakesThePlaceOfTheInstalledOne) {
    // Three ways to fail the trial: a library that can't be found, a crash by signal, and a file
    // with an ELF beginning that the system can't execute.
    const std::pair<QByteArray, QString> cases[] = {
        {"#!/bin/sh\necho libnew.so.1: cannot open shared object file >&2; exit 127", "libnew.so.1: cannot open"},
        {"#!/bin/sh\nkill -SEGV $$", "it crashes"},
        {"\x7F"
         "ELF for another processor",
         "Exec format error"},
    };
    for (const auto &[program, reason] : cases) {
        files.write("new/Velmora_Desk.app/Velmora_Desk", program);
        publishImage(pack + sign);
        EXPECT_THAT(lastReport().toStdString(), testing::HasSubstr("the new version doesn't run here: "));
        EXPECT_TRUE(lastReport().contains(reason)) << lastReport().toStdString();
        EXPECT_EQ(Bundle::versionOf(installed), "1.0.0");
        EXPECT_THAT(besideTheBundle(), ElementsAre("Velmora_Desk.app"));
    }
}

TEST_F(SelfUpdateTest, ANewVersionThatCrashesBeforeItTakesOverGivesWayToTheFormerOne) {
    // Passes the trial with --try and crashes only at the real start, so the trial alone can't
    // catch it.
    files.write("new/Velmora_Desk.app/Velmora_Desk", "#!/bin/sh\n[ $1 = --try ] || kill -SEGV $$\n");
    publishImage(pack + sign);
    EXPECT_EQ(lastReport(), "Update Failed: Could not install update: the new version crashes here");
    EXPECT_EQ(Bundle::versionOf(installed), "1.0.0");
}

TEST_F(SelfUpdateTest, AnyOtherImageLeavesTheInstalledBundleAsItIs) {
    // The scripts work on the same folder one after another, so the order counts: the last one
    // rewrites the version in "new", which the earlier ones pack. 0.5 is refused for being older
    // than the installed 1.0.0. The bundle in "here" serves as one without a program, since it
    // holds just a version file.
    const std::pair<QString, QString> cases[] = {
        {":", "Download failed: the server answered 404"},
        {pack, "Could not install update: the image has no signature"},
        {pack + "minisign -S -s other.key -m image", "Could not install update: Signature key id"},
        {pack + sign + "echo >>image", "Could not install update: Signature verification failed"},
        {"echo text >image; " + sign, "Could not mount update image: "},
        {"tar czf image new; " + sign, "No .app bundle found inside the downloaded image"},
        {"tar czf image -C here Velmora_Desk.app; " + sign,
         "Could not install update: the new bundle holds no program"},
        {"echo 0.5 >new/Velmora_Desk.app/version; " + pack + sign,
         "Could not install update: the image holds version 0.5"},
    };
    for (const auto &[script, message] : cases) {
        publishImage(script);
        EXPECT_THAT(lastReport().toStdString(), testing::StartsWith("Update Failed: " + message.toStdString()));
        EXPECT_EQ(Bundle::versionOf(installed), "1.0.0");
        EXPECT_THAT(besideTheBundle(), ElementsAre("Velmora_Desk.app"));
    }
}

TEST_F(SelfUpdateTest, AFullDiskIsCalledSo) {
    // The big file lies in the installed bundle, not in the image. The small download stays under
    // the 50,000 bytes, and the limit is met only when the 100,000 bytes are carried into the
    // staged copy.
    files.write("here/Velmora_Desk.app/Resources/model", noise(100'000));
    publishImage(pack + sign);
    // Set up after publishing, so that the limit doesn't touch the making of the image.
    const FullDisk disk(50'000);
    EXPECT_EQ(lastReport(), "Update Failed: Could not install update: Could not stage new app: File too large");
    EXPECT_THAT(besideTheBundle(), ElementsAre("Velmora_Desk.app"));
}

TEST_F(SelfUpdateTest, NothingIsEvenFetchedThatCannotBeInstalled) {
    const QByteArray path = qgetenv("PATH");
    const struct {
        QString installed, key;
        QByteArray path;
        QString reason;
    } cases[] = {
        {"", key, path, "does not run from an installed bundle"},
        {installed, "", path, "updatePublicKey"},
        {"/proc/self/Velmora_Desk.app", key, path, "may not be written to"},
        {installed, key, "/nowhere", "minisign is not installed"},
    };
    // With everything in place there is no obstacle, so each case below fails for the one thing it
    // changes.
    EXPECT_EQ(MacSelfUpdater::obstacleTo(installed, key), "");
    for (const auto &each : cases) {
        installed = each.installed;
        key = each.key;
        qputenv("PATH", each.path);
        EXPECT_TRUE(lastReport().contains(each.reason)) << each.reason.toStdString();
    }
    // PATH belongs to the whole process, and the tests that follow need their tools again.
    qputenv("PATH", path);
    EXPECT_THAT(server.asked(), ElementsAre());
}

TEST_F(SelfUpdateTest, TheNextStartClearsAwayWhatASuddenEndHasLeft) {
    writeFile(data + "/Updating/QuelbrinMount/Velmora_Desk.app/version", "9.0");
    updates.resume();
    settle();
    EXPECT_FALSE(hasWorkFiles());
    // hasWorkFiles() sees only files, so this makes sure that the emptied folders are gone as
    // well.
    EXPECT_THAT(QDir(data).entryList({"Updat*"}), ElementsAre());
}

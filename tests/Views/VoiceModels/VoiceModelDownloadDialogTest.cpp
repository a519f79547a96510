/*
 * Drives the dialog for downloading a voice model against a local web server, with a clock, a
 * network state and a desktop that the tests set by hand. The server answers /models with a list
 * of one model, "Accurate", whose address leads back to /medium, and a test decides what it finds
 * there: a whole model, an error or silence. offer() names the accuracy, startDownload() sets it
 * going, and the outcome is read from the dialog's flags, the preferences and the model file.
 */
#include "Views/Voice/VoiceModelDownloadDialog.h"

#include "Base/MainQueue.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"
#include "support/TestDesktopActions.h"
#include "support/TestReachability.h"
#include "support/WebServer.h"
#include "Voice/Speech.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

class VoiceModelDownloadDialogTest : public testing::Test {
protected:
    VoiceModelDownloadDialogTest() {
        server.answers["/models"] = WebServer::page(R"({"Models":[{"ModelName":"Accurate","ModelUrl":")" +
                                                    server.address("/medium").toUtf8() + R"("}]})");
    }

    CapturedLog log;
    MainQueue main;
    WebServer server;
    TestReachability reachability;
    NetworkMonitor network{reachability};
    TestDesktopActions desktop;
    const QTemporaryDir folder;
    Preferences preferences{folder.filePath("preferences")};
    VoiceModelDownloadService service{server.address("/models"), preferences, main};

    TestClock clock;
    // It is built from the members above, so it has to stay the last one.
    VoiceModelDownloadDialog dialog{{service, network, desktop, preferences, clock, main, main}};
};

TEST_F(VoiceModelDownloadDialogTest, ChoosesTheAccuracyWhenItsModelIsThere) {
    server.answers["/medium"] = WebServer::page(contentOf(Speech::model()));
    dialog.offer("Accurate");
    dialog.startDownload();
    // Closing doesn't call off a download that is getting on; the test of the stalled one shows
    // the other case.
    dialog.closeDialog();
    EXPECT_TRUE(dialog.isPresented && dialog.isDownloading) << "the download goes on";
    EXPECT_TRUE(waitUntil([&] { return dialog.downloadProgress == 1; }));
    clock.pass(10s);
    settle();
    EXPECT_FALSE(dialog.isStalled) << "only the disk is still at work";
    EXPECT_TRUE(waitUntil([&] { return !dialog.isPresented; }));
    EXPECT_EQ(preferences.value<QString>("selectedAccuracy"), "Accurate");
    // Removing the file proves that it was saved under this name, and leaves no model behind for
    // another test.
    EXPECT_TRUE(QFile::remove(VoiceModelDownloadService::modelFile("Accurate")));
}

TEST_F(VoiceModelDownloadDialogTest, OffersAnotherTryAfterAFailure) {
    reachability.setOnline(false); // this server needs no way out
    dialog.offer("Accurate");
    dialog.startDownload();
    // No answer has been set for /medium, so the download ends with a 404.
    EXPECT_TRUE(waitUntil([&] { return !dialog.isDownloading; }));
    EXPECT_EQ(log.take().constLast(), "Download error: the server answered 404");
    EXPECT_TRUE(dialog.isPresented);
    dialog.closeDialog();
    EXPECT_FALSE(dialog.isPresented);
    EXPECT_EQ(preferences.value<QString>("selectedAccuracy"), "");
}

TEST_F(VoiceModelDownloadDialogTest, ADownloadThatHasStalledCanBeCalledOffForAnother) {
    server.answers["/medium"] = {}; // and the connection stays open
    dialog.offer("Accurate");
    dialog.startDownload();
    // The request has to be there before the clock jumps, or the ten seconds would pass without a
    // connection that could stall.
    EXPECT_TRUE(waitUntil([&] { return server.asked().contains("/medium"); }));
    clock.pass(10s);
    EXPECT_TRUE(waitUntil([&] { return bool(dialog.isStalled); }));
    dialog.closeDialog();
    EXPECT_FALSE(dialog.isPresented || dialog.isDownloading);

    server.answers["/medium"] = WebServer::page(contentOf(Speech::model()));
    dialog.offer("Accurate");
    dialog.startDownload();
    EXPECT_TRUE(waitUntil([&] { return !dialog.isPresented; }));
    EXPECT_TRUE(QFile::remove(VoiceModelDownloadService::modelFile("Accurate")));
}

TEST_F(VoiceModelDownloadDialogTest, AsksForTheInternetFirst) {
    VoiceModelDownloadService faraway("https://velmora.example/models", preferences, main);
    VoiceModelDownloadDialog other({faraway, network, desktop, preferences, clock, main, main});
    reachability.setOnline(false);
    other.startDownload();
    EXPECT_TRUE(other.showInternetDialog);
    EXPECT_FALSE(other.isDownloading);
    other.openNetworkSettings();
    settle();
    EXPECT_EQ(desktop.take(), QStringList("network"));
    EXPECT_TRUE(other.showInternetDialog);

    // The connection takes the question away, but doesn't start the download by itself.
    reachability.setOnline(true);
    EXPECT_FALSE(other.showInternetDialog);
    EXPECT_FALSE(other.isDownloading);
}

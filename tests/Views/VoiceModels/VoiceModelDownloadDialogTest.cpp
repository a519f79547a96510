#include "Views/Voice/VoiceModelDownloadDialog.h"

#include "Base/MainQueue.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"
#include "support/TestDesktopActions.h"
#include "support/TestReachability.h"
#include "support/WebServer.h"

#include <gtest/gtest.h>

#include <QFile>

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
    VoiceModelDownloadService service{server.address("/models"), main};

    QProperty<bool> isPresented{true};
    int completed = 0;
    std::unique_ptr<VoiceModelDownloadDialog> dialog =
        std::make_unique<VoiceModelDownloadDialog>("Accurate",
                                                   VoiceModelDownloadDialog::Presenter{isPresented,
                                                                                       [this] {
                                                                                           EXPECT_FALSE(isPresented);
                                                                                           ++completed;
                                                                                       }},
                                                   VoiceModelDownloadDialog::Needs{service, network, desktop, main});
};

TEST_F(VoiceModelDownloadDialogTest, ClosesWhenTheModelIsThere) {
    server.answers["/medium"] = WebServer::page("model");
    const auto ended = isPresented.onValueChanged([this] { dialog.reset(); });
    dialog->startDownload();
    dialog->closeDialog();
    EXPECT_TRUE(isPresented && dialog->isDownloading) << "the download goes on";
    EXPECT_TRUE(waitUntil([&] { return completed == 1; }));
    EXPECT_TRUE(QFile::remove(VoiceModelDownloadService::modelFile("Accurate")));
}

TEST_F(VoiceModelDownloadDialogTest, OffersAnotherTryAfterAFailure) {
    reachability.setOnline(false); // this server needs no way out
    dialog->startDownload();
    EXPECT_TRUE(waitUntil([&] { return !dialog->isDownloading; }));
    EXPECT_EQ(log.take().constLast(), "Download error: the server answered 404");
    EXPECT_TRUE(isPresented);
    dialog->closeDialog();
    EXPECT_FALSE(isPresented);
    EXPECT_EQ(completed, 0);
}

TEST_F(VoiceModelDownloadDialogTest, AsksForTheInternetFirst) {
    VoiceModelDownloadService faraway("https://velmora.example/models", main);
    dialog.reset(new VoiceModelDownloadDialog("Accurate", {isPresented, [] {}}, {faraway, network, desktop, main}));
    reachability.setOnline(false);
    dialog->startDownload();
    EXPECT_TRUE(dialog->showInternetDialog);
    EXPECT_FALSE(dialog->isDownloading);
    dialog->openNetworkSettings();
    settle();
    EXPECT_EQ(desktop.take(), QStringList("network"));
    EXPECT_TRUE(dialog->showInternetDialog);

    reachability.setOnline(true);
    EXPECT_FALSE(dialog->showInternetDialog);
    EXPECT_FALSE(dialog->isDownloading);
}

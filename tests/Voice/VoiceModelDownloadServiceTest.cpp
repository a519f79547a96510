/*
 * Runs the download service against a local web server. The service asks for a manifest, picks the
 * address of the wanted type, fetches the file and replaces the old one once the new one has
 * proved to be a model. A test sets the server's answers, starts a download and waits for its
 * result, then looks at the stored file, the progress or the requests. An empty error means
 * success.
 */
#include "Voice/VoiceModelDownloadService.h"
#include "Base/MainQueue.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"
#include "support/WebServer.h"
#include "Voice/Speech.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QNetworkProxy>
#include <QTemporaryDir>

class VoiceModelDownloadServiceTest : public testing::Test {
protected:
    ~VoiceModelDownloadServiceTest() override {
        QDir(VoiceModelDownloadService::modelsDirectory()).removeRecursively();
    }

    // The manifest says "standard" while the tests ask for "Standard", so a match there doesn't
    // depend on case.
    void offer(const QByteArray &modelUrl) {
        server.answers["/models"] =
            WebServer::page(R"({"Models":[{"ModelName":"standard","ModelUrl":")" + modelUrl + "\"}]}");
    }

    // The error, if any.
    QString download(const QString &modelType = "Standard") {
        // An empty string is success, so the optional tells "not finished" from "no error".
        std::optional<QString> error;
        service.downloadVoiceModel(
            modelType, [&](double fraction) { progress += fraction; },
            [&](const auto &result) { error = result.error; });
        waitUntil([&] { return error.has_value(); });
        return *error;
    }

    static QByteArray stored() {
        QFile file(VoiceModelDownloadService::modelFile("Standard"));
        return file.open(QFile::ReadOnly) ? file.readAll() : "none";
    }

    const QByteArray model = contentOf(Speech::model());
    CapturedLog log;
    MainQueue main;
    WebServer server;
    QTemporaryDir folder;
    Preferences preferences{folder.filePath("preferences.ini")};
    // Built from the server's address, the preferences and the queue, so it is declared after them
    // and destroyed before them.
    VoiceModelDownloadService service{server.address("/models"), preferences, main};
    QList<double> progress;
};

TEST_F(VoiceModelDownloadServiceTest, StoresTheModelAndReplacesAnOlderOne) {
    offer(server.address("/small").toUtf8());
    server.answers["/small"] = WebServer::page(model);
    saveFile(VoiceModelDownloadService::modelFile("Standard") + ".part.x1", "half of it");
    EXPECT_EQ(download(), "");
    EXPECT_EQ(progress.constLast(), 1);
    EXPECT_TRUE(stored() == model);

    progress.clear();
    // The redirect's own body, "moved", must not get into the file. The answer after it has no
    // length, so progress begins at 0 and still has to end at 1.
    server.answers["/small"] = "302 Found\r\nLocation: /moved\r\nContent-Length: 5\r\n\r\nmoved";
    server.answers["/moved"] = "200 OK\r\n\r\n" + model + "new";
    EXPECT_EQ(download(), "");
    EXPECT_EQ(progress.constFirst(), 0) << "the length is not known";
    EXPECT_EQ(progress.constLast(), 1);
    EXPECT_TRUE(stored() == model + "new");
    EXPECT_EQ(QDir(VoiceModelDownloadService::modelsDirectory()).entryList(QDir::Files),
              QStringList("ggml-small-q8_0.bin"));
}

TEST_F(VoiceModelDownloadServiceTest, KeepsTheOldModelWhenADownloadFails) {
    offer(server.address("/small").toUtf8());
    server.answers["/small"] = WebServer::page(model);
    download();
    // In turn: an error status, fewer bytes than announced, a redirect to plain HTTP on another
    // host, one to a local file, and a complete page that is no model.
    for (const char *answer :
         {"404 Not Found\r\n\r\n<html>", "200 OK\r\nContent-Length: 1000\r\n\r\ncut off",
          "302 Found\r\nLocation: http://velmora.example/small\r\n\r\n",
          "302 Found\r\nLocation: file:///etc/passwd\r\n\r\n", "200 OK\r\nContent-Length: 6\r\n\r\n<html>"}) {
        server.answers["/small"] = answer;
        EXPECT_NE(download(), "") << answer;
        EXPECT_TRUE(stored() == model);
    }
    // Without a length a cut-off transfer looks complete, so it takes the check of the content to
    // notice it.
    server.answers["/small"] = "200 OK\r\n\r\n" + model.first(model.size() / 2);
    EXPECT_EQ(download(), "what the server sent is no speech model");
    EXPECT_TRUE(stored() == model);
    for (const char *address : {"file:///etc/passwd", "http://velmora.example/small", "https://", "https://a b/", ""}) {
        offer(address);
        EXPECT_EQ(download(), "not a safe address") << address;
    }
}

TEST_F(VoiceModelDownloadServiceTest, ReadsTheManifest) {
    const QByteArray address = server.address("/small").toUtf8();
    server.answers["/small"] = WebServer::page(model);
    // A capitalized key hides the lower-case one: a ModelName of 1 spoils its entry despite the
    // good modelName, and the search goes on to the next entry. The first entry with the right
    // name decides, even if its address is bad. In the same way a "Models" that is no list hides a
    // good "models".
    const struct {
        QByteArray manifest;
        bool works;
    } cases[] = {
        {R"({"models":[{"modelName":"STANDARD","modelUrl":"URL"}]})", true},
        {R"({"Models":[{"ModelName":1,"modelName":"Standard","ModelUrl":"URL"},{"ModelName":"Standard","modelUrl":"URL"}]})",
         true},
        {R"({"Models":[{"ModelName":1,"modelName":"Standard","ModelUrl":"URL"}]})", false},
        {R"({"Models":[{"ModelName":"Standard","ModelUrl":"a b"},{"ModelName":"Standard","ModelUrl":"URL"}]})", false},
        {R"({"Models":{},"models":[{"modelName":"Standard","modelUrl":"URL"}]})", false},
        {R"({"Models":[]})", false},
        {R"([{"ModelName":"Standard","ModelUrl":"URL"}])", false},
        {"no JSON", false},
    };
    for (const auto &[manifest, works] : cases) {
        server.answers["/models"] = WebServer::page(QByteArray(manifest).replace("URL", address));
        EXPECT_EQ(download().isEmpty(), works) << manifest.constData();
    }
}

TEST_F(VoiceModelDownloadServiceTest, RefusesWhatItCannotDo) {
    // Unlike the manifest's names, the caller's type must match in case, and it is checked before
    // a request goes out.
    EXPECT_NE(download("standard"), "");
    EXPECT_EQ(server.asked(), QList<QByteArray>());
}

TEST_F(VoiceModelDownloadServiceTest, ASecondDownloadTakesThePlaceOfTheFirst) {
    offer(server.address("/small").toUtf8());
    server.answers["/small"] = {}; // and the connection stays open
    service.downloadVoiceModel(
        "Standard", [](double) {}, [](const auto &) { FAIL(); });
    // The first download must have got as far as the model, so that the second breaks off a
    // transfer and not just a manifest request.
    EXPECT_TRUE(waitUntil([&] { return server.asked().contains("/small"); }));
    server.answers["/small"] = WebServer::page(model);
    EXPECT_EQ(download(), "");
}

TEST_F(VoiceModelDownloadServiceTest, BreaksOffWhenTheProgramEnds) {
    // Takes connections but never answers, so the download is still waiting when its service is
    // destroyed.
    QTcpServer silent;
    silent.listen(QHostAddress::LocalHost);
    offer(QString("http://127.0.0.1:%1/").arg(silent.serverPort()).toUtf8());
    auto other = std::make_unique<VoiceModelDownloadService>(server.address("/models"), preferences, main);
    other->downloadVoiceModel(
        "Standard", [](double) {}, [](const auto &) { FAIL(); });
    EXPECT_TRUE(waitUntil([&] { return silent.hasPendingConnections(); }));
    other.reset();
}

TEST_F(VoiceModelDownloadServiceTest, KnowsWhereBothModelsAreWithoutAList) {
    // A proxy that refuses all: the test learns whom the program asks, and nothing leaves this computer.
    QNetworkProxy::setApplicationProxy({QNetworkProxy::HttpProxy, "127.0.0.1", server.serverPort()});
    VoiceModelDownloadService withoutList({}, preferences, main);
    for (const char *modelType : {"Standard", "Accurate"}) {
        bool isDone = false;
        withoutList.downloadVoiceModel(
            modelType, [](double) {}, [&](const auto &) { isDone = true; });
        EXPECT_TRUE(waitUntil([&] { return isDone; }));
        EXPECT_TRUE(server.asked().contains("huggingface.co:443")) << modelType;
        server.requests.clear();
        const QString file = QFileInfo(VoiceModelDownloadService::modelFile(modelType)).fileName();
        EXPECT_TRUE(log.take().join().contains(file.toUtf8())) << modelType;
    }
    // The proxy holds for the whole process, so it would catch the requests of later tests.
    QNetworkProxy::setApplicationProxy({});
}

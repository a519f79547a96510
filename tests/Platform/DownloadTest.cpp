/*
 * Downloads from a small local server and checks that a file is replaced only by a whole,
 * successful answer. Failures of the network, the checksum and the disk have to leave the old
 * content alone. Two smaller tests cover the error text for a silent server and the file name
 * taken from an address.
 */
#include "Platform/Network/Download.h"
#include "Platform/Network/Exchange.h"
#include "support/FullDisk.h"
#include "support/PrintTo.h"
#include "support/TestClock.h"
#include "support/TestUpdates.h"

#include <gtest/gtest.h>

#include <future>

TEST(Download, TakesThePlaceOfTheFileOnlyWhenItIsWholeAndASuccess) {
    WebServer server;
    server.answers = {{"/whole", WebServer::page("new")},
                      {"/empty", WebServer::page("")},
                      {"/cut", TestUpdates::cut("new and more")},
                      {"/piecemeal", "200 So\r\nTransfer-Encoding: chunked\r\n\r\n3\r\nnew\r\n5\r\n and"},
                      {"/packed", "200 So\r\nContent-Encoding: gzip\r\nContent-Length: 3\r\n\r\nnew"},
                      {"/moved", "302 Found\r\nLocation: whole\r\nContent-Length: 5\r\n\r\nmoved"},
                      {"/circle", "302 Found\r\nLocation: /circle\r\n\r\n"},
                      {"/away", "302 Found\r\nLocation: http://example.invalid/\r\n\r\n"}};
    const TestFiles files{{"file", "old"}};
    const QString file = files.path() + "/file";
    // The download blocks, so it runs on another thread while this one waits and stays free to
    // serve the answers.
    const auto download = [&](const QString &address, const QString &sha256 = {}) {
        auto result = std::async([&] {
            return Web::download(
                address, file, {}, [](double) {}, sha256);
        });
        waitUntil([&] { return result.wait_for(0s) == std::future_status::ready; });
        return result.get();
    };
    for (const QString &address : {server.address("/missing"), server.address("/empty"), server.address("/cut"),
                                   server.address("/piecemeal"), server.address("/packed"), server.address("/circle"),
                                   server.address("/away"), QString("file:///etc/passwd")}) {
        EXPECT_NE(download(address).error, "") << qPrintable(address);
        EXPECT_EQ(contentOf(file), "old");
    }
    const QString sum = "11507A0E2F5E69D5DFA40A62A1BD7B6EE57E6BCD85C67C9B8431B36FFF21C437";
    // The sum has the right length and one wrong digit, so it is the comparison that has to fail.
    EXPECT_NE(download(server.address("/whole"), "0" + sum.sliced(1)).error, "");
    {
        // The three bytes of "new" don't fit into a limit of 2. The block ends the limit before
        // the next download.
        const FullDisk disk(2);
        EXPECT_EQ(download(server.address("/whole")).error, "File too large");
    }
    EXPECT_EQ(contentOf(file), "old");
    EXPECT_EQ(download(server.address("/moved"), sum).error, "");
    // An uncompressed answer is asked for, so that the bytes received are the ones that get saved.
    EXPECT_EQ(server.requests.constLast().headers["accept-encoding"], "identity");
    EXPECT_EQ(contentOf(file), "new");
}

TEST(Download, FailsWithTheTrueReasonWhenTheServerSaysNothing) {
    QTcpServer silent;
    // The connection comes about, but nobody ever answers, so the 50 ms limit is what ends the
    // exchange.
    silent.listen(QHostAddress::LocalHost);
    QNetworkRequest request(QString("http://127.0.0.1:%1/").arg(silent.serverPort()));
    request.setTransferTimeout(50);
    EXPECT_EQ(Web::Exchange(request).wait({}).error, "the server does not answer");
}

TEST(Download, IsNamedAfterItsAddressOnlyWhenThatIsAPlainName) {
    EXPECT_EQ(Web::fileNameOf(QUrl("https://a/b/new%20one.bin?c=d"), "default"), "new one.bin");
    // An empty last part, encoded slashes and an encoded ".." could all lead out of the folder or
    // name no file, so the default takes their place.
    for (const char *address : {"https://a/b/", "https://a/..%2F..%2Fb", "https://a/%2E%2E"})
        EXPECT_EQ(Web::fileNameOf(QUrl(address), "default"), "default") << address;
}

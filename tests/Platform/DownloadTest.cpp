#include "Platform/Network/Download.h"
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
                      {"/moved", "302 Found\r\nLocation: whole\r\nContent-Length: 5\r\n\r\nmoved"},
                      {"/circle", "302 Found\r\nLocation: /circle\r\n\r\n"},
                      {"/away", "302 Found\r\nLocation: http://example.invalid/\r\n\r\n"}};
    const TestFiles files{{"file", "old"}};
    const QString file = files.path() + "/file";
    const auto download = [&](const QString &address) {
        auto result = std::async([&] { return Web::download(address, file, {}); });
        waitUntil([&] { return result.wait_for(0s) == std::future_status::ready; });
        return result.get();
    };
    for (const QString &address : {server.address("/missing"), server.address("/empty"), server.address("/cut"),
                                   server.address("/circle"), server.address("/away"), QString("file:///etc/passwd")}) {
        EXPECT_NE(download(address).error, "") << qPrintable(address);
        EXPECT_EQ(contentOf(file), "old");
    }
    EXPECT_EQ(download(server.address("/moved")).error, "");
    EXPECT_EQ(contentOf(file), "new");
}

TEST(Download, IsNamedAfterItsAddressOnlyWhenThatIsAPlainName) {
    EXPECT_EQ(Web::fileNameOf(QUrl("https://a/b/new%20one.bin?c=d"), "default"), "new one.bin");
    for (const char *address : {"https://a/b/", "https://a/..%2F..%2Fb", "https://a/%2E%2E"})
        EXPECT_EQ(Web::fileNameOf(QUrl(address), "default"), "default") << address;
}

#include "Platform/Network/WebRequest.h"

#include "Platform/Network/WebClient.h"
#include "support/TestClock.h"
#include "support/WebServer.h"

#include <gtest/gtest.h>

class WebRequestTest : public testing::Test {
protected:
    Web::Reply send(const Web::Request &request) {
        auto reply = std::async(std::launch::async, [&] { return Web::send(request, stop.get_token()); });
        EXPECT_TRUE(waitUntil([&] { return reply.wait_for(1ms) == std::future_status::ready; }));
        return reply.get();
    }

    WebServer service;
    std::stop_source stop;
};

TEST_F(WebRequestTest, CarriesMethodHeadersAndBodyAndGivesARefusalWhole) {
    service.answers["/a"] = WebServer::page("who are you?", 401);
    const Web::Reply reply =
        send({"PUT", service.address("/a"), {{"Authorization", "Bearer x"}}, Web::formEncoded({{"code", "4/a+b &ä"}})});
    EXPECT_EQ(reply.status, 401);
    EXPECT_EQ(reply.body, "who are you?");
    ASSERT_EQ(service.requests.size(), 1);
    EXPECT_EQ(service.requests[0].method, "PUT");
    EXPECT_EQ(service.requests[0].headers["authorization"], "Bearer x");
    EXPECT_EQ(service.requests[0].body, "code=4%2Fa%2Bb%20%26%C3%A4");
}

TEST_F(WebRequestTest, GoesNeitherWhereItIsSentOnNorToAnUnsafeAddress) {
    service.answers["/a"] = "307 Moved\r\nLocation: /elsewhere\r\nContent-Length: 0\r\n\r\n";
    EXPECT_EQ(send({.url = service.address("/a")}).status, 307);
    EXPECT_EQ(service.requests.size(), 1);
    EXPECT_EQ(send({.url = QUrl("http://velmora.example/")}).error, "not a safe address");
}

TEST_F(WebRequestTest, GoesToAServerThatHangsAFewAtATime) {
    const auto client = WebClient::create();
    service.answer = WebServer::silence;
    int failed = 0;
    for (int i = 0; i < 400; ++i)
        client->send({.url = service.address("/a"), .timeout = 1s}, [&](const auto &reply) {
            EXPECT_EQ(reply.error, "no answer in time");
            if (++failed == 1) {
                EXPECT_LE(service.requests.size(), 6);
            }
        });
    WebServer another;
    int failedBefore = -1;
    client->send({.url = another.address("/a")}, [&](const auto &) { failedBefore = failed; });
    EXPECT_TRUE(waitUntil([&] { return failed == 400; }));
    EXPECT_LT(failedBefore, 400) << "another server had to wait";

    service.answer = [](const auto &) { return WebServer::page("here"); };
    QByteArray body;
    client->send({.url = service.address("/a")}, [&](const auto &reply) { body = reply.body; });
    EXPECT_TRUE(waitUntil([&] { return body == "here"; }));
}

TEST_F(WebRequestTest, EndsWithoutAnAnswerWhenItsTimeIsUpOrItIsStopped) {
    service.answer = WebServer::silence;
    EXPECT_EQ(send({.url = service.address("/a"), .timeout = 50ms}).error, "no answer in time");

    service.answer = [this](const auto &request) {
        if (request.target == "/b")
            stop.request_stop();
        return WebServer::silence(request);
    };
    EXPECT_EQ(send({.url = service.address("/b")}).error, "broken off");
}

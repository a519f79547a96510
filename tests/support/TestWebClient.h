#pragma once

#include "Base/Queue.h"
#include "Platform/Network/WebClient.h"

// Writes down what is sent, and gives in a later turn what `answer` makes of it.
class TestWebClient : public WebClient {
public:
    explicit TestWebClient(Queue &main) : main(main) {}

    void send(const Web::Request &request, Done done) override {
        requests += request;
        waiting += [=, this] { done(answer(request)); };
        if (!isSlow)
            answerAll();
    }

    void answerAll() {
        for (const Queue::Job &job : std::exchange(waiting, {}))
            main.post(job);
    }

    std::function<Web::Reply(const Web::Request &)> answer = [](const auto &) {
        return Web::Reply{.error = "no network"};
    };
    bool isSlow = false; // then answers wait for `answerAll`
    QList<Web::Request> requests;

private:
    Queue &main;
    QList<Queue::Job> waiting;
};

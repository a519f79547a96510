#include "Platform/Network/WebClient.h"

#include "Base/MainQueue.h"

#include <QDeadlineTimer>

#include <list>
#include <thread>

namespace {

constexpr int mostAtOnce = 6; // to the same server

// A thread for each request, for as long as it takes: setting up TLS alone would hold up the main thread.
class ThreadedWebClient : public WebClient {
public:
    void send(const Web::Request &request, Done done) override {
        waiting.push_back({request, std::move(done), QDeadlineTimer(request.timeout)});
        startNext();
    }

private:
    struct Exchange {
        Web::Request request;
        Done done;
        QDeadlineTimer end;
        Web::Reply reply;
        std::jthread thread;
    };

    void startNext() {
        const auto server = [](const Exchange &exchange) { return exchange.request.url.authority(); };
        const auto next = std::ranges::find_if(waiting, [&](const Exchange &exchange) {
            return std::ranges::count(underWay, server(exchange), server) < mostAtOnce;
        });
        if (next == waiting.end())
            return;
        underWay.splice(underWay.end(), waiting, next);
        const auto place = std::prev(underWay.end());
        place->request.timeout = std::chrono::milliseconds(place->end.remainingTime());
        place->thread = std::jthread([this, place](const std::stop_token &stop) {
            place->reply = Web::send(place->request, stop);
            main.post([this, place] { finish(place); });
        });
    }

    void finish(std::list<Exchange>::iterator place) {
        place->thread.join();
        const Exchange ended = std::move(*place);
        underWay.erase(place);
        startNext();
        ended.done(ended.reply);
    }

    MainQueue main;
    std::list<Exchange> waiting, underWay;
};

} // namespace

std::unique_ptr<WebClient> WebClient::create() { return std::make_unique<ThreadedWebClient>(); }

#include "Platform/Network/WebClient.h"

#include <QObject>

#include <list>
#include <thread>

namespace {

// A thread for each request, for as long as it takes: setting up TLS alone would hold up the main thread.
class ThreadedWebClient : public QObject, public WebClient {
public:
    void send(const Web::Request &request, Done done) override {
        const auto place = underWay.emplace(underWay.end());
        place->done = std::move(done);
        place->thread = std::jthread([this, place, request](const std::stop_token &stop) {
            place->reply = Web::send(request, stop);
            QMetaObject::invokeMethod(this, [this, place] { finish(place); });
        });
    }

private:
    struct Exchange {
        Done done;
        Web::Reply reply;
        std::jthread thread;
    };

    void finish(std::list<Exchange>::iterator place) {
        place->thread.join();
        const Exchange ended = std::move(*place);
        underWay.erase(place);
        ended.done(ended.reply);
    }

    std::list<Exchange> underWay;
};

} // namespace

std::unique_ptr<WebClient> WebClient::create() { return std::make_unique<ThreadedWebClient>(); }

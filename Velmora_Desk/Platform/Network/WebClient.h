#pragma once

#include "Platform/Network/WebRequest.h"

#include <functional>
#include <memory>

// Requests to web services that wait neither for each other nor make their caller wait. On the main thread.
class WebClient {
public:
    using Done = std::function<void(const Web::Reply &)>;

    // The real one. Destroying it breaks off what is under way; nobody hears of that any more.
    static std::unique_ptr<WebClient> create();

    virtual ~WebClient() = default;

    virtual void send(const Web::Request &request, Done done) = 0;
};

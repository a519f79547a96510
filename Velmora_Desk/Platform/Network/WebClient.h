#pragma once

#include "Platform/Network/WebRequest.h"

#include <functional>
#include <memory>

// Requests to web services that don't make their caller wait. A few go to the same server at once; the time that the
// others wait for them is part of their `timeout`. On the main thread.
class WebClient {
public:
    using Done = std::function<void(const Web::Reply &)>;

    // The real one. Destroying it breaks off what is under way; nobody hears of that any more.
    static std::unique_ptr<WebClient> create();

    virtual ~WebClient() = default;

    virtual void send(const Web::Request &request, Done done) = 0;
};

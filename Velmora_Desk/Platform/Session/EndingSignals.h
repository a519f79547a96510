#pragma once

#include <functional>

// Calls `quit` on the main thread whenever the program is asked to end: by SIGTERM, SIGINT or SIGHUP, or by the
// desktop's session manager. Call it once.
void onEndingRequests(std::function<void()> quit);

// When the display goes away, as at some logouts, Qt ends the program on the spot. While this object lives, `lastWords`
// runs before that.
class SuddenEnd {
public:
    explicit SuddenEnd(std::function<void()> lastWords);
    ~SuddenEnd();
    SuddenEnd(const SuddenEnd &) = delete;
};

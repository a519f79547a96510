#pragma once

#include "Platform/Sound/SoundInput.h"
#include "Platform/Sound/SoundOutput.h"

// The desktop's sound server. One connection serves the default output and the default input.
class SoundServer {
public:
    // Connects in the background, and again whenever the server has been away. Until then there is no output.
    SoundServer(Clock &clock, Queue &main);
    ~SoundServer();

    SoundOutput &output();
    SoundInput &input();

private:
    class Connection;
    const std::unique_ptr<Connection> connection;
};

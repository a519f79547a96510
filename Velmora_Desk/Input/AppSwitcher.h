#pragma once

#include "Platform/Input/InputEvents.h"

// Steps through the open applications: one button holds Command, the other presses Tab, again and again while it is
// held. Main thread only.
class AppSwitcher {
public:
    AppSwitcher(InputEvents &input, Clock &clock, Queue &main) : input(input), clock(clock), main(main) {}

    void holdCommand();
    void releaseCommand();

    // A plain Tab if Command is not held.
    void pressTab();
    void releaseTab();

private:
    void tapTab();

    InputEvents &input;
    Clock &clock;
    Queue &main;
    bool isCmdHeld = false;
    Timer repeatTimer;
};

#pragma once

#include "Base/Queue.h"
#include "State/Screen.h"

#include <memory>

// A place that shows one screen at a time: tells the screens when they appear there and disappear. Main thread only.
class ShownScreen {
public:
    explicit ShownScreen(Queue &main) : main(main) {}

    // Puts `screen` in this place; nullptr leaves it empty. Later, so that the code which asks for it has ended, the
    // old screen disappears, and then the new one appears.
    void show(std::shared_ptr<Screen> screen);

private:
    void follow();

    Queue &main;
    std::shared_ptr<Screen> wanted;
    std::shared_ptr<Screen> shown; // the one that has appeared
};

#pragma once

#include "Base/Listeners.h"
#include "State/Screen.h"

#include <memory>

// A place that shows one screen at a time: tells the screens when they appear there and disappear, and has the shown
// one follow what is stored. Main thread only.
class ShownScreen {
public:
    // `changes` are those of what the screens show.
    ShownScreen(Queue &main, Listeners &changes) : main(main), changed(changes.add(main, [this] { load(); })) {}

    // Puts `screen` in this place; nullptr leaves it empty. In later turns of
    // the event loop, the old screen disappears, and then the new one appears.
    void show(std::shared_ptr<Screen> screen);

private:
    void follow();
    void load();

    Queue &main;
    std::shared_ptr<Screen> wanted;
    std::shared_ptr<Screen> shown; // the one that has appeared
    const Subscription changed;
};

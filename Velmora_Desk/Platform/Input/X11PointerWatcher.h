#pragma once

#include "Platform/Input/PointerWatcher.h"
#include "Platform/X11Connection.h"

// What the display's input extension tells about the pointer.
class X11PointerWatcher : public PointerWatcher {
public:
    X11PointerWatcher();

    void awaitMove() override;

private:
    void select(uint32_t kinds);
    void hear(const xcb_generic_event_t &event);

    X11Events events;
    bool isAwaitingMove = false;
};

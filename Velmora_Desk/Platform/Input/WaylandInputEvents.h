#pragma once

#include "Platform/Input/WaylandTypist.h"
#include "Platform/Input/X11InputEvents.h"

// The keyboard and the mouse through the portal of a Wayland session.
class WaylandInputEvents : public X11InputEvents {
public:
    WaylandInputEvents(RemoteDesktop &remote, Typists typists) : X11InputEvents(std::move(typists)), remote(remote) {}

    // The desktop doesn't tell. The pointer is taken to be where we have left it, at first in the middle of the main
    // display.
    std::optional<QPoint> pointerPosition() const override;
    void movePointer(QPoint position) override;
    void movePointerBy(QPoint step) override;
    void postScroll(const ScrollEvent &event) override;

private:
    RemoteDesktop &remote;
    mutable std::mutex mutex;
    std::optional<QPoint> pointer; // with the mutex
};

/*
 * Turns places and scrolls into the relative steps that RemoteDesktop takes, and keeps count of
 * the pointer's place.
 */
#include "Platform/Input/WaylandInputEvents.h"

std::optional<QPoint> WaylandInputEvents::pointerPosition() const {
    const std::lock_guard lock(mutex);
    return pointer.value_or(displays().first().center());
}

// From (80, 50) to (100, 50) sends the step (20, 0).
void WaylandInputEvents::movePointer(QPoint position) { movePointerBy(position - *pointerPosition()); }

void WaylandInputEvents::movePointerBy(QPoint step) {
    const auto position = positionAfter(step);
    {
        const std::lock_guard lock(mutex);
        pointer = position;
    }
    remote.movePointer(step);
}

void WaylandInputEvents::postScroll(const ScrollEvent &event) {
    // RemoteDesktop counts right and down as positive, the event left and up: vertical 3 becomes
    // -3.
    const QPoint distance(-event.horizontal, -event.vertical);
    if (distance.isNull())
        return;
    turnWheel(event.modifiers,
              [&] { event.unit == ScrollEvent::Pixels ? remote.scroll(distance) : remote.turnWheel(distance); });
}

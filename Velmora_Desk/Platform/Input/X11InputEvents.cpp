#include "Platform/Input/X11InputEvents.h"

#include "Platform/Input/WaylandInputEvents.h"

#include <xcb/xtest.h>

// One step of the wheel scrolls about this far in most programs.
static constexpr int pixelsPerStep = 50;

std::unique_ptr<InputEvents> InputEvents::create(DesktopActions &actions, const RunningApplications &running,
                                                 const TextFocus &focus, Clock &clock, Queue &main, Queue &worker,
                                                 RemoteDesktop *remote) {
    if (remote)
        return std::make_unique<WaylandInputEvents>(
            *remote, std::make_unique<WaylandTypist>(*remote, actions, running, focus, clock, main, worker));
    return std::make_unique<X11InputEvents>(std::make_unique<X11Typist>(actions, running, focus, clock, main, worker));
}

std::optional<QPoint> X11InputEvents::pointerPosition() const {
    const auto pointer = x11.answer(xcb_query_pointer_reply, xcb_query_pointer(x11, x11.root()));
    return pointer ? std::optional(QPoint(pointer->root_x, pointer->root_y)) : std::nullopt;
}

void X11InputEvents::movePointer(QPoint position) {
    xcb_test_fake_input(x11, XCB_MOTION_NOTIFY, false, XCB_CURRENT_TIME, x11.root(), position.x(), position.y(), 0);
    x11.flush();
}

void X11InputEvents::postButton(MouseButton button, bool down) {
    typist.postButton(button == MouseButton::Left ? 1 : button == MouseButton::Middle ? 2 : 3, down);
}

void X11InputEvents::postScroll(const ScrollEvent &event) {
    const std::lock_guard lock(mutex);
    QPoint steps(event.horizontal, event.vertical);
    if (event.unit == ScrollEvent::Pixels) {
        scrolled += steps;
        steps = QPoint(scrolled.x() / pixelsPerStep, scrolled.y() / pixelsPerStep);
        scrolled -= steps * pixelsPerStep;
    }
    if (steps.isNull())
        return;
    typist.postWheel(event.modifiers, [&] {
        typist.turnWheel(steps.y(), 4, 5);
        typist.turnWheel(steps.x(), 6, 7);
    });
}

#include "Platform/Input/X11ExtraButtons.h"

#include "Platform/Windows/Compositor.h"

namespace {

// The display counts the directions of the wheel as buttons, too: those at the side come after them.
constexpr int wheelButtons = 5;

} // namespace

std::unique_ptr<ExtraButtons> ExtraButtons::create() { return std::make_unique<X11ExtraButtons>(); }

bool X11ExtraButtons::take(Handler handler) {
    if (isWaylandSession())
        return false;
    events = std::make_unique<X11Events>();
    const X11Connection &x11 = events->x11;
    for (const int button : {3, 4}) {
        const auto grab = xcb_grab_button_checked(
            x11, false, x11.root(), XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE, XCB_GRAB_MODE_ASYNC,
            XCB_GRAB_MODE_ASYNC, XCB_NONE, XCB_NONE, button + wheelButtons, XCB_MOD_MASK_ANY);
        if (!x11.succeeded(grab)) {
            events.reset();
            return false;
        }
    }
    QObject::connect(events.get(), &X11Events::happened, [handler](const xcb_generic_event_t &event) {
        const int type = event.response_type & 0x7f;
        if (type == XCB_BUTTON_PRESS || type == XCB_BUTTON_RELEASE)
            handler(event.pad0 - wheelButtons, type == XCB_BUTTON_PRESS);
    });
    return true;
}

// Closing the connection would do it, too, but only when the display notices that.
void X11ExtraButtons::giveBack() {
    if (events)
        xcb_ungrab_button(events->x11, XCB_BUTTON_INDEX_ANY, events->x11.root(), XCB_MOD_MASK_ANY);
    events.reset();
}

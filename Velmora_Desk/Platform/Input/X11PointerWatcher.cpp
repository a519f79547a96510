/*
 * Tells listeners of left clicks and, on request, of the next pointer movement, wherever in the
 * display they happen. Clicks are reported all the time; `awaitMove` adds movements until `hear`
 * has seen one.
 */
#include "Platform/Input/X11PointerWatcher.h"

#include <xcb/xinput.h>

namespace {

constexpr uint32_t presses = XCB_INPUT_XI_EVENT_MASK_RAW_BUTTON_PRESS, motion = XCB_INPUT_XI_EVENT_MASK_RAW_MOTION;

} // namespace

std::unique_ptr<PointerWatcher> PointerWatcher::create() { return std::make_unique<X11PointerWatcher>(); }

X11PointerWatcher::X11PointerWatcher() {
    QObject::connect(&events, &X11Events::happened, [this](const xcb_generic_event_t &event) { hear(event); });
    // The display must learn which version we speak before the selection below.
    events.x11.answer(xcb_input_xi_query_version_reply, xcb_input_xi_query_version(events.x11, 2, 2));
    select(presses);
}

void X11PointerWatcher::awaitMove() {
    // Set first, so that the first movement already finds it.
    isAwaitingMove = true;
    select(presses | motion);
}

void X11PointerWatcher::select(uint32_t kinds) {
    // The 1 is the number of 32-bit words that follow the head, so `kinds` must come right after
    // it.
    const struct {
        xcb_input_event_mask_t head;
        uint32_t kinds;
    } mask = {{XCB_INPUT_DEVICE_ALL_MASTER, 1}, kinds};
    // Replaces the earlier selection, which is why `awaitMove` names the presses again.
    xcb_input_xi_select_events(events.x11, events.x11.root(), 1, &mask.head);
    events.x11.flush();
}

void X11PointerWatcher::hear(const xcb_generic_event_t &event) {
    // The top bit only marks events sent by another program.
    if ((event.response_type & 0x7f) != XCB_GE_GENERIC)
        return;
    const auto &press = reinterpret_cast<const xcb_input_raw_button_press_event_t &>(event);
    if (press.event_type == XCB_INPUT_RAW_BUTTON_PRESS && press.detail == XCB_BUTTON_INDEX_1) {
        leftClicks.notify();
    } else if (press.event_type == XCB_INPUT_RAW_MOTION && std::exchange(isAwaitingMove, false)) {
        select(presses); // a moving mouse would report a thousand times a second
        moves.notify();
    }
}

#include "Platform/Input/X11Typist.h"

#include <xcb/xinput.h>

// Looks at what the display tells of keys, buttons and the focus just before each key, and asks for it only while this
// exists.
class X11Typist::X11Draft : public TypistsDraft {
public:
    explicit X11Draft(X11Typist &typist);

    std::optional<bool> isPressed() override;
    Clock::Duration restTime() override;
    bool isUntouched() override;

private:
    void note(const xcb_generic_event_t &event);

    const X11Connection x11;

    // With the mutex of the keys.
    void catchUp();  // with what the display tells
    int presses = 0; // that the display has told of, our own among them
    int before = 0;
    bool hasBeenPressed = false, isLeft = false; // the window
    Clock::Duration lastPress = typist.clock.elapsed();
};

void X11Typist::X11Draft::note(const xcb_generic_event_t &event) {
    const int type = event.response_type & 0x7f;
    if (type == XCB_FOCUS_OUT || type == XCB_FOCUS_IN) {
        // Menus and shortcuts of the desktop borrow the keyboard, and fields pass it on within their window.
        const auto &focus = reinterpret_cast<const xcb_focus_out_event_t &>(event);
        if ((focus.mode == XCB_NOTIFY_MODE_NORMAL || focus.mode == XCB_NOTIFY_MODE_WHILE_GRABBED) &&
            focus.detail != XCB_NOTIFY_DETAIL_INFERIOR && focus.detail != XCB_NOTIFY_DETAIL_POINTER)
            isLeft = type == XCB_FOCUS_OUT;
    }
    const auto &press = reinterpret_cast<const xcb_input_raw_button_press_event_t &>(event);
    const bool isButton =
        press.event_type == XCB_INPUT_RAW_BUTTON_PRESS || press.event_type == XCB_INPUT_RAW_BUTTON_RELEASE;
    presses += type == XCB_GE_GENERIC && !(isButton && X11Keys::isWheel(press.detail));
}

X11Typist::X11Draft::X11Draft(X11Typist &typist) : TypistsDraft(typist) {
    X11Keys &keys = typist.keys;
    const std::lock_guard lock(keys.mutex);
    keys.x11.sync();
    const struct {
        xcb_input_event_mask_t head = {XCB_INPUT_DEVICE_ALL_MASTER, 1};
        uint32_t kinds = XCB_INPUT_XI_EVENT_MASK_RAW_KEY_PRESS | XCB_INPUT_XI_EVENT_MASK_RAW_KEY_RELEASE |
                         XCB_INPUT_XI_EVENT_MASK_RAW_BUTTON_PRESS | XCB_INPUT_XI_EVENT_MASK_RAW_BUTTON_RELEASE;
    } mask;
    x11.answer(xcb_input_xi_query_version_reply, xcb_input_xi_query_version(x11, 2, 2));
    xcb_input_xi_select_events(x11, x11.root(), 1, &mask.head);
    const uint32_t focus = XCB_EVENT_MASK_FOCUS_CHANGE;
    xcb_change_window_attributes(x11, x11.frontWindow(), XCB_CW_EVENT_MASK, &focus);
    x11.sync();
    before = keys.calls - keys.sentEvents;
}

std::optional<bool> X11Typist::X11Draft::isPressed() {
    const std::lock_guard lock(typist.keys.mutex);
    catchUp();
    return hasBeenPressed;
}

Clock::Duration X11Typist::X11Draft::restTime() {
    const std::lock_guard lock(typist.keys.mutex);
    catchUp();
    return typist.clock.elapsed() - lastPress;
}

bool X11Typist::X11Draft::isUntouched() {
    catchUp();
    return !hasBeenPressed && !isLeft;
}

void X11Typist::X11Draft::catchUp() {
    const X11Keys &keys = typist.keys;
    keys.x11.sync();
    x11.sync();
    while (const auto event = X11Connection::Owned<xcb_generic_event_t>(xcb_poll_for_event(x11)))
        note(*event);
    const int now = presses + keys.calls - keys.sentEvents;
    if (std::exchange(before, now) != now) {
        hasBeenPressed = true;
        lastPress = typist.clock.elapsed();
    }
}

std::shared_ptr<Keyboard::Draft> X11Typist::beginDraft() { return std::make_shared<X11Draft>(*this); }

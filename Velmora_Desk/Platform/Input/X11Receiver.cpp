#include "Platform/Input/X11Receiver.h"

#include "Platform/DBus.h"

#include <QDBusReply>

namespace {

// A program is at rest when it has answered so promptly for so long.
constexpr auto promptAnswer = 50ms, restTime = 500ms;
constexpr auto longestUnrest = 10s;
// It may take seconds to read a keyboard that was changed, and misses all shortcuts meanwhile.
constexpr auto windowManagerTime = 5s;
// Some programs answer all that they find waiting before they act on the last key, and an input method hands it back
// later. On a busy machine, that may be two questions in a row.
constexpr auto questionsPause = 12ms, longestQuestionsPause = 500ms;
constexpr auto longestEffect = 5s;
// A program that somebody wants to leave hangs when it keeps us waiting for so long.
constexpr auto leavingTime = 300ms;

} // namespace

// A program answers a ping when its turn has come among the events.
bool X11Receiver::awaitReading(Clock::Duration longest) {
    const xcb_window_t window = x11.frontWindow();
    const xcb_atom_t ping = x11.atom("_NET_WM_PING");
    if (!x11.numbers(window, "WM_PROTOCOLS").contains(ping))
        return false;

    // Only an event tells the display's time.
    xcb_change_property(x11, XCB_PROP_MODE_APPEND, letterBox, ping, XCB_ATOM_STRING, 8, 0, nullptr);
    x11.sync();
    const xcb_timestamp_t now = changeOf(ping).value_or(XCB_CURRENT_TIME);

    const auto listen = [&](uint32_t mask) { xcb_change_window_attributes(x11, x11.root(), XCB_CW_EVENT_MASK, &mask); };
    const auto isAnswer = [&](const xcb_generic_event_t &event) {
        const auto &data = reinterpret_cast<const xcb_client_message_event_t &>(event).data.data32;
        return (event.response_type & 0x7f) == XCB_CLIENT_MESSAGE && data[0] == ping && data[1] == now;
    };
    const xcb_client_message_event_t question = {.response_type = XCB_CLIENT_MESSAGE,
                                                 .format = 32,
                                                 .window = window,
                                                 .type = x11.atom("WM_PROTOCOLS"),
                                                 .data = {.data32 = {ping, now, window}}};
    listen(XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_STRUCTURE_NOTIFY); // Qt answers with the second
    xcb_send_event(x11, 0, window, XCB_EVENT_MASK_NO_EVENT, reinterpret_cast<const char *>(&question));
    waitFor([&] { return x11.frontWindow() != window || hasCome(isAnswer); }, longest);
    listen(XCB_EVENT_MASK_NO_EVENT);
    x11.flush();
    return true;
}

bool X11Receiver::awaitActing(Clock::Duration longest) {
    const Clock::Duration start = clock.elapsed();
    const auto taken = [&] { return clock.elapsed() - start; };
    awaitReading(longest);
    const auto usual = std::clamp<Clock::Duration>(2 * taken(), questionsPause, longestQuestionsPause);
    pause(std::min(usual, longest - taken()));
    return awaitReading(longest - taken());
}

QSet<xcb_window_t> X11Receiver::windowsOf(const X11Connection &x11) {
    const QList<quint32> shown = x11.numbers(x11.root(), "_NET_CLIENT_LIST");
    QSet<xcb_window_t> windows(shown.begin(), shown.end());
    if (const auto tree = x11.answer(xcb_query_tree_reply, xcb_query_tree(x11, x11.root()))) {
        const xcb_window_t *first = xcb_query_tree_children(tree.get());
        windows.unite({first, first + xcb_query_tree_children_length(tree.get())});
    }
    return windows;
}

// Programs make a window at once, but some show it only after a while.
bool X11Receiver::isOpeningWindow(const Windows &before) const {
    return std::ranges::any_of(windowsOf(x11) - before.all, [this](xcb_window_t window) {
        const auto kind = x11.answer(xcb_get_window_attributes_reply, xcb_get_window_attributes(x11, window));
        const bool isMenu = !kind || kind->override_redirect;
        return !isMenu && !x11.property(window, "WM_PROTOCOLS").isEmpty();
    });
}

// Some programs ask another process of theirs before they open a window.
void X11Receiver::awaitEffect(const Windows &before, Clock::Duration askingTime) {
    const Clock::Duration start = clock.elapsed();
    awaitActing(longestEffect);
    awaitWindowManager();
    const auto isElsewhere = [&] {
        const xcb_window_t front = x11.frontWindow();
        return front && front != before.front;
    };
    const auto asking = std::max(askingTime, 2 * (clock.elapsed() - start));
    const bool isOpening = waitFor([&] { return isElsewhere() || isOpeningWindow(before); }, asking);
    if (isOpening && waitFor(isElsewhere, longestEffect))
        awaitRest();
}

// Until the window in front answers at once, and goes on doing so. Not for ever: some are always busy.
void X11Receiver::awaitRest() {
    Clock::Duration lastWait = clock.elapsed();
    const auto isAtRest = [&] {
        const Clock::Duration asked = clock.elapsed();
        if (!awaitReading(longestUnrest))
            return true;
        const Clock::Duration now = clock.elapsed();
        if (now - asked > promptAnswer)
            lastWait = now;
        return now - lastWait >= restTime;
    };
    waitFor(isAtRest, longestUnrest);
}

bool X11Receiver::hasInputMethod() const {
    // IBus serves most programs without the display's knowledge.
    const QDBusConnection session = QDBusConnection::sessionBus();
    if (QDBusReply<bool>(DBus::callBus(session, "NameHasOwner", {"org.freedesktop.IBus"})).value())
        return true;
    return std::ranges::any_of(x11.numbers(x11.root(), "XIM_SERVERS"),
                               [this](xcb_atom_t server) { return x11.ownerOf(server) != XCB_NONE; });
}

// These questions change nothing, but are answered only after everything before them. GNOME and KDE answer the first,
// Xfce and LXQt the second, and others both.
void X11Receiver::awaitWindowManager() {
    std::swap(letterBox, lastLetterBox); // there may still come an answer to the last questions
    const xcb_atom_t version = x11.atom("VERSION"), extents = x11.atom("_NET_FRAME_EXTENTS");
    xcb_convert_selection(x11, letterBox, x11.atom("WM_S0"), version, version, XCB_CURRENT_TIME);
    x11.askWindowManager("_NET_REQUEST_FRAME_EXTENTS", letterBox, {});
    const auto isAnswer = [&](const xcb_generic_event_t &event) {
        const auto &change = reinterpret_cast<const xcb_property_notify_event_t &>(event);
        return (event.response_type & 0x7f) == XCB_PROPERTY_NOTIFY && change.window == letterBox &&
               (change.atom == version || change.atom == extents);
    };
    const bool willAnswer =
        doesManagerAnswer || x11.numbers(x11.root(), "_NET_SUPPORTED").contains(x11.atom("_NET_REQUEST_FRAME_EXTENTS"));
    if (waitFor([&] { return hasCome(isAnswer); }, willAnswer ? windowManagerTime : promptAnswer))
        doesManagerAnswer = true;
}

void X11Receiver::pause(Clock::Duration duration) {
    waitFor([] { return false; }, duration);
}

bool X11Receiver::waitFor(const std::function<bool()> &condition, Clock::Duration longest) {
    const Clock::Duration start = clock.elapsed();
    while (!condition()) {
        const Clock::Duration waited = clock.elapsed() - start;
        isGivenUp = leaving > 0 && (isGivenUp || waited >= leavingTime);
        if (isEnding || isGivenUp || waited >= longest)
            return false;
        isWaiting = true;
        clock.sleep(std::clamp<Clock::Duration>(waited / 10, 1ms, 50ms));
        isWaiting = false;
    }
    return true;
}

// Drops the events that came before it.
bool X11Receiver::hasCome(const std::function<bool(const xcb_generic_event_t &)> &isIt) const {
    while (const auto event = X11Connection::Owned<xcb_generic_event_t>(xcb_poll_for_event(x11))) {
        if (isIt(*event))
            return true;
    }
    return false;
}

// The time at which a property of our own window has changed; none if it hasn't.
std::optional<xcb_timestamp_t> X11Receiver::changeOf(xcb_atom_t property) const {
    std::optional<xcb_timestamp_t> time;
    hasCome([&](const xcb_generic_event_t &event) {
        const auto &change = reinterpret_cast<const xcb_property_notify_event_t &>(event);
        if ((event.response_type & 0x7f) == XCB_PROPERTY_NOTIFY && change.atom == property)
            time = change.time;
        return time.has_value();
    });
    return time;
}

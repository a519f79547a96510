/*
 * Picks the Wayland or the X11 way of sending input, and implements pointer, clicks, wheel and
 * play key for the latter. Three typists share one set of keys, so whatever goes through that
 * happens under its mutex. Requests wait in the connection's buffer, hence the flush after them. A
 * click and the release of everything first let typists finish, before they lock the keys.
 */
#include "Platform/Input/X11InputEvents.h"

#include "Platform/Input/WaylandInputEvents.h"

#include <xcb/xtest.h>

// One step of the wheel scrolls about this far in most programs.
static constexpr int pixelsPerStep = 50;

static constexpr auto lastKeysTime = 1s;

template <class Typist, class Keys, class... Rest>
static X11InputEvents::Typists typistsFor(std::unique_ptr<Keys> keys, Rest &...rest) {
    X11InputEvents::Typists typists;
    // The index becomes the `TypedBy`, and later casts of it back to an index rely on this order.
    for (size_t who = 0; who < typists.all.size(); ++who)
        typists.all[who] = std::make_unique<Typist>(TypedBy(who), *keys, rest...);
    typists.keys = std::move(keys);
    return typists;
}

std::unique_ptr<InputEvents> InputEvents::create(DesktopActions &actions, const RunningApplications &running,
                                                 const TextFocus &focus, Clock &clock, Queue &main, Queue &worker,
                                                 RemoteDesktop *remote) {
    if (remote)
        return std::make_unique<WaylandInputEvents>(
            *remote, typistsFor<WaylandTypist>(std::make_unique<WaylandKeys>(*remote, running), actions, running, focus,
                                               clock, main, worker));
    return std::make_unique<X11InputEvents>(
        typistsFor<X11Typist>(std::make_unique<X11Keys>(), actions, running, focus, clock, main, worker));
}

// The base is set up before `typists`, so it takes its typist while `given` still owns it. The
// move then hands over only the pointers, and the reference stays valid.
X11InputEvents::X11InputEvents(Typists given)
    : TypistsKeyboard(*given.all[size_t(TypedBy::Person)], false), typists(std::move(given)) {
    for (const auto &each : typists.all)
        each->refused = [this] { refusals.notify(); };
}

X11InputEvents::~X11InputEvents() {
    releaseAll();
    for (const auto &each : typists.all)
        each->end();
}

void X11InputEvents::postPlayKey(bool down) {
    const std::lock_guard lock(keys.mutex);
    keys.setSymbol(XKB_KEY_XF86AudioPlay, down);
    x11.flush();
}

std::optional<QPoint> X11InputEvents::pointerPosition() const {
    const auto pointer = x11.answer(xcb_query_pointer_reply, xcb_query_pointer(x11, x11.root()));
    return pointer ? std::optional(QPoint(pointer->root_x, pointer->root_y)) : std::nullopt;
}

void X11InputEvents::movePointer(QPoint position) {
    // With `false` the position is absolute, counted from the corner of the root window.
    xcb_test_fake_input(x11, XCB_MOTION_NOTIFY, false, XCB_CURRENT_TIME, x11.root(), position.x(), position.y(), 0);
    x11.flush();
}

void X11InputEvents::postButton(MouseButton button, bool down) {
    typist.finish(); // a click comes behind their keys, but waits for no program
    const std::lock_guard lock(keys.mutex);
    // `X11Draft` adds `calls` to the presses it compares, so a click shows there, too.
    ++keys.calls;
    if (down)
        keys.pressForPointer();
    keys.setButton(button == MouseButton::Left ? 1 : button == MouseButton::Middle ? 2 : 3, down);
    x11.flush();
}

void X11InputEvents::postScroll(const ScrollEvent &event) {
    const std::lock_guard lock(mutex);
    QPoint steps(event.horizontal, event.vertical);
    // Pixels add up until they make whole steps: 70 give one step and leave 20, and 30 more give
    // the next. Division rounds towards zero, so -70 gives -1 and leaves -20.
    if (event.unit == ScrollEvent::Pixels) {
        scrolled += steps;
        steps = QPoint(scrolled.x() / pixelsPerStep, scrolled.y() / pixelsPerStep);
        scrolled -= steps * pixelsPerStep;
    }
    if (steps.isNull())
        return;
    turnWheel(event.modifiers, [&] {
        keys.turnWheel(steps.y(), 4, 5);
        keys.turnWheel(steps.x(), 6, 7);
    });
}

void X11InputEvents::turnWheel(Modifiers more, const std::function<void()> &turn) {
    const std::lock_guard lock(keys.mutex);
    keys.pressForPointer(more);
    turn();
    keys.pressForPointer();
    x11.flush();
}

void X11InputEvents::releaseAll() {
    // One deadline for all typists together: a later one gets only what the earlier ones have left
    // of it.
    const auto end = std::chrono::steady_clock::now() + lastKeysTime;
    for (const auto &each : typists.all)
        each->finish(end);
    const std::lock_guard lock(keys.mutex);
    keys.releaseEverything();
}

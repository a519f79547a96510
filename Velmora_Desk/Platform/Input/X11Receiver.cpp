#include "Platform/Input/X11Receiver.h"

#include "Platform/DBus.h"
#include "Platform/Windows/Compositor.h"
#include "Platform/Windows/X11Selection.h"

#include <QDBusReply>
#include <QFileInfo>
#include <QGuiApplication>
#include <QMimeData>

namespace {

// A program is at rest when it has answered so promptly for so long.
constexpr auto promptAnswer = 50ms, restTime = 500ms;
constexpr auto longestUnrest = 10s;
constexpr auto windowManagerTime = 1s;
constexpr auto inputMethodTime = 12ms;
constexpr auto noticingTime = 1s;
// How long a program may take to ask for a pasted text: if it is known to have read the keys for pasting, and if not.
constexpr auto fetchingTime = 1s, blindFetchingTime = 3s;
// The same for a window that didn't ask for the last text: it may have had no text field then, but have one now.
constexpr auto unwillingFetchingTime = 200ms;
// Programs put a text in its place a moment after they have got it.
constexpr auto insertingTime = 50ms;
// So long may a program take from asking in which forms a text is there to asking for it.
constexpr auto questionTime = 150ms;
// Who asks for each new text has done so when nobody has asked for so long.
constexpr auto quietTime = 50ms, longestUnquiet = 500ms;
// Some keepers of what is copied ask for it every half a second, others several times at once.
constexpr auto shortestRepetition = 300ms, longestRepetition = 700ms;

// Its programs get the clipboard through one of them, which has to hear of a new text first.
bool isOfWine(qint64 process) {
    return QFileInfo(QFile::symLinkTarget(QString("/proc/%1/exe").arg(process))).fileName().startsWith("wine");
}

} // namespace

// A program answers a ping when its turn has come among the events.
bool X11Receiver::awaitReading() {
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
    waitFor([&] { return x11.frontWindow() != window || hasCome(isAnswer); });
    listen(XCB_EVENT_MASK_NO_EVENT);
    x11.flush();
    return true;
}

void X11Receiver::awaitRest() {
    Clock::Duration lastWait = clock.elapsed();
    const auto isAtRest = [&] {
        const Clock::Duration asked = clock.elapsed();
        if (!awaitReading())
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
    return std::ranges::any_of(x11.numbers(x11.root(), "XIM_SERVERS"), [this](xcb_atom_t server) {
        const auto reply = x11.answer(xcb_get_selection_owner_reply, xcb_get_selection_owner(x11, server));
        return reply && reply->owner != XCB_NONE;
    });
}

// Nobody tells, but whatever holds up the program holds up the input method, too.
void X11Receiver::awaitInputMethod() {
    const Clock::Duration start = clock.elapsed();
    awaitReading();
    pause(std::max<Clock::Duration>(inputMethodTime, 2 * (clock.elapsed() - start)));
    awaitReading();
}

// This question changes nothing, but is answered only after everything before it.
void X11Receiver::awaitWindowManager() {
    if (!x11.numbers(x11.root(), "_NET_SUPPORTED").contains(x11.atom("_NET_REQUEST_FRAME_EXTENTS")))
        return;
    x11.askWindowManager("_NET_REQUEST_FRAME_EXTENTS", letterBox, {});
    waitFor([&] { return changeOf(x11.atom("_NET_FRAME_EXTENTS")).has_value(); }, windowManagerTime);
}

void X11Receiver::pause(Clock::Duration duration) {
    waitFor([] { return false; }, duration);
}

void X11Receiver::offer(const Copied &copied, QClipboard::Mode mode) {
    offered->isMade = false;
    const auto [inFront, process] = clientInFront();
    const quint32 client = inFront ? inFront : compositor();
    {
        const std::lock_guard lock(mutex);
        arePressed = false;
        others.clear();
    }
    main.post([=, this, process = process, waiting = std::weak_ptr(offered)] {
        if (waiting.expired() || isEnding)
            return;
        qGuiApp->installNativeEventFilter(this);
        const auto data = new QMimeData;
        for (auto form = copied.constBegin(); form != copied.constEnd(); ++form)
            data->setData(form.key(), form.value());
        QGuiApplication::clipboard()->setMimeData(data, mode);
        offered->client = client;
        offered->process = process;
        offered->lastRequest = clock.elapsed();
        offered->isNoticed = offered->isFetched = false;
        offered->isMade = true;
    });
    waitFor([&] { return offered->isMade.load(); });
}

void X11Receiver::awaitCompositor(Clock::Duration reading) {
    if (offered->client != compositor())
        return; // an X11 program needs none for it
    waitFor([&] { return offered->isNoticed.load(); }, noticingTime);
    waitFor([&] { return offered->isFetched.load(); }, reading);
    offered->isFetched = false;
}

void X11Receiver::awaitListeners() {
    if (isOfWine(offered->process))
        waitFor([&] { return offered->isNoticed.load(); }, noticingTime);
    waitFor([&] { return clock.elapsed() - offered->lastRequest.load() >= quietTime; }, longestUnquiet);
    const std::lock_guard lock(mutex);
    arePressed = true;
}

bool X11Receiver::awaitFetching() {
    const xcb_window_t window = x11.frontWindow();
    const Clock::Duration start = clock.elapsed();
    const bool tells = awaitReading();
    const Clock::Duration usualTime = tells ? fetchingTime : blindFetchingTime;
    waitFor([&] { return isFetched() || x11.frontWindow() != window; },
            unwilling.contains(window) ? unwillingFetchingTime : usualTime);
    const Clock::Duration taken = clock.elapsed() - start;
    waitFor([&] { return isFetched() || !hasOtherFetched(0ms); }, longestRepetition);
    // Qt's programs answer before they act on the keys that they have read. This second answer comes after that.
    awaitReading();
    // One that doesn't tell how far it is may be busy, and then takes longer for this, too.
    if (offered->isFetched)
        pause(tells ? insertingTime : std::max<Clock::Duration>(insertingTime, 2 * taken));
    if (isFetched())
        unwilling.remove(window);
    else if (x11.frontWindow() == window)
        unwilling.insert(window);
    return isFetched();
}

bool X11Receiver::awaitUse(ClipboardUse use, X11ClipboardTraffic &traffic, Clock::Duration longest) {
    const xcb_window_t window = x11.frontWindow();
    const Client client = clientInFront();
    bool isCopied = false, isFetched = false;
    Clock::Duration goesOnUntil{}; // some ask for one form after another
    const auto isDone = [&] {
        for (const auto &[user, form] : traffic.take()) {
            isCopied |= form == XCB_NONE;
            if (form == XCB_NONE || !isOf(client, user))
                continue;
            isFetched |= !isQuestion(form);
            goesOnUntil = clock.elapsed() + (isQuestion(form) ? questionTime : quietTime);
        }
        return use == ClipboardUse::Copying ? isCopied : isFetched && clock.elapsed() >= goesOnUntil;
    };
    awaitReading();
    awaitReading(); // some answer before they act on the last key
    const bool isOver = waitFor([&] { return isDone() || x11.frontWindow() != window; }, longest);
    if (isFetched) {
        awaitReading();
        pause(insertingTime);
    }
    return isOver;
}

bool X11Receiver::isFetched() const { return offered->isFetched || hasOtherFetched(longestRepetition); }

bool X11Receiver::hasOtherFetched(Clock::Duration ago) const {
    const std::lock_guard lock(mutex);
    return std::ranges::any_of(others, [latest = clock.elapsed() - ago](const auto &other) {
        return !other.second.isKeeper && other.second.firstRequest <= latest;
    });
}

// Which is also the window manager of the X11 programs.
quint32 X11Receiver::compositor() const {
    return isWaylandSession() ? x11.clientOf(x11.numbers(x11.root(), "_NET_SUPPORTING_WM_CHECK").value(0)) : 0;
}

// Qt hands the text out. Keepers of a clipboard's history ask for it as well, so it matters who does.
bool X11Receiver::nativeEventFilter(const QByteArray &type, void *message, qintptr *) {
    const auto &request = *static_cast<const xcb_selection_request_event_t *>(message);
    if (type != "xcb_generic_event_t" || (request.response_type & 0x7f) != XCB_SELECTION_REQUEST)
        return false;
    offered->lastRequest = clock.elapsed();
    if (isOf({offered->client, offered->process}, request.requestor))
        (isQuestion(request.target) ? offered->isNoticed : offered->isFetched) = true;
    else if (!isQuestion(request.target) && offered->process) // a compositor fetches it itself
        noteOther(request.requestor);
    return false;
}

// About what lies there, not for it.
bool X11Receiver::isQuestion(xcb_atom_t form) const {
    return form == x11.atom("TARGETS") || form == x11.atom("TIMESTAMP");
}

X11Receiver::Client X11Receiver::clientInFront() const {
    const xcb_window_t window = x11.frontWindow();
    return window ? Client{x11.clientOf(window), x11.processOf(window)} : Client();
}

// Some programs, such as LibreOffice, have a connection of their own for the clipboard.
bool X11Receiver::isOf(const Client &client, xcb_window_t requestor) const {
    if (client.number == 0 || x11.clientOf(requestor) == client.number)
        return true;
    const qint64 process = client.process ? x11.processOf(requestor) : 0;
    return process && (process == client.process || (isOfWine(process) && isOfWine(client.process)));
}

void X11Receiver::noteOther(xcb_window_t requestor) {
    if (x11.processOf(requestor) == QCoreApplication::applicationPid()) // it looks at all that is copied
        return;
    const quint32 client = x11.clientOf(requestor);
    const auto manager =
        x11.answer(xcb_get_selection_owner_reply, xcb_get_selection_owner(x11, x11.atom("CLIPBOARD_MANAGER")));
    const std::lock_guard lock(mutex);
    const Clock::Duration now = clock.elapsed();
    Other &other = others.try_emplace(client, Other{now}).first->second;
    if (!arePressed || now - other.firstRequest > shortestRepetition ||
        (manager && x11.clientOf(manager->owner) == client))
        other.isKeeper = true;
}

bool X11Receiver::waitFor(const std::function<bool()> &condition, Clock::Duration longest) {
    const Clock::Duration start = clock.elapsed();
    while (!condition()) {
        const Clock::Duration waited = clock.elapsed() - start;
        if (isEnding || waited >= longest)
            return false;
        clock.sleep(std::clamp<Clock::Duration>(waited / 10, 1ms, 50ms));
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

#include "Platform/Input/X11Clipboard.h"

#include "Platform/Windows/Compositor.h"
#include "Platform/Windows/X11Selection.h"

#include <QFileInfo>
#include <QGuiApplication>
#include <QMimeData>

namespace {

constexpr auto noticingTime = 1s;
// GNOME reads each text itself when it tells of it, and a busy one takes its time.
constexpr auto longestReading = 3s;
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

std::optional<Copied> X11Clipboard::read() { return readClipboard(); }

QString X11Clipboard::readSelected() { return readSelection(QClipboard::Selection); }

void X11Clipboard::offer(const Copied &copied, QClipboard::Mode mode) {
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
    receiver.waitFor([&] { return offered->isMade.load(); });
}

bool X11Clipboard::isOffering() {
    const auto owner = x11.answer(xcb_get_selection_owner_reply, xcb_get_selection_owner(x11, x11.atom("CLIPBOARD")));
    return owner && x11.isOurs(owner->owner);
}

void X11Clipboard::awaitTelling(Clock &) { awaitCompositor(longestReading); }

void X11Clipboard::awaitCompositor(Clock::Duration reading) {
    if (offered->client != compositor())
        return; // an X11 program needs none for it
    // Nobody asks for a text that the display has refused, because another program has copied something just before.
    receiver.waitFor([&] { return offered->isNoticed || !isOffering(); }, noticingTime);
    receiver.waitFor([&] { return offered->isFetched || !isOffering(); }, reading);
    offered->isFetched = false;
}

void X11Clipboard::awaitListeners() {
    if (isOfWine(offered->process))
        receiver.waitFor([&] { return offered->isNoticed.load(); }, noticingTime);
    receiver.waitFor([&] { return clock.elapsed() - offered->lastRequest.load() >= quietTime; }, longestUnquiet);
    const std::lock_guard lock(mutex);
    arePressed = true;
}

bool X11Clipboard::awaitFetching() {
    const xcb_window_t window = x11.frontWindow();
    const Clock::Duration start = clock.elapsed();
    const bool tells = receiver.awaitReading();
    const Clock::Duration usualTime = tells ? fetchingTime : blindFetchingTime;
    receiver.waitFor([&] { return isFetched() || x11.frontWindow() != window; },
                     unwilling.contains(window) ? unwillingFetchingTime : usualTime);
    const Clock::Duration taken = clock.elapsed() - start;
    receiver.waitFor([&] { return isFetched() || !hasOtherFetched(0ms); }, longestRepetition);
    // Qt's programs answer before they act on the keys that they have read. This second answer comes after that.
    receiver.awaitReading();
    // One that doesn't tell how far it is may be busy, and then takes longer for this, too.
    if (offered->isFetched)
        receiver.pause(tells ? insertingTime : std::max<Clock::Duration>(insertingTime, 2 * taken));
    if (isFetched())
        unwilling.remove(window);
    else if (x11.frontWindow() == window)
        unwilling.insert(window);
    return isFetched();
}

bool X11Clipboard::awaitUse(ClipboardUse use, X11ClipboardTraffic &traffic, Clock::Duration longest) {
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
    return receiver.waitFor([&] { return isDone() || x11.frontWindow() != window; }, longest);
}

bool X11Clipboard::isFetched() const { return offered->isFetched || hasOtherFetched(longestRepetition); }

bool X11Clipboard::hasOtherFetched(Clock::Duration ago) const {
    const std::lock_guard lock(mutex);
    return std::ranges::any_of(others, [latest = clock.elapsed() - ago](const auto &other) {
        return !other.second.isKeeper && other.second.firstRequest <= latest;
    });
}

// Which is also the window manager of the X11 programs.
quint32 X11Clipboard::compositor() const {
    return isWaylandSession() ? x11.clientOf(x11.numbers(x11.root(), "_NET_SUPPORTING_WM_CHECK").value(0)) : 0;
}

// Qt hands the text out. Keepers of a clipboard's history ask for it as well, so it matters who does.
bool X11Clipboard::nativeEventFilter(const QByteArray &type, void *message, qintptr *) {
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
bool X11Clipboard::isQuestion(xcb_atom_t form) const {
    return form == x11.atom("TARGETS") || form == x11.atom("TIMESTAMP");
}

X11Clipboard::Client X11Clipboard::clientInFront() const {
    const xcb_window_t window = x11.frontWindow();
    return window ? Client{x11.clientOf(window), x11.processOf(window)} : Client();
}

// Some programs, such as LibreOffice, have a connection of their own for the clipboard.
bool X11Clipboard::isOf(const Client &client, xcb_window_t requestor) const {
    if (client.number == 0 || x11.clientOf(requestor) == client.number)
        return true;
    const qint64 process = client.process ? x11.processOf(requestor) : 0;
    return process && (process == client.process || (isOfWine(process) && isOfWine(client.process)));
}

void X11Clipboard::noteOther(xcb_window_t requestor) {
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

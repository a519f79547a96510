#include "Platform/Input/X11Clipboard.h"

#include "Platform/Programs/ProcessGroup.h"
#include "Platform/Windows/Compositor.h"
#include "Platform/Windows/X11Selection.h"

#include <QGuiApplication>
#include <QMimeData>

namespace {

constexpr auto noticingTime = 1s;
// GNOME reads each text itself when it tells of it, and a busy one takes its time.
constexpr auto longestReading = 3s;
// Who asks for each new text has done so when nobody has asked for so long.
constexpr auto quietTime = 50ms, longestUnquiet = 500ms;
// Some keepers of what is copied ask for it every half a second, others several times at once.
constexpr auto shortestRepetition = 300ms, longestRepetition = 700ms;
// Nobody minds what happens later, unless they still wait for it.
constexpr auto listeningTime = 10s;

// Its programs get the clipboard through one of them, which has to hear of a new text first.
bool isOfWine(qint64 process) { return programOf(process).startsWith("wine"); }

} // namespace

std::optional<Copied> X11Clipboard::read() { return readClipboard(); }

QString X11Clipboard::readSelected() { return readSelection(QClipboard::Selection); }

void X11Clipboard::offer(const Copied &copied, QClipboard::Mode mode) {
    listen(mode);
    const auto isMade = std::make_shared<std::atomic<bool>>(false);
    main.post([copied, mode, waiting = std::weak_ptr(isMade), offered = offered] {
        const auto isMade = waiting.lock();
        if (!isMade)
            return;
        const auto data = new QMimeData;
        for (auto form = copied.constBegin(); form != copied.constEnd(); ++form)
            data->setData(form.key(), form.value());
        if (mode == QClipboard::Clipboard) {
            *offered = data;
            QObject::connect(data, &QObject::destroyed, [offered](QObject *data) { // something else is put there
                offered->compare_exchange_strong(data, nullptr);
            });
        }
        QGuiApplication::clipboard()->setMimeData(data, mode);
        *isMade = true;
    });
    receiver.waitFor([&] { return isMade->load(); });
}

bool X11Clipboard::isOffering() { return *offered && x11.isOurs(x11.ownerOf(x11.atom("CLIPBOARD"))); }

void X11Clipboard::awaitTelling(Clock &) {
    const bool isForCompositor = client.number && client.number == compositor();
    if (isForCompositor) {
        // It never asks for a text that the display has refused, because another program has just copied something.
        receiver.waitFor([&] { return hear().isNoticed || !isOffering(); }, noticingTime);
        receiver.waitFor([&] { return hear().fetches || !isOffering(); }, longestReading);
    } else if (isOfWine(client.process)) {
        receiver.waitFor([&] { return hear().isNoticed; }, noticingTime);
    }
    // Others ask for each new text by themselves, and get their turn first.
    receiver.waitFor([&] { return clock.elapsed() - hear().last >= quietTime; }, longestUnquiet);
    const std::lock_guard lock(mutex);
    if (isForCompositor)
        heard.fetches = 0; // that was for itself
    arePressed = true;
}

int X11Clipboard::fetches() {
    const int fetches = hear().fetches;
    const std::lock_guard lock(mutex);
    return fetches + std::ranges::any_of(others, [latest = clock.elapsed() - longestRepetition](const auto &other) {
               return other.second <= latest;
           });
}

X11Clipboard::Client X11Clipboard::clientInFront() const {
    const xcb_window_t window = x11.frontWindow();
    return window ? Client{x11.clientOf(window), x11.processOf(window)} : Client{compositor()};
}

// Some programs, such as LibreOffice, have a connection of their own for the clipboard.
bool X11Clipboard::isOf(const Client &client, xcb_window_t window) const {
    if (client.number == 0 || x11.clientOf(window) == client.number)
        return true;
    const qint64 process = client.process ? x11.processOf(window) : 0;
    return process && (process == client.process || (isOfWine(process) && isOfWine(client.process)));
}

// Which is also the window manager of the X11 programs.
quint32 X11Clipboard::compositor() const {
    return isWaylandSession() ? x11.clientOf(x11.numbers(x11.root(), "_NET_SUPPORTING_WM_CHECK").value(0)) : 0;
}

void X11Clipboard::watch() {
    listen(QClipboard::Clipboard);
    const std::lock_guard lock(mutex);
    arePressed = true;
    // A program need not ask for what is its own.
    heard.fetches += client.process && isOf(client, x11.ownerOf(x11.atom("CLIPBOARD")));
}

void X11Clipboard::listen(QClipboard::Mode mode) {
    const std::lock_guard lock(mutex);
    traffic = std::make_unique<X11ClipboardTraffic>(mode == QClipboard::Selection);
    client = clientInFront();
    arePressed = false;
    heard = {.isNoticed = !traffic->tells(), .fetches = !traffic->tells(), .last = clock.elapsed()};
    others.clear();
    end = clock.after(listeningTime, queue, [this] {
        const std::lock_guard lock(mutex);
        traffic.reset();
    });
}

X11Clipboard::Heard X11Clipboard::hear() {
    const std::lock_guard lock(mutex);
    for (const auto &[window, form] : traffic ? traffic->take() : QList<X11ClipboardTraffic::Event>()) {
        // About what lies there, not for it.
        const bool isQuestion = form == x11.atom("TARGETS") || form == x11.atom("TIMESTAMP");
        heard.last = clock.elapsed();
        if (form == XCB_NONE)
            heard.isCopied = true;
        else if (isOf(client, window) && isQuestion && !heard.fetches)
            heard.isNoticed = true;
        else if (isOf(client, window))
            ++heard.fetches;
        else if (!isQuestion && client.process) // a compositor fetches it itself
            noteOther(window);
    }
    return heard;
}

void X11Clipboard::noteOther(xcb_window_t window) {
    const quint32 number = x11.clientOf(window);
    Clock::Duration &since = others.try_emplace(number, heard.last).first->second;
    if (!arePressed || heard.last - since > shortestRepetition ||
        number == x11.clientOf(x11.ownerOf(x11.atom("CLIPBOARD_MANAGER"))) ||
        programOf(x11.processOf(window)) == "plasmashell") // KDE's keeper, which doesn't say so
        since = Clock::Duration::max();
}

/*
 * Reads, watches and sets the clipboard over one connection to the desktop. What others hold is
 * told in events: a new offer comes first, its forms gather one by one, and a last event makes it
 * the copied or the selected one. The content itself goes through pipes, ours when we read and the
 * reader's when somebody fetches what we offer. Event handlers and public calls share the offers
 * and our own content under one mutex, and that is released before anything is called or written
 * that may take long.
 */
#include "Platform/Windows/WaylandClipboard.h"

#include "Base/Clock.h"

#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

using namespace ClipboardProtocol;

namespace {

// Of the program at the other end, in milliseconds.
constexpr int longestSilence = 1000;

// A desktop tells of a new text on the clipboard about so long after it has heard of it. Whoever keeps a history has
// read it by then.
constexpr auto tellingTime = 100ms;

// By which this program reads its own texts: it is not the one that they are for.
const QString nameForUs = "text/plain;reader=velmora-desk";
const QStringList namesOfText = {"text/plain;charset=utf-8", "text/plain", "UTF8_STRING", "STRING", "TEXT", nameForUs};

constexpr qsizetype mostTextBytes = 1 << 20;

// Sends the request and frees the proxy in one step. Null is welcome, as there is often nothing to
// replace.
void destroy(wl_proxy *object, uint32_t request) {
    if (object)
        wl_proxy_marshal_flags(object, request, nullptr, 1, WL_MARSHAL_FLAG_DESTROY);
}

// True also when the other end has hung up or failed, so that the read or write that follows finds
// out. A timeout or a failed poll gives false.
bool isReady(int descriptor, short event, int patience) {
    pollfd waiting = {descriptor, event, 0};
    return poll(&waiting, 1, patience) > 0;
}

// Whether the other end has taken all of it.
bool writeAll(int descriptor, const QByteArray &content) {
    // Otherwise a write larger than the room in the pipe would block, whatever poll has said. Now
    // it takes what fits: 200000 bytes go out in several pieces, and the limit of silence counts
    // anew for each of them.
    fcntl(descriptor, F_SETFL, O_NONBLOCK);
    for (qsizetype written = 0; written < content.size();) {
        if (!isReady(descriptor, POLLOUT, longestSilence))
            return false;
        const ssize_t count = write(descriptor, content.data() + written, size_t(content.size() - written));
        if (count < 0)
            return false;
        written += count;
    }
    return true;
}

} // namespace

std::unique_ptr<WaylandClipboard> WaylandClipboard::create(std::function<void()> selected,
                                                           std::function<void()> copied) {
    // Both callbacks must be in place before connect, whose round trip can already call them,
    // while the caller still has no clipboard in hand.
    std::unique_ptr<WaylandClipboard> clipboard(new WaylandClipboard);
    clipboard->selected = std::move(selected);
    clipboard->copied = std::move(copied);
    return clipboard->connect() ? std::move(clipboard) : nullptr;
}

WaylandClipboard::~WaylandClipboard() {
    // Comes first, so that no handler is still at work on the proxies freed below.
    desktop.end();
    for (wl_proxy *object : {copiedByThem.offer, selectedByThem.offer, ours, device}) {
        if (object)
            wl_proxy_destroy(object);
    }
}

bool WaylandClipboard::connect() {
    if (!desktop.service || !desktop.seat)
        return false;
    device = desktop.create(desktop.service, Manager::GetDevice, Device::interface, desktop.seat);
    // Has to precede the round trip, or the first events would find nobody listening.
    desktop.follow<&WaylandClipboard::hearDevice>(device, this);
    desktop.roundTrip(); // what lies there is told at once
    desktop.listen();
    return true;
}

std::optional<Copied> WaylandClipboard::read() {
    const std::lock_guard lock(mutex);
    return ours ? offered : receive(copiedByThem);
}

QString WaylandClipboard::readText() {
    const std::lock_guard lock(mutex);
    if (ours) // asking it would wait for ourselves
        return QString::fromUtf8(offered.value("text/plain"));
    const QStringList &forms = copiedByThem.forms;
    if (forms.contains(secrecyHint) || forms.contains(givenBackHint))
        return {};
    // Our own name comes first: another instance of this program then knows that the fetch is no
    // paste and doesn't count it.
    for (const QString &form : {nameForUs, namesOfText[0], namesOfText[1], namesOfText[2], namesOfText[3]}) {
        if (forms.contains(form)) {
            const QByteArray text = receive(copiedByThem, form, mostTextBytes, longestSilence).value_or(QByteArray());
            // A lone byte 0xE9, for example, is not valid UTF-8 and becomes "é".
            return text.isValidUtf8() ? QString::fromUtf8(text) : QString::fromLatin1(text);
        }
    }
    return {};
}

QString WaylandClipboard::readSelected() {
    const std::lock_guard lock(mutex);
    return QString::fromUtf8(receive(selectedByThem).value_or(Copied()).value("text/plain"));
}

void WaylandClipboard::offer(const Copied &copied) {
    const std::lock_guard lock(mutex);
    // With nothing to offer, ours stays null, and selecting null below empties the clipboard.
    wl_proxy *before = std::exchange(ours, nullptr);
    if (!copied.isEmpty()) {
        ours = desktop.create(desktop.service, Manager::CreateSource, Source::interface);
        desktop.follow<&WaylandClipboard::hearOurs>(ours, this);
        for (const QString &form : copied.keys()) {
            for (const QString &name : form == "text/plain" ? namesOfText : QStringList(form))
                desktop.ask(ours, Source::AddForm, name.toUtf8().constData());
        }
    }
    offered = copied;
    desktop.ask(device, Device::Select, ours);
    // Only after the new source is selected, so that the clipboard isn't empty in between.
    destroy(before, Source::Destroy);
    desktop.flush();
}

bool WaylandClipboard::isOffering() {
    const std::lock_guard lock(mutex);
    return ours;
}

bool WaylandClipboard::isOurs() {
    const std::lock_guard lock(mutex);
    return copiedByThem.forms.contains(ownHint);
}

void WaylandClipboard::awaitTelling(Clock &clock) {
    clock.sleep(tellingTime);
    fetched = 0;
}

void WaylandClipboard::hearDevice(wl_proxy *, uint32_t event, wl_argument *arguments) {
    const auto offer = reinterpret_cast<wl_proxy *>(arguments[0].o);
    {
        const std::lock_guard lock(mutex);
        if (event == Device::NewOffer) {
            // The forms of this offer follow in hearTheirs, before the event that says whether it
            // was copied or selected.
            nextForms.clear();
            desktop.follow<&WaylandClipboard::hearTheirs>(offer, this);
        } else if (event != Device::Finished) {
            Theirs &theirs = event == Device::Copied ? copiedByThem : selectedByThem;
            destroy(theirs.offer, Offer::Destroy);
            // A null offer means that nothing lies there any more, hence no forms either.
            theirs = {offer, offer ? std::exchange(nextForms, {}) : QStringList()};
        }
    }
    // Outside the lock, which isn't recursive: a callback that reads the clipboard would otherwise
    // wait for itself.
    if (event == Device::Selected)
        selected();
    else if (event == Device::Copied)
        copied();
}

void WaylandClipboard::hearTheirs(wl_proxy *, uint32_t, wl_argument *arguments) {
    const std::lock_guard lock(mutex);
    nextForms += QString::fromUtf8(arguments[0].s);
}

void WaylandClipboard::hearOurs(wl_proxy *source, uint32_t event, wl_argument *arguments) {
    std::unique_lock lock(mutex);
    if (event == Source::Cancelled) {
        // While this waited for the lock, offer may have put another source in place. News of the
        // earlier one must not clear the new content.
        if (source == ours) {
            destroy(std::exchange(ours, nullptr), Source::Destroy);
            offered.clear(); // it may be a large picture
        }
        return;
    }
    const QString form = QString::fromUtf8(arguments[0].s);
    const QByteArray content = offered.value(namesOfText.contains(form) ? "text/plain" : form);
    // The reader may be slow, and nobody else should wait for the lock meanwhile. The content is a
    // copy of its own, so a new offer doesn't disturb it.
    lock.unlock();
    if (writeAll(arguments[1].h, content) && form != nameForUs)
        ++fetched;
    close(arguments[1].h);
}

std::optional<Copied> WaylandClipboard::receive(const Theirs &theirs) const {
    return readCopied(theirs.forms,
                      [&](const QString &form) { return receive(theirs, form, mostCopiedBytes, longestConversion); });
}

// The caller holds the mutex throughout, so hearDevice can't destroy the offer during the
// transfer. Patience is for each piece, not for the whole.
std::optional<QByteArray> WaylandClipboard::receive(const Theirs &theirs, const QString &form, qsizetype mostBytes,
                                                    int patience) const {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0)
        return std::nullopt;
    desktop.ask(theirs.offer, Offer::Receive, form.toUtf8().constData(), ends[1]);
    desktop.flush();
    // As long as we hold the writing end open too, read can't report the end of the content.
    close(ends[1]);
    QByteArray content;
    ssize_t count = -1;
    while (isReady(ends[0], POLLIN, patience) && content.size() <= mostBytes) {
        char piece[1 << 16];
        count = ::read(ends[0], piece, sizeof piece);
        if (count <= 0)
            break;
        content.append(piece, count);
    }
    close(ends[0]);
    // Only a read of 0 bytes proves that the content is whole. After a timeout, an error or too
    // many bytes, count is something else, and what has come so far is dropped rather than
    // returned cut off.
    return count == 0 ? std::optional(content) : std::nullopt;
}

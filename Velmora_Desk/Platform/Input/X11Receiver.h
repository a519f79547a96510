#pragma once

#include "Base/Clock.h"
#include "Platform/Input/MacShortcuts.h"
#include "Platform/Input/X11ClipboardTraffic.h"
#include "Platform/Windows/Copied.h"
#include "Platform/X11Connection.h"

#include <QAbstractNativeEventFilter>
#include <QClipboard>
#include <QSet>

#include <map>

// Keeps step with the programs that get our keys. All of it waits: for one thread, and not the main one, on which it
// is destroyed.
class X11Receiver : private QAbstractNativeEventFilter {
public:
    // No wait goes on once `isEnding`.
    X11Receiver(Clock &clock, Queue &main, const std::atomic<bool> &isEnding)
        : clock(clock), main(main), isEnding(isEnding) {}

    // Waits until the window in front has read all keys so far, however long that takes, or is no longer in front.
    // False at once when it is of a kind that doesn't tell.
    bool awaitReading();
    // Waits until the window in front answers at once, and goes on doing so. Not for ever: some are always busy.
    void awaitRest();
    // An input method, such as IBus, gets each key from the program and hands it back. Programs mix up the keys that
    // come meanwhile.
    bool hasInputMethod() const;
    // Waits until the last key has come back from there.
    void awaitInputMethod();
    // Waits until the window manager has dealt with all keys so far.
    void awaitWindowManager();
    void pause(Clock::Duration duration);
    bool waitFor(const std::function<bool()> &condition, Clock::Duration longest = Clock::Duration::max());

    // Holds a text, or whatever it is, ready for other programs: as what was copied, or as what is selected.
    void offer(const QString &text, QClipboard::Mode mode) { offer(copiedText(text), mode); }
    void offer(const Copied &copied, QClipboard::Mode mode);
    // Waits until the compositor of a Wayland session has told the program in front of that text. It may read the text
    // for itself first, but no longer than `reading` after it has heard of it.
    void awaitCompositor(Clock::Duration reading);
    // For right before the keys for pasting: others ask for each new text by themselves, and get their turn first.
    void awaitListeners();
    // Waits until the window in front has fetched that text. False when it is certain that it hasn't. A window that
    // didn't fetch the last text gets little time.
    bool awaitFetching();
    // Whether it has done so by now, or may have: somebody who isn't known to belong to it has asked after the keys,
    // and only once.
    bool isFetched() const;

    // Waits until the window in front has done its part of a shortcut for the clipboard: it has put there what it was
    // to copy, or has fetched what it was to paste, whoever holds that. False when it hasn't so long after it has read
    // the keys.
    bool awaitUse(ClipboardUse use, X11ClipboardTraffic &traffic, Clock::Duration longest);

private:
    // Who uses the clipboard for a window.
    struct Client {
        quint32 number = 0; // 0 when that can't be told
        qint64 process = 0;
    };
    // What the main thread reports about an offer. Shared with the job that makes the offer.
    struct Offer {
        std::atomic<bool> isMade = false, isNoticed = false, isFetched = false;
        std::atomic<quint32> client = 0; // who fetches it; 0 when that can't be told
        std::atomic<qint64> process = 0; // behind that client; 0 for a compositor
        std::atomic<Clock::Duration> lastRequest = Clock::Duration(0);
    };

    bool nativeEventFilter(const QByteArray &type, void *message, qintptr *) override;
    bool isQuestion(xcb_atom_t form) const;
    Client clientInFront() const;
    bool isOf(const Client &client, xcb_window_t requestor) const;
    void noteOther(xcb_window_t requestor);
    bool hasOtherFetched(Clock::Duration ago) const;
    quint32 compositor() const;
    bool hasCome(const std::function<bool(const xcb_generic_event_t &)> &isIt) const;
    std::optional<xcb_timestamp_t> changeOf(xcb_atom_t property) const;

    Clock &clock;
    Queue &main;
    const std::atomic<bool> &isEnding;
    const X11Connection x11;
    const xcb_window_t letterBox = x11.createHiddenWindow();
    const std::shared_ptr<Offer> offered = std::make_shared<Offer>();
    QSet<xcb_window_t> unwilling; // the windows that didn't fetch their last text

    // Other clients that have asked for the text. Those who keep what is copied do so without keys, or again and again.
    struct Other {
        Clock::Duration firstRequest;
        bool isKeeper = false;
    };
    mutable std::mutex mutex;
    std::map<quint32, Other> others;
    bool arePressed = false; // the keys for pasting
};

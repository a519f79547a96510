#pragma once

#include "Platform/Input/MacShortcuts.h"
#include "Platform/Input/X11ClipboardTraffic.h"
#include "Platform/Input/X11Receiver.h"
#include "Platform/Windows/SharedClipboard.h"

#include <QAbstractNativeEventFilter>
#include <QClipboard>
#include <QSet>

#include <map>

// The clipboard of the X11 programs, and whether the one in front has fetched what lies there. For one thread, and not
// the main one, on which it is destroyed.
class X11Clipboard : public SharedClipboard, private QAbstractNativeEventFilter {
public:
    // No wait goes on once `isEnding`.
    X11Clipboard(Clock &clock, Queue &main, const std::atomic<bool> &isEnding)
        : receiver(clock, isEnding), clock(clock), main(main), isEnding(isEnding) {}

    std::optional<Copied> read() override;
    QString readSelected() override;
    void offer(const Copied &copied) override { offer(copied, QClipboard::Clipboard); }
    bool isOffering() override;
    void awaitTelling(Clock &) override;
    // Somebody who isn't known to belong to the window in front counts when they have asked after the keys, and only
    // once.
    bool isFetched() const override;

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

    // Waits until the window in front has done its part of a shortcut for the clipboard: it has put there what it was
    // to copy, or has fetched what it was to paste, whoever holds that. False when it hasn't.
    bool awaitUse(ClipboardUse use, X11ClipboardTraffic &traffic, Clock::Duration longest);

    X11Receiver receiver;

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

    Clock &clock;
    Queue &main;
    const std::atomic<bool> &isEnding;
    const X11Connection &x11 = receiver.x11;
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

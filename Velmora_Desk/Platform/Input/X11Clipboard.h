#pragma once

#include "Platform/Input/X11ClipboardTraffic.h"
#include "Platform/Input/X11Receiver.h"
#include "Platform/Windows/SharedClipboard.h"

#include <QClipboard>

#include <map>

// The clipboard of the X11 programs, and what the one in front does with it, whoever holds it. For the thread of one
// queue, and not the main one, on which it is destroyed.
class X11Clipboard : public SharedClipboard {
public:
    // No wait goes on once `isEnding`.
    X11Clipboard(Clock &clock, Queue &main, Queue &queue, const std::atomic<bool> &isEnding)
        : receiver(clock, isEnding), clock(clock), main(main), queue(queue) {}

    std::optional<Copied> read() override;
    QString readSelected() override;
    void offer(const Copied &copied) override { offer(copied, QClipboard::Clipboard); }
    bool isOffering() override;
    void awaitTelling(Clock &clock) override;

    // Holds a text, or whatever it is, ready for other programs: as what was copied, or as what is selected.
    void offer(const Copied &copied, QClipboard::Mode mode);

    // For right before the keys for copying or pasting what somebody else holds.
    void watch();
    // Since then, or since the last offer: whether anybody has copied something.
    bool isCopied() { return hear().isCopied; }
    // And how often the window in front has got what lies there. Somebody who isn't known to belong to it counts when
    // they have asked after the keys, and only once. From any thread.
    int fetches() override;

    X11Receiver receiver;

private:
    // Who uses the clipboard for a window.
    struct Client {
        quint32 number = 0; // 0 when that can't be told
        qint64 process = 0; // 0 for a compositor
    };
    Client clientInFront() const;
    bool isOf(const Client &client, xcb_window_t window) const;
    quint32 compositor() const;

    void listen(QClipboard::Mode mode);
    // What has happened since.
    struct Heard {
        bool isCopied = false;  // by anybody
        bool isNoticed = false; // by the client in front
        int fetches = 0;        // by that, with its questions between them
        Clock::Duration last{}; // that anybody has done anything
    };
    Heard hear();
    void noteOther(xcb_window_t window); // needs the mutex

    Clock &clock;
    Queue &main, &queue;
    const X11Connection &x11 = receiver.x11;

    Client client; // in front
    // What this has copied last; none once another part of this program has copied something.
    const std::shared_ptr<std::atomic<QObject *>> offered = std::make_shared<std::atomic<QObject *>>();

    std::mutex mutex; // for all below
    std::unique_ptr<X11ClipboardTraffic> traffic;
    Heard heard;
    bool arePressed = false; // the keys
    // Others who have got what lies there, and since when. Those who keep what is copied ask for it without keys, or
    // again and again: for them it is never.
    std::map<quint32, Clock::Duration> others;
    Timer end;
};

#pragma once

#include "Platform/Input/RemoteDesktop.h"
#include "Platform/Input/X11Typist.h"
#include "Platform/Windows/WaylandClipboard.h"

#include <QGuiApplication>

// Whether a keyboard's lamp for Caps Lock is lit.
bool isCapsLockLit(const QString &lamps = "/sys/class/leds");

// Types through the portal of a Wayland session. Its X11 side still has the layout of the keys and, where the desktop
// doesn't show the session's own, the clipboard.
class WaylandTypist : public X11Typist {
public:
    template <class... Rest>
    explicit WaylandTypist(RemoteDesktop &remote, Rest &...rest) : X11Typist(rest...), remote(remote) {
        QObject::connect(QGuiApplication::clipboard(), &QClipboard::selectionChanged, &whileAlive,
                         [this] { noteSelection(); });
    }

    quint32 frontWindow() const override;
    // The desktop doesn't tell what the person touches.
    bool isSomebodyPressing() override { return false; }
    std::shared_ptr<Keyboard::Draft> beginDraft(Reach) override { return nullptr; }

protected:
    void sendKey(xcb_keycode_t code, bool down) override;
    void sendButton(xcb_button_t button, bool down) override;
    void awaitArrival() override { remote.sync(); }
    bool isCapsLocked() const override { return isCapsLockOn; }
    bool canFillKeys() const override { return false; }

    void type(const QString &text, Aim aim) override;
    void offer(const QString &text) override;
    bool awaitFetching() override;
    QString selectedInFront() override;
    SharedClipboard &clipboard() const override { return ofSession ? *ofSession : X11Typist::clipboard(); }

private:
    void typeByPasting(const QString &text, Aim aim);
    void giveBack();

    RemoteDesktop &remote;
    // Of a Wayland window nobody tells whose selection it is: something can only be selected in front.
    void noteSelection() { selectingWindow = frontWindow(); }
    std::atomic<quint32> selectingWindow = 0;
    QObject whileAlive;
    const std::unique_ptr<WaylandClipboard> ofSession = WaylandClipboard::create([this] { noteSelection(); });

    // Only for the typist's thread.
    bool isCapsLockOn = false;       // as the text began
    bool isPassing = false;          // what is offered
    bool isPassingTextThere = false; // until it has been fetched
    Clock::Duration passingEnd{};    // or until then
    std::optional<Copied> copied;    // by the person, whom it then gives way to
    Timer givingBack;
    std::optional<quint32> unwilling; // the window that didn't fetch the last text
};

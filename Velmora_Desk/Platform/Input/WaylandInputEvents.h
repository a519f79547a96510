#pragma once

#include "Platform/Input/RemoteDesktop.h"
#include "Platform/Input/X11InputEvents.h"
#include "Platform/Windows/WaylandClipboard.h"

#include <QGuiApplication>

// Whether a keyboard's lamp for Caps Lock is lit.
bool isCapsLockLit(const QString &lamps = "/sys/class/leds");

// Input through the portal of a Wayland session. Its X11 side still has the layout of the keys and the clipboard.
class WaylandInputEvents : public X11InputEvents {
public:
    template <class... Rest>
    explicit WaylandInputEvents(RemoteDesktop &remote, Rest &...rest) : X11InputEvents(rest...), remote(remote) {
        QObject::connect(QGuiApplication::clipboard(), &QClipboard::selectionChanged, &whileAlive,
                         [this] { noteSelection(); });
    }
    ~WaylandInputEvents() override { end(); }

    quint32 frontWindow() const override;

    // The desktop doesn't tell. The pointer is taken to be where we have left it, at first in the middle of the main
    // display.
    std::optional<QPoint> pointerPosition() const override;
    void movePointer(QPoint position) override;
    void movePointerBy(QPoint step) override;
    void postScroll(const ScrollEvent &event) override;

protected:
    void sendKey(xcb_keycode_t code, bool down) override;
    void sendButton(xcb_button_t button, bool down) override;
    void awaitArrival() override { remote.sync(); }
    bool isCapsLocked() const override { return isCapsLockOn; }
    bool canFillKeys() const override { return false; }

    void type(const QString &text, Aim aim) override;
    void typeByPasting(const QString &text, Aim aim);
    void giveBack();
    void offer(const QString &text) override;
    QString selectedInFront() override;
    bool awaitFetching() override;
    SharedClipboard &clipboard() const override { return ofSession ? *ofSession : X11InputEvents::clipboard(); }
    // The desktop doesn't tell what the person touches, either.
    bool isSomebodyPressing() override { return false; }
    std::shared_ptr<Draft> beginDraft(Reach reach) override {
        return reach == Reach::allWindows ? Keyboard::beginDraft() : forOthers().Keyboard::beginDraft();
    }

private:
    RemoteDesktop &remote;
    // Of a Wayland window nobody tells whose selection it is: something can only be selected in front.
    void noteSelection() { selectingWindow = frontWindow(); }
    std::atomic<quint32> selectingWindow = 0;
    QObject whileAlive;
    const std::unique_ptr<WaylandClipboard> ofSession = WaylandClipboard::create([this] { noteSelection(); });
    mutable std::mutex pointerMutex;
    std::optional<QPoint> pointer;

    // Only for the typist.
    bool isCapsLockOn = false;       // as the text began
    bool isPassing = false;          // what is offered
    bool isPassingTextThere = false; // until it has been fetched
    Clock::Duration passingEnd{};    // or until then
    std::optional<Copied> copied;    // by the person, whom it then gives way to
    Timer givingBack;
    std::optional<quint32> unwilling; // the window that didn't fetch the last text
};

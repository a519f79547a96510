#pragma once

#include "Platform/Input/IdleTime.h"
#include "Platform/Input/RemoteDesktop.h"
#include "Platform/Input/X11Typist.h"
#include "Platform/Windows/WaylandClipboard.h"

#include <QGuiApplication>

// Whether a keyboard's lamp for Caps Lock is lit.
bool isCapsLockLit(const QString &lamps = "/sys/class/leds");

// Presses keys and buttons through the portal of a Wayland session. Its X11 side still has the layout of the keys.
class WaylandKeys : public X11Keys {
    // First, because the clipboard may tell of a selection while this is being made.
    RemoteDesktop &remote;
    const RunningApplications &running;

public:
    WaylandKeys(RemoteDesktop &remote, const RunningApplications &running);

    void awaitArrival() override { remote.sync(); }
    bool isCapsLocked() const override { return isCapsLockOn; }
    bool canFillKeys() const override { return false; }
    // Of a Wayland program only its process: it may tell late which of its windows is in front.
    quint32 frontTarget() const override;
    bool hasTarget(quint32 target) const override;
    bool isOurs(quint32 target) const override;
    std::optional<xkb_layout_index_t> layoutInUse() const override;
    static bool isOfWayland(quint32 target) { return target == 0 || target & ofWayland; }

    std::atomic<bool> isCapsLockOn = false; // as the text began
    // Of a Wayland window nobody tells whose selection it is: something can only be selected in front.
    std::atomic<quint32> selecting = 0;
    // The session's own clipboard, where the desktop shows it.
    const std::unique_ptr<WaylandClipboard> clipboard = WaylandClipboard::create([this] { noteSelection(); });
    const std::unique_ptr<IdleTime> idleTime = IdleTime::create();

protected:
    void sendKey(xcb_keycode_t code, bool down) override;
    void sendButton(xcb_button_t button, bool down) override;

private:
    static constexpr quint32 ofWayland = 1u << 31;

    void noteSelection() { selecting = frontTarget(); }

    QObject whileAlive;
};

// Types in a Wayland session.
class WaylandTypist : public X11Typist {
public:
    template <class... Rest>
    WaylandTypist(TypedBy who, WaylandKeys &keys, Rest &...rest) : X11Typist(who, keys, rest...), keys(keys) {}

    // The desktop doesn't tell what the person touches.
    bool isSomebodyPressing() override { return false; }
    std::shared_ptr<Keyboard::Draft> beginDraft() override;

protected:
    void type(const QString &text, Aim aim) override;
    QString selectedInFront() override;
    SharedClipboard &clipboard() const override { return keys.clipboard ? *keys.clipboard : X11Typist::clipboard(); }
    void awaitEffect(const X11Receiver::Windows &before, Clock::Duration restTime) override;

private:
    class WaylandDraft;

    void typeByPasting(const QString &text, Aim aim);
    void awaitWork(Clock::Duration restTime, int answers);
    bool hasRested(Clock::Duration time);
    bool answersPromptly() const;

    WaylandKeys &keys;
};

#pragma once

#include "Base/SerialQueue.h"
#include "Platform/Input/InputEvents.h"
#include "Platform/Input/X11Keyboard.h"
#include "Platform/Input/X11Receiver.h"
#include "Platform/Programs/DesktopActions.h"

#include <QMap>
#include <QSet>

// Input through the display's test extension. Shortcuts come as those of a Mac: its Command key is Control here, and
// some of them mean another shortcut, or an action of the desktop.
class X11InputEvents : public InputEvents {
public:
    X11InputEvents(DesktopActions &actions, const RunningApplications &running, Clock &clock, Queue &main,
                   Queue &worker)
        : actions(actions), running(running), clock(clock), main(main), worker(worker) {}
    ~X11InputEvents() override;

    void postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers) override;
    void pressModifiers() override;
    void postPlayKey(bool down) override;
    void typeText(const QString &text) override;
    void paste(const QString &text) override;
    void afterKeys(Queue::Job job) override;
    void beforeNextKeys(Queue::Job job) override;
    quint32 frontWindow() const override { return x11.frontWindow(); }
    std::shared_ptr<Draft> beginDraft() override;

    std::optional<QPoint> pointerPosition() const override;
    void movePointer(QPoint position) override;
    void postButton(MouseButton button, bool down) override;
    void postScroll(const ScrollEvent &event) override;
    QList<QRect> displays() const override { return x11.displays(); }

    void releaseAll() override;

private:
    // Modifier keys of the display, each with the modifiers for whose sake it is down.
    using ModifierKeys = QMap<xkb_keysym_t, Modifiers>;
    static ModifierKeys modifierKeys(Modifiers modifiers, quint16 keyCode = 0);

    // How the program in front copies and pastes. In a terminal, Control with a letter belongs to what runs there.
    enum class Pasting { withControl, withControlAndShift, fromSelection };
    Pasting pastingInFront() const;
    bool mayPress() const { return !*isEnding && droppedJobs == 0; }

    class X11Draft;

    // The thread for all that has to wait for another program, and for the keys behind it.
    struct Typist {
        X11Receiver receiver;
        SerialQueue queue{"typing"};
    };

    // These need the mutex.
    void postKeyDown(quint16 keyCode, Modifiers modifiers);
    void postModifiersAsHeld();
    void postToTypist(Queue::Job job);
    void inTurn(Queue::Job job);
    Modifiers held() const;
    void pressForPointer();
    void press(const ModifierKeys &keys);
    void pressKey(quint16 keyCode, Modifiers modifiers);
    void setSymbol(xkb_keysym_t symbol, bool down);
    void setKey(xcb_keycode_t code, bool down);
    void tap(xcb_keycode_t code);
    void setButton(xcb_button_t button, bool down);
    static bool isTouch(const xcb_generic_event_t &event);
    static bool isWheel(uint32_t button) { return button >= 4 && button <= 7; }
    void turnWheel(int steps, xcb_button_t forwards, xcb_button_t backwards);
    bool isCapsLocked() const;

    // These, in a file of their own, run on the typist's thread, and take the mutex only while they press keys.
    void type(const QString &text);
    void tapAll(const QList<X11Layout::Key> &keys);
    void awaitFilledKeys();
    void dropWaitingKeys();
    void pasteNow(const QString &text);
    void pasteAsSelection(const QString &text);
    void pasteWith(quint16 keyCode, Modifiers modifiers);

    const X11Connection x11;
    DesktopActions &actions;
    const RunningApplications &running;
    Clock &clock;
    Queue &main;
    Queue &worker;
    const std::shared_ptr<std::atomic<bool>> isEnding = std::make_shared<std::atomic<bool>>(); // also held by jobs
    std::atomic<int> droppedJobs = 0; // so many of the typist's next jobs press nothing

    // Only for the typist.
    X11Draft *draft = nullptr; // that is being written, if any
    X11Keyboard keyboard{x11};
    Timer tidyUp;

    std::mutex mutex;       // for all below
    QList<Modifiers> holds; // one for each "down" of a modifier's key: a drag and a shortcut may hold the same
    Modifiers forPointer;   // those of them that count for the pointer, and so stay pressed
    ModifierKeys pressed;
    QHash<quint16, xcb_keycode_t> keysDown;
    QHash<xkb_keysym_t, xcb_keycode_t> symbolsDown;
    QSet<xcb_button_t> buttonsDown;
    int calls = 0;      // that may have moved the caret
    int sentEvents = 0; // keys and buttons for the display, but not the wheel's
    QPoint scrolled;    // pixels that are not a whole step of the wheel yet
    int typistsJobs = 0;
    std::condition_variable typistIsDone;
    std::unique_ptr<Typist> typist; // from its first use on
};

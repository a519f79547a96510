#pragma once

#include "Base/SerialQueue.h"
#include "Platform/Input/ClipboardKeys.h"
#include "Platform/Input/InputEvents.h"
#include "Platform/Input/MacShortcuts.h"
#include "Platform/Input/X11Clipboard.h"
#include "Platform/Input/X11Keyboard.h"
#include "Platform/Programs/DesktopActions.h"

#include <QMap>
#include <QSet>

// Input through the display's test extension. Shortcuts come as those of a Mac: its Command key is Control here, and
// some of them mean another shortcut, or an action of the desktop.
class X11InputEvents : public InputEvents {
public:
    X11InputEvents(DesktopActions &actions, const RunningApplications &running, const TextFocus &focus, Clock &clock,
                   Queue &main, Queue &worker)
        : running(running), focus(focus), clock(clock), actions(actions), main(main), worker(worker) {
        releaseLeftovers();
    }
    ~X11InputEvents() override { end(); }

    void postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers) override {
        postKey(keyCode, down, modifiers, Reach::allWindows);
    }
    void pressModifiers() override;
    void typeText(const QString &text) override { typeText(text, Reach::allWindows); }
    void paste(const QString &text) override { paste(text, Reach::allWindows); }
    bool hasFetchedText() const override { return isFetched || (isPasting && isFetchedByNow()); }
    void awaitRest() override;
    void afterKeys(Queue::Job job) override;
    void askInFront(Queue::Job question) override;
    void leaveSelection(std::function<bool()> isThere) override;
    bool isSomebodyPressing() override;
    quint32 frontWindow() const override { return x11.frontWindow(); }
    std::shared_ptr<Draft> beginDraft() override { return beginDraft(Reach::allWindows); }

    Keyboard &forOthers() override { return others; }
    void postPlayKey(bool down) override;

    std::optional<QPoint> pointerPosition() const override;
    void movePointer(QPoint position) override;
    void postButton(MouseButton button, bool down) override;
    void postScroll(const ScrollEvent &event) override;
    QList<QRect> displays() const override { return x11.displays(); }

    void releaseAll() override;

protected:
    // A class that overrides any of the functions below calls this in its destructor.
    void end();

    // The way out of all keys and buttons, by the display's numbers.
    virtual void sendKey(xcb_keycode_t code, bool down);
    virtual void sendButton(xcb_button_t button, bool down);
    // Waits until all of them have arrived.
    virtual void awaitArrival() { x11.sync(); }
    virtual bool isCapsLocked() const;
    // Whether programs follow when we have a key write something else.
    virtual bool canFillKeys() const { return true; }

    // Which windows may get a key or text.
    enum class Reach { allWindows, otherPrograms };
    struct Aim {
        Reach reach;
        quint32 window; // the one that it is meant for; 0 until that has been looked up
    };
    bool isOnTarget(Aim &aim);

    // These run on the typist's thread.
    virtual void type(const QString &text, Aim aim);
    void tapAll(const QList<X11Layout::Key> &keys);
    void pasteNow(const QString &text, Aim aim);
    void awaitClipboardShortcut(bool isForKey = false);
    // Puts a text on the clipboard; waits until the window in front has fetched it from there.
    virtual void offer(const QString &text) { clipboard().offer(copiedText(text)); }
    // The text that is selected in the window in front.
    virtual QString selectedInFront();
    virtual bool awaitFetching() { return typist->clipboard.awaitFetching(); }
    bool isFetchedByNow() const { return (isFromSelection ? typist->clipboard : clipboard()).isFetched(); }
    // The one that the program in front looks at.
    virtual SharedClipboard &clipboard() const { return typist->clipboard; }
    X11Receiver &receiver() { return typist->receiver; }
    // Has the typist do something then, in its turn.
    Timer later(Clock::Duration delay, Queue::Job job);
    std::atomic<bool> isFromSelection = false; // what was pasted last

    virtual std::shared_ptr<Draft> beginDraft(Reach reach);
    void pressForPointer(Modifiers more = {}); // needs the mutex

    const X11Connection x11;
    const RunningApplications &running;
    const TextFocus &focus;
    Clock &clock;
    std::mutex mutex; // for every member without a rule of its own

private:
    void releaseLeftovers();

    void postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers, Reach reach);
    void pressHeldModifiers(Reach reach);
    void typeText(const QString &text, Reach reach);
    void paste(const QString &text, Reach reach);

    class Others : public Keyboard {
    public:
        explicit Others(X11InputEvents &input) : input(input) {}
        void postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers) override {
            input.postKey(keyCode, down, modifiers, Reach::otherPrograms);
        }
        void pressModifiers() override { input.pressHeldModifiers(Reach::otherPrograms); }
        void typeText(const QString &text) override { input.typeText(text, Reach::otherPrograms); }
        void paste(const QString &text) override { input.paste(text, Reach::otherPrograms); }
        bool hasFetchedText() const override { return input.hasFetchedText(); }
        void awaitRest() override { input.awaitRest(); }
        void afterKeys(Queue::Job job) override { input.afterKeys(std::move(job)); }
        void askInFront(Queue::Job question) override { input.askInFront(std::move(question)); }
        void leaveSelection(std::function<bool()> isThere) override { input.leaveSelection(std::move(isThere)); }
        bool isSomebodyPressing() override { return input.isSomebodyPressing(); }
        quint32 frontWindow() const override { return input.frontWindow(); }
        std::shared_ptr<Draft> beginDraft() override { return input.beginDraft(Reach::otherPrograms); }

    private:
        X11InputEvents &input;
    };

    // Modifier keys of the display, each with the modifiers for whose sake it is down.
    using ModifierKeys = QMap<xkb_keysym_t, Modifiers>;
    static ModifierKeys modifierKeys(Modifiers modifiers, quint16 keyCode = 0);

    ClipboardKeys keysInFront() const { return ClipboardKeys::inFront(x11, running, focus); }

    bool isOurWindowInFront() const;

    class X11Draft;

    // The thread for all that has to wait for another program, and for the keys behind it.
    struct Typist {
        X11Clipboard clipboard;
        X11Receiver &receiver = clipboard.receiver;
        SerialQueue queue{"typing"};
    };

    // These need the mutex.
    void postKeyDown(quint16 keyCode, Modifiers modifiers, Reach reach);
    Aim aimNow(Reach reach) const { return {reach, waiting ? frontWindow() : 0}; }
    void noteClipboardShortcut(ClipboardUse use);
    void postModifiersAsHeld();
    void postToTypist(Queue::Job job);
    void inTurn(Queue::Job job);
    Modifiers held() const;
    void press(const ModifierKeys &keys);
    void pressKey(quint16 keyCode, Modifiers modifiers);
    void releaseKey(quint16 keyCode);
    void setSymbol(xkb_keysym_t symbol, bool down);
    void setKey(xcb_keycode_t code, bool down);
    void tap(xcb_keycode_t code);
    void setButton(xcb_button_t button, bool down);
    static bool isTouch(const xcb_generic_event_t &event);
    static bool isWheel(uint32_t button) { return button >= 4 && button <= 7; }
    void turnWheel(int steps, xcb_button_t forwards, xcb_button_t backwards);
    QList<xcb_keycode_t> modifiersOfOthers() const;

    // These, in a file of their own, run on the typist's thread, and take the mutex only while they press keys.
    bool beginText(Aim &aim);
    void freeModifiers();
    bool isDraftLate();
    void awaitFilledKeys();
    void tidyUpKeyboard();
    void pressAsUsualThere(quint16 keyCode, Aim aim);
    void copySelection();
    bool canWriteV() const;
    void pasteAsSelection(const QString &text, Aim aim);
    void pasteWith(quint16 keyCode, Modifiers modifiers, Aim aim);
    void tap(quint16 keyCode, Modifiers modifiers);

    DesktopActions &actions;
    Queue &main;
    Queue &worker;
    const std::shared_ptr<std::atomic<bool>> isEnding = std::make_shared<std::atomic<bool>>(); // also held by jobs
    std::atomic<bool> isFetched = true;                                   // what was pasted last, in time
    std::atomic<bool> isPasting = false;                                  // its keys were pressed
    std::atomic<Clock::Duration> shortcutsEffectEnd = Clock::Duration(0); // until then one may change windows
    Others others{*this};

    // Only for the typist.
    X11Draft *draft = nullptr; // that is being written, if any
    Timer tidyUp;
    quint32 leftWindow = 0;

    // For the typist, and with the mutex while that has nothing to do.
    X11Keyboard keyboard{x11};
    struct ClipboardShortcut {
        ClipboardUse use;
        Clock::Duration since;
        Timer end;
        X11ClipboardTraffic traffic; // since right before its keys
    };
    std::unique_ptr<ClipboardShortcut> clipboardShortcut; // while the program in front may not have done its part

    // For all below there is the mutex.
    QList<Modifiers> holds; // one for each "down" of a modifier's key: a drag and a shortcut may hold the same
    Modifiers forPointer;   // those of them that count for the pointer, and so stay pressed
    ModifierKeys pressed;
    QHash<quint16, xcb_keycode_t> keysDown;
    QHash<xkb_keysym_t, xcb_keycode_t> symbolsDown;
    QSet<xcb_button_t> buttonsDown;
    std::optional<ClipboardUse> lastUse; // for which no key has waited yet
    int calls = 0;                       // that may have moved the caret
    int sentEvents = 0;                  // keys and buttons for the display, but not the wheel's
    QPoint scrolled;                     // pixels that are not a whole step of the wheel yet
    int waiting = 0;                     // jobs of the typist, with the one that is being done
    std::condition_variable typistIsDone;
    std::unique_ptr<Typist> typist; // from its first use on
};

#pragma once

#include "Base/SerialQueue.h"
#include "Platform/Input/ClipboardKeys.h"
#include "Platform/Input/MacShortcuts.h"
#include "Platform/Input/X11Clipboard.h"
#include "Platform/Input/X11Keys.h"

// Presses the keys for one who types, in their order and on a thread of its own: only their own keys wait behind
// theirs.
class X11Typist {
public:
    X11Typist(TypedBy who, X11Keys &keys, DesktopActions &actions, const RunningApplications &running,
              const TextFocus &focus, Clock &clock, Queue &main, Queue &worker)
        : isPatient(who != TypedBy::Person), pace(who == TypedBy::Task ? 300ms : 0ms), keys(keys), running(running),
          focus(focus), clock(clock), actions(actions), main(main), worker(worker) {}
    virtual ~X11Typist() = default;

    // All for `Keyboard`, where they are described. Of what is for others, our own windows get nothing.
    void postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers, bool isForOthers);
    void pressModifiers(bool isForOthers);
    void typeText(const QString &text);
    void paste(const QString &text);
    void keepCopied();
    void giveCopiedBack();
    bool hasFetchedText() const;
    void awaitRest();
    void afterKeys(Queue::Job job);
    void askInFront(Queue::Job question);
    void leaveSelection(std::function<QList<quint16>()> keys);
    virtual bool isSomebodyPressing();
    quint64 frontWindow() const;
    bool hasWindow(quint64 window) const;
    virtual std::shared_ptr<Keyboard::Draft> beginDraft();

    // Gives what still waits the time until then to get through; if none is given, a moment for what came last.
    void finish(std::optional<std::chrono::steady_clock::time_point> end = {});
    // Waits for the thread. Call it before this is destroyed.
    void end();

    Queue::Job refused; // called when a window of ours would have got what is for others

protected:
    class TypistsDraft;

    struct Aim {
        quint32 target; // 0 until that has been looked up
        bool isForOthers;
    };
    // False when it must not be pressed any more.
    bool isOnTarget(Aim &aim);

    // All that follows is for the thread.
    virtual void type(const QString &text, Aim aim);
    void tapAll(const QList<X11Layout::Key> &taps); // needs the mutex of the keys
    void pasteNow(const QString &text, Aim aim);
    // Waits until the program in front has done what the last keys ask of it.
    void awaitStep(bool isForKey = false);
    void awaitDialog();
    virtual void awaitEffect(const X11Receiver::Windows &before, Clock::Duration askingTime) {
        // Enter hardly ever closes another window, and a task may press it behind each line.
        const bool isDialog = !keys.x11.numbers(before.front, "WM_TRANSIENT_FOR").isEmpty();
        receiver().awaitEffect(before, isDialog ? askingTime : pace);
    }
    // The text that is selected in the window in front.
    virtual QString selectedInFront();
    // The one that the program in front looks at.
    virtual SharedClipboard &clipboard() const { return thread->clipboard; }
    // By then all keys have arrived: its questions must not overtake them.
    X11Receiver &receiver() {
        keys.awaitArrival();
        return thread->clipboard.receiver;
    }

    // What was copied gives way to a text, and comes back.
    void keep();
    bool isTextThere() const;
    void giveBack();
    void giveBackOnceFetched(Clock::Duration end);
    // For so long a program may be too busy to ask for the text, before what the person has copied counts more.
    static constexpr auto latestFetching = 5s;

    // Has the thread do something then, in its turn.
    Timer later(Clock::Duration delay, Queue::Job job);

    // What types by itself goes on when the program in front has done what its keys ask. A person's keys never wait
    // longer than a moment.
    const bool isPatient;
    // Some programs drop what a task gives them sooner behind a key or a text than a person would.
    const Clock::Duration pace;
    X11Keys &keys;
    const RunningApplications &running;
    const TextFocus &focus;
    Clock &clock;

    std::optional<Copied> kept; // what was copied before `pasted` was
    QString pasted;
    bool isPassing = false; // the text that is pasted: nobody else is to keep it
    Timer givingBack;
    std::optional<quint32> unwilling; // the window that didn't fetch the last text

private:
    class X11Draft;

    struct Thread {
        explicit Thread(const X11Typist &of) : clipboard(of.clock, of.main, queue, *of.keys.isEnding) {}
        SerialQueue queue{"typing"};
        X11Clipboard clipboard;
    };

    // These need the mutex of the keys.
    void postKeyDown(quint16 keyCode, Modifiers modifiers, bool isForOthers);
    Aim aimNow(bool isForOthers) const { return {waiting ? keys.frontTarget() : 0, isForOthers}; }
    void post(Queue::Job job);
    void letGoOf(quint16 keyCode);
    bool isDraftLate();

    void act(DesktopAction action);
    void press(quint16 keyCode, Modifiers modifiers, Aim aim);
    void pressAsHeld(Modifiers held);
    bool beginText(Aim &aim);
    void freeModifiers(Aim aim);
    bool awaitFilledKeys();
    void tidyUpKeyboard();
    void copySelection();
    void offer(Copied copied);
    void pasteAsSelection(const QString &text, Aim aim);
    void pasteFrom(SharedClipboard &from, const ClipboardKeys &there, Aim aim);
    bool awaitPasting(SharedClipboard &from, Clock::Duration longest);
    void tapKey(quint16 keyCode, Modifiers modifiers);

    ClipboardKeys keysInFront() const { return ClipboardKeys::inFront(keys, running, focus); }

    DesktopActions &actions;
    Queue &main;
    Queue &worker;
    std::atomic<SharedClipboard *> pastedFrom = nullptr; // the last text, once its keys were pressed

    TypistsDraft *draft = nullptr; // that is being written, if any
    Timer tidyUp;
    quint32 leftTarget = 0;
    Clock::Duration shortcutsEffectEnd{}; // until then one may change windows

    // The last keys, while the program in front may not have done what they ask.
    struct Step {
        std::optional<ClipboardUse> use;
        Clock::Duration since;
        Clock::Duration askingTime; // so long may a window take to open or close
        X11Receiver::Windows before = {};
        QSet<QString> dialogs = {}; // that the desktop had been asked for before
    };
    std::optional<Step> step;

    // With the mutex of the keys.
    int waiting = 0; // jobs of the thread, with the one that is being done
    std::chrono::steady_clock::time_point lastPost;
    std::condition_variable isDone;
    std::unique_ptr<Thread> thread; // from its first use on
};

// It is written in its turn, if nobody has touched anything right before the keys.
class X11Typist::TypistsDraft : public Keyboard::Draft, public std::enable_shared_from_this<TypistsDraft> {
public:
    explicit TypistsDraft(X11Typist &typist) : typist(typist) {}

    void type(const QString &text) override { write(&X11Typist::type, text); }
    void paste(const QString &text) override { write(&X11Typist::pasteNow, text); }
    bool isLate() const override { return isTooLate; }

    virtual bool isUntouched() = 0; // call it with the mutex of the keys
    std::atomic<bool> isTooLate = false;

protected:
    X11Typist &typist;

private:
    void write(void (X11Typist::*how)(const QString &, Aim), const QString &text);
};

#pragma once

#include "Base/SerialQueue.h"
#include "Platform/Input/ClipboardKeys.h"
#include "Platform/Input/X11Clipboard.h"
#include "Platform/Input/X11Keys.h"

// Which windows may get a key or text.
enum class Reach { allWindows, otherPrograms };

// Does what its keyboards are asked for, in that order, on behalf of one who types: only their own keys wait behind
// theirs. What has to wait for another program runs on a thread of its own, and so does all that comes behind it.
// Usable from any thread.
class X11Typist {
public:
    X11Typist(TypedBy who, X11Keys &keys, DesktopActions &actions, const RunningApplications &running,
              const TextFocus &focus, Clock &clock, Queue &main, Queue &worker)
        : isPatient(who != TypedBy::Person), keys(keys), running(running), focus(focus), clock(clock), actions(actions),
          main(main), worker(worker) {}
    virtual ~X11Typist() = default;

    // All for `Keyboard`, where they are described.
    void postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers, Reach reach);
    void pressModifiers(Reach reach);
    void typeText(const QString &text, Reach reach);
    void keepCopied();
    void paste(const QString &text, Reach reach);
    bool hasFetchedText() const { return isFetched || (isPasting && isFetchedByNow()); }
    void awaitRest();
    void afterKeys(Queue::Job job);
    void askInFront(Queue::Job question);
    void leaveSelection(std::function<bool()> isThere);
    virtual bool isSomebodyPressing();
    quint32 frontWindow() const { return keys.frontWindow(); }
    // None where the desktop doesn't tell what is touched.
    virtual std::shared_ptr<Keyboard::Draft> beginDraft(Reach reach);

    // Gives what still waits the time until then to get through.
    void finish(std::chrono::steady_clock::time_point end);
    // Waits for the thread. Call it before this is destroyed.
    void end();

    Queue::Job refused; // called when a window of ours would have got what is for others

protected:
    struct Aim {
        Reach reach;
        quint32 window; // the one that it is meant for; 0 until that has been looked up
    };
    // False when a key or text must not be pressed any more.
    bool isOnTarget(Aim &aim);

    // These run on the thread.
    virtual void type(const QString &text, Aim aim);
    void tapAll(const QList<X11Layout::Key> &taps); // needs the mutex of the keys
    void pasteNow(const QString &text, Aim aim);
    // Waits until the program in front has done what the last keys ask of it.
    virtual void awaitEffect(const X11Receiver::Windows &before, bool isShortcut) {
        thread->receiver.awaitEffect(before, isShortcut);
    }
    void awaitStep(bool isForKey);
    // Waits until it is through with its start.
    virtual void awaitStart() { thread->receiver.awaitRest(); }
    // Puts a text on the clipboard; waits until the window in front has fetched it from there.
    virtual void offer(const QString &text) { clipboard().offer(copiedText(text)); }
    virtual bool awaitFetching() { return thread->clipboard.awaitFetching(); }
    bool isFetchedByNow() const { return (isFromSelection ? thread->clipboard : clipboard()).isFetched(); }
    // The text that is selected in the window in front.
    virtual QString selectedInFront();
    // The one that the program in front looks at.
    virtual SharedClipboard &clipboard() const { return thread->clipboard; }
    X11Receiver &receiver() { return thread->receiver; }

    // Has the thread do something then, in its turn.
    Timer later(Clock::Duration delay, Queue::Job job);

    // What types by itself goes on when the program in front has done what its keys ask. A person's keys never wait
    // longer than a moment.
    const bool isPatient;
    X11Keys &keys;
    const RunningApplications &running;
    const TextFocus &focus;
    Clock &clock;
    std::atomic<bool> isFromSelection = false; // what was pasted last

private:
    class X11Draft;

    // For all that has to wait for another program, and for the keys behind it.
    struct Thread {
        X11Clipboard clipboard;
        X11Receiver &receiver = clipboard.receiver;
        SerialQueue queue{"typing"};
    };

    // These need the mutex of the keys.
    void postKeyDown(quint16 keyCode, Modifiers modifiers, Reach reach);
    Aim aimNow(Reach reach) const { return {reach, waiting ? frontWindow() : 0}; }
    void postModifiersAsHeld();
    void letGoOf(quint16 keyCode);
    void noteStep(Modifiers modifiers, quint16 keyCode);
    bool isDraftLate();
    // Runs `job` on the thread, without the mutex.
    void post(Queue::Job job);
    // Runs `job`, with the mutex, behind what waits for the thread; at once when nothing does.
    void inTurn(Queue::Job job);

    // These run on the thread, and take the mutex only while they press keys.
    bool beginText(Aim &aim);
    void freeModifiers();
    void countTexts(int change);
    qsizetype tapSymbols(const QList<xkb_keysym_t> &symbols);
    bool awaitFilledKeys();
    void tidyUpKeyboard();
    void pressAsUsualThere(quint16 keyCode, Aim aim);
    void giveBackCopied();
    bool isOnClipboard(const QString &text) const;
    void copySelection();
    bool canWriteV() const;
    void pasteAsSelection(const QString &text, Aim aim);
    void pasteWith(quint16 keyCode, Modifiers modifiers, Aim aim);
    void tapKey(quint16 keyCode, Modifiers modifiers);

    ClipboardKeys keysInFront() const { return ClipboardKeys::inFront(keys.x11, running, focus); }

    DesktopActions &actions;
    Queue &main;
    Queue &worker;
    std::atomic<bool> isFetched = true;                                   // what was pasted last, in time
    std::atomic<bool> isPasting = false;                                  // its keys were pressed
    std::atomic<Clock::Duration> shortcutsEffectEnd = Clock::Duration(0); // until then one may change windows

    // Only for the thread.
    X11Draft *draft = nullptr; // that is being written, if any
    Timer tidyUp;
    quint32 leftWindow = 0;
    std::optional<Copied> kept; // what was copied before `pasted` was, for the next "Paste"
    QString pasted;

    // The last keys, while the program in front may not have done what they ask. Only the jobs of `post` and `inTurn`
    // touch it. No two of them run at the same time, so it needs no mutex.
    struct Step {
        std::optional<ClipboardUse> use;
        bool isShortcut;
        Clock::Duration since;
        X11Receiver::Windows before;
        Timer end;
        std::optional<X11ClipboardTraffic> traffic = {}; // since right before the keys
    };
    std::unique_ptr<Step> step;

    // With the mutex of the keys.
    std::optional<ClipboardUse> lastUse; // for which no key has waited yet
    int waiting = 0;                     // jobs of the thread, with the one that is being done
    std::condition_variable isDone;
    std::unique_ptr<Thread> thread; // from its first use on
};

// A keyboard that a typist serves. It leaves to `Interface` what else that has.
template <class Interface>
class TypistsKeyboard : public Interface {
public:
    TypistsKeyboard(X11Typist &typist, Reach reach) : typist(typist), reach(reach) {}

    void postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers) override {
        typist.postKey(keyCode, down, modifiers, reach);
    }
    void pressModifiers() override { typist.pressModifiers(reach); }
    void typeText(const QString &text) override { typist.typeText(text, reach); }
    void keepCopied() override { typist.keepCopied(); }
    void paste(const QString &text) override { typist.paste(text, reach); }
    bool hasFetchedText() const override { return typist.hasFetchedText(); }
    void awaitRest() override { typist.awaitRest(); }
    void afterKeys(Queue::Job job) override { typist.afterKeys(std::move(job)); }
    void askInFront(Queue::Job question) override { typist.askInFront(std::move(question)); }
    void leaveSelection(std::function<bool()> isThere) override { typist.leaveSelection(std::move(isThere)); }
    bool isSomebodyPressing() override { return typist.isSomebodyPressing(); }
    quint32 frontWindow() const override { return typist.frontWindow(); }
    std::shared_ptr<Keyboard::Draft> beginDraft() override {
        const auto draft = typist.beginDraft(reach);
        return draft ? draft : Interface::beginDraft();
    }

private:
    X11Typist &typist;
    const Reach reach;
};

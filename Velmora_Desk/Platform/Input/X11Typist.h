#pragma once

#include "Base/SerialQueue.h"
#include "Platform/Input/ClipboardKeys.h"
#include "Platform/Input/X11Clipboard.h"
#include "Platform/Input/X11Keys.h"

// Which windows may get a key or text.
enum class Reach { allWindows, otherPrograms };

// Does what its keyboards are asked for, in that order. What has to wait for another program runs on a thread of its
// own, and so does all that comes behind it. Usable from any thread.
class X11Typist : public X11Keys {
public:
    X11Typist(DesktopActions &actions, const RunningApplications &running, const TextFocus &focus, Clock &clock,
              Queue &main, Queue &worker)
        : running(running), focus(focus), clock(clock), actions(actions), main(main), worker(worker) {}

    // All for `Keyboard`, where they are described.
    void postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers, Reach reach);
    void pressModifiers(Reach reach);
    void typeText(const QString &text, Reach reach);
    void paste(const QString &text, Reach reach);
    bool hasFetchedText() const { return isFetched || (isPasting && isFetchedByNow()); }
    void awaitRest();
    void afterKeys(Queue::Job job);
    void askInFront(Queue::Job question);
    void leaveSelection(std::function<bool()> isThere);
    virtual bool isSomebodyPressing();
    virtual quint32 frontWindow() const { return x11.frontWindow(); }
    // None where the desktop doesn't tell what is touched.
    virtual std::shared_ptr<Keyboard::Draft> beginDraft(Reach reach);

    // For the pointer, which doesn't wait behind a text.
    void postPlayKey(bool down);
    void postButton(xcb_button_t button, bool down);
    // Calls `turn` with `more` pressed besides the modifiers that are held.
    void postWheel(Modifiers more, const std::function<void()> &turn);
    using X11Keys::turnWheel;

    void releaseAll();
    // The same, and waits for the thread. Call it before this is destroyed.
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
    void tapAll(const QList<X11Layout::Key> &keys);
    void pasteNow(const QString &text, Aim aim);
    void awaitClipboardShortcut(bool isForKey = false);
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

    // These need the mutex.
    void postKeyDown(quint16 keyCode, Modifiers modifiers, Reach reach);
    Aim aimNow(Reach reach) const { return {reach, waiting ? frontWindow() : 0}; }
    void postModifiersAsHeld();
    void pressForPointer(Modifiers more = {});
    void letGoOf(quint16 keyCode);
    Modifiers held() const;
    void noteClipboardShortcut(ClipboardUse use);
    // Runs `job` on the thread, without the mutex.
    void post(Queue::Job job);
    // Runs `job`, with the mutex, behind what waits for the thread; at once when nothing does.
    void inTurn(Queue::Job job);

    // These run on the thread, and take the mutex only while they press keys.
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
    void tapKey(quint16 keyCode, Modifiers modifiers);

    ClipboardKeys keysInFront() const { return ClipboardKeys::inFront(x11, running, focus); }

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

    // Only the jobs of `post` and `inTurn` touch this and `keyMap`. No two of them run at the same time, so neither
    // needs the mutex.
    struct ClipboardShortcut {
        ClipboardUse use;
        Clock::Duration since;
        Timer end;
        X11ClipboardTraffic traffic; // since right before its keys
    };
    std::unique_ptr<ClipboardShortcut> clipboardShortcut; // while the program in front may not have done its part

    // For all below, and for what is down, there is the mutex.
    std::mutex mutex;
    QList<Modifiers> holds; // one for each "down" of a modifier's key: a drag and a shortcut may hold the same
    Modifiers forPointer;   // those of them that count for the pointer, and so stay pressed
    std::optional<ClipboardUse> lastUse; // for which no key has waited yet
    int calls = 0;                       // that may have moved the caret
    int waiting = 0;                     // jobs of the thread, with the one that is being done
    std::condition_variable isDone;
    std::unique_ptr<Thread> thread; // from its first use on
};

// A keyboard that the typist serves. It leaves to `Interface` what else that has.
template <class Interface>
class TypistsKeyboard : public Interface {
public:
    TypistsKeyboard(X11Typist &typist, Reach reach) : typist(typist), reach(reach) {}

    void postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers) override {
        typist.postKey(keyCode, down, modifiers, reach);
    }
    void pressModifiers() override { typist.pressModifiers(reach); }
    void typeText(const QString &text) override { typist.typeText(text, reach); }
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

protected:
    X11Typist &typist;

private:
    const Reach reach;
};

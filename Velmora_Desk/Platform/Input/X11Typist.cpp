#include "Platform/Input/X11Typist.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Platform/Input/MacShortcuts.h"
#include "Platform/Programs/DesktopActions.h"

#include <numeric>

namespace {

constexpr auto lastKeysTime = 1s;
// For so long after a shortcut, a new window in front may be its doing.
constexpr auto shortcutsEffectTime = 1s;

} // namespace

void X11Typist::end() {
    releaseAll();
    if (thread)
        thread->queue.end();
    tidyUp.cancel();
}

void X11Typist::postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers, Reach reach) {
    const std::lock_guard lock(mutex);
    ++calls;
    const Modifiers modifier = modifierOf(keyCode);
    if (down && modifier) {
        holds += modifier;
    } else if (down) {
        postKeyDown(keyCode, modifiers.value_or(held()), reach);
    } else {
        holds.removeOne(modifier);
        inTurn([this, keyCode] { letGoOf(keyCode); });
        // A window manager that hasn't taken the keyboard yet would miss the release of Alt: its list would stay open.
        if (keyCode == KeyCodes::Tab && modifiers.value_or(held()) & (Modifier::Command | Modifier::Option))
            post([this] { thread->receiver.awaitWindowManager(); });
        postModifiersAsHeld();
    }
}

void X11Typist::pressModifiers(Reach reach) {
    const std::lock_guard lock(mutex);
    const bool isForPointer = reach == Reach::allWindows; // which may be anywhere
    if (isForPointer)
        forPointer = held();
    inTurn([=, this, keys = modifierKeys(held()), aim = aimNow(reach)]() mutable {
        if (isForPointer || isOnTarget(aim))
            press(keys);
    });
}

void X11Typist::postPlayKey(bool down) {
    const std::lock_guard lock(mutex);
    setSymbol(XKB_KEY_XF86AudioPlay, down);
    x11.flush();
}

void X11Typist::typeText(const QString &text, Reach reach) {
    const std::lock_guard lock(mutex);
    ++calls;
    post([this, text = QString(text).remove(QChar::Null), aim = aimNow(reach)] { type(text, aim); });
}

void X11Typist::paste(const QString &text, Reach reach) {
    const std::lock_guard lock(mutex);
    ++calls;
    post([this, text, aim = aimNow(reach)] { pasteNow(text, aim); });
}

void X11Typist::awaitRest() {
    const std::lock_guard lock(mutex);
    post([this] { thread->receiver.awaitRest(); });
}

void X11Typist::afterKeys(Queue::Job job) {
    const std::lock_guard lock(mutex);
    inTurn([this, job] {
        main.post([isEnding = isEnding, job] {
            if (!*isEnding)
                job();
        });
    });
}

void X11Typist::askInFront(Queue::Job question) {
    const std::lock_guard lock(mutex);
    post([this, question = std::move(question)] {
        thread->receiver.awaitActing();
        question();
    });
}

// By a key: browsers that are asked to drop it lose the caret, or put it at the beginning of the paragraph.
void X11Typist::leaveSelection(std::function<bool()> isThere) {
    askInFront([this, isThere = std::move(isThere)] {
        if (isThere())
            tapKey(KeyCodes::Right, {});
    });
}

bool X11Typist::isSomebodyPressing() {
    const std::lock_guard lock(mutex);
    return x11.isButtonHeld() || !modifiersOfOthers().isEmpty();
}

void X11Typist::postButton(xcb_button_t button, bool down) {
    const std::lock_guard lock(mutex);
    ++calls;
    if (down)
        pressForPointer();
    setButton(button, down);
    x11.flush();
}

void X11Typist::postWheel(Modifiers more, const std::function<void()> &turn) {
    const std::lock_guard lock(mutex);
    pressForPointer(more);
    turn();
    pressForPointer();
    x11.flush();
}

void X11Typist::releaseAll() {
    std::unique_lock lock(mutex);
    isDone.wait_for(lock, lastKeysTime, [this] { return waiting == 0; });
    releaseEverything();
}

// What was meant for one window must not land in another.
bool X11Typist::isOnTarget(Aim &aim) {
    if (*isEnding)
        return false;
    if (aim.reach == Reach::otherPrograms) {
        const auto focus = x11.answer(xcb_get_input_focus_reply, xcb_get_input_focus(x11));
        if (focus && x11.isOurs(focus->focus)) {
            refused();
            return false;
        }
    }
    const quint32 front = frontWindow();
    if (aim.window == 0 || clock.elapsed() < shortcutsEffectEnd.load())
        aim.window = front;
    if (aim.window == front)
        return true;
    if (std::exchange(leftWindow, aim.window) != aim.window)
        logLine("⚠️ Another window is in front: what was meant for the one before is not typed");
    return false;
}

void X11Typist::postKeyDown(quint16 keyCode, Modifiers modifiers, Reach reach) {
    if (reach == Reach::otherPrograms && !modifiersOfOthers().isEmpty())
        post([this] { freeModifiers(); });
    if (const auto act = desktopActionOf(modifiers, keyCode)) {
        return inTurn([this, act] {
            press({});
            shortcutsEffectEnd = clock.elapsed() + shortcutsEffectTime;
            worker.post([&actions = actions, act] {
                if (const QString error = act(actions); !error.isEmpty())
                    logLine("❌ Shortcut failed: ", error);
            });
        });
    }
    // Behind "Paste", many programs act on the next key before the text is there. "Copy" holds up only what pastes:
    // that may be another program.
    const auto use = clipboardUseOf(modifiers, keyCode);
    if (lastUse == ClipboardUse::Pasting || (lastUse && use == ClipboardUse::Pasting)) {
        post([this, use] { awaitClipboardShortcut(!use); });
        lastUse.reset();
    }
    if (use)
        lastUse = use;
    // Another program may be in front when its turn has come.
    if (isUnlikeInTerminals(modifiers, keyCode) && !(waiting == 0 && keysInFront() == ClipboardKeys()))
        return post([=, this, aim = aimNow(reach)] { pressAsUsualThere(keyCode, aim); });
    inTurn([=, this, aim = aimNow(reach)]() mutable {
        if (!isOnTarget(aim))
            return;
        if (use)
            noteClipboardShortcut(*use);
        pressKey(keyCode, modifiers);
        shortcutsEffectEnd = clock.elapsed() + shortcutsEffectTime;
    });
}

// Lets go of the modifier keys that nothing holds any more, and presses again what a shortcut has taken from a drag.
void X11Typist::postModifiersAsHeld() {
    forPointer &= held();
    inTurn([this, held = held(), forPointer = forPointer] {
        ModifierKeys keys = pressed;
        keys.removeIf([&](const ModifierKeys::iterator &key) { return !(key.value() & held); });
        keys.insert(modifierKeys(forPointer));
        press(keys);
    });
}

void X11Typist::post(Queue::Job job) {
    if (*isEnding)
        return;
    if (!thread)
        thread.reset(new Thread{{clock, main, *isEnding}});
    ++waiting;
    thread->queue.post([this, job = std::move(job)] {
        awaitArrival(); // the receiver's questions must not overtake the keys
        if (!*isEnding)
            job();
        const std::lock_guard lock(mutex);
        if (--waiting == 0)
            isDone.notify_all();
    });
}

void X11Typist::inTurn(Queue::Job job) {
    if (waiting == 0) {
        job();
        return x11.flush();
    }
    post([this, job = std::move(job)] {
        const std::lock_guard lock(mutex);
        job();
        x11.flush();
    });
}

Modifiers X11Typist::held() const { return std::accumulate(holds.begin(), holds.end(), Modifiers(), std::bit_or()); }

void X11Typist::pressForPointer(Modifiers more) {
    forPointer = held();
    press(modifierKeys(forPointer | more));
}

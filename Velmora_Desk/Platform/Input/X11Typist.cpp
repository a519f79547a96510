#include "Platform/Input/X11Typist.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Platform/Input/MacShortcuts.h"
#include "Platform/Programs/DesktopActions.h"

namespace {

// For so long after a shortcut, a new window in front may be its doing.
constexpr auto shortcutsEffectTime = 1s;

// The desktop's own shortcuts may lead away from a program that hangs.
bool mayLeaveWindow(Modifiers modifiers, quint16 keyCode) {
    return desktopActionOf(modifiers, keyCode) || X11Keys::modifierKeys(modifiers, keyCode).contains(XKB_KEY_Alt_L);
}

} // namespace

void X11Typist::finish(std::chrono::steady_clock::time_point end) {
    std::unique_lock lock(keys.mutex);
    isDone.wait_until(lock, end, [this] { return waiting == 0; });
}

void X11Typist::end() {
    if (thread)
        thread->queue.end();
    tidyUp.cancel();
}

void X11Typist::postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers, Reach reach) {
    const std::lock_guard lock(keys.mutex);
    ++keys.calls;
    const Modifiers modifier = modifierOf(keyCode);
    if (down && modifier) {
        keys.holds += modifier;
    } else if (down) {
        postKeyDown(keyCode, modifiers.value_or(keys.held()), reach);
    } else {
        keys.holds.removeOne(modifier);
        inTurn([this, keyCode] { letGoOf(keyCode); });
        // A window manager that hasn't taken the keyboard yet would miss the release of Alt: its list would stay open.
        if (keyCode == KeyCodes::Tab && modifiers.value_or(keys.held()) & (Modifier::Command | Modifier::Option))
            post([this] { thread->receiver.awaitWindowManager(); });
        postModifiersAsHeld();
    }
}

void X11Typist::pressModifiers(Reach reach) {
    const std::lock_guard lock(keys.mutex);
    const bool isForPointer = reach == Reach::allWindows; // which may be anywhere
    if (isForPointer)
        keys.forPointer = keys.held();
    inTurn([=, this, modifiers = X11Keys::modifierKeys(keys.held()), aim = aimNow(reach)]() mutable {
        if (isForPointer || isOnTarget(aim))
            keys.press(modifiers);
    });
}

void X11Typist::typeText(const QString &text, Reach reach) {
    const std::lock_guard lock(keys.mutex);
    ++keys.calls;
    post([this, text = QString(text).remove(QChar::Null), aim = aimNow(reach)] { type(text, aim); });
}

void X11Typist::keepCopied() {
    const std::lock_guard lock(keys.mutex);
    post([this] {
        if (!kept || !isOnClipboard(pasted))
            kept = clipboard().read();
    });
}

void X11Typist::paste(const QString &text, Reach reach) {
    const std::lock_guard lock(keys.mutex);
    ++keys.calls;
    post([this, text, aim = aimNow(reach)] { pasteNow(text, aim); });
}

void X11Typist::awaitRest() {
    const std::lock_guard lock(keys.mutex);
    post([this] { awaitStart(); });
}

void X11Typist::afterKeys(Queue::Job job) {
    const std::lock_guard lock(keys.mutex);
    if (isPatient)
        post([this] { awaitStep(false); });
    inTurn([this, job] {
        main.post([isEnding = keys.isEnding, job] {
            if (!*isEnding)
                job();
        });
    });
}

void X11Typist::askInFront(Queue::Job question) {
    const std::lock_guard lock(keys.mutex);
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
    const std::lock_guard lock(keys.mutex);
    return keys.x11.isButtonHeld() || !keys.modifiersOfOthers().isEmpty();
}

// What was meant for one window must not land in another.
bool X11Typist::isOnTarget(Aim &aim) {
    if (*keys.isEnding)
        return false;
    if (aim.reach == Reach::otherPrograms) {
        const auto focus = keys.x11.answer(xcb_get_input_focus_reply, xcb_get_input_focus(keys.x11));
        if (focus && keys.x11.isOurs(focus->focus)) {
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
    if (reach == Reach::otherPrograms && !keys.modifiersOfOthers().isEmpty())
        post([this] { freeModifiers(); });
    if (waiting > 0 && mayLeaveWindow(modifiers, keyCode)) {
        ++thread->receiver.leaving;
        post([this] {
            --thread->receiver.leaving;
            thread->receiver.awaitWindowManager(); // while it reads keys that were filled, it misses this one
        });
    }
    if (const auto act = desktopActionOf(modifiers, keyCode)) {
        return inTurn([this, act] {
            keys.press({});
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
        post([this, use] { awaitStep(!use); });
        lastUse.reset();
    }
    if (isPatient && use == ClipboardUse::Pasting)
        post([this] { giveBackCopied(); });
    if (use)
        lastUse = use;
    // Another program may be in front when its turn has come.
    if (isUnlikeInTerminals(modifiers, keyCode) && !(waiting == 0 && keysInFront() == ClipboardKeys()))
        return post([=, this, aim = aimNow(reach)] { pressAsUsualThere(keyCode, aim); });
    inTurn([=, this, aim = aimNow(reach)]() mutable {
        if (!isOnTarget(aim))
            return;
        noteStep(modifiers, keyCode);
        keys.pressKey(keyCode, modifiers);
        shortcutsEffectEnd = clock.elapsed() + shortcutsEffectTime;
    });
}

// Lets go of the modifier keys that nothing holds any more, and presses again what a shortcut has taken from a drag.
void X11Typist::postModifiersAsHeld() {
    keys.forPointer &= keys.held();
    inTurn([this, held = keys.held()] {
        X11Keys::ModifierKeys modifiers = keys.pressed;
        modifiers.removeIf([&](const X11Keys::ModifierKeys::iterator &key) { return !(key.value() & held); });
        modifiers.insert(X11Keys::modifierKeys(keys.forPointer));
        keys.press(modifiers);
    });
}

void X11Typist::post(Queue::Job job) {
    if (*keys.isEnding)
        return;
    if (!thread)
        thread.reset(new Thread{{clock, main, *keys.isEnding}});
    ++waiting;
    thread->queue.post([this, job = std::move(job)] {
        keys.awaitArrival(); // the receiver's questions must not overtake the keys
        if (!*keys.isEnding)
            job();
        const std::lock_guard lock(keys.mutex);
        if (--waiting == 0)
            isDone.notify_all();
    });
}

void X11Typist::inTurn(Queue::Job job) {
    if (waiting == 0) {
        job();
        return keys.x11.flush();
    }
    post([this, job = std::move(job)] {
        const std::lock_guard lock(keys.mutex);
        job();
        keys.x11.flush();
    });
}

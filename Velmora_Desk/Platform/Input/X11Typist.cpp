#include "Platform/Input/X11Typist.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Platform/Portal.h"
#include "Platform/Programs/DesktopActions.h"
#include "Platform/Windows/RunningApplications.h"
#include "Platform/Windows/X11Selection.h"

namespace {

// For so long after a shortcut, a new window in front may be its doing.
constexpr auto shortcutsEffectTime = 1s;
// Who has just used a shortcut still holds its modifiers for so long, if not for a reason of their own.
constexpr auto shortcutsHoldTime = 1s;
// So long may a program be busy with a shortcut for the clipboard: nobody sees it in a Wayland session, and nothing may
// be selected. A busy program reads the keys late.
constexpr auto clipboardTime = 500ms, longestClipboardTime = 5000ms;
// So long may the desktop take to show a dialog that a program has asked for.
constexpr auto longestDialogTime = 10s;
// Enter may close a dialog, in which GTK first shows for so long that its button is pressed.
constexpr auto closingTime = 800ms;
// No key of a person waits so long behind "Paste" that they would notice.
constexpr auto clipboardTimeForKeys = 150ms;
// So long may a click wait for the last keys while a program holds them up, and while only this computer is busy.
constexpr auto heldUpTime = 100ms, busyTime = 1000ms;

} // namespace

void X11Typist::finish(std::optional<std::chrono::steady_clock::time_point> end) {
    std::unique_lock lock(keys.mutex);
    const auto isThrough = [this] { return waiting == 0; };
    if (isDone.wait_until(lock, end.value_or(lastPost + heldUpTime), isThrough) || end)
        return;
    while (!isThrough() && !thread->clipboard.receiver.isWaiting &&
           std::chrono::steady_clock::now() < lastPost + busyTime)
        isDone.wait_for(lock, 5ms);
}

void X11Typist::end() {
    if (thread)
        thread->queue.end();
    for (Timer *timer : {&tidyUp, &givingBack})
        timer->cancel();
}

void X11Typist::postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers, bool isForOthers) {
    const std::lock_guard lock(keys.mutex);
    ++keys.calls;
    const Modifiers modifier = modifierOf(keyCode);
    if (down && modifier) {
        keys.holds += modifier;
    } else if (down) {
        postKeyDown(keyCode, modifiers.value_or(keys.held()), isForOthers);
    } else {
        keys.holds.removeOne(modifier);
        keys.forPointer &= keys.held();
        post([this, keyCode] {
            const std::lock_guard lock(keys.mutex);
            letGoOf(keyCode);
        });
        // A window manager that hasn't taken the keyboard yet would miss the release of Alt: its list would stay open.
        if (keyCode == KeyCodes::Tab && modifiers.value_or(keys.held()) & (Modifier::Command | Modifier::Option))
            post([this] { receiver().awaitWindowManager(); });
        post([this, held = keys.held()] { pressAsHeld(held); });
    }
}

void X11Typist::postKeyDown(quint16 keyCode, Modifiers modifiers, bool isForOthers) {
    const auto action = desktopActionOf(modifiers, keyCode);
    const bool mayLeaveWindow = action || X11Keys::modifierKeys(modifiers, keyCode).contains(XKB_KEY_Alt_L);
    if (waiting > 0 && mayLeaveWindow) {
        ++thread->clipboard.receiver.leaving;
        post([this] {
            --receiver().leaving;
            receiver().awaitWindowManager(); // while it reads keys that were filled, it misses this one
        });
    }
    post([=, this, aim = aimNow(isForOthers)] { action ? act(action) : press(keyCode, modifiers, aim); });
}

void X11Typist::pressModifiers(bool isForOthers) {
    const std::lock_guard lock(keys.mutex);
    if (!isForOthers)
        keys.forPointer = keys.held(); // which may be anywhere
    post([=, this, modifiers = X11Keys::modifierKeys(keys.held()), aim = aimNow(isForOthers)]() mutable {
        const std::lock_guard lock(keys.mutex);
        if (!isForOthers || isOnTarget(aim))
            keys.press(modifiers);
    });
}

void X11Typist::typeText(const QString &text) {
    const std::lock_guard lock(keys.mutex);
    ++keys.calls;
    post([this, text = QString(text).remove(QChar::Null), aim = aimNow(isPatient)] { type(text, aim); });
}

void X11Typist::keepCopied() {
    const std::lock_guard lock(keys.mutex);
    post([this] { keep(); });
}

void X11Typist::giveCopiedBack() {
    const std::lock_guard lock(keys.mutex);
    post([this] { giveBackOnceFetched(clock.elapsed() + latestFetching); });
}

void X11Typist::paste(const QString &text) {
    const std::lock_guard lock(keys.mutex);
    ++keys.calls;
    post([this, text, aim = aimNow(isPatient)] { pasteNow(text, aim); });
}

// Nobody copies anything between the keys and their effect.
bool X11Typist::hasFetchedText() const {
    SharedClipboard *from = pastedFrom;
    return from && (from->isFetched() || !from->isOffering());
}

void X11Typist::awaitRest() {
    const std::lock_guard lock(keys.mutex);
    post([this] { awaitEffect({}, pace); });
}

void X11Typist::afterKeys(Queue::Job job) {
    const std::lock_guard lock(keys.mutex);
    post([this, job = std::move(job)] {
        if (isPatient)
            awaitStep();
        main.post([isEnding = keys.isEnding, job] {
            if (!*isEnding)
                job();
        });
    });
}

void X11Typist::askInFront(Queue::Job question) {
    const std::lock_guard lock(keys.mutex);
    post([this, question = std::move(question)] {
        receiver().awaitActing();
        question();
    });
}

// By a key: browsers that are asked to drop it lose the caret, or put it at the beginning of the paragraph.
void X11Typist::leaveSelection(std::function<QList<quint16>()> keys) {
    askInFront([this, keys = std::move(keys)] {
        for (const quint16 key : keys())
            tapKey(key, {});
    });
}

// The upper half only tells the windows of a Wayland program apart.
quint64 X11Typist::frontWindow() const {
    const auto front = running.frontmost();
    return quint64(front ? front->ownWindow : 0) << 32 | keys.frontTarget();
}

bool X11Typist::hasWindow(quint64 window) const {
    const auto target = quint32(window);
    return keys.hasTarget(target) && !keys.isOurs(target);
}

bool X11Typist::isSomebodyPressing() {
    const std::lock_guard lock(keys.mutex);
    return keys.x11.isButtonHeld() || !keys.keysOfOthers().isEmpty();
}

void X11Typist::TypistsDraft::write(void (X11Typist::*how)(const QString &, Aim), const QString &text) {
    const std::lock_guard lock(typist.keys.mutex);
    typist.post([self = shared_from_this(), how, text] {
        self->typist.draft = self.get();
        (self->typist.*how)(text, {XCB_NONE, self->typist.isPatient}); // it looks for its window itself
        self->typist.draft = nullptr;
    });
}

// Whether somebody has touched something, and the draft that is being written must not go on.
bool X11Typist::isDraftLate() { return draft && (draft->isTooLate = !draft->isUntouched()); }

void X11Typist::post(Queue::Job job) {
    if (*keys.isEnding)
        return;
    if (!thread)
        thread = std::make_unique<Thread>(*this);
    ++waiting;
    lastPost = std::chrono::steady_clock::now();
    thread->queue.post([this, job = std::move(job)] {
        if (!*keys.isEnding)
            job();
        keys.x11.flush();
        const std::lock_guard lock(keys.mutex);
        if (--waiting == 0)
            isDone.notify_all();
    });
}

// What was meant for one window must not land in another.
bool X11Typist::isOnTarget(Aim &aim) {
    if (*keys.isEnding)
        return false;
    if (aim.isForOthers) {
        const auto focus = keys.x11.answer(xcb_get_input_focus_reply, xcb_get_input_focus(keys.x11));
        if (focus && keys.x11.isOurs(focus->focus)) {
            refused();
            return false;
        }
    }
    const quint32 front = keys.frontTarget();
    if (aim.target == 0 || clock.elapsed() < shortcutsEffectEnd)
        aim.target = front;
    if (aim.target == front)
        return true;
    if (std::exchange(leftTarget, aim.target) != aim.target)
        logLine("⚠️ Another window is in front: what was meant for the one before is not typed");
    return false;
}

void X11Typist::act(DesktopAction action) {
    pressAsHeld({});
    shortcutsEffectEnd = clock.elapsed() + shortcutsEffectTime;
    worker.post([&actions = actions, action] {
        if (const QString error = action(actions); !error.isEmpty())
            logLine("❌ Shortcut failed: ", error);
    });
}

// Undoes, cuts, copies and pastes as is usual in the program that is in front when the turn of this has come.
void X11Typist::press(quint16 keyCode, Modifiers modifiers, Aim aim) {
    // Behind "Paste", many programs act on the next key before the text is there. "Copy" holds up only what pastes:
    // that may be another program.
    const auto use = clipboardUseOf(modifiers, keyCode);
    const bool isPasting = use == ClipboardUse::Pasting;
    if (step && (step->use == ClipboardUse::Pasting || (step->use && isPasting)))
        awaitStep(!use);
    if (isPatient && isPasting && kept) {
        giveBack();
        clipboard().awaitTelling(clock);
    }
    freeModifiers(aim);
    const bool isForDesktop = keyCode == KeyCodes::Tab && isMadeWithAlt(modifiers, keyCode);
    if (!isForDesktop && !isOnTarget(aim))
        return;
    if (isUnlikeInTerminals(modifiers, keyCode)) {
        const ClipboardKeys there = keysInFront();
        if (!isPasting && there.copying == ClipboardKeys::OfSelection) // what stands there can't be changed
            return use ? copySelection() : void();
        if (isPasting && there.pasting == ClipboardKeys::FromSelection)
            return pasteAsSelection(readSelection(QClipboard::Clipboard), aim);
        std::tie(keyCode, modifiers) = there.keyFor(keyCode);
    }
    // A person's keys are only minded where what comes next would change the clipboard, or the text, too early.
    if (use || isPatient)
        step = Step{use, clock.elapsed(), keyCode == KeyCodes::Return ? closingTime : pace};
    if (isPatient) {
        step->before = {keys.frontTarget(), X11Receiver::windowsOf(keys.x11)};
        step->dialogs = Portal::openDialogs();
    }
    if (use) {
        thread->clipboard.watch();
        return tapKey(keyCode, modifiers);
    }
    const auto layout = keys.layoutInUse();
    const std::lock_guard lock(keys.mutex);
    keys.pressKey(keyCode, modifiers, layout);
    shortcutsEffectEnd = clock.elapsed() + shortcutsEffectTime;
}

void X11Typist::awaitStep(bool isForKey) {
    const auto left = [&] {
        return step->since + (isForKey ? clipboardTimeForKeys : longestClipboardTime) - clock.elapsed();
    };
    if (!step || left() <= 0ms)
        return;
    if (isPatient) {
        awaitEffect(step->before, step->askingTime);
        awaitDialog();
    } else {
        receiver().awaitActing(left());
    }
    const auto usual = std::min<Clock::Duration>(step->since + clipboardTime - clock.elapsed(), left());
    if (step->use == ClipboardUse::Pasting && !awaitPasting(thread->clipboard, usual) && isForKey)
        return; // a text would wait for longer
    if (step->use == ClipboardUse::Copying) {
        receiver().waitFor([this] { return thread->clipboard.isCopied(); }, usual);
        if (!clipboard().isOffering())
            kept.reset(); // the next "Paste" means this, also where it is the same as our text
    }
    step.reset();
}

// Many programs have the desktop show their dialogs for files and for printing, and are at rest until then: another
// program may first have to start for that.
void X11Typist::awaitDialog() {
    const auto isComing = [this] {
        return keys.frontTarget() == step->before.front && !(Portal::openDialogs() - step->dialogs).isEmpty();
    };
    if (isComing() && receiver().waitFor([&] { return !isComing(); }, longestDialogTime))
        awaitEffect({}, pace);
}

// With the person's Control, a text would be shortcuts. They write on meanwhile: it belongs right before the keys.
void X11Typist::freeModifiers(Aim aim) {
    if (!aim.isForOthers || draft)
        return;
    const auto areFree = [this] {
        const std::lock_guard lock(keys.mutex);
        return keys.modifiersOfOthers().isEmpty();
    };
    if (receiver().waitFor(areFree, shortcutsHoldTime))
        return;
    const std::lock_guard lock(keys.mutex);
    for (const xcb_keycode_t key : keys.modifiersOfOthers())
        keys.setKey(key, false);
}

// Lets go of the modifier keys that nothing holds any more, and presses again what a shortcut has taken from a drag.
void X11Typist::pressAsHeld(Modifiers held) {
    const std::lock_guard lock(keys.mutex);
    X11Keys::ModifierKeys modifiers = keys.pressed;
    modifiers.removeIf([&](const X11Keys::ModifierKeys::iterator &key) { return !(key.value() & held); });
    modifiers.insert(X11Keys::modifierKeys(keys.forPointer));
    keys.press(modifiers);
}

void X11Typist::tapKey(quint16 keyCode, Modifiers modifiers) {
    const auto layout = keys.layoutInUse();
    const std::lock_guard lock(keys.mutex);
    const X11Keys::ModifierKeys before = keys.pressed;
    keys.pressKey(keyCode, modifiers, layout);
    letGoOf(keyCode);
    keys.press(before);
}

void X11Typist::letGoOf(quint16 keyCode) {
    keys.releaseKey(keyCode);
    if (keys.keyMap.hasAddedLetters())
        post([this] { tidyUpKeyboard(); });
}

#include "Platform/Input/X11Typist.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Platform/Windows/RunningApplications.h"
#include "Platform/Windows/TextFocus.h"
#include "Platform/Windows/X11Selection.h"

namespace {

// So many characters are typed before the program in front has to catch up, and the pointer's buttons get their turn.
constexpr qsizetype charactersInOneGo = 200;
// A program that doesn't tell how far it has read counts as having read its keys after this time.
constexpr auto blindReadingTime = 1s;
constexpr auto tidyUpDelay = 5s;
// An input method gives a shortcut back to the program, which then looks for its letter.
constexpr auto shortcutsLetterTime = 500ms;
constexpr int mostOffers = 3;
// So long may a program be busy with a shortcut for the clipboard: nobody sees it in a Wayland session, and nothing may
// be selected. A busy program reads the keys late.
constexpr auto clipboardTime = 500ms, longestClipboardTime = 5000ms;
// No key of a person waits so long behind "Paste" that they would notice.
constexpr auto clipboardTimeForKeys = 150ms;
// Programs put a text in its place a moment after they have got it.
constexpr auto insertingTime = 50ms;
// A dialog for files looks up what was written there, and drops an Enter that comes meanwhile.
constexpr auto lookingUpTime = 300ms;
// Who has just used a shortcut still holds its modifiers for so long, if not for a reason of their own.
constexpr auto shortcutsHoldTime = 1s;

QList<xkb_keysym_t> symbolsOf(const QList<uint> &characters) {
    QList<xkb_keysym_t> symbols;
    for (const uint character : characters)
        symbols += character == '\n' ? XKB_KEY_Return : xkb_utf32_to_keysym(character);
    return symbols;
}

} // namespace

void X11Typist::type(const QString &text, Aim aim) {
    if (!beginText(aim))
        return;
    tidyUp.cancel();
    const bool isRelayed = thread->receiver.hasInputMethod();
    if (isRelayed)
        thread->receiver.awaitActing();
    countTexts(1);
    QList<uint> rest = QString(text).replace("\r\n", "\n").toUcs4();
    while (!rest.isEmpty() && isOnTarget(aim)) {
        const QList<xkb_keysym_t> symbols = symbolsOf(rest.mid(0, isRelayed ? 1 : charactersInOneGo));
        const qsizetype typed = tapSymbols(symbols);
        rest.remove(0, typed);
        if (isRelayed)
            thread->receiver.awaitActing();
        if (typed == symbols.size()) {
            if (!rest.isEmpty())
                thread->receiver.awaitReading();
        } else if (keysInFront().pasting != ClipboardKeys::FromSelection) {
            if (!awaitFilledKeys())
                break;
        } else { // such a terminal never tells how far it has read
            pasteAsSelection(QString::fromUcs4(reinterpret_cast<const char32_t *>(rest.constData()), rest.size()), aim);
            break;
        }
    }
    countTexts(-1);
    tidyUpKeyboard();
}

void X11Typist::countTexts(int change) {
    const std::lock_guard lock(keys.mutex);
    keys.texts += change;
}

void X11Typist::tidyUpKeyboard() {
    std::unique_lock lock(keys.mutex);
    if (!keys.keyMap.hasFilledKeys())
        return;
    Clock::Duration delay = keys.keyMap.hasAddedLetters() ? shortcutsLetterTime : tidyUpDelay;
    const bool isInTheWay = keys.keyMap.hidesShortcuts();
    lock.unlock();
    if (isInTheWay)
        delay = thread->receiver.awaitReading() ? Clock::Duration(0) : blindReadingTime;
    tidyUp = later(delay, [this] {
        thread->receiver.awaitReading();
        const std::lock_guard lock(keys.mutex);
        if (keys.texts == 0) // who is typing one tidies up afterwards
            keys.keyMap.clear();
        keys.x11.flush();
    });
}

Timer X11Typist::later(Clock::Duration delay, Queue::Job job) {
    return clock.after(delay, thread->queue, [this, job = std::move(job)] {
        const std::lock_guard lock(keys.mutex);
        post(job);
    });
}

// Returns how many of them there were keys for.
qsizetype X11Typist::tapSymbols(const QList<xkb_keysym_t> &symbols) {
    std::unique_lock lock(keys.mutex);
    const QList<X11Layout::Key> taps = keys.keyMap.keysFor(symbols);
    if (!isDraftLate())
        tapAll(taps);
    lock.unlock();
    keys.awaitArrival();
    return taps.size();
}

// Presses the keys alone, whatever modifiers are held or locked.
void X11Typist::tapAll(const QList<X11Layout::Key> &taps) {
    const X11Layout layout(keys.x11);
    const xcb_keycode_t shift = layout.keys.value(XKB_KEY_Shift_L).code;
    const xcb_keycode_t capsLock = keys.isCapsLocked() ? layout.keys.value(XKB_KEY_Caps_Lock).code : 0;
    const X11Keys::ModifierKeys before = keys.pressed;
    keys.press({});
    keys.tap(capsLock);
    xkb_layout_index_t used = layout.lockedLayout;
    const auto use = [&](xkb_layout_index_t wanted) {
        if (std::exchange(used, wanted) != wanted)
            keys.keyMap.useLayout(wanted);
    };
    for (const X11Layout::Key &key : taps) {
        use(key.layout.value_or(layout.lockedLayout));
        keys.setKey(key.withShift ? shift : 0, true);
        keys.tap(key.code);
        keys.setKey(key.withShift ? shift : 0, false);
    }
    use(layout.lockedLayout);
    keys.tap(capsLock);
    keys.press(before);
}

// Which window is meant is known before the wait: the person may be just going to another by Alt and Tab.
bool X11Typist::beginText(Aim &aim) {
    if (!isOnTarget(aim))
        return false;
    awaitStep(false);
    if (aim.reach == Reach::otherPrograms && !draft)
        freeModifiers();
    return true;
}

// With the person's Control, a text would be shortcuts.
void X11Typist::freeModifiers() {
    const auto areFree = [this] {
        const std::lock_guard lock(keys.mutex);
        return keys.modifiersOfOthers().isEmpty();
    };
    if (thread->receiver.waitFor(areFree, shortcutsHoldTime))
        return;
    const std::lock_guard lock(keys.mutex);
    for (const xcb_keycode_t key : keys.modifiersOfOthers())
        keys.setKey(key, false);
}

// False when the program hangs and is left: what it has still to read must not be changed.
bool X11Typist::awaitFilledKeys() {
    if (!thread->receiver.awaitReading())
        thread->receiver.pause(blindReadingTime);
    if (thread->receiver.isLeft())
        return false;
    // It reads the whole keyboard anew at each filling. If it fell behind, it would hold the pointer at the next click.
    thread->receiver.awaitWindowManager();
    const std::lock_guard lock(keys.mutex);
    keys.keyMap.markAsRead();
    return true;
}

void X11Typist::pasteNow(const QString &text, Aim aim) {
    isFetched = isPasting = isFromSelection = false;
    if (!beginText(aim))
        return;
    std::unique_lock turn(keys.pasting, std::defer_lock);
    thread->receiver.waitFor([&] { return turn.try_lock(); }, isPatient ? longestClipboardTime : clipboardTime);
    pasted = text;
    // The person may copy something in the same moment.
    int offers = 0;
    do {
        offer(text);
        thread->clipboard.awaitListeners();
    } while (++offers < mostOffers && !isOnClipboard(text));
    const auto pasting = keysInFront().pasting;
    if (pasting == ClipboardKeys::FromSelection)
        pasteAsSelection(text, aim);
    else if (pasting == ClipboardKeys::Usual && !canWriteV())
        pasteWith(KeyCodes::Insert, Modifier::Shift, aim);
    else
        pasteWith(*KeyCodes::of('V'),
                  Modifiers(Modifier::Command).setFlag(Modifier::Shift, pasting == ClipboardKeys::AlsoWithShift), aim);
}

// Also when who keeps what is copied has taken our place.
bool X11Typist::isOnClipboard(const QString &text) const {
    return clipboard().isOffering() || readSelection(QClipboard::Clipboard) == text;
}

void X11Typist::giveBackCopied() {
    if (kept && isOnClipboard(pasted)) {
        kept->insert(givenBackHint, "1");
        clipboard().offer(*kept);
        clipboard().awaitTelling(clock);
        thread->clipboard.awaitListeners();
    }
    kept.reset();
}

// Undoes, cuts, copies or pastes as is usual in the program that is in front when the turn of this has come.
void X11Typist::pressAsUsualThere(quint16 keyCode, Aim aim) {
    if (!isOnTarget(aim))
        return;
    const auto [copying, pasting] = keysInFront();
    const auto use = clipboardUseOf(Modifier::Command, keyCode);
    const bool isPasting = use == ClipboardUse::Pasting;
    if (!isPasting && copying == ClipboardKeys::OfSelection) { // what stands there can't be changed
        if (use)
            copySelection();
        return;
    }
    if (isPasting && pasting == ClipboardKeys::FromSelection)
        return pasteAsSelection(readSelection(QClipboard::Clipboard), aim);
    {
        const std::lock_guard lock(keys.mutex);
        noteStep(Modifier::Command, keyCode);
    }
    if (keyCode == KeyCodes::of('C') && copying == ClipboardKeys::WithInsert)
        return tapKey(KeyCodes::Insert, Modifier::Command);
    const std::lock_guard lock(keys.mutex);
    keys.pressKey(
        keyCode,
        Modifiers(Modifier::Command).setFlag(Modifier::Shift, isPasting && pasting == ClipboardKeys::AlsoWithShift));
    keys.x11.flush();
}

// For right before the keys. A person's keys are only minded where what comes next would change the clipboard, or the
// text, too early.
void X11Typist::noteStep(Modifiers modifiers, quint16 keyCode) {
    const auto use = clipboardUseOf(modifiers, keyCode);
    if (!use && !isPatient)
        return;
    const auto forget = [this] {
        const std::lock_guard lock(keys.mutex);
        inTurn([this] {
            if (step && !step->end.isActive())
                step.reset();
        });
    };
    step.reset(new Step{.use = use,
                        .isShortcut = !use && modifiers & ~Modifiers(Modifier::Shift),
                        .since = clock.elapsed(),
                        .before = isPatient ? X11Receiver::windowsOf(keys.x11) : X11Receiver::Windows(),
                        .end = clock.after(longestClipboardTime, main, forget)});
    if (use)
        step->traffic.emplace();
}

void X11Typist::awaitStep(bool isForKey) {
    if (!step)
        return;
    const auto left = [this, end = step->since + (isForKey ? clipboardTimeForKeys : longestClipboardTime)] {
        return end - clock.elapsed();
    };
    if (isPatient)
        awaitEffect(step->before, step->isShortcut);
    else
        thread->receiver.awaitActing(left());
    if (step->use) {
        const Clock::Duration usual = step->since + clipboardTime - clock.elapsed();
        const bool isUsed = thread->clipboard.awaitUse(*step->use, *step->traffic, std::min(usual, left()));
        if (!isUsed && !isPatient)
            return;
        if (isUsed && step->use == ClipboardUse::Pasting) {
            thread->receiver.awaitReading(left());
            thread->receiver.pause(std::min<Clock::Duration>(insertingTime, left()));
        }
        if (step->use == ClipboardUse::Copying && !clipboard().isOffering())
            kept.reset(); // the next "Paste" means this, also where it is the same as our text
    }
    step.reset();
}

void X11Typist::copySelection() {
    const auto front = running.frontmost();
    const bool isBare = front && focus.isBareTerminal(front->processId);
    if (const QString text = isBare ? QString() : selectedInFront(); !text.isEmpty())
        offer(text);
    else
        logLine("⚠️ No text is selected in this terminal");
}

// Another program's selection stays there when something else comes to the front.
QString X11Typist::selectedInFront() {
    const X11Connection &x11 = keys.x11;
    const auto owner = x11.answer(xcb_get_selection_owner_reply, xcb_get_selection_owner(x11, XCB_ATOM_PRIMARY));
    const bool isOfFront = owner && x11.processOf(owner->owner) == x11.processOf(frontWindow());
    return isOfFront ? readSelection(QClipboard::Selection) : QString();
}

// By which programs know the shortcut. Who has only a Russian layout, for example, can't in a Wayland session.
bool X11Typist::canWriteV() const {
    if (keys.canFillKeys())
        return true;
    const X11Layout layout(keys.x11);
    return layout.keys.contains(XKB_KEY_v) || layout.otherKeys.contains(XKB_KEY_v);
}

void X11Typist::pasteAsSelection(const QString &text, Aim aim) {
    isFromSelection = true;
    thread->clipboard.offer(text, QClipboard::Selection);
    thread->clipboard.awaitListeners();
    pasteWith(KeyCodes::Insert, Modifier::Shift, aim);
}

void X11Typist::pasteWith(quint16 keyCode, Modifiers modifiers, Aim aim) {
    {
        const std::lock_guard lock(keys.mutex);
        if (isDraftLate())
            return;
    }
    if (!isOnTarget(aim)) // offering the text took a while
        return;
    isPasting = true;
    tapKey(keyCode, modifiers);
    keys.awaitArrival();
    isFetched = awaitFetching() || !clipboard().isOffering(); // nobody copies between the keys and their effect
    if (!isFetched)
        logLine("⚠️ The program in front has not taken the text");
    else if (isPatient && !keys.x11.numbers(frontWindow(), "WM_TRANSIENT_FOR").isEmpty())
        thread->receiver.pause(lookingUpTime);
}

void X11Typist::tapKey(quint16 keyCode, Modifiers modifiers) {
    const std::lock_guard lock(keys.mutex);
    const X11Keys::ModifierKeys before = keys.pressed;
    keys.pressKey(keyCode, modifiers);
    letGoOf(keyCode);
    keys.press(before);
}

void X11Typist::letGoOf(quint16 keyCode) {
    keys.releaseKey(keyCode);
    if (keys.keyMap.hasAddedLetters())
        post([this] { tidyUpKeyboard(); });
}
